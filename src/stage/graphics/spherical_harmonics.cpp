/*
 * Describes light by a curve over the height y of a direction, and evaluates it for a normal,
 * which must have length 1 for the y² identity to hold.
 */
#include "stage/graphics/spherical_harmonics.h"

namespace stage {

SphericalHarmonics SphericalHarmonics::of(const Color& sky, const Color& equator, const Color& ground) {
    SphericalHarmonics light;
    for (int i = 0; i < 3; ++i) {
        const float above = (&sky.r)[i], side = (&equator.r)[i], below = (&ground.r)[i];
        // side + y * (above - below) / 2 + y² * bend; y² in terms of the basis is 1/3 - (3z² - 1) / 6 - (x² - y²) / 2.
        const float bend = (above + below) / 2 - side;
        // Sky 1 with equator and ground 0 gives 1/6, 1/2, -1/12 and -1/4; straight up these sum to
        // 1, straight down to 0.
        light.at[i][0] = side + bend / 3;
        light.at[i][1] = (above - below) / 2;
        light.at[i][6] = -bend / 6;
        light.at[i][8] = -bend / 2;
    }
    return light;
}

Color SphericalHarmonics::towards(const Vector3& n) const {
    const float basis[9] = {
        1, n.y, n.z, n.x, n.x * n.y, n.y * n.z, 3 * n.z * n.z - 1, n.x * n.z, n.x * n.x - n.y * n.y};
    Color light;
    for (int i = 0; i < 3; ++i) {
        float& channel = (&light.r)[i];
        for (int k = 0; k < 9; ++k) channel += at[i][k] * basis[k];
        channel = channel > 0 ? channel : 0;
    }
    return light;
}

} // namespace stage
