/*
 * Keeps a value from 0 to 1 and lays the handle over the track accordingly. Presses and drags
 * become places on the handle's parent and go through setValue(), which moves the handle before it
 * tells the listeners.
 */
#include "stage/ui/scroll_bar.h"
#include "stage/graphics/camera.h"

namespace stage {

// The value

void ScrollBar::setValue(float value) {
    if (std::isnan(value)) return;
    value = clamp(value, 0, 1);
    // With 5 steps, 0.6 becomes round(2.4) / 4 = 0.5.
    if (m_numberOfSteps > 1) value = std::round(value * float(m_numberOfSteps - 1)) / float(m_numberOfSteps - 1);
    if (m_value == value) return;
    m_value = value;
    showValue();
    valueChanged(value);
}

void ScrollBar::setSize(float size) {
    m_size = clamp(size, 0, 1);
    showValue();
}

void ScrollBar::setNumberOfSteps(int steps) {
    m_numberOfSteps = steps;
    setValue(m_value);
}

// The player's hand

Ref<RectTransform> ScrollBar::track() const {
    const auto parent = m_handleRect ? m_handleRect->object()->parent() : Ref<SceneObject>();
    return parent ? parent->component<RectTransform>() : Ref<RectTransform>();
}

void ScrollBar::onPointerDown(PointerData& data) {
    Selectable::onPointerDown(data);
    const auto track = this->track();
    // Without a place, the handle's start stands in: no page is turned and the grip is 0.
    if (!track || !obeys(data)) return;
    // Beside the handle, a press goes on by a page.
    const float place = placeOn(*track, m_direction, data).value_or(handleStart());
    // The value covers only the hidden rest, so at size 0.2 a page is 0.2 / 0.8 = 0.25.
    const float way = 1 - m_size, page = way > 0 ? m_size / way : 0;
    if (place < handleStart())
        setValue(m_value - page);
    else if (place > handleStart() + handleSize())
        setValue(m_value + page);
    // Measured after the page has moved the handle, so that a drag goes on from there without a
    // jump.
    m_grip = handleStart() - place;
}

void ScrollBar::onDrag(PointerData& data) {
    const auto track = this->track();
    // A handle that fills the track has no way to go, and the division below would be by 0.
    if (!track || !obeys(data) || !(handleSize() < 1)) return;
    // Undoes handleStart(): with a handle of 0.2, a start at 0.4 is the value 0.5.
    if (const auto place = placeOn(*track, m_direction, data)) setValue((*place + m_grip) / (1 - handleSize()));
}

// How it shows

void ScrollBar::setDirection(Direction direction) {
    m_direction = direction;
    showValue();
}

void ScrollBar::setHandleRect(const Ref<RectTransform>& rect) {
    m_handleRect = rect;
    showValue();
}

void ScrollBar::onEnable() {
    Selectable::onEnable();
    showValue();
}

// At least as long as the bar is wide.
float ScrollBar::handleSize() const {
    const Axis axis = axisOf(m_direction);
    const float length = along(rect().size(), axis);
    const float width = along(rect().size(), axis == Axis::horizontal ? Axis::vertical : Axis::horizontal);
    // A bar 200 long and 20 wide has a handle of at least 0.1.
    return length > 0 ? clamp(std::max(m_size, width / length), 0, 1) : m_size;
}

void ScrollBar::showValue() {
    if (m_handleRect) cover(*m_handleRect, m_direction, handleStart(), handleStart() + handleSize());
}

} // namespace stage
