// What lies out of focus grows into discs.
shader     Post/Focus
texture2D  _BlurredTex = black
int        _Bokeh = 0
float      _Start = 10
float      _End = 20
float      _Distance = 10
float      _Growth = 1
float      _Largest = 0.01
int        _Blades = 0
float      _Curvature = 1
float      _Rotation = 0
int        _Samples = 16
uses       post.glsl depth.glsl

pass       measure: cull=0 depthTest=8 depthWrite=0
pass       spread: cull=0 depthTest=8 depthWrite=0
pass       join: cull=0 depthTest=8 depthWrite=0

[fragment]
// How large a point becomes, as a part of the largest disc: above 0 behind the focus, below it before.
float discOf(float away) {
    if (_Bokeh == 0) return clamp((away - _Start) / max(_End - _Start, 1e-3), 0, 1);
    return clamp((1 - _Distance / max(away, 1e-3)) * _Growth, -1, 1);
}
float discHere() { return discOf(distanceOf(textureLod(_CameraDepthTexture, uv, 0).r)); }

#ifdef PASS_measure
void fragment() { result = vec4(min(blurred(_MainTex, 0.5), 60), discHere()); }
#endif

#ifdef PASS_spread
// How far the shutter's opening reaches that way.
float opening(float angle) {
    if (_Blades < 3) return 1;
    float part = 6.2832 / _Blades;
    float edge = cos(part / 2) / cos(mod(angle + _Rotation, part) - part / 2);
    return mix(edge, 1, _Curvature);
}

void fragment() {
    vec2 largest = _Largest * vec2(size.y / size.x, 1);
    float here = texture(_MainTex, uv).a, before = 0;
    vec4 sum = vec4(0);
    for (int i = 0; i < _Samples; ++i) {
        float away = sqrt((i + 0.5) / _Samples), angle = i * 2.39996;
        vec4 near = textureLod(_MainTex, uv + vec2(cos(angle), sin(angle)) * away * opening(angle) * largest, 0);
        // What lies behind does not spill over what is sharp before it.
        float disc = near.a > 0 ? min(near.a, abs(here)) : -near.a;
        float part = clamp((disc - away) * 8 + 1, 0, 1);
        sum += vec4(near.rgb, 1) * part;
        before += near.a < 0 ? part : 0;
    }
    vec3 alone = texture(_MainTex, uv).rgb;
    result = vec4(sum.a > 0 ? sum.rgb / sum.a : alone, clamp(max(abs(here) * 3, before * 3 / _Samples), 0, 1));
}
#endif

#ifdef PASS_join
void fragment() {
    vec4 soft = texture(_BlurredTex, uv), seen = texture(_MainTex, uv);
    float disc = abs(discHere()) * 3;
    result = vec4(mix(seen.rgb, blurred(_BlurredTex, 0.7), clamp(max(disc, soft.a * step(0.3, soft.a)), 0, 1)), seen.a);
}
#endif
