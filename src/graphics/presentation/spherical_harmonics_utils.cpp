/*
 * Turns a sky, equator and ground colour into nine coefficients per colour channel, then packs
 * them into seven vectors for shaders. Baking adds up samples from the faces of a cube; packing
 * regroups the sums by the terms of x, y and z that they multiply.
 */
#include "graphics/presentation/spherical_harmonics_utils.h"

namespace graphics::SphericalHarmonicsUtils {

using stage::SphericalHarmonics;
using stage::Vector3;
using stage::Vector4;

SphericalHarmonics BakeFromGradient(const Vector4& sky, const Vector4& equator, const Vector4& ground) {
    SphericalHarmonics sh;
    // Four points on each face, all as far from the middle: each stands for a 24th of all directions.
    for (int face = 0; face < 6; ++face)
        for (int corner = 0; corner < 4; ++corner) {
            float at[3];
            // Faces 2 and 3 are up and down. Face 3 with corner 1 gives (0.5, -1, -0.5) before
            // normalizing.
            at[face / 2] = face % 2 ? -1 : 1;
            at[(face / 2 + 1) % 3] = corner % 2 ? -0.5f : 0.5f;
            at[(face / 2 + 2) % 3] = corner / 2 ? -0.5f : 0.5f;
            const auto [x, y, z] = normalized(Vector3{at[0], at[1], at[2]});
            // The basis, and what a surface receives of it.
            const float parts[9] = {0.282095f * 0.282095f,
                                    0.488603f * 0.325735f * y,
                                    0.488603f * 0.325735f * z,
                                    0.488603f * 0.325735f * x,
                                    1.092548f * 0.273137f * x * y,
                                    1.092548f * 0.273137f * y * z,
                                    0.946175f * 0.078848f * (z * z - 1.f / 3),
                                    1.092548f * 0.273137f * x * z,
                                    0.546274f * 0.136569f * (x * x - y * y)};
            const Vector4& color = face == 2 ? sky : face == 3 ? ground : equator;
            for (int k = 0; k < 9; ++k) {
                // The 24 shares make up the full sphere of 4 pi. With one colour on all sides the
                // first coefficient becomes that colour, as 0.0796 * 4 * pi is about 1, and the
                // others cancel out.
                const float share = parts[k] * 4 * stage::pi / 24;
                sh.at[0][k] += color.x * share;
                sh.at[1][k] += color.y * share;
                sh.at[2][k] += color.z * share;
            }
        }
    return sh;
}

Params SH2Params(const SphericalHarmonics& sh) {
    // Coefficient 6 stands for 3z² - 1: its constant part is taken off here, and `squares` carries
    // the 3z².
    const auto linear = [](const float(&c)[9]) { return Vector4{c[3], c[1], c[2], c[0] - c[6]}; };
    const auto squares = [](const float(&c)[9]) { return Vector4{c[4], c[5], 3 * c[6], c[7]}; };
    const auto& [red, green, blue] = sh.at;
    return {linear(red),
            linear(green),
            linear(blue),
            squares(red),
            squares(green),
            squares(blue),
            {red[8], green[8], blue[8], 1}};
}

} // namespace graphics::SphericalHarmonicsUtils
