#include "render_host/textures/texture_utility.h"
#include "bindings/resources/classes.h"
#include "bindings/resources/texture_data.h"
#include "stage/core/error.h"
#include <bit>

namespace render_host {

std::size_t TextureUtility::CalculateImageSize(int width, int height, native::eTextureFormat format) {
    using enum engine::eTextureFormat;
    if (format == kRGB || format == kRGBA) return RoundToBlocks(width, height, 1, 1, format == kRGB ? 3 : 4);
    const stage::PixelFormat blocks = engine::convert(format);
    if (!blocks.compressed()) throw stage::FormatError(stage::format("bad texture format {0} when cal size", format));
    return RoundToBlocks(width, height, blocks->blockSide, blocks->blockSide, blocks->blockBytes);
}

std::size_t TextureUtility::CaculateMipmapOffset(const engine::sBaseTextureResource& resource, int level) {
    const auto side = [](unsigned whole, int level) { return level < 32 ? std::max(int(whole >> level), 1) : 1; };
    std::size_t offset = 0;
    for (int i = 0; i < level; ++i)
        offset += CalculateImageSize(side(resource.textureWidth(), i), side(resource.textureHeight(), i),
                                     resource.preferredCompressedFormat());
    return offset;
}

std::size_t TextureUtility::RoundToBlocks(int width, int height, int blockWidth, int blockHeight, int blockBytes) {
    const auto blocks = [](int side, int block) { return block ? (std::size_t(side) + block - 1) / block : 0; };
    return blocks(height, blockHeight) * blocks(width, blockWidth) * blockBytes;
}

int TextureUtility::NextPow2(int value) { return int(std::bit_ceil(unsigned(std::max(value, 0)))); }

} // namespace render_host
