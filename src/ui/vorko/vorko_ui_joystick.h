// The joysticks of the Vorko UI. They tell their listeners what the player does: the finger that has pressed one holds
// it until it is lifted. A game may leave out the handle; without a background there is no input.
#pragma once
#include "stage/ui/pointer_events.h"
#include "ui/joystick_parts.h"

namespace ui {

class VorkoUIJoystick : public stage::Script,
                        public JoystickParts,
                        public stage::PointerDownHandler,
                        public stage::DragHandler,
                        public stage::PointerUpHandler {
public:
    bool snapX = false, snapY = false; // the axis is only -1, 0 or 1

    float Horizontal() const { return snapX ? SnapFloat(input.x, AxisOptions::Horizontal) : input.x; }
    float Vertical() const { return snapY ? SnapFloat(input.y, AxisOptions::Vertical) : input.y; }

    void onStart() override;
    void onPointerDown(stage::PointerData& data) override;
    void onDrag(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;
    void onDisable() override;

    DESCRIBE(VorkoUIJoystick, base(JoystickParts), snapX, snapY)

protected:
    virtual void HandleInput(float magnitude, stage::Vector2 normalised, stage::Vector2 radius);
    const stage::RectTransform& baseRect() const;

    std::optional<int> m_finger; // that holds it

private:
    float SnapFloat(float value, AxisOptions axis) const;
};
using VorkoUIFixedJoystick = VorkoUIJoystick;

// Can be of every type: a floating one goes to where the press was, a dynamic one is then pulled along, too. Both show
// their background only while they are held.
class VorkoUIVariableJoystick : public VorkoUIJoystick {
public:
    explicit VorkoUIVariableJoystick(JoystickType type = JoystickType::Fixed) : joystickType(type) {}

    float MoveThreshold() const { return moveThreshold; } // input that is longer pulls a dynamic one along
    void setMoveThreshold(float threshold) { moveThreshold = std::abs(threshold); }
    void SetMode(JoystickType type);
    void setType(JoystickType type) { joystickType = type; } // from the next touch on, or from its start

    void onStart() override;
    void onPointerDown(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

    DESCRIBE(VorkoUIVariableJoystick, base(VorkoUIJoystick), joystickType, moveThreshold)

protected:
    void HandleInput(float magnitude, stage::Vector2 normalised, stage::Vector2 radius) override;

private:
    JoystickType joystickType;
    float moveThreshold = 1;
    stage::Vector2 fixedPosition;
};

struct VorkoUIFloatingJoystick : VorkoUIVariableJoystick {
    VorkoUIFloatingJoystick() : VorkoUIVariableJoystick(JoystickType::Floating) {}
};
struct VorkoUIDynamicJoystick : VorkoUIVariableJoystick {
    VorkoUIDynamicJoystick() : VorkoUIVariableJoystick(JoystickType::Dynamic) {}
};

} // namespace ui
