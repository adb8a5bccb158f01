// Chance, for the main thread. A test makes it repeat itself: chance() = Random(1).
#pragma once
#include <cstdint>

namespace stage {

class Random {
public:
    explicit Random(std::uint64_t seed) : m_state(seed) {}

    // Both bounds are possible.
    float between(float low, float high);
    // The upper bound is not; without any number between them it gives the lower one.
    int between(int low, int high);

private:
    std::uint64_t next();

    std::uint64_t m_state;
};

// Begins differently in every run.
Random& chance();

} // namespace stage
