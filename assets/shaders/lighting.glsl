// What light makes of a surface in the air of its world.
keywords   _VORKO_HARDWARE_VERY_LOW _OCCLUSION
levels     500 700
texture2D  _OcclusionTex = white
uses       air.glsl baked_light.glsl reflections.glsl

[fragment]
uniform sampler2DArrayShadow _SunShadows;
uniform samplerCubeArrayShadow _LampShadows;
float sunshine = 1; // what reaches the surface of the sun's light, but for shadows
float sunlit = 0;   // then, what falls on it

#include "fall_off.glsl"

// From all sides, on a surface at that point of the world.
vec3 ambientLight(vec3 world, vec3 n) {
    vec3 light = roomLight(world, n, lightTowards(ambient, n));
#ifdef _VOLUMETRICGI_ON
    vec4 baked = bakedLight(world, n);
    light = mix(light, baked.rgb, baked.a);
#endif
    return light;
}

// How often soft shadows look beside the middle, and where: each second time across from the time before.
const int looks = LEVEL >= 700 ? 4 : LEVEL >= 500 ? 2 : 0;
vec2 cornerOf(int i) { return vec2(i & 1, (i ^ i >> 1) & 1) * 2 - 1; }

// 1 in the sun, less in its shadow.
float sunlight(vec3 world, vec3 n) {
    float depth = -(view * vec4(world, 1)).z;
    int map = int(dot(vec4(greaterThan(vec4(depth), shadowEnds)), vec4(1)));
    if ((litBy >> 31) == 0u || map >= int(shadow.x)) return 1;
    vec4 at = shadowMaps[map] * vec4(world + n * shadowSteps[map], 1);
    vec2 texel = 1 / vec2(textureSize(_SunShadows, 0).xy);
    float lit = texture(_SunShadows, vec4(at.xy, map, at.z));
    if (shadow.z > 0) {
        lit *= 2;
        for (int i = 0; i < looks; ++i)
            lit += texture(_SunShadows, vec4(at.xy + cornerOf(i) * texel, map, at.z));
        lit /= 2 + looks;
    }
    float end = shadowEnds.w, fading = clamp((end - depth) / (end * 0.2), 0, 1);
    return mix(1, lit, shadow.y * fading);
}

// 1 in a lamp's light, less in its shadow.
float lamplight(Light lamp, vec3 world, vec3 n) {
    if (lamp.shadow.x < 0 || (litBy >> 31) == 0u) return 1;
    vec3 way = world - lamp.position.xyz;
    vec3 part = abs(way);
    float texel = 2 * max(part.x, max(part.y, part.z)) / textureSize(_LampShadows, 0).x;
    way += n * texel * lamp.shadow.w;
    part = abs(way);
    float near = lamp.shadow.z, range = lamp.direction.w;
    float depth = range / (range - near) * (1 - near / max(part.x, max(part.y, part.z)));
    float lit = texture(_LampShadows, vec4(way, lamp.shadow.x), depth);
    if (lamp.color.w > 0) {
        vec3 right = normalize(cross(way, part.y > part.x ? vec3(1, 0, 0) : vec3(0, 1, 0)));
        vec3 up = normalize(cross(way, right));
        lit *= 2;
        for (int i = 0; i < looks; ++i) {
            vec2 corner = cornerOf(i) * texel;
            lit += texture(_LampShadows, vec4(way + right * corner.x + up * corner.y, lamp.shadow.x), depth);
        }
        lit /= 2 + looks;
    }
    return mix(1, lit, lamp.shadow.y);
}

// What a surface gives back: some of the light goes to all sides, some as off a mirror, the sharper the smoother it is.
struct Reflected {
    vec3 spread, shine;
};

bool isLitBy(Light light) {
    return (light.layers >> (litBy & 31u) & light.lightingLayers >> (litBy >> 5 & 31u) & 1u) != 0u;
}

