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
    Vector4 position;  // w: kind as in `LightType`
    Vector4 direction; // w: range
    Vector4 color;
    Vector2 cone;                         // cosines of half the outer and the inner angle
    std::uint32_t layers, lightingLayers; // bits of the objects that it lights
};

struct LightGrid {
    // The first ones reach everything.
    LightGrid(std::vector<LightRecord> lights, int everywhere);

    Vector4 start; // w: how many lights reach everything
    Vector4 scale; // cells a unit
    Vector4 cells; // how many along each axis

    GlName lights;
    GlName lists; // where each cell's list begins and the last one ends, then the lists
};

} // namespace stage
