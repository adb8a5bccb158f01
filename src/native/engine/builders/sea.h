// The sea of demo worlds.
#pragma once
#include "native/engine/builders/mesh.h"

namespace standin {

// Waves that repeat after `seaPeriod`, so that the sea can drift by and begin anew unseen.
inline constexpr float seaPeriod = 24;
inline MeshLevel sea() {
    constexpr int columns = 160, rows = 110;
    constexpr float cell = 1.5f, once = 2 * stage::pi / seaPeriod;
    const auto height = [](float x, float z) {
        return 0.13f * std::sin(x * once * 2 + z * 0.35f) + 0.09f * std::sin(x * once * 5 - z * 0.9f) +
               0.05f * std::sin(x * once * 9 + z * 1.7f);
    };
    MeshLevel level;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            const float x = (column - columns / 2) * cell, z = row * cell, step = 0.2f;
            const stage::Vector3 normal = normalized(stage::Vector3{height(x - step, z) - height(x + step, z), 2 * step,
                                                                    height(x, z - step) - height(x, z + step)});
            level.positions.insert(level.positions.end(), {x, height(x, z), z});
            level.normals.insert(level.normals.end(), {normal.x, normal.y, normal.z});
        }
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int near = row * (columns + 1) + column, far = near + columns + 1;
            level.indices.insert(level.indices.end(), {near, far, near + 1, near + 1, far, far + 1});
        }
    return level;
}

} // namespace standin
