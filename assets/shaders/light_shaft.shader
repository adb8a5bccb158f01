// Light that falls past things, towards the viewer.
shader     Post/LightShaft
vector     _Sun = 0 0 0 0
float      _Length = 1
float      _Threshold = 0
float      _DepthRange = 50
float      _Radius = 1
float      _Darkness = 1
vector     _Tint = 1 1 1 0
texture2D  _ShaftsTex = black
uses       post.glsl depth.glsl

pass       open: cull=0 depthTest=8 depthWrite=0
pass       draw: cull=0 depthTest=8 depthWrite=0
pass       add: cull=0 depthTest=8 depthWrite=0

[fragment]
#ifdef PASS_open
// What is far enough away lets light through; alpha says how much.
void fragment() {
    float away = distanceOf(textureLod(_CameraDepthTexture, uv, 0).r);
    float open = clamp(away / max(_DepthRange, 1e-3), 0, 1);
    open *= open;
    vec2 from = (uv - _Sun.xy) * vec2(size.x / size.y, 1);
    float near = clamp(1 - length(from) / max(_Radius, 1e-3), 0, 1);
    vec3 seen = min(texture(_MainTex, uv).rgb, 4);
    float bright = max(lightness(seen) - _Threshold, 0) / max(lightness(seen), 1e-4);
    result = vec4(seen * bright * near * near * open, open);
}
#endif

#ifdef PASS_draw
// Drawn out, away from the sun. The rounds before have filled the gaps between the samples.
void fragment() {
    vec2 way = (_Sun.xy - uv) * _Length;
    vec4 sum = vec4(0);
    for (int i = 0; i < 12; ++i) sum += textureLod(_MainTex, uv + way * (i / 12.0), 0);
    result = sum / 12;
}
#endif

#ifdef PASS_add
void fragment() {
    vec4 shafts = texture(_ShaftsTex, uv), seen = texture(_MainTex, uv);
    float shade = mix(1, mix(_Darkness, 1, shafts.a), _Sun.z);
    result = vec4(seen.rgb * shade + shafts.rgb * _Tint.rgb * _Sun.z, seen.a);
}
#endif
