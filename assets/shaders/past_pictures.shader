// Edges without steps: the last pictures of a camera were each drawn another part of a pixel aside, and what they come to
// is shown. _MOVED: the camera did, since the last ones. _SCALED: what is shown has another size.
shader     Post/PastPictures
keywords   _MOVED _SCALED
texture2DArray _Pictures = black
texture2D  _CameraDepthTexture = white
int        _Last = 0
int        _Before = 0
int        _CanBeStill = 0
vectors    _Places = 4
vectors    _Ways = 9
uses       grain.glsl

pass       keep: cull=0 depthTest=8 depthWrite=0
pass       join: cull=0 depthTest=8 depthWrite=0

[fragment]
#ifdef PASS_keep
#include "smooth.glsl"

// Colours as their roots, for which eight bits are enough.
vec3 root(vec3 light) { return sqrt(clamp(light, 0, 1)); }

// Alpha counts since when each picture has shown here what the one before did that was drawn as far aside: so long, nothing
// has changed. What moves would show its steps, so it is smoothed first. What has been still for a round, each picture having
// had its turn, is kept as it was drawn; after one more, all of them together have no steps.
bool isDrawn(float since) { return since > 7.5 / 255; }

void fragment() {
    ivec2 here = ivec2(gl_FragCoord.xy);
    vec3 drawn = root(texelFetch(_MainTex, here, 0).rgb), soft = root(smoothed(here));
    vec4 before = texelFetch(_Pictures, ivec3(here, _Before), 0);
    vec3 change = abs((isDrawn(before.a) ? drawn : soft) - before.rgb);
    bool same = _CanBeStill != 0 && all(lessThan(change, vec3(0.01)));
    float since = same ? texelFetch(_Pictures, ivec3(here, _Last), 0).a + 1. / 255 : 0;
    result = vec4(isDrawn(since) ? drawn : soft, since);
}
#endif

#ifdef PASS_join
// Software renderers leave nothing out for pixels that do not need it. So this reads whole pixels, and few of them, and loops
// have fixed ends: they are drawn out, and lists read as if they were single values.
ivec2 rim;
vec4 pixel(ivec2 at, int age) {
    return texelFetch(_Pictures, ivec3(clamp(at, ivec2(0), rim), _Places[age].z), 0);
}
float depth(ivec2 at) { return texelFetch(_CameraDepthTexture, clamp(at, ivec2(0), rim), 0).r; }
vec4 light(vec4 pixel, float part) { return vec4(pixel.rgb * pixel.rgb, 1) * part; }
float most(vec3 color) { return max(color.r, max(color.g, color.b)); }

// How much a pixel counts whose middle is so far away.
float near(vec2 away) {
#if defined(_MOVED) || defined(_SCALED)
    float part = max(1 - dot(away, away), 0);
    return part * part;
#else
    return 1; // each shows another part of the same pixel
#endif
}

void fragment() {
    rim = textureSize(_Pictures, 0).xy - 1;
    vec2 place = uv * (rim + 1), spot = place + _Places[0].xy;
    ivec2 here = ivec2(spot);
    vec4 now = pixel(here, 0), low = now, high = now, around = light(now, near(here + 0.5 - spot));
#ifdef _MOVED
    float front = depth(here); // edges move with what is in front
#endif
    for (int i = 0; i < 4; ++i) {
        ivec2 there = here + ivec2[](ivec2(1, 0), ivec2(-1, 0), ivec2(0, 1), ivec2(0, -1))[i];
        vec4 seen = pixel(there, 0);
        low = min(low, seen);
        high = max(high, seen);
#ifdef _SCALED
        around += light(seen, near(there + 0.5 - spot));
#endif
#ifdef _MOVED
        front = min(front, depth(there));
#endif
    }

    // The last ones add what is there now, too. So nothing that moves leaves a trace.
    bool still = low.a > 15.5 / 255; // then all count alike, or straight edges would be dotted
    vec4 sum = still ? light(now, 1) : around;
    vec3 darkest = vec3(1), brightest = vec3(0);
    for (int age = 1; age < 4; ++age) {
#ifdef _MOVED
        vec4 point = vec4(uv * 2 - 1, front * 2 - 1, 1);
        vec3 way = vec3(dot(_Ways[age * 3 - 3], point), dot(_Ways[age * 3 - 2], point), dot(_Ways[age * 3 - 1], point));
        vec2 spot = way.xy / way.z;
#else
        vec2 spot = place + _Places[age].xy;
#endif
        ivec2 there = ivec2(clamp(spot, vec2(0), vec2(rim)));
        vec4 seen = pixel(there, age), fitting = still ? seen : clamp(seen, low, high);
        float same = max(1 - 8 * most(abs(seen - fitting).rgb), 0);
        sum += light(fitting, still ? 1 : same * near(there + 0.5 - spot));
        darkest = min(darkest, seen.rgb);
        brightest = max(brightest, seen.rgb);
    }
    // What was not here before counts more, or sparks would be dim.
    float change = most(max(now.rgb - brightest, darkest - now.rgb));
    if (!still) sum += light(now, 10 * max(change - 0.1, 0));
    result = vec4(grained(sum.rgb / sum.a), texelFetch(_MainTex, min(here, rim), 0).a);
}
#endif
