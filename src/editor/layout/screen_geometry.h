// Widgets as they lie on the screen, whatever canvas they are on. All points and sizes are pixels from its lower left
// corner.
#pragma once
#include "ui/sandbox/ui_base.h"

namespace editor {

using Widget = stage::Ref<ui::UiBase>; // none once the engine has released it
using Widgets = std::vector<Widget>;

inline stage::RectTransform& rectOf(const Widget& widget) {
    return *widget->gameObject()->component<stage::RectTransform>();
}
// What has lost its parent is on no canvas until it gets another one.
bool isSeen(const Widget& widget);
// What its anchors are parts of; none without a widget.
inline stage::Ref<stage::RectTransform> rectAbove(const Widget& widget) {
    return widget ? widget->gameObject()->parent()->component<stage::RectTransform>() : nullptr;
}

// A part of a rectangle: {0, 0} is its lower left corner, {1, 1} its upper right one.
stage::Vector2 onScreen(const stage::RectTransform& rect, stage::Vector2 part);
inline stage::Vector2 pivotOnScreen(const stage::RectTransform& rect) { return onScreen(rect, rect.pivot()); }
// Lower left, upper left, upper right, lower right.
std::array<stage::Vector2, 4> cornersOnScreen(const stage::RectTransform& rect);
// Round all that can be seen; empty without any.
stage::Rect boundsOnScreen(const Widgets& widgets);
bool liesAt(const Widget& widget, stage::Vector2 point);

// What a way on the screen is in the space in which the widget has its place, and back to that place.
stage::Vector2 inParent(const stage::RectTransform& rect, stage::Vector2 way);
void moveOnScreen(const Widget& widget, stage::Vector2 way);
// As if the screen was stretched there, from one rectangle to another.
void stretchOnScreen(const Widget& widget, const stage::Rect& from, const stage::Rect& to);

inline stage::Vector2 rounded(stage::Vector2 v) { return {stage::round(v.x), stage::round(v.y)}; }

} // namespace editor
