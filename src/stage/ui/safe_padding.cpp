/*
 * Stretches an object over its parent and insets it by what the safe area leaves out of the
 * screen. update() scales those insets from pixels to units of the root canvas and remembers the
 * area, so that onLateUpdate() acts only on a change.
 */
#include "stage/ui/safe_padding.h"
#include "stage/device/platform.h"
#include "stage/scene/of_app.h"
#include "stage/ui/canvas.h"

namespace stage {

std::function<Rect()>& SafePadding::safeArea() {
    struct Source {
        std::function<Rect()> area = [] { return platform().screen.safeArea(); };
    };
    return ofApp<Source>().area;
}

void SafePadding::update() {
    const Canvas* const root = on() ? Canvas::rootOf(*object()) : nullptr;
    const Int2 pixels = platform().screen.size();
    // A canvas of its own has the place that the screen gives it.
    if (!root || root == object()->component<Canvas>().get() || pixels.x <= 0 || pixels.y <= 0) return;
    const Vector2 screen{float(pixels.x), float(pixels.y)};
    // A root 960 units wide on a screen of 1920 pixels gives 0.5: at influence 1, a notch of 100
    // pixels takes 50 units.
    const Vector2 scale = root->rect().size() / screen * influence;
    const Rect safe = m_area = safeArea()();
    const Vector2 low = safe.min() * scale, high = (screen - safe.max()) * scale;

    const EdgeModes& modes = orientation == SafeOrientation::dual && pixels.x > pixels.y ? landscape : portrait;
    const auto inset = [](EdgeMode mode, float own, float opposite) {
        return mode == EdgeMode::on ? own : mode == EdgeMode::balanced ? std::max(own, opposite) : 0;
    };
    Vector2 min{inset(modes.left, low.x, high.x), inset(modes.bottom, low.y, high.y)};
    Vector2 max{inset(modes.right, high.x, low.x), inset(modes.top, high.y, low.y)};
    // The left and lower insets are dropped, not swapped.
    if (flip) {
        min = max;
        max = {};
    }
    rect().setAnchorMin({0, 0});
    rect().setAnchorMax({1, 1});
    rect().setOffsetMin(min);
    // Counted from the parent's upper right corner, so an inset is negative here.
    rect().setOffsetMax(max * -1);
    rect().setAnchoredPosition3D({rect().anchoredPosition().x, rect().anchoredPosition().y, 0});
}

} // namespace stage
