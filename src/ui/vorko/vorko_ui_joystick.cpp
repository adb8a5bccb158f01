/*
 * Turns the drag of one finger into an input of at most length 1 and moves the handle to match. A
 * press takes hold of the finger and runs a first drag; drags compute the input, pass it through
 * HandleInput and raise an event; letting go raises the last event and clears the input. The
 * variable joystick builds on this by moving, showing and hiding the background around the same
 * steps. m_finger is what ties these together: it is set from press to release.
 */
#include "ui/vorko/vorko_ui_joystick.h"
#include "stage/core/log.h"
#include "stage/scene/scene_object.h"
#include "stage/ui/canvas.h"

namespace ui {

using stage::Vector2;

const stage::RectTransform& VorkoUIJoystick::baseRect() const { return *object()->component<stage::RectTransform>(); }

void VorkoUIJoystick::onStart() {
    if (!object()->componentAbove<stage::Canvas>()) stage::logError("The Joystick is not placed inside a canvas");
    constexpr Vector2 middle{0.5f, 0.5f};
    if (background) background->setPivot(middle);
    if (!handle) return;
    handle->setAnchor(middle);
    handle->setPivot(middle);
    handle->setAnchoredPosition({});
}

void VorkoUIJoystick::onPointerDown(stage::PointerData& data) {
    // A second finger is ignored while the first one holds.
    if (m_finger) return;
    m_finger = data.id;
    // Comes before the event, so that its listeners already find the input of this press.
    onDrag(data);
    m_OnPointerDown();
}

void VorkoUIJoystick::onDrag(stage::PointerData& data) {
    // This can't go round endlessly: onPointerDown sets m_finger before it calls onDrag again.
    if (!m_finger && data.pressed == object()) return onPointerDown(data); // it was hidden meanwhile
    if (m_finger != data.id || !background) return;
    const Vector2 radius = background->size() / 2;
    input = inputAt(data.position, radius, data.pressCamera.get());
    HandleInput(length(input), normalized(input), radius);
    // Follows HandleInput, so the handle shows the input as corrected, in the middle within the
    // dead zone and no further out than the rim times handleRange.
    if (handle) handle->setAnchoredPosition(input * radius * handleRange);
    m_OnDrag(input.x, input.y);
}

// With a deadZone of 0.1, a length of 0.05 becomes 0, 0.5 stays as it is, and 1.5 is cut to 1 in
// the same direction.
void VorkoUIJoystick::HandleInput(float magnitude, Vector2 normalised, Vector2) {
    if (magnitude <= deadZone)
        input = {};
    else if (magnitude > 1)
        input = normalised;
}

// Hidden, it lets go.
void VorkoUIJoystick::onDisable() {
    if (!m_finger) return;
    stage::PointerData data;
    // The id is enough, as onPointerUp reads nothing else.
    data.id = *m_finger;
    onPointerUp(data);
}

void VorkoUIJoystick::onPointerUp(stage::PointerData& data) {
    if (m_finger != data.id) return;
    m_finger.reset();
    if (handle) handle->setAnchoredPosition({});
    // Raised before the input is cleared, so listeners get the last values. The finger is free by
    // then.
    m_OnPointerUp(input.x, input.y);
    input = {};
}

// With both axes, each has a sector of its own where the other is 0.
float VorkoUIJoystick::SnapFloat(float value, AxisOptions axis) const {
    if (value == 0) return 0;
    if (axisOptions == AxisOptions::Both) {
        // With x first, the angle is counted from straight up, and abs makes left and right alike.
        // An input of 1, 0.2 lies at about 79 degrees: horizontal gives 1, vertical 0. At 45
        // degrees both give 1.
        const float fromUp = std::abs(std::atan2(input.x, input.y)) / stage::degree;
        const bool across = axis == AxisOptions::Horizontal;
        if (across ? fromUp < 22.5f || fromUp > 157.5f : fromUp > 67.5f && fromUp < 112.5f) return 0;
    }
    return value > 0 ? 1 : -1;
}

// Variable

void VorkoUIVariableJoystick::onStart() {
    VorkoUIJoystick::onStart();
    // Must be noted before SetMode, which puts a fixed background back to this place.
    if (background) fixedPosition = background->anchoredPosition();
    SetMode(joystickType);
}

void VorkoUIVariableJoystick::SetMode(JoystickType type) {
    joystickType = type;
    if (!background) return;
    const bool fixed = type == JoystickType::Fixed;
    if (fixed) background->setAnchoredPosition(fixedPosition);
    // In the other modes it stays hidden until a press.
    background->object()->setActive(fixed);
}

void VorkoUIVariableJoystick::onPointerDown(stage::PointerData& data) {
    // Done ahead of the base's press, which runs a drag at once. The test of m_finger keeps a
    // second finger from moving the background.
    if (!m_finger && background && joystickType != JoystickType::Fixed) {
        background->setAnchoredPosition(
            ScreenPointToAnchoredPosition(baseRect(), data.position, data.pressCamera.get()));
        background->object()->setActive(true);
    }
    VorkoUIJoystick::onPointerDown(data);
}

void VorkoUIVariableJoystick::onPointerUp(stage::PointerData& data) {
    // Tested before the base's release, which resets m_finger.
    if (m_finger == data.id && background && joystickType != JoystickType::Fixed)
        background->object()->setActive(false);
    VorkoUIJoystick::onPointerUp(data);
}

void VorkoUIVariableJoystick::HandleInput(float magnitude, Vector2 normalised, Vector2 radius) {
    // The background follows by what exceeds the threshold: with a moveThreshold of 1, a magnitude
    // of 1.5 and a radius of 100 it moves 50 in the finger's direction. It needs no check here,
    // because onDrag returns early without one.
    if (joystickType == JoystickType::Dynamic && magnitude > moveThreshold)
        background->setAnchoredPosition(background->anchoredPosition() +
                                        normalised * (magnitude - moveThreshold) * radius);
    VorkoUIJoystick::HandleInput(magnitude, normalised, radius);
}

} // namespace ui
