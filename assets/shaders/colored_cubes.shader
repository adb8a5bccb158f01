shader     Vorko/Terrain/ColoredCubes
queue      2000, RenderType Opaque
uses       lighting.glsl

pass       lit:
pass       shadow: colorMask=0
pass       depth: colorMask=0

[vertex]
#include "colors.glsl"

out vec3 way, tint; // from the viewer

void vertex() {
    way = wayTo(position);
    tint = toLinear(color.rgb);
    gl_Position = inPicture(way);
}

[fragment]
in vec3 way, tint;
out vec4 result;

void fragment() {
#ifdef PASS_lit
    vec3 n = normalize(cross(dFdx(way), dFdy(way))), world = viewer.xyz + way; // cubes have no normals
    result = vec4(withAir(reflectedLight(tint, world, dot(n, way) > 0 ? -n : n, 0, 0), world), 1);
#endif
}
