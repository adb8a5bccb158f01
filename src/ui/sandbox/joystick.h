// The joysticks of the sandbox UI. They tell the engine's joystick component what the player does.
#pragma once
#include "bindings/sandbox_ui/classes.h"
#include "foundation/sandbox_behaviour.h"
#include "stage/ui/pointer_events.h"
#include "ui/joystick_parts.h"

namespace ui {

class Joystick : public foundation::SandboxBehaviour,
                 public JoystickParts,
                 public stage::PointerDownHandler,
                 public stage::DragHandler,
                 public stage::PointerUpHandler {
public:
    stage::Ref<stage::RectTransform> arrow; // points from the middle to the finger
    float arrowRadius = 165;
    float Threshold = 0;     // an axis that is not above it is reported as 0
    bool normalized = false; // input is as long as it can be, or none

    // Whose component hears of it. It begins anew, whatever it was held for before.
    void setCobject(const engine::cGameEntity& entity);
    bool hasBinding() const { return bool(m_obj); }
    // As the engine hears of them.
    float Horizontal() const { return SnapFloat(input.x); }
    float Vertical() const { return SnapFloat(input.y); }

    void SandboxStart() override;
    void onPointerDown(stage::PointerData& data) override;
    void onDrag(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

    DESCRIBE(Joystick, base(JoystickParts), arrow, arrowRadius, Threshold, normalized)

protected:
    virtual void reset();
    stage::Vector2 radius() const { return background->size() / 3; }
    const stage::RectTransform& baseRect() const { return *object()->component<stage::RectTransform>(); }
    engine::sUiJoystickComponent component() const;

    bool press = false;

private:
    float SnapFloat(float value) const;
    void tellAxes(const engine::sUiJoystickComponent& component) const;

    engine::cGameEntity m_obj;
};
using FixedJoystick = Joystick;

// Appears where the left half of the screen is pressed.
class FloatingJoystick : public Joystick {
public:
    void SandboxStart() override;
    void onPointerDown(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

    DESCRIBE(FloatingJoystick, base(Joystick))
};

// Can be of every type: a floating one is pulled along by the finger, a dynamic one goes to where the press was. It
// follows one finger that went down in its work area, the first child.
class VariableJoystick : public Joystick {
public:
    void setAutoHide(bool hides); // shows its background only while it is held
    JoystickType type() const { return joystickType; }
    void SetMode(JoystickType type);

    void SandboxUpdate() override;
    void SandboxOnDisable() override;
    void onPointerDown(stage::PointerData& data) override;
    void onDrag(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

    DESCRIBE(VariableJoystick, base(Joystick), autoHide, joystickType)

protected:
    void reset() override;

private:
    static constexpr int illegalPointerID = -10;

    JoystickType joystickType = JoystickType::Fixed;
    bool autoHide = false;
    int pointerId = illegalPointerID;
};

} // namespace ui
