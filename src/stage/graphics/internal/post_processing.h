// Draws the effects of the global volume.
#pragma once
#include "stage/graphics/internal/post_pass.h"
#include <optional>

namespace stage {

// What the volume would change in a camera's picture.
struct WantedEffects {
    bool any = false;
    bool depth = false;     // some ask how far away things are
    bool occlusion = false; // and surfaces how open they are: before they are drawn
};
WantedEffects wantedEffects();

// Both are for the present view, whose depth shaders know already. Surfaces read the first one: how much light reaches
// into corners. None when that does not matter.
std::optional<Scratch> drawOcclusion(const RenderTarget& depth);
void drawEffects(const Asset<RenderTarget>& picture, const std::optional<Scratch>& occlusion, bool withGrain);
// For a pass that lays it on later.
void setGrain(Material& material);

// Copies into a part of the target and takes the steps out of edges.
void copySmoothed(const Asset<RenderTarget>& from, const Asset<RenderTarget>& to, const TextureRegion& part);

} // namespace stage
