// The lights, shadows and air of one camera's view.
#pragma once
#include "stage/graphics/internal/picture.h"

namespace stage {

// Fills in all but the matrices; the sun's shadows come later.
std::shared_ptr<const LightGrid> describeLight(const Look& look, ViewConstants& view);

// Draws the maps of the sun's shadows, where it casts any, and enters them. The target is the caller's to give back.
Asset<RenderTarget> drawShadowMaps(const Look& look, ViewConstants& view,
                                   const std::function<void(const Matrix4& culling)>& drawGroups);

} // namespace stage
