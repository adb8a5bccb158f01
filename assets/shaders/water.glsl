// How water looks: clear at the shore, deep farther out, with waves, foam and the sun on it. A shader of water says
// `uses water.glsl`, blends by alpha and asks `waterAt`.
queue      2950, RenderType Transparent, ReadsDepth yes
color      _DepthGradientShallow = 0.2 0.74 0.74 1
color      _DepthGradientDeep = 0.04 0.29 0.5 1
float      _Waves = 1
uses       lighting.glsl depth.glsl

[fragment]
// Sharp crests that drift all ways, finer ones riding on the larger; and how steep they are where.
vec3 waves(vec2 at, float seconds) {
    float pixel = length(fwidth(at));
    vec2 way = vec2(0.8, 0.6), slope = vec2(0);
    float often = 0.5, high = 0.26, sum = 0;
    for (int i = 0; i < 5; ++i) {
        float phase = dot(at, way) * often + seconds * sqrt(often) * 1.6;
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

// `up` is the surface without waves. How much hides what lies below is the result's alpha.
vec4 waterAt(vec3 world, vec3 up) {
    vec3 look = world - viewer.xyz;
    float away = max(length(look), 1e-4);
    look /= away;
    float seen = max(-(view * vec4(world, 1)).z, 1e-4);
    float through = max(distanceBehind(), 0) * away / seen; // as light goes from what lies below
    float deep = through * max(abs(look.y), 0.1);

    vec3 wave = waves(world.xz, time.x) * _Waves;
    vec3 n = normalize(up - vec3(wave.x, 0, wave.y));
    if (dot(n, look) > 0) n = -n; // from below
    float grazing = pow(1 - max(dot(n, -look), 0), 5);

    vec3 color = mix(_DepthGradientShallow.rgb, _DepthGradientDeep.rgb, 1 - exp(-deep * 0.45));
    sunshine = sunThroughClouds(world);
    Reflected light = directLight(world, n, 0.85);
    vec3 result = color * (ambientLight(world, up) + light.spread);
    vec3 way = reflect(look, n), sky = mirrored(world, way, 0.9, ambientLight(world, way));
    result = mix(result, sky, 0.04 + 0.6 * grazing) + light.shine * 0.25;

    // Two lines of foam: one where the water ends, one that comes and goes before it.
    float lapping = deep + 0.3 * wave.z - 0.06;
    float coming = 0.28 + 0.1 * sin(time.x * 0.8);
    float foam = smoothstep(0.14, 0.04, lapping) + 0.6 * smoothstep(0.07, 0.01, abs(lapping - coming));
    result = mix(result, ambientLight(world, up) + light.spread, min(foam, 1) * 0.75);
    float clear = exp(-through * 0.4) * (1 - grazing);
    return vec4(result * styleOf(sunlit), max((1 - clear) * 0.96, min(foam, 1) * 0.75) * smoothstep(0, 0.05, deep));
}
