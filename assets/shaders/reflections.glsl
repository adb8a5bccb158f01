// What surfaces mirror of the world around them: the cube of the probe whose box they are in.
keywords   _REFLECTIONS

[fragment]
#ifdef _REFLECTIONS
uniform samplerCubeArray _Reflections;

// What comes from that way, the softer the duller the surface is. Where no cube shows, its light still comes.
vec3 mirrored(vec3 world, vec3 way, float smoothness, vec3 elsewhere) {
    float level = (1 - smoothness) * 6, left = 1;
    vec3 sum = vec3(0);
    for (int i = 0; i < int(reflections.x) && left > 0; ++i) {
        ReflectionBox box = reflectionBoxes[i];
        vec3 from = world - box.middle.xyz;
        float part = clamp(1 - length(max(abs(from) - box.reach.xyz, 0)) / box.reach.w, 0, 1) * left;
        if (part <= 0) continue;
        vec3 look = way;
        if (box.eye.w > 0) {
            vec3 ends = (mix(vec3(-1), vec3(1), greaterThan(way, vec3(0))) * box.reach.xyz - from) / way;
            look = world + way * max(min(ends.x, min(ends.y, ends.z)), 0) - box.eye.xyz;
        }
        sum += textureLod(_Reflections, vec4(look, box.middle.w), level).rgb * box.light.x * part;
        left -= part;
    }
    if (reflections.y >= 0) elsewhere = textureLod(_Reflections, vec4(way, 0), level).rgb * reflections.y;
    return sum + elsewhere * left;
}
#else
#define mirrored(world, way, smoothness, elsewhere) elsewhere
#endif
