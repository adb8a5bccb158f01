// Light from all directions, as nine numbers for each colour.
#pragma once
#include "stage/core/maths.h"

namespace stage {

struct SphericalHarmonics {
    // Red, green, blue; of 1, y, z, x, xy, yz, 3z² - 1, xz, x² - y².
    float at[3][9] = {};

    // The same light everywhere.
    static SphericalHarmonics of(const Color& light) { return of(light, light, light); }
    // From above, from the sides and from below.
    static SphericalHarmonics of(const Color& sky, const Color& equator, const Color& ground);

    // What a surface facing there receives.
    Color towards(const Vector3& normal) const;
};

} // namespace stage
