// How water looks: clear at the shore, deep farther out, with waves, foam and the sun on it. A shader of water says
// `uses water.glsl`, blends by alpha and asks `waterAt`, or `waterFromBelow` for its other side.
//
// From `_DepthMaxDistance` on it has the deep colour. Where it is less deep than `_ShoreMaxDistance` it foams, but for
// what is thinner than `_ShoreCutoff`, of 0 to 1. `_FadeStrength` says how soon things in it fade from sight.
queue      2950, RenderType Transparent, ReadsDepth yes
color      _DepthGradientShallow = 0.2 0.74 0.74 1
color      _DepthGradientDeep = 0.04 0.29 0.5 1
color      _FoamColor = 1 1 1 1
float      _DepthMaxDistance = 8
float      _FadeStrength = 1
float      _ShoreMaxDistance = 0.6
float      _ShoreCutoff = 0.3
float      _Transparency = 1
float      _Waves = 1
uses       lighting.glsl depth.glsl patches.glsl

[fragment]
// Sharp crests that drift all ways, finer ones riding on the larger; and how steep they are where.
vec3 waves(vec2 at, float pixel) {
    vec2 way = vec2(0.8, 0.6), slope = vec2(0);
    float often = 0.5, high = 0.26, sum = 0;
    for (int i = 0; i < 5; ++i) {
        float phase = dot(at, way) * often + time.x * sqrt(often) * 1.6;
        float seen = high * clamp(1.5 - often * pixel, 0, 1);
        if (seen <= 0) break; // those finer than a pixel would flicker
        float crest = exp(sin(phase) - 1), steep = crest * cos(phase);
        sum += crest * seen;
        slope += way * (steep * often * seen);
        at -= way * (steep * 0.35 / often);
        way = mat2(-0.737, 0.676, -0.676, -0.737) * way;
        often *= 1.55;
        high *= 0.62;
    }
    return vec3(slope, sum);
}

// Lines that drift and join: 0 on them, up to 1 between them. `blurred` is 1 where they are finer than a pixel, and would
// flicker.
float net(vec2 at, float blurred) {
    vec2 drift = vec2(0.06, -0.045) * time.x;
    vec2 bent = at * 1.3 + 0.8 * vec2(patches(at * 0.9 + drift), patches(at * 0.9 - drift + 17));
    float between = min(abs(patches(bent + drift) - patches(bent * 2.1 - drift + 5)) * 2.5, 1);
    return mix(between, 0.4, clamp(blurred, 0, 1));
}

// How much foam there is, `off` the shore: 0 there, 1 where the last ends. It comes in with waves, one after the other,
// here earlier, there later. Behind them it gets holes, until a lace is left.
float foamAt(vec2 at, float off, float blurred) {
    float foam = 0;
    while (off < 1) { // once: drivers pass over a loop that no pixel needs, but not over a branch
        float thick = 1.2 * smoothstep(0.25, 0, off), late = 0.9 * patches(at * 0.06) + 0.12 * patches(at * 0.4);
        for (int i = 0; i < 2; ++i) {
            float run = fract(time.x * 0.1 + late + 0.5 * i), behind = off - 1 + run;
            float front = smoothstep(-0.06, 0, behind) * exp(-4 * max(behind, 0));
            thick = max(thick, front * smoothstep(0, 0.4, run) * smoothstep(1, 0.85, run));
        }
        foam = smoothstep(_ShoreCutoff, _ShoreCutoff + 0.5, thick * (1.2 - net(at, blurred)));
        off = 1;
    }
    return foam;
}

// `up` is the surface without waves. How much hides what lies below is the result's alpha.
vec4 waterAt(vec3 world, vec3 up) {
    vec3 look = world - viewer.xyz;
    float away = max(length(look), 1e-4);
    look /= away;
    float seen = max(-(view * vec4(world, 1)).z, 1e-4);
    float through = max(distanceBehind(), 0) * away / seen; // as light goes from what lies below
    float deep = through * max(abs(look.y), 0.1);

    float pixel = length(fwidth(world.xz));
    vec3 wave = waves(world.xz, pixel) * _Waves;
    vec3 n = normalize(up - vec3(wave.x, 0, wave.y));
    if (dot(n, look) > 0) n = -n; // from the other side
    float grazing = pow(atRim(n, look), 5);

    float part = clamp(deep / max(_DepthMaxDistance, 1e-3), 0, 1);
    vec3 color = mix(_DepthGradientDeep.rgb, _DepthGradientShallow.rgb, pow(1 - part, 3));
    sunshine = sunThroughClouds(world);
    Reflected light = directLight(world, n, 0.85);
    vec3 all = ambientLight(world, up) + light.spread, result = color * all;
    vec3 way = reflect(look, n), sky = mirrored(world, way, 0.9, ambientLight(world, way));
    result = mix(result, sky, 0.04 + 0.6 * grazing) + light.shine * 0.25;

    float shore = max(_ShoreMaxDistance, 1e-3), off = (deep + 0.25 * wave.z - min(shore, 0.06)) / shore;
    float steep = fwidth(off); // much more where something ends than where it goes down
    float foam = 0.85 * foamAt(world.xz, off, max(2 * pixel - 0.4, steep < 0.5 ? 3 * steep : 0));
    result = mix(result, _FoamColor.rgb * all, foam);
    float clear = exp(-through * 0.4 * max(_FadeStrength, 0)) * (1 - grazing);
    float hides = max((1 - clear) * 0.96, foam) * smoothstep(0, 0.05, deep);
    return vec4(result * styleOf(sunlit), hides * _Transparency);
}

// Who dives sees the world above through a window overhead. Round it the waves mirror the water below them, which hides
// them farther away.
vec4 waterFromBelow(vec3 world, vec3 up) {
    vec3 look = world - viewer.xyz;
    float away = max(length(look), 1e-4), pixel = length(fwidth(world.xz));
    look /= away;
    vec3 wave = waves(world.xz, pixel) * _Waves;
    vec3 n = normalize(vec3(wave.x, 0, wave.y) - up);
    vec3 way = refract(look, n, 1.33) + 1e-3 * up; // there is none where all is mirrored
    float lines = pow(1 - net(world.xz * 0.7, 1.4 * pixel - 0.4), 3);
    float steep = dot(n, -look), window = smoothstep(0.6, 0.72, steep + 0.06 * lines);
    float clear = exp(-away * 0.05 * max(_FadeStrength, 0));

    sunshine = sunThroughClouds(world);
    vec3 light = ambientLight(world, up) + directLight(world, up, 0).spread;
    vec3 deep = _DepthGradientDeep.rgb * light, shallow = _DepthGradientShallow.rgb * light;
    vec3 mirror = mix(deep, shallow, clamp(0.5 * steep + 0.4 * lines + 0.3 * wave.z, 0, 1));
    vec3 sky = mirrored(world, way, 0.9, ambientLight(world, way)) * mix(_DepthGradientShallow.rgb, vec3(1.5), 0.7);
    vec3 result = mix(deep * 0.8, mix(mirror, sky, window), clear);
    return vec4(result * styleOf(sunlit), (1 - 0.6 * window * clear) * _Transparency);
}
