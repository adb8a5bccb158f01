// The lights and the air of one camera's view.
#pragma once
#include "stage/graphics/internal/picture.h"

namespace stage {

// Fills in all but the matrices; the sun's shadows come later.
std::shared_ptr<const LightGrid> describeLight(const Look& look, ViewConstants& view);

} // namespace stage
