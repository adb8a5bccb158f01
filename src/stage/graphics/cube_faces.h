// Draws into cubes.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/render_target.h"

namespace stage {

// Fills a face of a cube, or of one among several, as a sky: the shader asks `directionAt` which way a pixel looks.
void drawCubeFace(const Asset<Material>& material, const Asset<RenderTarget>& cube, int face, int level = 0);

} // namespace stage
