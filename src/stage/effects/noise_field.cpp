#include "stage/effects/noise_field.h"
#include "stage/core/lanes.h"
#include <initializer_list>

namespace stage {
namespace {

// Any three numbers from -1 to 1.
Lanes vectorOf(std::uint32_t bits) {
    bits = (bits ^ bits >> 15) * 0x2C1B3C6D;
    bits = (bits ^ bits >> 12) * 0x297A2D39;
    bits ^= bits >> 15;
    constexpr std::uint32_t highest = 1023;
    return Lanes{float(bits & highest), float(bits >> 10 & highest), float(bits >> 20 & highest), 0} * (2.f / highest) -
           1;
}

} // namespace

// Each point with whole numbers has a vector, and between them these go evenly from one to the next. The field is how
// they whirl: it flows round in eddies, so that nothing gathers anywhere.
Vector3 NoiseField::at(const Vector3& point) const {
    constexpr std::uint32_t primes[] = {0x8DA6B343, 0xD8163841, 0xCB1AB31F};
    const float places[] = {point.x, point.y, point.z};
    float shares[3], slopes[3];
    std::uint32_t bits[3][2]; // of the planes on both sides
    for (int axis = 0; axis < 3; ++axis) {
        const float low = std::floor(places[axis]), t = clamp(places[axis] - low, 0, 1);
        shares[axis] = t * t * t * (t * (t * 6 - 15) + 10);
        slopes[axis] = 30 * t * t * (t - 1) * (t - 1);
        bits[axis][0] = std::uint32_t(toInt(low)) * primes[axis];
        bits[axis][1] = bits[axis][0] + primes[axis];
    }
    const auto mix = [](Lanes a, Lanes b, float share) { return a + (b - a) * share; };
    Lanes values[2][2], changes[2][2]; // along x, for both y and both z
    for (const int y : {0, 1})
        for (const int z : {0, 1}) {
            const std::uint32_t row = m_seed ^ bits[1][y] ^ bits[2][z];
            const Lanes left = vectorOf(row ^ bits[0][0]), right = vectorOf(row ^ bits[0][1]);
            values[y][z] = mix(left, right, shares[0]);
            changes[y][z] = (right - left) * slopes[0];
        }
    const Lanes near = mix(values[0][0], values[1][0], shares[1]), far = mix(values[0][1], values[1][1], shares[1]);
    const Vector3 alongX = vector(
        mix(mix(changes[0][0], changes[1][0], shares[1]), mix(changes[0][1], changes[1][1], shares[1]), shares[2]));
    const Vector3 alongY = vector(mix(values[1][0] - values[0][0], values[1][1] - values[0][1], shares[2]) * slopes[1]);
    const Vector3 alongZ = vector((far - near) * slopes[2]);
    constexpr float usual = 2.5f; // more is rare
    const Vector3 whirl{alongY.z - alongZ.y, alongZ.x - alongX.z, alongX.y - alongY.x};
    return max(-Vector3::one, min(Vector3::one, whirl / usual));
}

} // namespace stage
