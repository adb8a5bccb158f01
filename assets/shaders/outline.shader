shader     Morwent/LowPolyOutline
uses       standing.glsl
// Copies of a thing, moved to all sides: what they cover beyond its mask is a line, as wide everywhere. It marks what it
// has drawn, so that copies do not add up where they can be seen through, and no decal lies on it.
instance   color _OutlineColor = 1 1 1 1
instance   float _OutlineWidth = 3
int        _ZTest = 4

pass       line: cull=0 depthTest=_ZTest depthWrite=0 blend=5,10 stencil=192 stencilRead=64 stencilTest=6 stencilWrite=192 stencilPass=2

[vertex]
void vertex() {
    vec4 seen = vec4(mat3(view) * standing(), 1);
    float pixel = 2 / (projection[1][1] * size.y) * (projection[2][3] == 0 ? 1 : max(-seen.z, 0)); // how large there
    float wide = _OutlineWidth * size.y / 720;

    int copy = gl_InstanceID % 16; // 11 round the edge, 5 half way: thin things have no gap beside them
    float turn = 6.2832 * (copy < 11 ? float(copy) / 11 : float(copy) / 5);
    seen.xy += vec2(cos(turn), sin(turn)) * pixel * wide * (copy < 11 ? 1 : 0.5);
    gl_Position = projection * seen;
    // The ground in front of a thing is nearer than its foot, but does not hide the line there.
    seen.z = min(seen.z + 4 * pixel * wide, seen.z / 2);
    vec4 nearer = projection * seen;
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
}

[fragment]
out vec4 result;
void fragment() { result = _OutlineColor; }
