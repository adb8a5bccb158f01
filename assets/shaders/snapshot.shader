// For pictures of a mesh alone: clay in the light of a lamp that hangs beside the viewer.
shader     Snapshot
color      _Color = 0.85 0.85 0.87 1
pass       lit: cull=0

[vertex]
out vec3 facing;
out vec4 tint;

void vertex() {
    facing = worldNormal(normal);
    tint = color * _Color;
    gl_Position = inPicture(wayTo(position));
}

[fragment]
in vec3 facing;
in vec4 tint;
out vec4 result;

void fragment() {
    vec3 n = normalize(gl_FrontFacing ? facing : -facing);
    float light = 0.3 + 0.7 * max(dot(n, normalize(vec3(-0.2, 1, 0.6))), 0);
    result = vec4(tint.rgb * light, 1);
}
