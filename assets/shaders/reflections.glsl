// What surfaces mirror of the world around them: the cube of the probe whose box they are in. Rooms with such a box may
// also have a light of their own.
keywords   _REFLECTIONS _ROOM_LIGHT

[fragment]
// What light from all sides gives a surface that faces this way.
vec3 lightTowards(vec4 light[9], vec3 n) {
    return max(light[0].rgb + light[1].rgb * n.y + light[2].rgb * n.z + light[3].rgb * n.x +
               light[4].rgb * (n.x * n.y) + light[5].rgb * (n.y * n.z) + light[6].rgb * (3 * n.z * n.z - 1) +
               light[7].rgb * (n.x * n.z) + light[8].rgb * (n.x * n.x - n.y * n.y), 0);
}

// How much a box counts so far from its middle: ever less outside.
float partOf(vec4 reach, vec3 from) { return clamp(1 - length(max(abs(from) - reach.xyz, 0)) / reach.w, 0, 1); }

#ifdef _ROOM_LIGHT
// From all sides, on a surface in a room.
vec3 roomLight(vec3 world, vec3 n, vec3 elsewhere) {
    float left = 1;
    vec3 sum = vec3(0);
    for (int i = 0; i < int(reflections.x) && left > 0; ++i) {
        vec3 from = world - reflectionBoxes[i].middle.xyz;
        float part = partOf(reflectionBoxes[i].reach, from) * reflectionBoxes[i].light.y * left;
        if (part <= 0) continue;
        sum += lightTowards(reflectionBoxes[i].ambient, n) * part;
        left -= part;
    }
    return sum + elsewhere * left;
}
#else
#define roomLight(world, n, elsewhere) elsewhere
#endif

#ifdef _REFLECTIONS
uniform samplerCubeArray _Reflections;

// What comes from that way, the softer the duller the surface is. Where no cube shows, its light still comes.
vec3 mirrored(vec3 world, vec3 way, float smoothness, vec3 elsewhere) {
    float level = (1 - smoothness) * 6, left = 1;
    vec3 sum = vec3(0);
    for (int i = 0; i < int(reflections.x) && left > 0; ++i) {
        ReflectionBox box = reflectionBoxes[i];
        vec3 from = world - box.middle.xyz;
        float part = partOf(box.reach, from) * left;
        if (part <= 0) continue;
        vec3 look = way;
        if (box.eye.w > 0) {
            vec3 ends = (mix(vec3(-1), vec3(1), greaterThan(way, vec3(0))) * box.reach.xyz - from) / way;
            look = world + way * max(min(ends.x, min(ends.y, ends.z)), 0) - box.eye.xyz;
        }
        vec3 seen = textureLod(_Reflections, vec4(look, box.middle.w), level).rgb * box.light.x;
        sum += (box.middle.w < 0 ? elsewhere : seen) * part;
        left -= part;
    }
    if (reflections.y >= 0) elsewhere = textureLod(_Reflections, vec4(way, 0), level).rgb * reflections.y;
    return sum + elsewhere * left;
}
#else
#define mirrored(world, way, smoothness, elsewhere) elsewhere
#endif
