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
// Software renderers work out all of this for each pixel, at an edge or not. So it reads whole pixels, which cost far less
// than what lies between them, and each of those around it once.
vec3 seen(ivec2 at) { return texelFetch(_MainTex, clamp(at, ivec2(0), textureSize(_MainTex, 0) - 1), 0).rgb; }
float light(vec3 color) { return sqrt(dot(color, vec3(0.299, 0.587, 0.114))); }

// A pixel at an edge takes as much of its neighbour beyond it as the edge cuts off: that follows from how far the edge's
// next steps are to both sides. Slanted edges, which have a step at every pixel, are blurred along their way. Nothing
// reaches further than a pixel, and the thinnest lines stay sharp, or small writing would break up.
void fragment() {
    ivec2 here = ivec2(uv * textureSize(_MainTex, 0)), x = ivec2(1, 0), y = ivec2(0, 1);
    result = texelFetch(_MainTex, here, 0);
    vec3 north = seen(here + y), south = seen(here - y), east = seen(here + x), west = seen(here - x);
    float middle = light(result.rgb), n = light(north), s = light(south), e = light(east), w = light(west);
    float low = min(middle, min(min(n, s), min(e, w))), high = max(middle, max(max(n, s), max(e, w)));
    if (high - low < max(0.03, high * 0.12)) return;

    vec3 northWest = seen(here + y - x), northEast = seen(here + y + x);
    vec3 southWest = seen(here - y - x), southEast = seen(here - y + x);
    float nw = light(northWest), ne = light(northEast), sw = light(southWest), se = light(southEast);
    bool level = abs(nw + sw - 2 * w) + 2 * abs(n + s - 2 * middle) + abs(ne + se - 2 * e) >=
                 abs(nw + ne - 2 * n) + 2 * abs(e + w - 2 * middle) + abs(sw + se - 2 * s);
    ivec2 along = level ? x : y, across = level ? y : x;
    float beyond = level ? n : e, before = level ? s : w;
    vec3 other = level ? north : east;
    bool line = (beyond - middle) * (before - middle) > 0; // no wider than the pixel
    if (abs(before - middle) > abs(beyond - middle)) {
        across = -across;
        beyond = before;
        other = level ? south : west;
    }
    float border = (middle + beyond) / 2, change = abs(beyond - middle) / 4;
    vec2 way, end; // to both sides
    for (int side = 0; side < 2; ++side)
        for (way[side] = 0.5; way[side] < 6; ++way[side]) {
            ivec2 next = here + along * int(way[side] + 0.5) * (side * 2 - 1);
            end[side] = (light(seen(next)) + light(seen(next + across))) / 2 - border;
            if (abs(end[side]) >= change) break;
        }
    int nearer = way.x < way.y ? 0 : 1;
    if (way.x + way.y > 2) {
        if (end[nearer] < 0 != middle < border)
            result.rgb = mix(result.rgb, other, 0.5 - way[nearer] / (way.x + way.y));
        return;
    }
    if (line) return;
    vec2 slope = vec2(nw + ne - sw - se, nw + sw - ne - se);
    slope = clamp(slope / (min(abs(slope.x), abs(slope.y)) + 0.01), -1, 1) / 2;
    vec3 corners = slope.x * slope.y > 0 ? northEast + southWest : northWest + southEast;
    slope = abs(slope);
    result.rgb = mix(mix(result.rgb, (east + west) / 2, slope.x),
                     mix((north + south) / 2, corners / 2, slope.x), slope.y);
}
#endif
