// The lights and the air of one camera's view.
#pragma once
#include "stage/graphics/internal/picture.h"

namespace stage {

struct ViewLights {
    std::shared_ptr<const LightGrid> grid;
    std::vector<LightRecord> withShadows; // lamps, in the order of their maps
};

// Fills in all but the matrices; shadows are drawn later.
ViewLights describeLight(const Look& look, ViewConstants& view);

} // namespace stage
