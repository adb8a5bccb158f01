// How avatars come into a game: of small cubes, which shine while they are new. They are built up from their feet, or,
// with the second keyword, all over at once.
keywords   _CHARACTER_BORN_EFFECT _CHARACTER_BORN_EFFECT_FULL
float      _BornAt = 0

[fragment]
#if defined(_CHARACTER_BORN_EFFECT) || defined(_CHARACTER_BORN_EFFECT_FULL)
in vec3 within; // the figure, from its feet on

// Leaves out what is not there yet. What the rest shines with.
vec3 birthLight() {
    float chance = fract(sin(dot(floor(within * 24 + 0.31), vec3(12.9898, 78.233, 37.719))) * 43758.547);
#ifdef _CHARACTER_BORN_EFFECT_FULL
    float turn = 0.8 * chance;
#else
    float turn = 0.5 * clamp(within.y, 0, 2) + 0.2 * chance;
#endif
    float age = time.x - _BornAt - turn;
    if (age < 0) discard;
    float fresh = max(1 - age / 0.5, 0);
    return vec3(0.4, 0.8, 1.2) * fresh * fresh;
}
#else
#define birthLight() vec3(0)
#endif
