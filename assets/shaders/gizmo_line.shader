shader     Morwent/IDE/Gizmo/Line
shader     Morwent/IDE/Gizmo/GizmoDotted
queue      3940, RenderType Transparent
// Lines of an editor. Their edges are lines of a pixel, so that they never break off, and dark ones beside those let them be
// seen on any ground.
instance   color _Color = 1 1 1 1
int        _Behind = 0
float      _Tiling = 0
// _Behind: things may hide it. _Tiling: so many dots, or a whole line.
pass       shade: edges=1 cull=0 blend=5,10 depthWrite=0
pass       edges: edges=1 cull=0 blend=5,10
pass       fill: cull=0 blend=5,10

[vertex]
out float along;

void vertex() {
    along = uv0.x;
    gl_Position = inPicture(wayTo(position));
    if (_Behind == 0) gl_Position.z = gl_Position.z * 0.05 - gl_Position.w * 0.95; // in front of all things
#ifdef PASS_shade
    gl_Position.xy += vec2(1, -1) * 2 * size.zw * gl_Position.w; // a pixel beside
#endif
}

[fragment]
in float along;
out vec4 result;

void fragment() {
    if (_Tiling > 0 && fract(along * _Tiling) > 0.5) discard;
#ifdef PASS_shade
    result = vec4(0, 0, 0, 0.6 * _Color.a);
#else
    result = _Color;
#endif
}
