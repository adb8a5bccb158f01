// The edges of _MainTex, without their steps.

// Software renderers work out all of this for each pixel, at an edge or not. So it reads whole pixels, which cost far less
// than what lies between them, and each of those around it once.
vec3 seen(ivec2 at) { return texelFetch(_MainTex, clamp(at, ivec2(0), textureSize(_MainTex, 0) - 1), 0).rgb; }
float light(vec3 color) { return sqrt(dot(color, vec3(0.299, 0.587, 0.114))); }

// A pixel at an edge takes as much of its neighbour beyond it as the edge cuts off: that follows from how far the edge's
// next steps are to both sides. Slanted edges, which have a step at every pixel, are blurred along their way. Nothing
// reaches further than a pixel, and the thinnest lines stay sharp, or small writing would break up.
vec3 smoothed(ivec2 here) {
    const ivec2 x = ivec2(1, 0), y = ivec2(0, 1);
    vec3 color = texelFetch(_MainTex, here, 0).rgb;
    vec3 north = seen(here + y), south = seen(here - y), east = seen(here + x), west = seen(here - x);
    float middle = light(color), n = light(north), s = light(south), e = light(east), w = light(west);
    float low = min(middle, min(min(n, s), min(e, w))), high = max(middle, max(max(n, s), max(e, w)));
    if (high - low < max(0.03, high * 0.12)) return color;

    vec3 northWest = seen(here + y - x), northEast = seen(here + y + x);
    vec3 southWest = seen(here - y - x), southEast = seen(here - y + x);
    float nw = light(northWest), ne = light(northEast), sw = light(southWest), se = light(southEast);
    bool level = abs(nw + sw - 2 * w) + 2 * abs(n + s - 2 * middle) + abs(ne + se - 2 * e) >=
                 abs(nw + ne - 2 * n) + 2 * abs(e + w - 2 * middle) + abs(sw + se - 2 * s);
    ivec2 along = level ? x : y, across = level ? y : x;
    float beyond = level ? n : e, before = level ? s : w;
    vec3 other = level ? north : east;
    bool line = (beyond - middle) * (before - middle) > 0; // no wider than the pixel
    if (abs(before - middle) > abs(beyond - middle)) {
        across = -across;
        beyond = before;
        other = level ? south : west;
    }
    float border = (middle + beyond) / 2, change = abs(beyond - middle) / 4;
    vec2 way, end; // to both sides
    for (int side = 0; side < 2; ++side)
        for (way[side] = 0.5; way[side] < 6; ++way[side]) {
            ivec2 next = here + along * int(way[side] + 0.5) * (side * 2 - 1);
            end[side] = (light(seen(next)) + light(seen(next + across))) / 2 - border;
            if (abs(end[side]) >= change) break;
        }
    int nearer = way.x < way.y ? 0 : 1;
    if (way.x + way.y > 2) {
        bool isCut = end[nearer] < 0 != middle < border;
        return isCut ? mix(color, other, 0.5 - way[nearer] / (way.x + way.y)) : color;
    }
    if (line) return color;
    vec2 slope = vec2(nw + ne - sw - se, nw + sw - ne - se);
    slope = clamp(slope / (min(abs(slope.x), abs(slope.y)) + 0.01), -1, 1) / 2;
    vec3 corners = slope.x * slope.y > 0 ? northEast + southWest : northWest + southEast;
    slope = abs(slope);
    return mix(mix(color, (east + west) / 2, slope.x), mix((north + south) / 2, corners / 2, slope.x), slope.y);
}
