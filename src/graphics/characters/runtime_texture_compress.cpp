/*
 * Compresses a render target into ASTC blocks with a compute shader, one mip level after another.
 * The shader writes a block as one texel of a temporary integer target, and a copy on the device
 * moves these texels into the compressed texture. All of it is recorded into the caller's list, so
 * the returned texture has no new content until that list is executed.
 */
#include "graphics/characters/runtime_texture_compress.h"
#include "stage/scene/resources.h"

namespace graphics {

stage::Asset<stage::Texture> RuntimeTextureCompress::CompressTexture(const stage::Asset<stage::RenderTarget>& source,
                                                                     const stage::Asset<stage::Texture>& destination,
                                                                     stage::CommandList& list) {
    const auto packer = stage::loadAsset<stage::ComputeShader>("EngineShaders/TextureCompress/Compress");
    // Sides that are no multiple of four are cut: 1023 pixels give 255 columns, and the result is
    // 1020 wide.
    const int columns = source->width() / 4, rows = source->height() / 4;
    // The shorter side decides. With 64 x 16 blocks, 16 >> 4 is 1 and 16 >> 5 is 0, so at most
    // five levels are made.
    int levels = 1; // those that are at least a block
    while (levels < source->levels() && std::min(columns, rows) >> levels) ++levels;
    // A texel of four 32-bit integers has the 128 bits of an ASTC block, so the copy below moves
    // bits and converts nothing.
    const auto blocks = stage::RenderTarget::temporary({.width = columns,
                                                        .height = rows,
                                                        .format = stage::GraphicsFormat::RGBA32Integer,
                                                        .space = stage::ColorSpace::linear,
                                                        .levels = levels,
                                                        .randomWrite = true});
    const stage::TextureDescription wanted{.width = columns * 4,
                                           .height = rows * 4,
                                           .format = stage::TextureFormat::ASTC_4,
                                           .space = source->space(),
                                           .levels = levels};
    stage::Asset<stage::Texture> packed = destination;
    if (!packed) {
        packed = stage::makeAsset<stage::Texture>(wanted, stage::CpuCopy::drop);
        packed->name = source->name;
        packed->anisotropy = 6;
    } else if (packed->description() != wanted) {
        // The same asset is kept, so whoever holds it sees the new size. Its lower levels are left
        // alone, since the loop fills them.
        packed->reset(wanted);
        packed->apply(stage::Texture::LowerLevels::leave, stage::CpuCopy::drop);
    }
    for (int level = 0; level < levels; ++level) {
        const int wide = columns >> level, high = rows >> level;
        // The width alone picks the kernel. A level 5 blocks wide takes groups of 4, and rounding
        // up gives 2 groups across.
        const int side = wide >= 8 ? 8 : wide >= 4 ? 4 : wide >= 2 ? 2 : 1; // of a group
        const int kernel = packer->kernel("CSMainASTC_" + std::to_string(side));
        const auto groups = [side](int count) { return (count + side - 1) / side; };
        list.setNumber(packer, "DestRect", stage::Vector4{0, 0, float(wide * 4), float(high * 4)});
        list.setNumber(packer, "_Level", level);
        list.setTexture(packer, kernel, "RenderTexture0", source);
        list.setTexture(packer, kernel, "Result", blocks, level);
        list.dispatch(packer, kernel, groups(wide), groups(high));
        list.copy(blocks, {.level = level}, packed, {.level = level});
    }
    stage::RenderTarget::giveBack(blocks);
    return packed;
}

} // namespace graphics
