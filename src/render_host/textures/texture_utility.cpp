/*
 * Works out how many bytes a picture takes, and sums these sizes to find where a mip level starts
 * in data that holds the levels one after another, largest first.
 */
#include "render_host/textures/texture_utility.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/texture_data.h"
#include "stage/core/error.h"
#include <bit>

namespace render_host {

std::size_t TextureUtility::CalculateImageSize(int width, int height, native::eTextureFormat format) {
    using enum engine::eTextureFormat;
    const stage::PixelFormat pixels = format == kRGB ? stage::TextureFormat::RGB24 : engine::convert(format);
    if (!pixels.compressed() && format != kRGB && format != kRGBA)
        throw stage::FormatError(stage::format("bad texture format {0} when cal size", format));
    return pixels.bytes(width, height);
}

std::size_t TextureUtility::CaculateMipmapOffset(const engine::sBaseTextureResource& resource, int level) {
    // Shifting 32 bits by 32 or more is undefined, hence the limit. No side falls below 1.
    const auto side = [](unsigned whole, int level) { return level < 32 ? std::max(int(whole >> level), 1) : 1; };
    std::size_t offset = 0;
    // Level 2 of a 256 by 64 picture begins after those of 256 by 64 and 128 by 32.
    for (int i = 0; i < level; ++i)
        offset += CalculateImageSize(side(resource.textureWidth(), i), side(resource.textureHeight(), i),
                                     resource.preferredCompressedFormat());
    return offset;
}

// 5 gives 8, 8 stays 8, and zero or less gives 1.
int TextureUtility::NextPow2(int value) { return int(std::bit_ceil(unsigned(std::max(value, 0)))); }

} // namespace render_host
