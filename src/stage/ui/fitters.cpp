/*
 * Two components that size their own object, one by what its content asks for and one by a ratio.
 * Their setters only mark the layout; the sizes are set when arrange() is called for an axis.
 */
#include "stage/ui/fitters.h"

namespace stage {
namespace {

void change(UiComponent& component, auto& value, auto to) {
    // Setting the same value again causes no new layout.
    if (value == to) return;
    value = to;
    if (component.object()) markLayout(component.rect());
}

} // namespace

void SizeFitter::setHorizontal(FitMode mode) { change(*this, m_horizontal, mode); }
void SizeFitter::setVertical(FitMode mode) { change(*this, m_vertical, mode); }

void SizeFitter::arrange(Axis axis) {
    const FitMode mode = axis == Axis::horizontal ? m_horizontal : m_vertical;
    if (mode != FitMode::minimum && mode != FitMode::preferred) return;
    const LayoutWish wish = stage::layoutWish(rect(), axis);
    rect().setSize(axis, mode == FitMode::minimum ? wish.minimum : wish.preferred);
}

void AspectFitter::setMode(AspectMode mode) { change(*this, m_mode, mode); }
void AspectFitter::setRatio(float ratio) { change(*this, m_ratio, ratio); }

void AspectFitter::arrange(Axis axis) {
    // Written so that NaN is refused as well as zero and negative ratios, before anything is
    // divided by it.
    if (!(m_ratio > 0)) return;
    // Uses the width, which therefore has to be settled before the vertical call.
    if (m_mode == AspectMode::widthControlsHeight && axis == Axis::vertical)
        rect().setSize(axis, rect().size().x / m_ratio);
    if (m_mode == AspectMode::heightControlsWidth) rect().setSize(Axis::horizontal, rect().size().y * m_ratio);
    if (m_mode != AspectMode::fitInParent && m_mode != AspectMode::envelopeParent) return;

    const auto parent = rect().object()->parent();
    const auto around = parent ? parent->component<RectTransform>() : Ref<RectTransform>();
    if (!around) return;
    // Stretched, so that it hears of the parent's size.
    rect().setAnchorMin({0, 0});
    rect().setAnchorMax({1, 1});
    rect().setAnchoredPosition({});
    const Vector2 room = around->size();
    // In a room of 400 by 200 with ratio 1, fitting goes by height and gives 200 by 200;
    // enveloping goes by width and gives 400 by 400.
    const bool byHeight = (room.y * m_ratio < room.x) == (m_mode == AspectMode::fitInParent);
    rect().setSize(Axis::horizontal, byHeight ? room.y * m_ratio : room.x);
    rect().setSize(Axis::vertical, byHeight ? room.y : room.x / m_ratio);
}

} // namespace stage
