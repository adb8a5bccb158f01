// The sun's shadows in one camera's view.
#pragma once
#include "stage/graphics/internal/picture.h"
#include <functional>

namespace stage {

// Draws the maps of the sun's shadows, where it casts any, and enters them. The target is the caller's to give back.
Asset<RenderTarget> drawShadowMaps(const Look& look, ViewConstants& view,
                                   const std::function<void(const Matrix4& culling)>& drawGroups);

} // namespace stage
