// Landscapes of smooth ground and water, for demo worlds. They lie in the engine's memory as the terrain's library
// keeps them, and the engine can dig in them.
#pragma once
#include "native/engine/builders/parallel.h"
#include "native/engine/builders/voxels.h"
#include "native/terrain/entries.h"
#include "stage/core/maths.h"
#include <array>

namespace standin {

// How much there is of each of the eight materials, from 0 to 1.
using Soil = std::array<float, 8>;

struct Landscape {
    int size, height, depth;                               // from side to side, up and down, in voxels
    std::function<float(stage::Vector3)> ground;           // how far below its surface a place lies; above it below 0
    std::function<float(stage::Vector3)> water;            // the same
    std::function<Soil(stage::Vector3, float below)> soil; // what it is made of

    // From the surface inwards, some voxels have more and more in them: that makes it smooth.
    static std::uint8_t weight(float below) { return std::uint8_t(stage::clamp(127.5f + below * 60, 0, 255)); }

    // What the ground has in one voxel.
    void store(stage::Vector3 place, std::uint8_t* materials) const {
        const float below = ground(place);
        const std::uint8_t all = weight(below);
        if (!all) return;
        const Soil parts = soil(place, below);
        float sum = 0;
        for (const float part : parts) sum += part;
        int left = all;
        for (int i = 0; i < 8; ++i) {
            const int part = std::min(left, int(float(all) * parts[i] / sum + 0.5f));
            materials[i] = std::uint8_t(part);
            left -= part;
        }
    }

    // Makes this of an entity's terrain.
    void fill(Control& engine, void* terrain) const {
        const std::uint64_t voxels = native::terrainBytes(size + 1, height + depth + 1, size + 1, 1);
        describeTerrain(engine, terrain, size, height, depth, {voxels * 8, int(voxels * 8)}, {voxels, int(voxels)});
        auto* const ofGround = engine.get(terrain, "memoryDataBase").as<std::uint8_t*>();
        auto* const ofWater = engine.get(terrain, "waterMemoryDataBase").as<std::uint8_t*>();
        // Voxels lie in rows along x, these along z, and layers of them along y.
        inParallel(unsigned(height + depth + 1), [&](unsigned layer) {
            const std::size_t first = std::size_t(layer) * (size + 1) * (size + 1);
            std::uint8_t *stored = ofGround + 8 * first, *wet = ofWater + first;
            for (int z = -size / 2; z <= size - size / 2; ++z)
                for (int x = -size / 2; x <= size - size / 2; ++x, stored += 8) {
                    const stage::Vector3 place{float(x), float(int(layer) - depth), float(z)};
                    store(place, stored);
                    *wet++ = weight(water(place));
                }
        });
        engine.set(terrain, "minimumLodLevel", 8); // what is far may be as coarse as the client likes
        engine.set(terrain, "setVolumeHandle", [&engine, terrain](const Arguments& arguments) {
            engine.set(terrain, "volume", arguments[0]);
            return nullptr;
        });
    }
};

// Takes a ball out of the ground once our side has opened it.
inline void dig(Control& engine, void* terrain, stage::Vector3 middle, float radius) {
    const auto volume = engine.get(terrain, "volume").as<unsigned>();
    if (volume) native::tfAddOrSubtractTerrainVolume(volume, middle.x, middle.y, middle.z, radius, radius, -1, 0, 0);
}

} // namespace standin
