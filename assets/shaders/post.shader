shader     Post
keywords   _BLOOM _ACES

texture2D  _MainTex = black
texture2D  _BloomTex = black
vector     _BloomFilter = 1 0.5 65000 0.7
vector     _BloomTint = 0 0 0 0
vector     _ColorFilter = 1 1 1 1
vector     _Adjust = 1 1 0 0
vector     _VignetteColor = 0 0 0 0
vector     _Texel = 0 0 0 0

pass       bright: cull=0 depthTest=8 depthWrite=0
pass       blur: cull=0 depthTest=8 depthWrite=0
pass       spread: cull=0 depthTest=8 depthWrite=0
pass       grade: cull=0 depthTest=8 depthWrite=0
pass       smooth: cull=0 depthTest=8 depthWrite=0

[vertex]
out vec2 uv;

void vertex() {
    uv = uv0.xy;
    gl_Position = vec4(position.xy, 0, 1);
}

[fragment]
in vec2 uv;
out vec4 result;

vec3 blurred(sampler2D source, float radius) {
    vec2 step = _Texel.xy * radius;
    return (texture(source, uv + step).rgb + texture(source, uv - step).rgb +
            texture(source, uv + vec2(step.x, -step.y)).rgb + texture(source, uv - vec2(step.x, -step.y)).rgb) / 4;
}

#ifdef PASS_bright
void fragment() {
    vec3 seen = min(blurred(_MainTex, 0.5), _BloomFilter.z);
    float most = max(seen.r, max(seen.g, seen.b)), threshold = _BloomFilter.x, knee = threshold * _BloomFilter.y + 1e-5;
    float soft = clamp(most - threshold + knee, 0, 2 * knee);
    result = vec4(seen * max(soft * soft / (4 * knee), most - threshold) / max(most, 1e-5), 1);
}
#endif

#ifdef PASS_blur
void fragment() { result = vec4(blurred(_MainTex, 1), 1); }
#endif

#ifdef PASS_spread
void fragment() { result = vec4(mix(texture(_MainTex, uv).rgb, blurred(_BloomTex, 0.5), _BloomFilter.w), 1); }
#endif

#ifdef PASS_grade
void fragment() {
    vec4 seen = texture(_MainTex, uv);
    vec3 c = seen.rgb;
#ifdef _BLOOM
    c += texture(_BloomTex, uv).rgb * _BloomTint.rgb;
#endif
    c *= _ColorFilter.rgb; // with the exposure
    c = 0.18 * pow(max(c, 1e-6) / 0.18, vec3(_Adjust.x)); // middle grey stays
    vec3 axis = vec3(0.57735);
    c = c * cos(_Adjust.z) + cross(axis, c) * sin(_Adjust.z) + axis * dot(axis, c) * (1 - cos(_Adjust.z));
    c = max(mix(vec3(dot(c, vec3(0.2126, 0.7152, 0.0722))), c, _Adjust.y), 0);
#ifdef _ACES
    c = clamp(c * (2.51 * c + 0.03) / (c * (2.43 * c + 0.59) + 0.14), 0, 1);
#endif
    vec2 out_ = (uv - 0.5) * 2;
    c = mix(c, _VignetteColor.rgb, clamp(dot(out_, out_) * 0.5 * _VignetteColor.a, 0, 1));
    result = vec4(c, seen.a);
}
#endif

#ifdef PASS_smooth
float light(vec3 c) { return sqrt(dot(c, vec3(0.299, 0.587, 0.114))); }

// Blurs along edges: across them the steps of single pixels vanish.
void fragment() {
    vec4 seen = texture(_MainTex, uv);
    vec2 t = _Texel.xy;
    float middle = light(seen.rgb), a = light(texture(_MainTex, uv + vec2(-t.x, t.y)).rgb),
          b = light(texture(_MainTex, uv + t).rgb), c = light(texture(_MainTex, uv - t).rgb),
          d = light(texture(_MainTex, uv + vec2(t.x, -t.y)).rgb);
    float low = min(middle, min(min(a, b), min(c, d))), high = max(middle, max(max(a, b), max(c, d)));
    result = seen;
    if (high - low < max(0.03, high * 0.12)) return;
    vec2 along = vec2(a + b - c - d, a + c - b - d);
    along = clamp(along / (min(abs(along.x), abs(along.y)) + max((a + b + c + d) / 32, 0.008)), -8, 8) * t;
    vec3 near = (texture(_MainTex, uv - along / 6).rgb + texture(_MainTex, uv + along / 6).rgb) / 2;
    vec3 wide = near / 2 + (texture(_MainTex, uv - along / 2).rgb + texture(_MainTex, uv + along / 2).rgb) / 4;
    float l = light(wide);
    result.rgb = l < low || l > high ? near : wide;
}
#endif