void addLight(inout Reflected sum, int i, vec3 world, vec3 n, float smoothness) {
    Light light = lights[i];
    if (!isLitBy(light)) return;
    vec3 way = -light.direction.xyz;
    float strength = 1;
    if (light.position.w != 1) {
        way = light.position.xyz - world;
        float away = length(way);
        way /= max(away, 1e-4);
        strength = lampStrength(away, light.direction.w, light.shape.x, light.shape.y);
        if (light.position.w == 0) strength *= smoothstep(light.cone.x, light.cone.y, dot(-way, light.direction.xyz));
    }
    strength *= max(dot(n, way), 0);
    if (strength <= 0) return;
    if (i == int(shadow.w)) sunlit = strength *= sunshine * sunlight(world, n);
    if (light.position.w != 1) strength *= lamplight(light, world, n);
    sum.spread += light.color.rgb * strength;
    if (smoothness <= 0) return;
    float sharp = exp2(10 * smoothness + 1);
    float met = max(dot(n, normalize(way + normalize(viewer.xyz - world))), 0);
    sum.shine += light.color.rgb * light.shape.z * strength * pow(met, sharp) * (sharp + 8) / 8;
}

// Of all lights that reach the point.
Reflected directLight(vec3 world, vec3 n, float smoothness) {
    Reflected sum = Reflected(vec3(0), vec3(0));
    for (int i = 0; i < int(lightStart.w); ++i) addLight(sum, i, world, n, smoothness);
    vec3 cell = floor((world - lightStart.xyz) * lightScale.xyz);
    if (any(lessThan(cell, vec3(0))) || any(greaterThanEqual(cell, lightCells.xyz))) return sum;
    int at = int(dot(cell, vec3(1, lightCells.x, lightCells.x * lightCells.y)));
    for (uint i = lightLists[at]; i < lightLists[at + 1]; ++i) addLight(sum, int(lightLists[i]), world, n, smoothness);
    return sum;
}

// How much light from all sides reaches this pixel, and how much of the lamps' does: less in corners.
vec2 openness() {
#ifdef _OCCLUSION
    return texture(_OcclusionTex, gl_FragCoord.xy * size.zw).rg;
#else
    return vec2(1);
#endif
}

// A metal mirrors in its own colour and spreads nothing; all else mirrors a little, in white.
vec3 reflectedLight(vec3 color, vec3 world, vec3 n, float smoothness, float metallic) {
#ifdef _VORKO_HARDWARE_VERY_LOW // everything is dull there
    smoothness = metallic = 0;
#endif
    sunshine = sunThroughClouds(world);
    Reflected direct = directLight(world, n, smoothness);
    vec2 open = openness();
    direct.spread *= open.y;
    direct.shine *= open.y;
    vec3 seen = color * (ambientLight(world, n) * open.x + direct.spread) * (1 - metallic);
    float shine = mix(smoothness, 1, metallic);
    if (shine > 0) {
        vec3 look = normalize(world - viewer.xyz), way = reflect(look, n), part = mix(vec3(0.04), color, metallic);
        vec3 around = mirrored(world, way, smoothness, ambientLight(world, way)) * open.x;
        float grazing = pow(1 - max(dot(n, -look), 0), 5) * smoothness; // then everything is a mirror
        seen += shine * (mix(part, vec3(1), grazing) * around + part * direct.shine);
    }
#ifdef _DEBUG_VIEW
    vec3 light = ambientLight(world, n) * open.x + direct.spread, spread = color * light * (1 - metallic);
    vec3 sun = shadow.w < 0 ? vec3(0) : lights[int(shadow.w)].color.rgb * sunlit * open.y;
    vec3 away = reflect(normalize(world - viewer.xyz), n);
    findAspect(world, n, color, smoothness, metallic, open.x, mirrored(world, away, 1, ambientLight(world, away)), light,
               direct.spread - sun, spread, seen - spread);
#endif
    return seen * styleOf(sunlit);
}
