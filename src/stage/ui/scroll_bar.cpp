#include "stage/ui/scroll_bar.h"
#include "stage/graphics/camera.h"

namespace stage {

// The value

void ScrollBar::setValue(float value) {
    if (std::isnan(value)) return;
    value = clamp(value, 0, 1);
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
    if (!track || data.button != PointerButton::left || !reacts()) return;
    // Beside the handle, a press goes on by a page.
    const float place = placeOn(*track, m_direction, data);
    const float way = 1 - m_size, page = way > 0 ? m_size / way : 0;
    if (place < start())
        setValue(m_value - page);
    else if (place > start() + m_size)
        setValue(m_value + page);
    m_grip = start() - place;
}

void ScrollBar::onDrag(PointerData& data) {
    const auto track = this->track();
    if (!track || data.button != PointerButton::left || !reacts() || !(m_size < 1)) return;
    setValue((placeOn(*track, m_direction, data) + m_grip) / (1 - m_size));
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

void ScrollBar::showValue() {
    if (m_handleRect) cover(*m_handleRect, m_direction, start(), start() + m_size);
}

} // namespace stage
