// How much room the engine's pictures take.
#pragma once
#include "engine_api/records.h"

namespace engine {
class sBaseTextureResource;
}

namespace render_host::TextureUtility {

// Of one picture. What lies in a file has no such size: a format error.
std::size_t CalculateImageSize(int width, int height, native::eTextureFormat format);
// Where a level begins in the resource's data for the GPU.
std::size_t CaculateMipmapOffset(const engine::sBaseTextureResource& resource, int level);
// The least power of two that is no less.
int NextPow2(int value);

} // namespace render_host::TextureUtility
