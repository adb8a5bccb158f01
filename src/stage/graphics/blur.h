// Makes a picture soft.
#pragma once
#include "stage/graphics/render_target.h"

namespace stage {

// An intensity of 0 leaves it as it is, 3 leaves hardly more than its colours. Both may be the same.
void blur(const Asset<Texture>& picture, const Asset<RenderTarget>& to, float intensity);

} // namespace stage
