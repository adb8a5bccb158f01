#include "stage/effects/noise_field.h"
#include "stage/core/lanes.h"

namespace stage {
namespace {

// Any three numbers from -1 to 1.
Lanes vectorOf(std::uint32_t bits) {
    bits = (bits ^ bits >> 15) * 0x2C1B3C6D;
    bits = (bits ^ bits >> 12) * 0x297A2D39;
    bits ^= bits >> 15;
    constexpr std::uint32_t highest = 1023;
    return Lanes{float(bits & highest), float(bits >> 10 & highest), float(bits >> 20 & highest), 0} *
               (2.f / highest) - 1;
}

} // namespace

// Each point with whole numbers has a vector; between them the field goes evenly from one to the next.
Vector3 NoiseField::at(const Vector3& point) const {
    constexpr std::uint32_t primes[] = {0x8DA6B343, 0xD8163841, 0xCB1AB31F};
    const float places[] = {point.x, point.y, point.z};
    float shares[3];
    std::uint32_t bits[3][2]; // of the planes on both sides
    for (int axis = 0; axis < 3; ++axis) {
        const float low = std::floor(places[axis]), t = clamp(places[axis] - low, 0, 1);
        shares[axis] = t * t * t * (t * (t * 6 - 15) + 10);
        bits[axis][0] = std::uint32_t(toInt(low)) * primes[axis];
        bits[axis][1] = bits[axis][0] + primes[axis];
    }
    const auto mix = [](Lanes a, Lanes b, float share) { return a + (b - a) * share; };
    const auto alongX = [&](int y, int z) {
        const std::uint32_t row = m_seed ^ bits[1][y] ^ bits[2][z];
        return mix(vectorOf(row ^ bits[0][0]), vectorOf(row ^ bits[0][1]), shares[0]);
    };
    return vector(mix(mix(alongX(0, 0), alongX(1, 0), shares[1]), mix(alongX(0, 1), alongX(1, 1), shares[1]),
                      shares[2]));
}

} // namespace stage
