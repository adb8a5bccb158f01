#include "stage/graphics/blur.h"
#include "stage/graphics/internal/post_pass.h"
#include <algorithm>

namespace stage {

void blur(const Asset<Texture>& picture, const Asset<RenderTarget>& to, float intensity) {
    const int side = std::max(picture->width(), picture->height()) / 2;
    const int levels = clamp(toInt(std::log2(float(std::max(side, 1)))), 1, 4);
    // So many levels deep, the last one in part.
    const float depth = clamp(intensity, 0, 3) / 3 * float(levels + 1);
    const auto partOf = [depth](int level) { return clamp(depth - float(level), 0, 1); };
    const Scratch soft = softened(picture, levels, "halve", [&](int level) { return partOf(level + 1); });
    const Asset<Material>& material = postMaterial("Colors");
    material->set("_Spread", partOf(0));
    material->set("_BloomTex", Asset<Texture>(soft));
    drawPass(material, "spread", picture, to);
}

} // namespace stage
