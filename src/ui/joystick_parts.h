// What both kinds of on-screen joysticks are made of: a handle that follows the finger over a round background.
#pragma once
#include "stage/core/event.h"
#include "stage/ui/rect_transform.h"

namespace ui {

enum class AxisOptions : std::int32_t { Both, Horizontal, Vertical };
// A fixed one keeps its background in its place. What the others do is told where both kinds of joysticks are.
enum class JoystickType : std::int32_t { Fixed, Floating, Dynamic };

struct JoystickParts {
    stage::Ref<stage::RectTransform> background, handle;
    AxisOptions axisOptions = AxisOptions::Both; // that take input

    stage::Event<> m_OnPointerDown;
    stage::Event<float, float> m_OnPointerUp, m_OnDrag; // with the input

    float HandleRange() const { return handleRange; } // the handle's way, as a multiple of the radius
    float DeadZone() const { return deadZone; }       // input that is not longer counts as none
    void setHandleRange(float range) { handleRange = std::abs(range); }
    void setDeadZone(float zone) { deadZone = std::abs(zone); }
    // 1 long when the finger is a radius away from the middle.
    stage::Vector2 Direction() const { return input; }

    DESCRIBE(JoystickParts, background, handle, axisOptions, handleRange, deadZone)

protected:
    // From the background's middle to the finger, in radii; an axis that takes no input is 0.
    stage::Vector2 inputAt(stage::Vector2 finger, stage::Vector2 radius, const stage::Camera* camera) const;
    // For the background, to lie below the finger.
    stage::Vector2 ScreenPointToAnchoredPosition(const stage::RectTransform& base, stage::Vector2 finger,
                                                 const stage::Camera* camera) const;

    float handleRange = 1, deadZone = 0;
    stage::Vector2 input;
};

} // namespace ui
