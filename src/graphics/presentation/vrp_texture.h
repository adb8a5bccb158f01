// A texture of the engine.
#pragma once
#include "stage/graphics/texture.h"

namespace graphics {

struct VRPTexture {
    int platformId = -1; // the engine's
    stage::Asset<stage::Texture> texture;
};

} // namespace graphics
