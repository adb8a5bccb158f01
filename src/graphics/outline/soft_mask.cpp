#include "graphics/outline/soft_mask.h"

namespace graphics {

void layMask(stage::CommandList& list, const stage::CameraTurn& turn, const stage::Asset<stage::Material>& material,
             float blurSize, const std::function<void()>& drawMask) {
    static const auto blurred = stage::makeAsset<stage::Material>(stage::Shader::find("Hidden/SoftMask"));
    const int width = turn.color->width(), height = turn.color->height();
    list.takeTemporary("_DepthRT", {.width = width, .height = height, .samples = turn.depth->description().samples});
    for (const char* half : {"_TemporaryRT", "_BlurredRT"})
        list.takeTemporary(half, {.width = (width + 1) / 2, .height = (height + 1) / 2});

    list.setTarget("_DepthRT", turn.depth);
    list.clearColor(stage::Color::clear);
    list.setViewport(turn.area);
    drawMask();

    list.setGlobal("_BlurDirection", stage::Vector4{blurSize, 0, 0, 0});
    list.blit("_DepthRT", "_TemporaryRT", blurred);
    list.setGlobal("_BlurDirection", stage::Vector4{0, blurSize, 0, 0});
    list.blit("_TemporaryRT", "_BlurredRT", blurred);
    const stage::Rect& area = turn.area;
    list.blit("_BlurredRT", turn.color, material, material->pass("lay"),
              {stage::toInt(area.x), stage::toInt(area.y), stage::toInt(area.width), stage::toInt(area.height)});
    for (const char* name : {"_DepthRT", "_TemporaryRT", "_BlurredRT"}) list.giveBackTemporary(name);
}

} // namespace graphics
