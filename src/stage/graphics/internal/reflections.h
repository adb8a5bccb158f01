// What shiny surfaces mirror, and the light that rooms have for themselves. The cubes of all probes lie in one texture,
// where every shader finds them.
#pragma once
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/spherical_harmonics.h"

namespace stage {

// Tells the view of the probes whose boxes it sees, and brings their cubes up to date.
void describeReflections(const Frustum& seen, ViewConstants& view);

// As shaders take light from all sides.
void write(Vector4 (&to)[9], const SphericalHarmonics& light);

} // namespace stage
