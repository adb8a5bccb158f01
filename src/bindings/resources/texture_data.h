// What the engine's texture resources hold, copied out of them and told in the stage's terms.
#pragma once
#include "engine_api/records.h"
#include "stage/graphics/texture.h"
#include <optional>

namespace engine {

class sBaseTextureResource;
class sRenderTextureResource;

struct TextureData {
    // RGBA32 stands for an image file, which has a size of its own.
    stage::TextureDescription description;
    stage::Wrap wrap = stage::Wrap::repeat;
    stage::Filter filter = stage::Filter::point;
    stage::Bytes bytes;
};

// Leaves out the levels before `first`; what is not compressed for the GPU always comes whole. Data that the engine
// does not hand over, or not in full, is a format error: whoever updates a texture reads first and changes it then.
TextureData readTexture(const sBaseTextureResource& resource, int first = 0);

// Compressed formats stay what they are. All others, unknown ones too, come as a PNG or JPEG file and give RGBA32.
stage::TextureFormat convert(native::eTextureFormat format);
stage::Wrap convert(native::eTextureWrapMode mode);
stage::Filter convert(native::eTextureFilteringMode mode);

struct RenderTextureSize {
    int width, height;
    int depth; // bits of the depth buffer
};
// None when one of the three is below 1.
std::optional<RenderTextureSize> sizeOf(const sRenderTextureResource& resource);

} // namespace engine
