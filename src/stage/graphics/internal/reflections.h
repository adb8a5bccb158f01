// What shiny surfaces mirror: the cubes of all probes lie in one texture, where every shader finds them.
#pragma once
#include "stage/graphics/internal/drawing.h"

namespace stage {

// Tells the view of the probes whose boxes it sees, and brings their cubes up to date.
void describeReflections(const Frustum& seen, ViewConstants& view);

} // namespace stage
