shader     Morwent/IDE/Gizmo/OrientationCube
queue      3000, RenderType Transparent
// The sides of the world: in the colours of its axes, and bright below a pointer.
int        _Hovered = 0
vector     _HoverNormal = 0 0 0 0
pass       lit: blend=5,10

[vertex]
out vec3 side, at;

void vertex() {
    side = normal;
    at = position;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 side, at;
out vec4 result;

void fragment() {
    vec3 n = normalize(side), inside = 0.5 - abs(at) + abs(n);
    float edge = smoothstep(0.02, 0.05, min(inside.x, min(inside.y, inside.z)));
    vec3 tint = mix(vec3(0.75), abs(n), 0.35);
    if (_Hovered == 1 && dot(n, _HoverNormal.xyz) > 0.9) tint = vec3(1, 0.75, 0.1);
    result = vec4(tint * mix(0.1, 1, edge), 0.9);
}
