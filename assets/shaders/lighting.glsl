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
const float middle = max(looks / 2, 1); // how much it counts beside them
vec2 cornerOf(int i) { return vec2(i & 1, (i ^ i >> 1) & 1) * 2 - 1; }

#ifdef _VORKO_HARDWARE_VERY_LOW
const int sunMaps = 1;
#else
const int sunMaps = 4; // at most
#endif

// 1 in the sun, less in its shadow.
float sunlight(vec3 world, vec3 n) {
    float depth = -(view * vec4(world, 1)).z;
    if ((litBy >> 31) == 0u || shadow.x == 0 || depth > shadowEnds.w) return 1;
    // Software renderers read what has a fixed place once for many pixels.
    int map = 0;
    vec4 at = shadowMaps[0] * vec4(world + n * shadowSteps[0], 1);
    for (int i = 1; i < sunMaps; ++i)
        if (depth > shadowEnds[i - 1]) {
            map = i;
            at = shadowMaps[i] * vec4(world + n * shadowSteps[i], 1);
        }
    vec2 texel = 1 / vec2(textureSize(_SunShadows, 0).xy);
    float lit = texture(_SunShadows, vec4(at.xy, map, at.z));
    if (shadow.z > 0) {
        lit *= middle;
        for (int i = 0; i < looks; ++i)
            lit += texture(_SunShadows, vec4(at.xy + cornerOf(i) * texel, map, at.z));
        lit /= middle + looks;
    }
    float end = shadowEnds.w, fading = clamp((end - depth) / (end * 0.2), 0, 1);
    return mix(1, lit, shadow.y * fading);
}

// 1 in a lamp's light, less in its shadow.
float lamplight(Light lamp, vec3 world, vec3 n) {
    if (LEVEL < 500) return 1; // they cast none there, and software renderers would look all the same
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
        // By whole texels of the cube's side.
        vec3 right = part.x > max(part.y, part.z) ? vec3(0, 0, texel) : vec3(texel, 0, 0);
        vec3 up = part.y > max(part.x, part.z) ? vec3(0, 0, texel) : vec3(0, texel, 0);
        lit *= middle;
        for (int i = 0; i < looks; ++i) {
            vec2 corner = cornerOf(i);
            lit += texture(_LampShadows, vec4(way + right * corner.x + up * corner.y, lamp.shadow.x), depth);
        }
        lit /= middle + looks;
    }
    return mix(1, lit, lamp.shadow.y);
}

// 0 on what faces the viewer, up to 1 where it is seen from its side. Rounding makes two ways of length 1 more than alike, and
// below 0 no power is defined.
float atRim(vec3 n, vec3 look) { return clamp(1 + dot(n, look), 0, 1); }

// What a surface gives back: some of the light goes to all sides, some as off a mirror, the sharper the smoother it is.
struct Reflected {
    vec3 spread, shine;
};

bool isLitBy(Light light) {
    return (light.layers >> (litBy & 31u) & light.lightingLayers >> (litBy >> 5 & 31u) & 1u) != 0u;
}

vec3 shineOf(Light light, vec3 way, float strength, vec3 world, vec3 n, float smoothness) {
    float sharp = exp2(10 * smoothness + 1);
    float met = max(dot(n, normalize(way + normalize(viewer.xyz - world))), 0);
    return light.color.rgb * light.shape.z * strength * pow(met, sharp) * (sharp + 8) / 8;
}
void add(inout Reflected sum, Light light, vec3 way, float strength, vec3 world, vec3 n, float smoothness) {
    sum.spread += light.color.rgb * strength;
    if (smoothness > 0) sum.shine += shineOf(light, way, strength, world, n, smoothness);
}

void addSun(inout Reflected sum, vec3 world, vec3 n, float smoothness) {
    float strength = max(dot(n, -sun.direction.xyz), 0);
    if (shadow.w < 0 || !isLitBy(sun) || strength <= 0) return;
    sunlit = strength * sunshine * sunlight(world, n);
    add(sum, sun, -sun.direction.xyz, sunlit, world, n, smoothness);
}

void addLight(inout Reflected sum, Light light, vec3 world, vec3 n, float smoothness) {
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
    if (light.position.w != 1) strength *= lamplight(light, world, n);
    add(sum, light, way, strength, world, n, smoothness);
}

// Of all lights that reach the point.
Reflected directLight(vec3 world, vec3 n, float smoothness) {
    Reflected sum = Reflected(vec3(0), vec3(0));
    addSun(sum, world, n, smoothness);
    vec3 cell = floor((world - lightStart.xyz) * lightScale.xyz);
    bool outside = any(lessThan(cell, vec3(0))) || any(greaterThanEqual(cell, lightCells.xyz));
    int at = int(outside ? lightCells.w : dot(cell, vec3(1, lightCells.x, lightCells.x * lightCells.y)));
    int i = int(texelFetch(lightLists, at).x), end = int(texelFetch(lightLists, at + 1).x);
    if (i < end) // tested at its end, the loop saves software renderers a turn
        do addLight(sum, lightAt(int(texelFetch(lightLists, i).x)), world, n, smoothness);
        while (++i < end);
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
    sunshine = sunThroughClouds(world);
#ifdef _VORKO_HARDWARE_VERY_LOW // only what is metal or smooth shines there, and of all lights only the sun in it
    if (max(smoothness, metallic) < 0.5) smoothness = metallic = 0;
    Reflected direct = directLight(world, n, 0);
#else
    Reflected direct = directLight(world, n, smoothness);
#endif
    vec2 open = openness();
    direct.spread *= open.y;
    direct.shine *= open.y;
    vec3 soft = ambientLight(world, n), seen = color * (soft * open.x + direct.spread) * (1 - metallic);
    float shine = mix(smoothness, 1, metallic);
    // Once: drivers pass over a loop that no pixel needs, but not over a branch.
    for (bool shines = shine > 0; shines; shines = false) {
        vec3 look = normalize(world - viewer.xyz), way = reflect(look, n), part = mix(vec3(0.04), color, metallic);
#ifdef _VORKO_HARDWARE_VERY_LOW
        if (shadow.w >= 0) direct.shine = shineOf(sun, -sun.direction.xyz, sunlit, world, n, smoothness) * open.y;
#else
        soft = ambientLight(world, way);
#endif
        vec3 around = mirrored(world, way, smoothness, soft) * open.x;
        float grazing = pow(atRim(n, look), 5) * smoothness; // then everything is a mirror
        seen += shine * (mix(part, vec3(1), grazing) * around + part * direct.shine);
    }
#ifdef _DEBUG_VIEW
    vec3 light = ambientLight(world, n) * open.x + direct.spread, spread = color * light * (1 - metallic);
    vec3 sunny = shadow.w < 0 ? vec3(0) : sun.color.rgb * sunlit * open.y;
    vec3 away = reflect(normalize(world - viewer.xyz), n);
    findAspect(world, n, color, smoothness, metallic, open.x, mirrored(world, away, 1, ambientLight(world, away)), light,
               direct.spread - sunny, spread, seen - spread);
#endif
    return seen * styleOf(sunlit);
}
