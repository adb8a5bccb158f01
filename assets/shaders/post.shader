shader     Post/Colors
keywords   _BLOOM _ACES _FRINGES _LOOKUP _EXPOSURE

texture2D  _BloomTex = black
float      _Threshold = 1
float      _SoftKnee = 0.5
float      _Clamp = 65000
vector     _BloomTint = 0 0 0 0
float      _Spread = 0.7
texture2D  _ExposureTex = white
float      _LeastExposure = 0
float      _MostExposure = 1000
float      _Adapted = 1
vector     _Fringes = 0 0 0 0
int        _FixedDirection = 0
int        _Colors = 3
vector     _ColorFilter = 1 1 1 1
float      _Contrast = 1
float      _Saturation = 1
float      _Hue = 0
matrix     _Mixer
vector     _Lift = 0 0 0 0
vector     _Gamma = 1 1 1 0
vector     _Gain = 1 1 1 0
texture2D  _LookupTex = white
float      _Lookup = 0
vector     _VignetteColor = 0 0 0 0
uses       grain.glsl

pass       bright: cull=0 depthTest=8 depthWrite=0
pass       halve: cull=0 depthTest=8 depthWrite=0
pass       spread: cull=0 depthTest=8 depthWrite=0
pass       adapt: cull=0 depthTest=8 depthWrite=0 blend=5,10
pass       grade: cull=0 depthTest=8 depthWrite=0
pass       smooth: cull=0 depthTest=8 depthWrite=0

[fragment]
#ifdef PASS_bright
void fragment() {
    vec3 seen = min(blurred(_MainTex, 0.5), _Clamp);
    float most = max(seen.r, max(seen.g, seen.b)), knee = _Threshold * _SoftKnee + 1e-5;
    float soft = clamp(most - _Threshold + knee, 0, 2 * knee);
    result = vec4(seen * max(soft * soft / (4 * knee), most - _Threshold) / max(most, 1e-5), 1);
}
#endif

#ifdef PASS_halve
void fragment() { result = vec4(blurred(_MainTex, 1), 1); }
#endif

#ifdef PASS_spread
void fragment() { result = vec4(mix(texture(_MainTex, uv).rgb, blurred(_BloomTex, 0.5), _Spread), 1); }
#endif

#ifdef PASS_adapt
// Eyes need a while: alpha says how much of the way to the right exposure they have gone.
void fragment() {
    float sum = 0;
    for (int i = 0; i < 256; ++i)
        sum += log(max(lightness(textureLod(_MainTex, (vec2(i & 15, i >> 4) + 0.5) / 16, 0).rgb), 1e-3));
    float wanted = 0.18 / exp(sum / 256);
    result = vec4(vec3(clamp(wanted, _LeastExposure, _MostExposure)), _Adapted);
}
#endif

#ifdef PASS_grade
#ifdef _FRINGES
// A lens bends red light less than blue: towards the rim the colours part.
vec3 seenAt(vec2 uv) {
    vec2 away = uv * 2 - 1, way = _Fringes.xy;
    if (_FixedDirection == 0) way = mat2(way.x, way.y, -way.y, way.x) * away * dot(away, away);
    vec3 sum = vec3(0), parts = vec3(0);
    for (int i = 0; i < _Colors; ++i) {
        float at = (i + 0.5) / _Colors;
        vec3 part = max(vec3(1 - 2 * at, 1 - abs(2 * at - 1), 2 * at - 1), 0);
        sum += texture(_MainTex, uv - way * (at - 0.5)).rgb * part;
        parts += part;
    }
    return sum / parts;
}
#else
#define seenAt(uv) texture(_MainTex, uv).rgb
#endif

#include "colors.glsl"

#ifdef _LOOKUP
// A row of squares: red grows to the right, green upwards, blue from square to square.
vec3 lookedUp(vec3 c) {
    float side = textureSize(_LookupTex, 0).y;
    vec3 at = toLooks(clamp(c, 0, 1)) * (side - 1);
    float square = floor(at.z);
    vec2 spot = vec2(at.x + 0.5 + square * side, at.y + 0.5) / (side * vec2(side, 1));
    vec3 low = textureLod(_LookupTex, spot, 0).rgb;
    vec3 high = textureLod(_LookupTex, spot + vec2(square < side - 1 ? 1 / side : 0, 0), 0).rgb;
    return mix(c, mix(low, high, at.z - square), _Lookup);
}
#else
#define lookedUp(c) c
#endif

void fragment() {
    vec3 c = seenAt(uv);
#ifdef _BLOOM
    c += texture(_BloomTex, uv).rgb * _BloomTint.rgb;
#endif
#ifdef _EXPOSURE
    c *= texture(_ExposureTex, vec2(0.5)).r;
#endif
    c = mat3(_Mixer) * (c * _ColorFilter.rgb); // with the exposure
    c = 0.18 * pow(max(c, 1e-6) / 0.18, vec3(_Contrast)); // middle grey stays
    vec3 axis = vec3(0.57735);
    c = c * cos(_Hue) + cross(axis, c) * sin(_Hue) + axis * dot(axis, c) * (1 - cos(_Hue));
    c = max(mix(vec3(lightness(c)), c, _Saturation), 0);
    c = pow(max(c * _Gain.rgb + _Lift.rgb * (1 - min(c, 1)), 0), _Gamma.rgb);
#ifdef _ACES
    c = clamp(c * (2.51 * c + 0.03) / (c * (2.43 * c + 0.59) + 0.14), 0, 1);
#endif
    c = lookedUp(c);
    vec2 out_ = (uv - 0.5) * 2;
    c = mix(c, _VignetteColor.rgb, clamp(dot(out_, out_) * 0.5 * _VignetteColor.a, 0, 1));
    result = vec4(grained(c), texture(_MainTex, uv).a);
}
#endif

#ifdef PASS_smooth
#include "smooth.glsl"

void fragment() {
    ivec2 here = ivec2(uv * textureSize(_MainTex, 0));
    result = vec4(smoothed(here), texelFetch(_MainTex, here, 0).a);
}
#endif
