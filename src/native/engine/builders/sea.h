// The sea of demo worlds.
#pragma once
#include "native/engine/builders/mesh.h"

namespace standin {

// Waves that repeat after `seaPeriod`, so that the sea can drift by and begin anew unseen.
inline constexpr float seaPeriod = 24;
inline constexpr float seaDepth = 165; // after which another piece goes on
inline MeshLevel sea(float from) {
    constexpr int columns = 160;
    constexpr float cell = 1.5f, once = 2 * stage::pi / seaPeriod;
    return relief({-columns / 2 * cell, from}, cell, columns, int(seaDepth / cell), [](float x, float z) {
        return 0.13f * std::sin(x * once * 2 + z * 0.35f) + 0.09f * std::sin(x * once * 5 - z * 0.9f) +
               0.05f * std::sin(x * once * 9 + z * 1.7f);
    });
}

} // namespace standin
