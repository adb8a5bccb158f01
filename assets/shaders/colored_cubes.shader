shader     Vorko/Terrain/ColoredCubes
queue      2000, RenderType Opaque
uses       lighting.glsl

pass       lit:
pass       shadow: colorMask=0
pass       depth: colorMask=0

[vertex]
#include "colors.glsl"

out vec3 world, tint;

void vertex() {
    vec4 at = objectToWorld * vec4(position, 1);
    world = at.xyz;
    tint = toLinear(color.rgb);
    gl_Position = viewProjection * at;
}

[fragment]
in vec3 world, tint;
out vec4 result;

void fragment() {
#ifdef PASS_lit
    vec3 n = normalize(cross(dFdx(world), dFdy(world))); // cubes have no normals
    result = vec4(withAir(reflectedLight(tint, world, dot(n, viewer.xyz - world) < 0 ? -n : n, 0, 0), world), 1);
#endif
}
