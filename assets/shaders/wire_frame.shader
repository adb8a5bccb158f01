shader     Morwent/IDE/Gizmo/WireFrame
queue      3900, RenderType Transparent
uses       standing.glsl
// The edges of a thing, a little nearer than its surface, which would break them. A dark line beside each bright one lets
// them be seen on any ground.
color      _Color = 1 0.75 0.2 1
pass       shade: edges=1 cull=0 depthWrite=0 blend=5,10
pass       edges: edges=1 cull=0 depthWrite=0 blend=5,10

[vertex]
void vertex() {
    gl_Position = inPicture(standing());
    gl_Position.z -= 0.0002 * gl_Position.w;
#ifdef PASS_shade
    gl_Position.xy += vec2(1, -1) * 2 * size.zw * gl_Position.w; // a pixel beside
#endif
}

[fragment]
out vec4 result;
void fragment() {
#ifdef PASS_shade
    result = vec4(0, 0, 0, 0.6);
#else
    result = _Color;
#endif
}
