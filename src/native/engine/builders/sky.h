// Skies for demo worlds.
#pragma once
#include "native/engine/builders/world.h"
#include "stage/core/maths.h"

namespace standin {

// From 0 to 1, the same for the same place, without steps.
inline float noise(float x, float y) {
    const auto at = [](float x, float y) {
        const float number = std::sin(x * 127.1f + y * 311.7f) * 43758.547f;
        return number - std::floor(number);
    };
    const float left = std::floor(x), below = std::floor(y);
    const auto eased = [](float part) { return part * part * (3 - 2 * part); };
    const float right = eased(x - left), up = eased(y - below);
    return stage::lerp(stage::lerp(at(left, below), at(left + 1, below), right),
                       stage::lerp(at(left, below + 1), at(left + 1, below + 1), right), up);
}

// How much of a cloud is seen there: they lie in one flat layer, `longer` times as long from left to right as to the
// horizon, and cover about that part of the sky.
inline float clouds(stage::Vector3 way, float covered, float longer = 1) {
    if (way.y <= 0) return 0;
    float x = way.x / (way.y + 0.12f) * 1.6f / longer, y = way.z / (way.y + 0.12f) * 1.6f;
    float sum = 0, part = 0.5f;
    for (int octave = 0; octave < 5; ++octave, part /= 2, x = x * 2 + 3.7f, y = y * 2 + 1.3f) sum += part * noise(x, y);
    const float thick = stage::clamp((sum - (0.72f - covered * 0.5f)) * 5, 0, 1);
    return thick * thick * (3 - 2 * thick) * stage::clamp(way.y * 8, 0, 1);
}

// A fine day with white clouds.
inline void fineDay(World& world) {
    world.air.sky = [](stage::Vector3 way) {
        const float high = std::sqrt(stage::clamp(way.y * 1.3f, 0, 1));
        const stage::Color clear = stage::lerp(rgb(0xe4eef2), rgb(0x4795dc), high);
        return stage::lerp(clear, stage::Color::white, clouds(way, 0.4f, 1.5f) * 0.95f);
    };
    world.air.above = rgb(0xa9c9e8);
    world.air.fog = rgb(0xd6e8ee);
    world.air.fogStart = 60;
    world.air.fogEnd = 230;
}

// Clear from above down to the horizon, where the ground fades into it.
inline void clearSky(World& world, stage::Color above, stage::Color horizon) {
    world.air.sky = [=](stage::Vector3 way) {
        const float low = 1 - stage::clamp(way.y * 1.6f, 0, 1);
        return stage::lerp(above, horizon, low * low);
    };
    world.air.fog = horizon;
    world.air.fogStart = 15;
    world.air.fogEnd = 70;
}

} // namespace standin
