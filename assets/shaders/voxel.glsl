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

// Edges are rounded. One that is narrower than a few pixels looks like the side next to it that shows, the upper one
// first: where it turns away from the light, it would be a row of dark dots.
vec3 normalHere() {
    vec3 n = normalize(gl_FrontFacing ? facing : -facing), bend = min(fwidth(facing), 1);
    vec3 look = viewer.xyz - world, near = vec3(greaterThan(look, vec3(0))) * 2 - 1;
    vec3 shown = n * look * vec3(1, 100, 1) + 0.1 * bend * abs(look);
    vec3 side = near * vec3(equal(shown, vec3(max(shown.x, max(shown.y, shown.z)))));
    return normalize(mix(n, side, smoothstep(0.2, 0.6, length(bend))));
}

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
