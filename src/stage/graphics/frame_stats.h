// What drawing a frame took, and what lies in memory.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace stage {

struct FrameStats {
    struct Draws {
        std::int32_t drawCalls = 0, batches = 0;
        std::int64_t triangles = 0, vertices = 0;
    };

    std::uint32_t number = 1; // of the frame
    // Seconds. Drawing and the whole step are the client's share alone, without waiting for the driver.
    double frameTime = 0, stepTime = 0, renderTime = 0;
    std::int32_t setPassCalls = 0, shadowCasters = 0, targetChanges = 0;
    Draws all{}, instanced{};
    Draws dynamicBatched{}, staticBatched{}; // we have no such batching
    std::int32_t usedTextures = 0, vertexBufferUploads = 0, indexBufferUploads = 0;
    std::size_t usedTextureBytes = 0, vertexBufferUploadBytes = 0, indexBufferUploadBytes = 0;
};

// Of the last finished frame.
const FrameStats& frameStats();

enum class MemoryKind { texture, textureArray, renderTarget, mesh };
struct MemoryUse {
    MemoryKind kind;
    std::string name;
    std::size_t bytes; // here and on the graphics device
};
// Everything that is there, used or not.
std::vector<MemoryUse> memoryUses();

// The same, added up: cheap enough for each frame.
struct MemoryTotals {
    struct Total {
        std::int32_t count = 0;
        std::size_t bytes = 0;
    };
    Total textures, textureArrays, renderTargets, meshes;
    Total vertexBuffers;         // of the meshes that are on the graphics device
    std::size_t deviceBytes = 0; // of all of them there
};
MemoryTotals memoryTotals();

} // namespace stage
