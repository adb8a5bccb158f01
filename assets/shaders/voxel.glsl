// What the surfaces of voxel maps have in common. Cells are a unit wide; whole numbers lie in their middles.
queue      2000, RenderType Opaque
instance   color _MainColor = 1 1 1 1
instance   float _VertexColor = 1
instance   float _Transparency = 1
float      _CellShades = 0.07
float      _Smoothness = 0
uses       solid.glsl patches.glsl

[vertex]
out vec3 world, facing;
out vec4 tint;

void vertex() {
    world = (objectToWorld * vec4(position, 1)).xyz;
    facing = worldNormal(normal);
    tint = (_VertexColor == 0 ? vec4(1) : color) * _MainColor * vec4(1, 1, 1, _Transparency);
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 world, facing;
in vec4 tint;
out vec4 result;

// Each cell has a shade of its own, so that one can count them.
float shadeOfCell(vec3 n) {
    vec3 cell = floor(world - n * 0.07 + 0.5); // just below the surface, where no step ends
    return 1 + _CellShades * (2 * chance(cell.xz + cell.y * 17) - 1);
}

// Where the surface lies in pictures that are upright on every side.
vec2 onSide(vec3 n, vec3 at) {
    vec3 part = abs(n);
    return part.y > max(part.x, part.z) ? at.xz : part.x > part.z ? at.zy : at.xy;
}

vec4 inAir(vec3 surface, vec3 n) {
    return vec4(withAir(reflectedLight(surface, world, n, _Smoothness, 0), world), shownOpacity(tint.a));
}
