shader     Morwent/LowPolyOutline
// A line round one of the marked things, as wide everywhere: beside all marks, where one of its own is so near. It says
// where it has drawn, so that lines do not add up where they can be seen through, and no decal lies on them.
texture2D  _OutlineMarks = black
instance   color _OutlineColor = 1 1 1 1
instance   float _OutlineWidth = 3
instance   float _Number = 1
int        _ZTest = 4

pass       line: cull=0 depthTest=_ZTest depthWrite=0 blend=5,10 stencil=192 stencilRead=64 stencilTest=6 stencilWrite=192 stencilPass=2

[vertex]
void vertex() { gl_Position = vec4(position.xy, 0, 1); }

[fragment]
out vec4 result;

void fragment() {
    float wide = max(_OutlineWidth * size.y / 720, 1), nothing = 1e9, away = nothing;
    for (int i = 0; i < 16; ++i) { // 11 round the edge, 5 half way: thin things have no gap beside them
        float turn = 6.2832 * (i < 11 ? float(i) / 11 : float(i) / 5);
        vec2 aside = vec2(cos(turn), sin(turn)) * wide * (i < 11 ? 1 : 0.5);
        vec4 mark = texelFetch(_OutlineMarks, ivec2(gl_FragCoord.xy - aside), 0);
        if (mark.r == _Number) away = min(away, mark.g);
    }
    if (away == nothing || texelFetch(_OutlineMarks, ivec2(gl_FragCoord.xy), 0).r > 0) discard;
    result = _OutlineColor;
    // The ground in front of a thing is nearer than its foot, but does not hide the line there.
    float pixel = 2 / (projection[1][1] * size.y) * (projection[2][3] == 0 ? 1 : away); // how large there
    vec4 nearer = projection * vec4(0, 0, -max(away - 4 * pixel * wide, away / 2), 1);
    gl_FragDepth = nearer.z / nearer.w / 2 + 0.5;
}
