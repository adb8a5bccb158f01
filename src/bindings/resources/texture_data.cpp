/*
 * Copies a texture's description and bytes out of the engine, and turns the engine's numbers for
 * format, wrap and filter into the stage's through ordered tables. The format is converted first,
 * because it decides whether levels can be left out and how many bytes are enough. The size of a
 * render texture is read apart from this.
 */
#include "bindings/resources/texture_data.h"
#include "bindings/resources/classes.h"
#include "stage/core/error.h"
#include <algorithm>

namespace engine {
namespace {

// The tables below are in the order of the engine's numbers. Any other number gives `other`.
template <class T, class Number> T entry(std::initializer_list<T> table, Number number, T other) {
    // A negative number would become a huge index here, so one comparison covers both ends.
    const auto index = std::size_t(number);
    return index < table.size() ? table.begin()[index] : other;
}

} // namespace

TextureData readTexture(const sBaseTextureResource& resource, int first) {
    TextureData texture;
    stage::TextureDescription& description = texture.description;
    description.format = convert(resource.preferredFormat());
    const bool isFile = !description.format.compressed();
    // Must come before the lines that use `first`: the dimensions, the byte count and the
    // extraction have to agree on it.
    if (isFile || !resource.hasGPUCompressedData()) first = 0;
    // Each level halves the size: 1024 with `first` at 2 gives 256, while 4 with 3 gives 0 and is
    // raised to 1. `first` must lie between 0 and 31 for the shift to be defined.
    description.width = std::max(resource.textureWidth() >> first, 1u);
    description.height = std::max(resource.textureHeight() >> first, 1u);
    description.levels = resource.mipCount() > 1 ? 0 : 1;
    description.space = resource.isSRGB() ? stage::ColorSpace::srgb : stage::ColorSpace::linear;
    texture.wrap = convert(resource.WrapMode());
    texture.filter = convert(resource.FilteringMode());

    const std::uint32_t size = resource.getTextureExtractSizeForMirel(first);
    // The length of an image file does not follow from its dimensions, so one byte will do;
    // compressed data must fill the description set up above.
    if (size < (isFile ? 1 : description.bytes()))
        throw stage::FormatError(stage::format("the engine has only {0} bytes for a texture of {1} x {2}", size,
                                               description.width, description.height));
    texture.bytes.resize(size);
    if (!resource.extractTextureDataForMirel(texture.bytes.data(), size, first))
        throw stage::FormatError("the engine does not hand over the data of a texture");
    return texture;
}

stage::TextureFormat convert(eTextureFormat format) {
    using enum stage::TextureFormat;
    // Number 3 gives DXT1 and 21 gives BC7. The ASTC sizes stand here twice, for 7 to 12 and for
    // 13 to 18.
    return entry({RGBA32,  RGBA32,  RGBA32, DXT1,   DXT5,   ETC2_RGB, ETC2_RGBA8, ASTC_4,  ASTC_5, ASTC_6, ASTC_8,
                  ASTC_10, ASTC_12, ASTC_4, ASTC_5, ASTC_6, ASTC_8,   ASTC_10,    ASTC_12, RGBA32, RGBA32, BC7},
                 format, RGBA32);
}

stage::Wrap convert(eTextureWrapMode mode) {
    using enum stage::Wrap;
    return entry({repeat, clamp, mirror, mirrorOnce}, mode, repeat);
}

stage::Filter convert(eTextureFilteringMode mode) {
    using enum stage::Filter;
    return entry({point, bilinear, trilinear}, mode, point);
}

std::optional<RenderTextureSize> sizeOf(const sRenderTextureResource& resource) {
    RenderTextureSize size;
    if ((size.width = resource.width()) < 1) return std::nullopt;
    if ((size.height = resource.height()) < 1) return std::nullopt;
    if ((size.depth = resource.depth()) < 1) return std::nullopt;
    return size;
}

} // namespace engine
