// The shadows in one camera's view.
#pragma once
#include "stage/graphics/internal/picture.h"
#include <functional>

namespace stage {

class Light;

// Whether shadows of the light can show in the view.
bool castsShadows(const Light& light, const Look& look);

// What keeps surfaces out of their own shadow.
struct ShadowBias {
    float depth, normal;
};
ShadowBias shadowBiasOf(const Light& light);

using DrawGroups = std::function<void(const Matrix4& culling)>;

// Draw what stands in the way of light, where any casts shadows. The targets are the caller's to give back.
Asset<RenderTarget> drawSunShadows(const Look& look, ViewConstants& view, const DrawGroups& drawGroups);
// A cube for each lamp.
Asset<RenderTarget> drawLampShadows(const Look& look, std::span<const LightRecord> lamps, const DrawGroups& drawGroups);

} // namespace stage
