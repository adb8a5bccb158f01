// Draws the effects of the global volume.
#pragma once
#include "stage/graphics/command_list.h"

namespace stage {

// Whether the volume wants any that are drawn.
bool hasEffects();
// Changes the picture in place.
void drawEffects(const Asset<RenderTarget>& picture);
// Copies into a part of the target and takes the steps out of edges.
void copySmoothed(const Asset<RenderTarget>& from, const Asset<RenderTarget>& to, const TextureRegion& part);

} // namespace stage
