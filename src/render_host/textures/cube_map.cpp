/*
 * Cuts a flat picture into the six faces of a cube map. The pixels are first brought into plain
 * bytes, by way of the GPU if they are compressed, then each face is copied out row by row with
 * its colours made linear. Lower levels are made last, from the finished faces.
 */
#include "render_host/textures/cube_map.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/render_target.h"
#include <array>

namespace render_host {
namespace {

stage::Bytes bytesOf(const stage::Texture& texture) {
    const stage::BytesView pixels = texture.bytes(0);
    return {pixels.begin(), pixels.end()};
}

// Red, green, blue, alpha.
stage::Bytes pixelsOf(const stage::Asset<stage::Texture>& picture) {
    if (!picture->format().compressed()) return bytesOf(*picture);
    // The GPU knows how to decode it.
    const int width = picture->width(), height = picture->height();
    const auto decoded = stage::RenderTarget::temporary({.width = width, .height = height, .space = picture->space()});
    stage::CommandList commands;
    commands.blit(picture, decoded);
    commands.execute();
    stage::RenderTarget::giveBack(decoded);
    return bytesOf(*stage::copyOf(decoded));
}

} // namespace

stage::Asset<stage::Texture> cubeFrom(const stage::Asset<stage::Texture>& picture) {
    // A picture of 1536 x 1024 gives faces of 512. With other proportions the smaller side wins
    // and what lies beyond is not read.
    const int side = std::min(picture->height() / 2, picture->width() / 3);
    const auto cube =
        stage::makeAsset<stage::Texture>(stage::TextureDescription{.width = side,
                                                                   .height = side,
                                                                   .space = stage::ColorSpace::linear,
                                                                   .levels = picture->levels() > 1 ? 0 : 1,
                                                                   .kind = stage::TextureKind::cube});
    // A byte has just 256 values, so the costly conversion is done once for each. The half rounds
    // to the nearest: 128 becomes 55. Alpha is no colour and skips the table.
    std::array<std::uint8_t, 256> linear;
    for (int i = 0; i < 256; ++i) linear[i] = std::uint8_t(stage::toLinear(float(i) / 255) * 255 + 0.5f);

    const stage::Bytes pixels = pixelsOf(picture);
    for (int face = 0; face < 6; ++face) {
        stage::Bytes bytes;
        for (int y = 0; y < side; ++y) {
            // Face 4 lies in the second row and second column, so its first pixel is `side` rows
            // and `side` pixels in. Rows are stepped by the picture's width, not the face's.
            const auto* pixel = &pixels[4 * ((face / 3 * side + y) * picture->width() + face % 3 * side)];
            for (int x = 0; x < side; ++x, pixel += 4)
                bytes.insert(bytes.end(), {linear[pixel[0]], linear[pixel[1]], linear[pixel[2]], pixel[3]});
        }
        cube->setBytes(bytes, 0, face);
    }
    cube->apply(stage::Texture::LowerLevels::make, stage::CpuCopy::drop);
    return cube;
}

} // namespace render_host
