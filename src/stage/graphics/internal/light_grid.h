// The lights of a view, and which of them reach which part of the world: so a pixel asks only those few that reach it,
// however many there are.
#pragma once
#include "stage/core/maths.h"
#include "stage/graphics/internal/gl.h"
#include <cstdint>
#include <vector>

namespace stage {

// Laid out as in assets/shaders/view.glsl.
struct LightRecord {
    Vector4 position;                     // w: kind as in `LightType`
    Vector4 direction;                    // w: range
    Vector4 color;                        // w: 1 for soft shadows
    Vector2 cone;                         // cosines of half the outer and the inner angle
    std::uint32_t layers, lightingLayers; // bits of the objects that it lights
    Vector4 shape;  // how it fades: below 0 with the square, else to this power; radius; gloss; depth bias
    Vector4 shadow; // the number of its map, or -1; strength; near plane; how far surfaces step out of their own
};

struct LightGrid {
    // The first ones reach everything. The sun is none of them: shaders know it anyway.
    LightGrid(std::vector<LightRecord> lights, int everywhere);

    const std::vector<LightRecord> records;
    Vector4 start;
    Vector4 scale; // cells a unit
    Vector4 cells; // how many along each axis, and in all

    // Read as a texture.
    struct Buffer {
        GlName memory, texture;
    };
    Buffer lights;
    Buffer lists; // where each cell's list begins and the last one ends, then the lists
};

} // namespace stage
