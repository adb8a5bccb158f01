// Edges without steps: the last pictures of a camera were each drawn another part of a pixel aside, and what they come to
// is shown. _MOVED: the camera did, since the last ones. _SCALED: what is shown has another size.
shader     Post/PastPictures
keywords   _MOVED _SCALED
texture2DArray _Pictures = black
texture2D  _CameraDepthTexture = white
int        _Last = 0
int        _Before = 0
int        _CanBeStill = 0
vectors    _Places = 8
vectors    _Ways = 9
uses       grain.glsl

pass       keep: cull=0 depthTest=8 depthWrite=0
pass       join: cull=0 depthTest=8 depthWrite=0

[fragment]
#ifdef PASS_keep
// Colours as their roots, for which eight bits are enough. Alpha counts since when each picture has shown here what the one
// before did that was drawn as far aside: so long, nothing has changed.
void fragment() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec3 seen = sqrt(clamp(texelFetch(_MainTex, here, 0).rgb, 0, 1));
    vec3 change = abs(seen - texelFetch(_Pictures, ivec3(here, _Before), 0).rgb);
    bool same = _CanBeStill != 0 && max(change.r, max(change.g, change.b)) < 0.01;
    result = vec4(seen, same ? texelFetch(_Pictures, ivec3(here, _Last), 0).a + 1. / 255 : 0);
}
#endif

#ifdef PASS_join
// Software renderers leave nothing out for pixels that do not need it. So this reads whole pixels, and few of them, and loops
// have fixed ends: they are drawn out, and lists read as if they were single values.
ivec2 rim;
vec4 pixel(ivec2 at, int age) {
    return texelFetch(_Pictures, ivec3(clamp(at, ivec2(0), rim), _Places[age].z), 0);
}
vec4 light(vec4 pixel, float part) { return vec4(pixel.rgb * pixel.rgb, 1) * part; }

// How much a pixel counts whose middle is so far away.
float near(vec2 away) {
    float part = max(1 - dot(away, away), 0);
    return part * part;
}

void fragment() {
    rim = textureSize(_Pictures, 0).xy - 1;
    vec2 place = uv * (rim + 1), spot = place + _Places[0].xy, slope = vec2(0);
    ivec2 here = ivec2(spot);
    vec4 low = pixel(here, 0), high = low, sum = light(low, near(here + 0.5 - spot));
    for (int i = 0; i < 4; ++i) {
        ivec2 way = ivec2[](ivec2(1, 0), ivec2(-1, 0), ivec2(0, 1), ivec2(0, -1))[i];
        vec4 seen = pixel(here + way, 0);
        low = min(low, seen);
        high = max(high, seen);
        sum += light(seen, near(here + way + 0.5 - spot));
        slope += way * dot(seen.rgb, vec3(0.3, 0.6, 0.1));
    }

    // The last ones add what is there now, too. So nothing that moves leaves a trace.
    float known = 0;
#ifdef _MOVED
    vec4 point = vec4(uv * 2 - 1, texelFetch(_CameraDepthTexture, min(here, rim), 0).r * 2 - 1, 1);
#endif
    for (int age = 1; age < 4; ++age) {
#ifdef _MOVED
        vec3 way = vec3(dot(_Ways[age * 3 - 3], point), dot(_Ways[age * 3 - 2], point), dot(_Ways[age * 3 - 1], point));
        vec2 spot = way.xy / way.z;
        const float trust = 1;
#else
        vec2 spot = place + _Places[age].xy;
        const float trust = 0.5; // in what has moved by itself
#endif
        ivec2 there = ivec2(clamp(spot, vec2(0), vec2(rim)));
        vec4 seen = pixel(there, age), fitting = clamp(seen, low, high), other = abs(seen - fitting);
        float same = max(1 - 8 * max(other.r, max(other.g, other.b)), 0);
        sum += light(fitting, trust * same * near(there + 0.5 - spot));
        known += same / 3;
    }
    // What they did not know is smoothed along its edges.
    ivec2 along = abs(slope.x) > abs(slope.y) ? ivec2(0, 1) : ivec2(1, 0);
    float part = max(abs(slope.x), abs(slope.y)) > 0.06 ? 1 - known : 0;
    for (int i = 1; i < 3; ++i) sum += light(pixel(here + along * i, 0), part) + light(pixel(here - along * i, 0), part);

#ifndef _MOVED
    // Where all has been still for two rounds, the whole row shows it at its finest.
    vec4 all = vec4(0);
    for (int age = 0; age < 8; ++age) {
#ifdef _SCALED
        vec2 spot = place + _Places[age].xy;
        ivec2 there = ivec2(spot);
        all += light(pixel(there, age), near(1.5 * (there + 0.5 - spot)));
#else
        all += light(pixel(here, age), 1);
#endif
    }
    if (low.a > 15.5 / 255) sum = all;
#endif
    result = vec4(grained(sum.rgb / sum.a), texelFetch(_MainTex, min(here, rim), 0).a);
}
#endif
