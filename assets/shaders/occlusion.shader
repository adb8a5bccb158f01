// How much light from all sides reaches what is seen: corners are darker than open ground.
shader     Post/Occlusion
float      _Radius = 1
float      _FallOff = 1
float      _Thickness = 0
float      _Intensity = 1
float      _DirectIntensity = 0
int        _Samples = 8
uses       post.glsl depth.glsl

pass       find: cull=0 depthTest=8 depthWrite=0
pass       soften: cull=0 depthTest=8 depthWrite=0
pass       show: cull=0 depthTest=8 depthWrite=0

[fragment]
#ifdef PASS_find
// As the camera sees it.
vec3 placeAt(vec2 at) {
    float away = distanceOf(textureLod(_CameraDepthTexture, at, 0).r);
    bool flat_ = projection[2][3] == 0;
    vec2 wide = (at * 2 - 1 + (flat_ ? -projection[3].xy : projection[2].xy)) / vec2(projection[0][0], projection[1][1]);
    return vec3(wide * (flat_ ? 1 : away), -away);
}

// Between neighbours of one surface, not over its edge.
vec3 slope(vec3 here, vec2 step) {
    vec3 ahead = placeAt(uv + step) - here, behind = here - placeAt(uv - step);
    return abs(ahead.z) < abs(behind.z) ? ahead : behind;
}

void fragment() {
    result = vec4(1);
    if (textureLod(_CameraDepthTexture, uv, 0).r >= 1) return;
    vec3 here = placeAt(uv);
    vec2 texel = 1 / vec2(textureSize(_CameraDepthTexture, 0));
    vec3 n = normalize(cross(slope(here, vec2(texel.x, 0)), slope(here, vec2(0, texel.y))));
    float seen = _Radius / (projection[2][3] == 0 ? 1 : -here.z);
    vec2 wide = min(seen * vec2(projection[0][0], projection[1][1]) / 2, 0.25);
    float sum = 0, turn = threshold(gl_FragCoord.xy) * 6.2832;
    for (int i = 0; i < _Samples; ++i) {
        float angle = i * 2.4 + turn;
        vec3 way = placeAt(uv + vec2(cos(angle), sin(angle)) * wide * ((i + 0.5) / _Samples)) - here;
        float away = max(length(way), 1e-4);
        float near = clamp((1 - away / _Radius) / max(_FallOff, 0.05), 0, 1);
        if (_Thickness > 0 && way.z > _Thickness) near = 0; // so far in front that it hides no light
        sum += max(dot(n, way) / away - 0.12, 0) * near;
    }
    float open = clamp(1 - 6 * _Intensity * sum / _Samples, 0, 1);
    result = vec4(open, mix(1, open, _DirectIntensity), -here.z, 1);
}
#endif

#ifdef PASS_soften
void fragment() {
    vec2 texel = 1 / vec2(textureSize(_MainTex, 0));
    vec4 middle = textureLod(_MainTex, uv, 0);
    vec3 sum = vec3(middle.rg, 1);
    for (int i = 0; i < 16; ++i) {
        vec3 near = textureLod(_MainTex, uv + (vec2(i & 3, i >> 2) - 1.5) * texel, 0).rgb;
        sum += vec3(near.rg, 1) * clamp(1 - abs(near.b - middle.b) / (0.05 * middle.b + 0.02), 0, 1);
    }
    result = vec4(sum.rg / sum.b, 0, 1);
}
#endif

#ifdef PASS_show
void fragment() { result = vec4(texture(_MainTex, uv).rrr, 1); }
#endif
