#include "stage/graphics/blur.h"
#include "stage/graphics/internal/post_pass.h"
#include <algorithm>

namespace stage {

void blur(const Asset<Texture>& picture, const Asset<RenderTarget>& to, float intensity) {
    constexpr float most = 4;
    // So many levels deep, the last one in part. Each spreads twice as far as the one before.
    const float usual = std::min(clamp(intensity, 0, 3) / 3 * (most + 1), most);
    const float depth = std::log2(1 + (std::exp2(usual) - 1) * scaleOf(*picture));
    const int levels = std::max(1, toInt(std::ceil(depth)));
    const auto partOf = [depth](int level) { return clamp(depth - float(level), 0, 1); };
    const Scratch soft = softened(picture, levels, "halve", [&](int level) { return partOf(level + 1); });
    const Asset<Material>& material = postMaterial("Colors");
    material->set("_Spread", partOf(0));
    material->set("_BloomTex", Asset<Texture>(soft));
    drawPass(material, "spread", picture, to);
}

} // namespace stage
