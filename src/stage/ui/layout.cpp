#include "stage/ui/layout.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <limits>
#include <unordered_set>
#include <utility>

namespace stage {
namespace {

struct Layouts {
    std::vector<Ref<RectTransform>> marked;
    std::unordered_set<Ref<RectTransform>> known; // the same
    const RectTransform* arranged = nullptr;      // right now: what it changes itself is no news
};

// While the call may change the tree.
template <class Call> void eachPart(const RectTransform& rect, Call call) {
    for (std::size_t i = 0; i < rect.users().size(); ++i)
        if (UiComponent* const user = rect.users()[i]; user->on())
            if (LayoutPart* const part = user->layoutPart()) call(*part);
}

LayoutPart::Arranges arranges(const RectTransform& rect) {
    auto most = LayoutPart::Arranges::nothing;
    eachPart(rect, [&](LayoutPart& part) { most = std::max(most, part.arranges()); });
    return most;
}

const RectTransform* above(const RectTransform& rect) {
    const auto parent = rect.object()->parent();
    return parent ? parent->component<RectTransform>().get() : nullptr;
}

int depth(const RectTransform& rect) {
    int depth = 0;
    for (auto at = rect.object()->parent(); at; at = at->parent()) ++depth;
    return depth;
}

void measure(const RectTransform& rect, Axis axis) {
    if (arranges(rect) == LayoutPart::Arranges::children)
        for (const auto& child : laidOutChildren(rect)) measure(*child, axis);
    eachPart(rect, [&](LayoutPart& part) { part.addUp(axis); });
}

void arrange(const RectTransform& rect, Axis axis) {
    // The object's own size first: its children share it.
    for (const auto what : {LayoutPart::Arranges::itself, LayoutPart::Arranges::children})
        eachPart(rect, [&](LayoutPart& part) {
            if (part.arranges() == what) part.arrange(axis);
        });
    if (arranges(rect) == LayoutPart::Arranges::children)
        for (const auto& child : laidOutChildren(rect))
            if (child) arrange(*child, axis);
}

void layOut(const RectTransform& rect) {
    const RectTransform*& arranged = ofApp<Layouts>().arranged;
    const RectTransform* const before = std::exchange(arranged, &rect);
    guard([&] { return "laying out '" + rect.object()->name + "'"; },
          [&] {
              for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
                  measure(rect, axis);
                  arrange(rect, axis);
              }
          });
    arranged = before;
}

// Those that fit. What was laid out may have changed the size of others, so it takes a few rounds; endless ones, where
// two layouts never agree, go on in the next frame.
void layOutMarked(auto fits) {
    auto& [marked, known, arranged] = ofApp<Layouts>();
    for (int round = 0; round < 10; ++round) {
        const auto rest =
            std::stable_partition(marked.begin(), marked.end(), [&](const auto& rect) { return rect && !fits(*rect); });
        std::vector<std::pair<int, Ref<RectTransform>>> now; // those above first
        for (auto at = rest; at != marked.end(); ++at)
            if (*at && (*at)->object()->active()) now.emplace_back(depth(**at), *at);
        for (auto at = rest; at != marked.end(); ++at) known.erase(*at);
        marked.erase(rest, marked.end());
        if (now.empty()) return;
        std::ranges::stable_sort(now, {}, [](const auto& each) { return each.first; });
        for (const auto& [depth, rect] : now)
            if (rect) layOut(*rect);
    }
}

} // namespace

LayoutWish layoutWish(const RectTransform& rect, Axis axis) {
    constexpr float LayoutWish::* values[] = {&LayoutWish::minimum, &LayoutWish::preferred, &LayoutWish::flexible};
    LayoutWish all{0, 0, 0};
    constexpr int none = std::numeric_limits<int>::min();
    int priorities[] = {none, none, none};
    eachPart(rect, [&](LayoutPart& part) {
        const LayoutWish wish = part.layoutWish(axis);
        const int priority = part.layoutPriority();
        for (int i = 0; i < 3; ++i) {
            const float value = wish.*values[i];
            if (!(value >= 0) || priority < priorities[i]) continue;
            all.*values[i] = priority > priorities[i] ? value : std::max(all.*values[i], value);
            priorities[i] = priority;
        }
    });
    all.preferred = std::max(all.minimum, all.preferred);
    return all;
}

std::vector<Ref<RectTransform>> laidOutChildren(const RectTransform& rect) {
    std::vector<Ref<RectTransform>> children;
    for (const auto& child : rect.object()->children()) {
        const auto of = child->active() ? child->component<RectTransform>() : Ref<RectTransform>();
        bool ignores = !of;
        if (of) eachPart(*of, [&](LayoutPart& part) { ignores |= part.ignoresLayout(); });
        if (!ignores) children.push_back(of);
    }
    return children;
}

void markLayout(const RectTransform& rect) {
    const RectTransform* outermost = arranges(rect) == LayoutPart::Arranges::nothing ? nullptr : &rect;
    for (auto at = above(rect); at && arranges(*at) == LayoutPart::Arranges::children; at = above(*at)) outermost = at;
    auto& [marked, known, arranged] = ofApp<Layouts>();
    if (!outermost || outermost == arranged) return;
    const Ref<RectTransform> mark = const_cast<RectTransform*>(outermost);
    if (known.insert(mark).second) marked.push_back(mark);
}

void layOutMarked() {
    layOutMarked([](const RectTransform&) { return true; });
}

void rebuildLayout(const Ref<RectTransform>& rect) {
    if (!rect || !rect->object()->active()) return;
    layOut(*rect);
    layOutMarked([&](const RectTransform& other) { return rect && other.object()->isWithin(*rect->object()); });
}

LayoutWish LayoutElement::layoutWish(Axis axis) {
    const LayoutElementValues& v = m_values;
    return axis == Axis::horizontal ? LayoutWish{v.minWidth, v.preferredWidth, v.flexibleWidth}
                                    : LayoutWish{v.minHeight, v.preferredHeight, v.flexibleHeight};
}

} // namespace stage
