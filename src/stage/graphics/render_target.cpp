/*
 * Creates the textures that cameras and passes draw into, keeps used ones for another turn and
 * holds their memory within bounds. Each target enters itself in a global list when it is made and
 * leaves it when it is destroyed; the budget is summed from that list. Temporary targets go round:
 * temporary takes a matching one from the pool or makes it, giveBack returns it, and tidyPool,
 * meant to run once a frame, drops those that nobody wanted.
 */
#include "stage/graphics/render_target.h"
#include "stage/core/text.h"
#include "stage/graphics/internal/memory_list.h"
#include "stage/scene/of_app.h"
#include <algorithm>

namespace stage {
namespace {

struct Free {
    Asset<RenderTarget> target;
    int frames = 0; // since it was given back
};

struct Targets {
    Asset<RenderTarget> active;
    std::vector<Free> pool; // the latest last
};

TextureDescription asTexture(const RenderTargetDescription& target) {
    return {target.width, target.height, target.format, target.space, target.levels, target.kind, target.slices};
}

// Whether all targets together may take so much more. What lies in the pool makes way for it, the oldest first.
bool makeRoom(double bytes) {
    constexpr double most = 512 << 20;
    const auto fits = [bytes] {
        double all = bytes;
        MemoryList::instance().targets.each([&](const RenderTarget& target) {
            if (!target.destroyed()) all += target.description().bytes();
        });
        return all <= most;
    };
    auto& free = ofApp<Targets>().pool;
    // The sum is taken afresh after each removal, since it falls only when the target itself is
    // gone, not just its entry in the pool.
    while (!fits()) {
        if (free.empty()) return false;
        free.erase(free.begin());
    }
    return true;
}

} // namespace

double RenderTargetDescription::bytes() const {
    // A target without a colour format counts as depth alone. Any number of samples above one is
    // reckoned as four: with 4 bytes each of colour and depth that is 4 + 4 * 8 = 36 bytes a
    // pixel, against 8 with one sample.
    const int color = format->blockBytes, depth = depthBits > 0 || !format ? 4 : 0;
    const int pixel = samples > 1 ? color + 4 * (color + depth) : color + depth; // the picture itself has one sample
    return double(width) * height * (kind == TextureKind::cube ? 6 : slices) * pixel;
}

RenderTarget::RenderTarget(const RenderTargetDescription& description)
    : Texture(asTexture(description), OnGpuOnly())
    , m_target(description) {
    wrap = Wrap::clamp;
    MemoryList::instance().targets.insert(this);
}

RenderTarget::~RenderTarget() { MemoryList::instance().targets.erase(this); }

// An equal description keeps the storage and what is drawn in it. Otherwise the storage comes
// first, so if that throws, m_target still tells the old state.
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

Asset<RenderTarget> RenderTarget::temporary(const RenderTargetDescription& description) {
    auto& free = ofApp<Targets>().pool;
    // Searches from the latest return backwards, so the older ones are left to age and be dropped.
    // Only an equal description fits, not merely an equal size.
    const auto match = std::find_if(free.rbegin(), free.rend(), [&](const Free& one) {
        return one.target && one.target->description() == description;
    });
    if (match == free.rend()) {
        makeRoom(description.bytes());
        return makeAsset<RenderTarget>(description);
    }
    const Asset<RenderTarget> target = match->target;
    // The base of a reverse iterator lies one element past the one it shows, hence the step before
    // the conversion. The target was copied out above, as erasing ends the match.
    free.erase(std::next(match).base());
    return target;
}

// A target that is in the pool already is not added again, or two takers could be handed the same
// one.
void RenderTarget::giveBack(const Asset<RenderTarget>& target) {
    auto& free = ofApp<Targets>().pool;
    if (target && std::ranges::find(free, target, &Free::target) == free.end()) free.push_back({target});
}

void RenderTarget::tidyPool() {
    constexpr int patience = 10;
    // An entry starts at 0 and goes at the eleventh call, when its count of 11 exceeds 10.
    std::erase_if(ofApp<Targets>().pool, [](Free& one) { return ++one.frames > patience; });
}

RenderTargetDescription RenderTarget::affordable(const RenderTargetDescription& wanted,
                                                 const RenderTargetDescription& inPlaceOf) {
    constexpr double most = 128 << 20; // 4096 x 4096 pixels with their depth
    // Only the growth needs room. Going from 1024 x 1024 to 2048 x 2048 pixels of 8 bytes asks for
    // 32 - 8 = 24 MiB; what is no larger than before passes without a check.
    const double growth = wanted.bytes() - inPlaceOf.bytes();
    if (growth > 0 && (wanted.bytes() > most || !makeRoom(growth)))
        throw ArgumentError(stage::format("there is no room for a picture of {0} x {1} pixels to draw into",
                                          wanted.width, wanted.height));
    return wanted;
}

Asset<RenderTarget> RenderTarget::active() { return ofApp<Targets>().active; }
void RenderTarget::setActive(const Asset<RenderTarget>& target) { ofApp<Targets>().active = target; }

} // namespace stage
