#include "stage/graphics/render_target.h"
#include "stage/scene/of_app.h"
#include <algorithm>

namespace stage {
namespace {

struct Targets {
    Asset<RenderTarget> active;
    std::vector<Asset<RenderTarget>> pool; // given back, the latest last
};

TextureDescription asTexture(const RenderTargetDescription& target) {
    return {target.width, target.height, target.format, target.space, target.levels, target.kind, target.slices};
}

} // namespace

RenderTarget::RenderTarget(const RenderTargetDescription& description)
    : Texture(asTexture(description), OnGpuOnly())
    , m_target(description) {
    wrap = Wrap::clamp;
}

void RenderTarget::setDescription(const RenderTargetDescription& description) {
    if (description == m_target) return;
    setStorage(asTexture(description));
    m_target = description;
}
void RenderTarget::setSize(int width, int height) {
    RenderTargetDescription changed = m_target;
    changed.width = width;
    changed.height = height;
    setDescription(changed);
}
void RenderTarget::setDepthBits(int bits) {
    RenderTargetDescription changed = m_target;
    changed.depthBits = bits;
    setDescription(changed);
}

Asset<RenderTarget> RenderTarget::temporary(const RenderTargetDescription& description) {
    auto& free = ofApp<Targets>().pool;
    const auto match = std::find_if(free.rbegin(), free.rend(),
                                    [&](const auto& target) { return target && target->description() == description; });
    if (match == free.rend()) return makeAsset<RenderTarget>(description);
    const Asset<RenderTarget> target = *match;
    free.erase(std::next(match).base());
    return target;
}

void RenderTarget::giveBack(const Asset<RenderTarget>& target) {
    auto& free = ofApp<Targets>().pool;
    if (!target || std::find(free.begin(), free.end(), target) != free.end()) return;
    constexpr std::size_t most = 16;
    if (free.size() == most) free.erase(free.begin());
    free.push_back(target);
}

Asset<RenderTarget> RenderTarget::active() { return ofApp<Targets>().active; }
void RenderTarget::setActive(const Asset<RenderTarget>& target) { ofApp<Targets>().active = target; }

} // namespace stage
