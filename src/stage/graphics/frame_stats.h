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

    std::uint32_t number = 1;             // of the frame
    double frameTime = 0, renderTime = 0; // seconds: the client's share, and waiting for the driver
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

} // namespace stage
