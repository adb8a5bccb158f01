/*
 * Works out sizes and places of rects in two stages. Marking climbs from a changed rect to the
 * outermost layout that its size can affect and queues that one; laying out later empties the
 * queue, those nearest the root first. Each layout runs one sweep per axis, widths before heights:
 * wishes are gathered from the children upwards, then sizes are handed down. The queue and the
 * rect being arranged are shared through ofApp, so marks set during a layout join the same queue
 * and are taken up in its next round.
 */
#include "stage/ui/layout.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <limits>
#include <unordered_set>
#include <utility>

namespace stage {
namespace {

struct Layouts {
    // Keeps the order of marking, while the set beside it finds duplicates. Both must change
    // together: a rect left in the set alone could not be marked again.
    std::vector<Ref<RectTransform>> marked;
    std::unordered_set<Ref<RectTransform>> known; // the same
    const RectTransform* arranged = nullptr;      // right now: what it changes itself is no news
};

// While the call may change the tree.
template <class Call> void eachPart(const RectTransform& rect, Call call) {
    // Goes by index and asks for the size each time, as iterators would not survive a call that
    // adds or removes users.
    for (std::size_t i = 0; i < rect.users().size(); ++i)
        if (UiComponent* const user = rect.users()[i]; user->on())
            if (LayoutPart* const part = user->layoutPart()) call(*part);
}

// What its parts do in layouts.
struct Role {
    LayoutPart::Arranges arranges = LayoutPart::Arranges::nothing; // most of them
    bool ignores = false;

    explicit Role(const RectTransform& rect) {
        eachPart(rect, [&](LayoutPart& part) {
            // Relies on the order of the enum: one part that places children outweighs others that
            // only arrange themselves.
            arranges = std::max(arranges, part.arranges());
            ignores |= part.ignoresLayout();
        });
    }
    bool placesChildren() const { return arranges == LayoutPart::Arranges::children; }
};

const RectTransform* above(const RectTransform& rect) {
    const auto parent = rect.object()->parent();
    return parent ? parent->component<RectTransform>().get() : nullptr;
}

int depth(const RectTransform& rect) {
    int depth = 0;
    for (auto at = rect.object()->parent(); at; at = at->parent()) ++depth;
    return depth;
}

// Along one axis, from an object down.
struct Sweep {
    Axis axis;
    bool widened = false; // a height has changed a width, though those are given first

