// Spots by chance, the same at the same place.
[fragment]
float chance(vec2 at) {
    at = fract(at * vec2(0.1031, 0.1030)) + 0.37;
    at += dot(at, at.yx + 33.33);
    return fract((at.x + at.y) * at.x);
}

// Soft spots, about a unit wide, from 0 to 1.
float patches(vec2 at) {
    vec2 cell = floor(at), part = at - cell;
    part *= part * (3 - 2 * part);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), part.x),
               mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), part.x), part.y);
}
