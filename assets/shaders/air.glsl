// What hangs in the air of a game's world. Most of it counts only once a game has asked for it.
uses       debug_view.glsl
keywords   _WORLD_AIR
float      _FogEnable = 1
texture2D  _Ramp = white
vector     heightFogParameter = 0 1 0 0
vector     heightFogFadeEnd = 0 0 0 0
color      heightFogColor = 0 0 0 1
vector     heightFogScattering = 0 0 0 0
texture2D  _CloudShadowNoiseTex = black
vector     _CloudShadowTexTillingOffset = 1 1 0 0
vector     _CloudShadowSmooth = 0 1 0 0
float      _CloudNoiseShadowStrength = 0
float      _CloudShadowCloudMix = 0
vector     _CloudDrift = 0 0 0 0
float      _GlobalShadowStrength = 1
float      _GlobalNdotLStrength = 0
float      _HorizonFade = 0

[fragment]
#ifdef _WORLD_AIR
// Tints the light, from shade to sun.
vec3 styleOf(float sunlit) { return textureLod(_Ramp, vec2(sunlit, 0.5), 0).rgb; }

// Part of the sun's light, where clouds leave some. Their shadows are never darker than the strength for all, and may
// count less in slanting light and towards the horizon.
float sunThroughClouds(vec3 world) {
    if (_CloudNoiseShadowStrength <= 0 || shadow.w < 0) return 1;
    vec2 drifted = _CloudDrift.xy + _CloudDrift.zw * time.x;
    vec2 clouds = texture(_CloudShadowNoiseTex, world.xz * _CloudShadowTexTillingOffset.xy - drifted).rg;
    float thick = mix(clouds.r, clouds.g, _CloudShadowCloudMix);
    vec2 edge = _CloudShadowSmooth.xy;
    float dark = clamp((thick - edge.x) / max(edge.y - edge.x, 1e-3), 0, 1) * min(_CloudNoiseShadowStrength, 1);
    dark = min(dark, _GlobalShadowStrength);
    float slant = max(-sun.direction.y, 0);
    float near = 100 / (100 + distance(world, viewer.xyz));
    float left = 1 - dark * mix(1, slant, _GlobalNdotLStrength) * mix(1, near, _HorizonFade);
    return left <= 1 ? max(left, 0) : 1; // games choose the clouds, and some of their numbers are none
}

// Fog that lies low and thins out upwards. Towards the sun it shines.
vec3 withLowFog(vec3 seen, vec3 world) {
    float density = heightFogParameter.x;
    if (density <= 0) return seen;
    vec3 way = world - viewer.xyz;
    float away = max(length(way), 1e-4);
    // From the viewer to the point, and how thick it is on average in between.
    vec2 high = clamp((vec2(viewer.y, world.y) - heightFogParameter.z) * min(heightFogParameter.y, 1e6), -10, 80);
    vec2 thick = exp(-high);
    float rise = high.y - high.x;
    float between = abs(rise) > 1e-3 ? (thick.x - thick.y) / rise : thick.x;
    float part = 1 - exp(-density * between * max(away - heightFogParameter.w, 0));
    float end = heightFogFadeEnd.y;
    if (end > 0) part *= clamp((end - away) / max(heightFogFadeEnd.x, 1e-3), 0, 1);

    vec3 color = heightFogColor.rgb;
    if (shadow.w >= 0) {
        float g = heightFogScattering.x, gg = heightFogScattering.y;
        float sunwards = -dot(way, sun.direction.xyz) / away;
        float scattered = (1 - gg) / pow(max(1 + gg - 2 * g * sunwards, 1e-3), 1.5) * heightFogScattering.z;
        color += sun.color.rgb * scattered;
    }
    return mix(seen, color, part > 0 ? min(part, 1) : 0);
}
#else
#define sunThroughClouds(world) 1
#define styleOf(sunlit) 1
#define withLowFog(seen, world) seen
#endif

// What is seen of a colour at that point of the world.
vec3 withAir(vec3 seen, vec3 world) {
#ifdef _DEBUG_VIEW
    return shownAspect();
#endif
    float part = clamp((distance(world, viewer.xyz) - fog.x) * fog.y, 0, 1) * fog.z;
    return mix(seen, mix(withLowFog(seen, world), fogColor.rgb, part), _FogEnable);
}
