// Vectors that change smoothly from place to place, from -1 to 1 along each axis. One seed, one field.
#pragma once
#include "stage/core/maths.h"

namespace stage {

class NoiseField {
public:
    explicit NoiseField(std::uint32_t seed = 0) : m_seed(seed) {}

    // Its humps lie about 1 apart.
    Vector3 at(const Vector3& point) const;

private:
    std::uint32_t m_seed;
};

} // namespace stage
