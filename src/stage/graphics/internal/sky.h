// The sky, and the light that comes from all over it.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/spherical_harmonics.h"

namespace stage {

// Behind everything in the present view.
void drawSky(const Asset<Material>& sky);
// Worked out anew when the sky has changed.
const SphericalHarmonics& lightOf(const Asset<Material>& sky);

// How a face of a cube is looked at: +X, -X, +Y, -Y, +Z, -Z.
Matrix4 cubeFaceView(int face, const Vector3& position);

} // namespace stage
