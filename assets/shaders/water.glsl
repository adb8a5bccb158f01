// How water looks: clear at the shore, deep farther out, with waves, foam and the sun on it. A shader of water says
// `uses water.glsl`, blends by alpha and asks `waterAt`.
queue      2950, RenderType Transparent, ReadsDepth yes
color      _ShallowColor = 0.3 0.72 0.7 1
color      _DeepColor = 0.03 0.2 0.36 1
float      _Waves = 1
uses       lighting.glsl depth.glsl

[fragment]
// Sharp crests that drift all ways, finer ones riding on the larger; and how steep they are where.
vec3 waves(vec2 at, float seconds) {
    float pixel = length(fwidth(at));
    vec2 way = vec2(0.8, 0.6), slope = vec2(0);
    float often = 0.5, high = 0.16, sum = 0;
    for (int i = 0; i < 6; ++i) {
        float phase = dot(at, way) * often + seconds * sqrt(often) * 1.6;
        float seen = high * clamp(1.5 - often * pixel, 0, 1); // those finer than a pixel would flicker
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

    vec3 color = mix(_ShallowColor.rgb, _DeepColor.rgb, 1 - exp(-deep * 0.45));
    Reflected light = directLight(world, n, 0.85);
    vec3 result = color * (ambientLight(up) + light.spread);
    vec3 sky = ambientLight(reflect(look, n));
    result = mix(result, sky, 0.04 + 0.7 * grazing) + light.mirrored * 0.25;

    float foam = smoothstep(0.55, 0.2, deep + 0.18 * sin(time.x * 0.9 + wave.z * 30) - wave.z);
    result = mix(result, ambientLight(up) + light.spread, foam * 0.8);
    float clear = exp(-through * 0.55) * (1 - grazing);
    return vec4(result, max((1 - clear) * 0.96, foam * 0.8) * smoothstep(0, 0.06, deep));
}
