#include "editor/layout/screen_geometry.h"
#include "stage/graphics/camera.h"

namespace editor {

using stage::RectTransform;
using stage::Vector2;

namespace {

stage::Ref<stage::Camera> cameraOf(const RectTransform& rect) {
    const stage::Canvas* const canvas = stage::Canvas::nearest(*rect.object());
    return canvas ? canvas->pointerCamera() : nullptr;
}

} // namespace

bool isSeen(const Widget& widget) {
    return widget && widget->gameObject()->active() && stage::Canvas::rootOf(*widget->gameObject());
}

Vector2 onScreen(const RectTransform& rect, Vector2 part) {
    const Vector2 place = rect.rect().min() + rect.size() * part;
    return worldToScreen(cameraOf(rect).get(), rect.object()->localToWorld().point({place.x, place.y, 0}));
}

std::array<Vector2, 4> cornersOnScreen(const RectTransform& rect) {
    return {onScreen(rect, {0, 0}), onScreen(rect, {0, 1}), onScreen(rect, {1, 1}), onScreen(rect, {1, 0})};
}

stage::Rect boundsOnScreen(const Widgets& widgets) {
    constexpr float far = stage::infinity;
    Vector2 low{far, far}, high{-far, -far};
    for (const Widget& widget : widgets) {
        if (!isSeen(widget)) continue;
        for (const Vector2 corner : cornersOnScreen(rectOf(widget))) {
            low = min(low, corner);
            high = max(high, corner);
        }
    }
    return low.x <= high.x ? stage::Rect{low.x, low.y, high.x - low.x, high.y - low.y} : stage::Rect();
}

bool liesAt(const Widget& widget, Vector2 point) {
    const RectTransform& rect = rectOf(widget);
    return containsScreenPoint(rect, point, cameraOf(rect).get());
}

Vector2 inParent(const RectTransform& rect, Vector2 way) {
    const auto parent = rect.object()->parent();
    if (!parent) return way;
    const auto camera = cameraOf(rect);
    if (!camera) return parent->worldToLocal().vector({way.x, way.y, 0}).xy();
    const Vector2 from = pivotOnScreen(rect);
    const auto start = screenToWorld(rect, from, camera.get()), end = screenToWorld(rect, from + way, camera.get());
    return start && end ? parent->worldToLocal().vector(*end - *start).xy() : Vector2();
}

void moveOnScreen(const Widget& widget, Vector2 way) {
    RectTransform& rect = rectOf(widget);
    rect.setAnchoredPosition(rect.anchoredPosition() + inParent(rect, way));
}

void stretchOnScreen(const Widget& widget, const stage::Rect& from, const stage::Rect& to) {
    const auto ratio = [](float from, float to) { return from > 0 && to > 0 ? to / from : 1; }; // no size, no growth
    const Vector2 factor{ratio(from.width, to.width), ratio(from.height, to.height)};
    RectTransform& rect = rectOf(widget);
    const Vector2 pivot = pivotOnScreen(rect);
    // Turned sides grow as far as what lies in their direction.
    const auto growth = [&](Vector2 end) {
        const Vector2 side = onScreen(rect, end) - onScreen(rect, {});
        return side == Vector2() ? 0 : length(side * factor) / length(side) - 1;
    };
    rect.setSizeDelta(rect.sizeDelta() + rect.size() * Vector2{growth({1, 0}), growth({0, 1})});
    moveOnScreen(widget, to.min() + (pivot - from.min()) * factor - pivot);
}

} // namespace editor
