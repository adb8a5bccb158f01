// Floats of 16 bits, as vertices, textures and baked data hold them.
#pragma once
#include <bit>
#include <cstdint>

namespace stage {

inline float halfToFloat(std::uint16_t half) { return float(std::bit_cast<_Float16>(half)); }
inline std::uint16_t floatToHalf(float number) { return std::bit_cast<std::uint16_t>(_Float16(number)); }

} // namespace stage