    // Children come first, so that their wishes are ready when addUp reads them here.
    void measure(const RectTransform& rect) {
        if (Role(rect).placesChildren())
            for (const auto& child : laidOutChildren(rect))
                if (child) measure(*child);
        eachPart(rect, [&](LayoutPart& part) { part.addUp(axis); });
        arrange(rect, LayoutPart::Arranges::itself); // a layout above may place it by its own size
    }
    void arrange(const RectTransform& rect) {
        // The object's own size first: its children share it.
        for (const auto what : {LayoutPart::Arranges::itself, LayoutPart::Arranges::children}) arrange(rect, what);
        // The list holds references of its own, and each is tested before use because arranging
        // one child may end another.
        if (Role(rect).placesChildren())
            for (const auto& child : laidOutChildren(rect))
                if (child) arrange(*child);
    }

private:
    void arrange(const RectTransform& rect, LayoutPart::Arranges what) {
        const float width = rect.size().x;
        eachPart(rect, [&](LayoutPart& part) {
            if (part.arranges() == what) part.arrange(axis);
        });
        // Any difference at all counts, and only in the vertical sweep, where widths should
        // already be settled.
        widened |= axis == Axis::vertical && rect.size().x != width;
    }
};

void layOut(const RectTransform& rect) {
    const RectTransform*& arranged = ofApp<Layouts>().arranged;
    // Layouts can nest when a part rebuilds another one while arranging, so the outer rect is put
    // back at the end.
    const RectTransform* const before = std::exchange(arranged, &rect);
    guard([&] { return "laying out '" + rect.object()->name + "'"; },
          [&] {
              // Where a height has changed a width, others must move. Two that never agree are left alone.
              constexpr int mostRounds = 3;
              bool widened = true;
              for (int round = 0; widened && round < mostRounds; ++round)
                  for (const Axis axis : {Axis::horizontal, Axis::vertical}) {
                      Sweep sweep{axis};
                      sweep.measure(rect);
                      sweep.arrange(rect);
                      // The horizontal sweep resets this to false and the vertical one has the
                      // last word, so another round follows only if heights changed a width.
                      widened = sweep.widened;
                  }
          });
    arranged = before;
}

// Those that fit. What was laid out may have changed the size of others, so it takes a few rounds; endless ones, where
// two layouts never agree, go on in the next frame.
void layOutMarked(auto fits) {
    auto& [marked, known, arranged] = ofApp<Layouts>();
    for (int round = 0; round < 10; ++round) {
        // Marks that do not fit stay in front in their old order. Those that fit, and those whose
        // rect is gone, move behind and leave the queue.
        const auto rest =
            std::stable_partition(marked.begin(), marked.end(), [&](const auto& rect) { return rect && !fits(*rect); });
        std::vector<std::pair<int, Ref<RectTransform>>> now; // those above first
        // Inactive rects lose their mark without being laid out.
        for (auto at = rest; at != marked.end(); ++at)
            if (*at && (*at)->object()->active()) now.emplace_back(depth(**at), *at);
        // Forgotten before the layouts run, so that a rect they mark again is accepted for the
        // next round.
        for (auto at = rest; at != marked.end(); ++at) known.erase(*at);
        marked.erase(rest, marked.end());
        if (now.empty()) return;
        std::ranges::stable_sort(now, {}, [](const auto& each) { return each.first; });
        // An earlier layout in this round may have destroyed this one.
        for (const auto& [depth, rect] : now)
            if (rect) layOut(*rect);
    }
}

} // namespace

LayoutWish layoutWish(const RectTransform& rect, Axis axis) {
    constexpr float LayoutWish::* values[] = {&LayoutWish::minimum, &LayoutWish::preferred, &LayoutWish::flexible};
    LayoutWish all{0, 0, 0};
    constexpr int none = std::numeric_limits<int>::min();
    // Each of the three values has its own priority. With preferred 50 at priority 1 and 80 at
    // priority 0, the result is 50; at equal priority it is 80. A part that leaves a value below 0
    // does not hide a weaker part's wish for it.
    int priorities[] = {none, none, none};
    eachPart(rect, [&](LayoutPart& part) {
        const LayoutWish wish = part.layoutWish(axis);
        const int priority = part.layoutPriority();
        for (int i = 0; i < 3; ++i) {
            const float value = wish.*values[i];
            // Written this way round, the test drops NaN as well as negative values.
            if (!(value >= 0) || priority < priorities[i]) continue;
            all.*values[i] = priority > priorities[i] ? value : std::max(all.*values[i], value);
            priorities[i] = priority;
        }
    });
    // The two may come from different parts: minimum 60 and preferred 50 give a preferred size of
    // 60.
    all.preferred = std::max(all.minimum, all.preferred);
    return all;
}

std::vector<Ref<RectTransform>> laidOutChildren(const RectTransform& rect) {
    std::vector<Ref<RectTransform>> children;
    for (const auto& child : rect.object()->children()) {
        const auto of = child->active() ? child->component<RectTransform>() : Ref<RectTransform>();
        if (of && !Role(*of).ignores) children.push_back(of);
    }
    return children;
}

void markLayout(const RectTransform& rect) {
    Role role(rect);
    const RectTransform* at = above(rect);
    if (role.ignores && at) markLayout(*at); // it may have begun to ignore it just now
    const RectTransform* outermost = role.arranges == LayoutPart::Arranges::nothing ? nullptr : &rect;
    // Climbs as long as the parent places children and the object just reached does not ignore
    // layouts. For a text in a row in a column, the column is marked, as a wider text may move
    // everything in it. With no layout on the way, nothing is marked.
    for (; at && !role.ignores; at = above(*at)) {
        role = Role(*at);
        if (!role.placesChildren()) break;
        outermost = at;
    }
    auto& [marked, known, arranged] = ofApp<Layouts>();
    // Changes that a layout makes to its own rect would otherwise mark it again in every round.
    if (!outermost || outermost == arranged) return;
    const Ref<RectTransform> mark = const_cast<RectTransform*>(outermost);
    if (known.insert(mark).second) marked.push_back(mark);
}

void markLayoutForScale(const RectTransform& rect) {
    bool counts = false;
    if (const RectTransform* const above = stage::above(rect))
        eachPart(*above, [&](const LayoutPart& part) { counts |= part.countsScale(); });
    if (counts) markLayout(rect);
}

void layOutMarked() {
    layOutMarked([](const RectTransform&) { return true; });
}

void rebuildLayout(const Ref<RectTransform>& rect) {
    if (!rect || !rect->object()->active()) return;
    // Runs even if the rect was never marked; marks outside it stay in the queue.
    layOut(*rect);
    layOutMarked([&](const RectTransform& other) { return rect && other.object()->isWithin(*rect->object()); });
}

LayoutWish LayoutElement::layoutWish(Axis axis) {
    const LayoutElementValues& v = m_values;
    return axis == Axis::horizontal ? LayoutWish{v.minWidth, v.preferredWidth, v.flexibleWidth}
                                    : LayoutWish{v.minHeight, v.preferredHeight, v.flexibleHeight};
}

} // namespace stage
