// What pictures take of the graphics device's memory, in bytes.
#pragma once
#include "stage/device/platform.h"
#include "stage/graphics/frame_stats.h"

namespace diagnostics {

struct VideoMemory {
    std::int64_t screen, usedTextures, renderTextures, vertexBuffers;

    std::int64_t least() const { return screen + renderTextures; } // whatever is drawn
    std::int64_t all() const { return least() + usedTextures + vertexBuffers; }
};

inline VideoMemory videoMemory() {
    constexpr int pixel = 8; // colour and depth
    const stage::MemoryTotals totals = stage::memoryTotals();
    const stage::Int2 size = stage::platform().screen.size();
    // Widened before it multiplies, so the product is made in 64 bits; 1920 by 1080 gives 16588800
    // bytes.
    const std::int64_t screen = std::int64_t(size.x) * size.y * pixel;
    // The total of render targets is taken to include the screen, which is subtracted so that
    // least() counts it once; a total smaller than the screen gives 0, not a negative size.
    return {.screen = screen,
            .usedTextures = std::int64_t(stage::frameStats().usedTextureBytes),
            .renderTextures = std::max<std::int64_t>(0, std::int64_t(totals.renderTargets.bytes) - screen),
            .vertexBuffers = std::int64_t(totals.vertexBuffers.bytes)};
}

} // namespace diagnostics
