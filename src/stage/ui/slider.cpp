/*
 * Keeps a number within its limits, shows it by a handle and a fill, and lets a pointer move it.
 * Drags and setters alike end in setValue, which tells the listeners only of a real change. The
 * parts are placed by the value's share of the range, from 0 to 1.
 */
#include "stage/ui/slider.h"
#include "stage/graphics/camera.h"

namespace stage {

// The value

void Slider::setValue(float value) {
    // It equals nothing, itself included, so it would count as a change each time.
    if (std::isnan(value)) return;
    if (m_wholeNumbers) value = std::round(value);
    // After rounding, so a limit of 2.5 turns 4 into 2.5 even with whole numbers. Limits in
    // reverse order do not bind.
    if (m_minValue <= m_maxValue) value = clamp(value, m_minValue, m_maxValue);
    if (m_value == value) return;
    m_value = value;
    showValue();
    valueChanged(value);
}

void Slider::setMinValue(float value) {
    m_minValue = value;
    setValue(m_value);
    // The value may stay while its share changes: 5 of 0 to 10 is at 0.5, of 0 to 20 at 0.25.
    showValue();
}

void Slider::setMaxValue(float value) {
    m_maxValue = value;
    setValue(m_value);
    showValue();
}

void Slider::setWholeNumbers(bool whole) {
    m_wholeNumbers = whole;
    setValue(m_value);
}

float Slider::normalizedValue() const {
    const float range = m_maxValue - m_minValue;
    // An empty or reversed range gives 0 rather than a division by zero.
    return range > 0 ? clamp((m_value - m_minValue) / range, 0, 1) : 0;
}

void Slider::setNormalizedValue(float value) { setValue(lerp(m_minValue, m_maxValue, value)); }

// The player's hand

Ref<RectTransform> Slider::track() const {
    const auto& part = m_handleRect ? m_handleRect : m_fillRect;
    const auto parent = part ? part->object()->parent() : Ref<SceneObject>();
    return parent ? parent->component<RectTransform>() : Ref<RectTransform>();
}

void Slider::onPointerDown(PointerData& data) {
    // First, as it notes the finger that obeys then asks for.
    Selectable::onPointerDown(data);
    const auto track = this->track();
    if (!track || !obeys(data)) return;
    const bool taken = m_handleRect && containsScreenPoint(*m_handleRect, data.position, data.pressCamera.get());
    const float value = normalizedValue();
    // A handle at 0.5 that is taken at 0.53 keeps -0.03, so a drag to 0.7 gives 0.67 and the
    // handle does not jump. Beside the handle, the value goes straight to the finger.
    m_grip = taken ? value - placeOn(*track, m_direction, data).value_or(value) : 0;
    if (!taken) onDrag(data);
}

void Slider::onDrag(PointerData& data) {
    const auto track = this->track();
    if (!track || !obeys(data)) return;
    if (const auto place = placeOn(*track, m_direction, data)) setNormalizedValue(*place + m_grip);
}

// How it shows

void Slider::setDirection(Direction direction) {
    m_direction = direction;
    showValue();
}

void Slider::setFillRect(const Ref<RectTransform>& rect) {
    m_fillRect = rect;
    showValue();
}

void Slider::setHandleRect(const Ref<RectTransform>& rect) {
    m_handleRect = rect;
    showValue();
}

void Slider::onEnable() {
    Selectable::onEnable();
    showValue();
}

void Slider::showValue() {
    const float value = normalizedValue();
    if (m_handleRect) cover(*m_handleRect, m_direction, value, value);
    if (!m_fillRect) return;
    const auto image = m_fillRect->object()->component<Image>();
    if (image && image->type() == ImageType::filled)
        image->setFillAmount(value);
    else
        cover(*m_fillRect, m_direction, 0, value);
}

} // namespace stage
