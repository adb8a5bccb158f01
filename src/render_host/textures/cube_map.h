#pragma once
#include "stage/graphics/texture.h"

namespace render_host {

// From a picture of three times two squares: +X, -X and +Y in the first rows, then -Y, +Z and -Z.
stage::Asset<stage::Texture> cubeFrom(const stage::Asset<stage::Texture>& picture);

} // namespace render_host
