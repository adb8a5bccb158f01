// Packs pictures on the graphics device, without a way through memory.
#pragma once
#include "stage/graphics/command_list.h"

namespace graphics::RuntimeTextureCompress {

// Into ASTC blocks of 4 x 4 pixels, once the list has run: a new texture, or the given one, which takes on the size.
stage::Asset<stage::Texture> CompressTexture(const stage::Asset<stage::RenderTarget>& source,
                                             const stage::Asset<stage::Texture>& destination, stage::CommandList& list);

} // namespace graphics::RuntimeTextureCompress
