/*
 * Draws floats and ints from one 64-bit state that each draw moves on, so the same seed gives the
 * same sequence.
 */
#include "stage/core/random.h"
#include <cmath>
#include <random>

namespace stage {

// SplitMix64: every seed is a good one.
std::uint64_t Random::next() {
    std::uint64_t bits = m_state += 0x9E3779B97F4A7C15;
    bits = (bits ^ bits >> 30) * 0xBF58476D1CE4E5B9;
    bits = (bits ^ bits >> 27) * 0x94D049BB133111EB;
    return bits ^ bits >> 31;
}

float Random::between(float low, float high) {
    constexpr int digits = 24; // of a float
    return std::lerp(low, high, float(next() >> (64 - digits)) / float((1 << digits) - 1));
}

int Random::between(int low, int high) {
    if (high <= low) return low;
    const std::uint64_t count = std::uint64_t(std::int64_t(high) - low);
    // A 32-bit draw times count fits 64 bits, and its upper half stays below count. For
    // between(-2, 3) that half is 0 to 4, the result -2 to 2.
    return int(low + std::int64_t((next() >> 32) * count >> 32));
}

Random& chance() {
    static Random chance(std::random_device{}());
    return chance;
}

} // namespace stage
