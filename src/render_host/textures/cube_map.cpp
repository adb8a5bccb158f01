#include "render_host/textures/cube_map.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/render_target.h"

namespace render_host {
namespace {

std::vector<stage::Color> pixelsOf(const stage::Asset<stage::Texture>& picture) {
    if (!picture->format().compressed()) return picture->pixels();
    // The GPU knows how to decode it.
    const int width = picture->width(), height = picture->height();
    const auto decoded = stage::RenderTarget::temporary({.width = width, .height = height, .space = picture->space()});
    stage::CommandList commands;
    commands.blit(picture, decoded);
    commands.execute();
    const auto formerlyActive = stage::RenderTarget::active();
    stage::RenderTarget::setActive(decoded);
    stage::Texture copy(width, height);
    copy.readPixels({0, 0, float(width), float(height)});
    stage::RenderTarget::setActive(formerlyActive);
    stage::RenderTarget::giveBack(decoded);
    return copy.pixels();
}

} // namespace

stage::Asset<stage::Texture> cubeFrom(const stage::Asset<stage::Texture>& picture) {
    const int side = std::min(picture->height() / 2, picture->width() / 3);
    const auto cube =
        stage::makeAsset<stage::Texture>(stage::TextureDescription{.width = side,
                                                                   .height = side,
                                                                   .space = stage::ColorSpace::linear,
                                                                   .levels = picture->levels() > 1 ? 0 : 1,
                                                                   .kind = stage::TextureKind::cube});
    const auto pixels = pixelsOf(picture);
    const auto toByte = [](float channel) { return std::uint8_t(stage::clamp(channel, 0, 1) * 255 + 0.5f); };
    for (int face = 0; face < 6; ++face) {
        stage::Bytes bytes;
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                const int row = face / 3 * side + y, column = face % 3 * side + x;
                const stage::Color color = stage::toLinear(pixels[std::size_t(row) * picture->width() + column]);
                for (const float channel : {color.r, color.g, color.b, color.a}) bytes.push_back(toByte(channel));
            }
        cube->setBytes(bytes, 0, face);
    }
    cube->apply(stage::Texture::LowerLevels::make, stage::CpuCopy::drop);
    return cube;
}

} // namespace render_host
