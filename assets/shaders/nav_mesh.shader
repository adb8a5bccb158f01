shader     Morwent/IDE/Gizmo/NaveMeshShow/Face
queue      3900, RenderType Transparent
// Where figures can walk, a little above the ground.
pass       lit: cull=0 blend=5,10 depthWrite=0
pass       edges: edges=1 cull=0 blend=5,10 depthWrite=0

[vertex]
#include "colors.glsl"
out vec4 tint;

void vertex() {
    tint = vec4(toLinear(color.rgb), color.a);
    gl_Position = inPicture(wayTo(position));
    gl_Position.z -= 0.0002 * gl_Position.w;
}

[fragment]
in vec4 tint;
out vec4 result;
void fragment() {
#ifdef PASS_edges
    result = vec4(tint.rgb * 0.15, 1);
#else
    result = tint;
#endif
}
