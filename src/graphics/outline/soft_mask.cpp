/*
 * Has a mask drawn at full size, blurs it at half size, first across and then down, and lays the
 * result over the picture. The steps cover just the given part and a margin that shrinks from one
 * to the next.
 */
#include "graphics/outline/soft_mask.h"
#include <cmath>

namespace graphics {

void layMask(stage::CommandList& list, const stage::CameraTurn& turn, const stage::Rect& part,
             stage::PixelFormat format, const stage::Asset<stage::Material>& material,
             const std::function<void()>& drawMask) {
    if (part.width <= 0) return;
    static const auto blurred = stage::makeAsset<stage::Material>(stage::Shader::find("Hidden/SoftMask"));
    const int width = turn.color->width(), height = turn.color->height();
    list.takeTemporary(
        "_DepthRT", {.width = width, .height = height, .format = format, .samples = turn.depth->description().samples});
    for (const char* half : {"_TemporaryRT", "_BlurredRT"})
        list.takeTemporary(half, {.width = (width + 1) / 2, .height = (height + 1) / 2, .format = format});

    list.setTarget("_DepthRT", turn.depth);
    list.clearColor(stage::Color::clear);
    list.setViewport(turn.area);
    drawMask();

    // What a step reads round its pixels, the one before must have filled.
    constexpr float step = 0.5f;
    // At a height of 1080 this is ceil(32.4) + 2 = 35 pixels. The first blur covers three such
    // margins, the second two and the laying one, so a step finds 35 more pixels filled than it
    // covers itself.
    const float reach = std::ceil(6 * step / 100 * float(height)) + 2;
    const auto filled = [&](float more, const stage::Rect& within, int times) {
        const stage::Vector2 round = stage::Vector2{more, more} * reach;
        // Bounds are in pixels of the full picture until divided by times: x from 200 to 300 with
        // a margin of 105 becomes 47.5 to 202.5 at half size, widened to 47 and 203.
        const stage::Vector2 low = max(within.min(), part.min() - round) / float(times);
        const stage::Vector2 high = min(within.max(), part.max() + round) / float(times);
        const int x = stage::toInt(low.x), y = stage::toInt(low.y);
        return stage::TextureRegion{x, y, stage::toInt(std::ceil(high.x)) - x, stage::toInt(std::ceil(high.y)) - y};
    };
    const stage::Rect all{0, 0, float(width), float(height)};
    list.setGlobal("_BlurDirection", stage::Vector4{step, 0, 0, 0});
    list.blit("_DepthRT", "_TemporaryRT", blurred, 0, filled(3, all, 2));
    list.setGlobal("_BlurDirection", stage::Vector4{0, step, 0, 0});
    list.blit("_TemporaryRT", "_BlurredRT", blurred, 0, filled(2, all, 2));
    list.blit("_BlurredRT", turn.color, material, material->pass("lay"), filled(1, turn.area, 1));
    for (const char* name : {"_DepthRT", "_TemporaryRT", "_BlurredRT"}) list.giveBackTemporary(name);
}

} // namespace graphics
