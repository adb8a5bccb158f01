// The light from all sides as the shaders of baked light take it.
#pragma once
#include "stage/graphics/spherical_harmonics.h"

namespace graphics::SphericalHarmonicsUtils {

// The faces of a cube in the three colours: above, at the sides, below.
stage::SphericalHarmonics BakeFromGradient(const stage::Vector4& sky, const stage::Vector4& equator,
                                           const stage::Vector4& ground);

struct Params {
    stage::Vector4 SHAr, SHAg, SHAb, SHBr, SHBg, SHBb, SHC;
};
Params SH2Params(const stage::SphericalHarmonics& sh);

} // namespace graphics::SphericalHarmonicsUtils
