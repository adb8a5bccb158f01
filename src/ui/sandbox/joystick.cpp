/*
 * Turns the touches on a joystick into a direction and reports it to the engine's component of the
 * bound entity. A press sets the state, drags compute the input, move handle and arrow and send
 * the axes, and the release sends the last input and then zeros. The floating and the variable
 * kind place or show their background first and leave the rest to Joystick. A drag counts only
 * while press is set, and a reset in between clears it. The component is fetched anew for each
 * event, since the binding can change.
 */
#include "ui/sandbox/joystick.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "stage/ui/canvas.h"

namespace ui {

using stage::Vector2;

// Without a binding this is an empty component, so callers test the result before they use it.
engine::sUiJoystickComponent Joystick::component() const {
    return hasBinding() ? m_obj._sUiJoystickComponent() : engine::sUiJoystickComponent();
}

void Joystick::SandboxStart() {
    if (!object()->componentAbove<stage::Canvas>()) stage::logError("The Joystick is not placed inside a canvas");
}

// The virtual reset also makes a VariableJoystick let go of its finger. No end of the drag is
// sent, neither to the old entity nor to the new one.
void Joystick::setCobject(const engine::cGameEntity& entity) {
    m_obj = entity;
    reset();
}

void Joystick::reset() {
    press = false;
    input = {};
    handle->setAnchoredPosition({});
    arrow->object()->setActive(false);
}

// The press alone gives no direction: input stays as it is until the first drag.
void Joystick::onPointerDown(stage::PointerData&) {
    press = true;
    if (const auto engine = component()) engine.notifyDragBegin();
    m_OnPointerDown();
}

void Joystick::onDrag(stage::PointerData& data) {
    if (!press) return;
    input = inputAt(data.position, radius(), data.pressCamera.get());
    const float magnitude = length(input);
    // Inside the dead zone there is no input, and beyond the rim it is cut to length 1: (3, 4)
    // becomes (0.6, 0.8). In between the length is kept unless normalized is set.
    if (magnitude <= deadZone)
        input = {};
    else if (magnitude > 1 || normalized)
        input = stage::normalized(input);

    const auto engine = component();
    // Without a component the input is still kept, but the handle stays put and m_OnDrag is not
    // raised.
    if (!engine) return;
    // The radius is a third of the background: at 300 wide, an input of 0.5 with a handleRange of
    // 1 puts the handle 50 from the middle.
    handle->setAnchoredPosition(input * radius() * handleRange);
    arrow->setAnchoredPosition(stage::normalized(input) * arrowRadius);
    // With x before y the angle counts clockwise from straight up: (1, 0) gives 90. Rotation about
    // z runs the other way, hence the minus below.
    const float clockwise = std::atan2(input.x, input.y) / stage::degree;
    arrow->object()->setLocalRotation(stage::Quaternion::euler({0, 0, -clockwise}));
    arrow->object()->setActive(true);
    tellAxes(engine);
    if (engine) engine.notifyDragMove(input.x, input.y);
    m_OnDrag(input.x, input.y);
}

void Joystick::tellAxes(const engine::sUiJoystickComponent& component) const {
    constexpr float halfTurn = 3.1415f; // games know the angles that come of it
    // Both are read before the first call, so a game that resets the joystick while it hears of
    // one axis can't mix old and new values.
    const Vector2 axes{Horizontal(), Vertical()};
    // Whatever it hears, the game may end for it.
    if (component) component.api_setHorizontal(axes.x);
    if (component) component.api_setVertical(axes.y);
    // The angle comes from the snapped axes. Straight down is atan2(0, -1), which gives about
    // 180.005 with this halfTurn.
    if (component) component.api_setDragAngle(std::atan2(axes.x, axes.y) / halfTurn * 180);
}

// With a Threshold of 0.3 and both axes in use, 0.2 becomes 0 and -0.5 stays. With any other axis
// option only the sign counts, and 0.2 becomes 1.
float Joystick::SnapFloat(float value) const {
    if (value == 0) return 0;
    if (axisOptions != AxisOptions::Both) return value > 0 ? 1 : -1;
    return std::abs(value) > Threshold ? value : 0;
}

void Joystick::onPointerUp(stage::PointerData&) {
    const auto engine = component();
    // Has to come before the reset, which clears the input that is reported here.
    if (engine) engine.notifyDragEnd(input.x, input.y);
    // Named with its class so that an override does not run here; VariableJoystick calls its own
    // afterwards.
    Joystick::reset();
    if (engine) tellAxes(engine);
    m_OnPointerUp(0, 0);
}

// Floating

void FloatingJoystick::SandboxStart() {
    Joystick::SandboxStart();
    background->object()->setActive(false);
}

void FloatingJoystick::onPointerDown(stage::PointerData& data) {
    background->setAnchoredPosition(ScreenPointToAnchoredPosition(baseRect(), data.position, data.pressCamera.get()));
    // The half of the screen decides only whether the background is shown; the press itself goes
    // on to Joystick either way.
    if (data.position.x <= float(stage::platform().screen.size().x / 2)) background->object()->setActive(true);
    Joystick::onPointerDown(data);
}

void FloatingJoystick::onPointerUp(stage::PointerData& data) {
    background->object()->setActive(false);
    Joystick::onPointerUp(data);
}

// Variable

void VariableJoystick::SetMode(JoystickType type) {
    // Brings the background back to its anchor, undoing what a dynamic or floating joystick has
    // moved. During a hold it stays visible even with autoHide.
    joystickType = type;
    background->setAnchoredPosition({});
    background->object()->setActive(!autoHide || press);
}

void VariableJoystick::setAutoHide(bool hides) {
    if (std::exchange(autoHide, hides) != hides) background->object()->setActive(!hides || press);
}

void VariableJoystick::reset() {
    // Comes first because SetMode looks at press: while that is still set, autoHide would not hide
    // the background.
    Joystick::reset();
    pointerId = illegalPointerID;
    SetMode(joystickType);
}

void VariableJoystick::onPointerDown(stage::PointerData& data) {
    // One finger at a time: while an id is held, further presses are ignored.
    if (!settings::runtimeValue().isRunning() || pointerId != illegalPointerID) return;
    const auto workArea = object()->child(0)->component<stage::RectTransform>();
    if (!stage::containsScreenPoint(*workArea, data.position, data.pressCamera.get())) return;
    pointerId = data.id;
    if (joystickType == JoystickType::Dynamic)
        background->setAnchoredPosition(
            ScreenPointToAnchoredPosition(baseRect(), data.position, data.pressCamera.get()));
    background->object()->setActive(true);
    Joystick::onPointerDown(data);
}

void VariableJoystick::onDrag(stage::PointerData& data) {
    // If the finger is still held, the press returns at once because pointerId is taken.
    if (data.pressed == object()) onPointerDown(data); // it was hidden meanwhile, or is another game's now
    if (!settings::runtimeValue().isRunning() || data.id != pointerId) return;
    Joystick::onDrag(data);
    // Asked again because the drag has called into the game, which may have reset the joystick.
    if (!press || joystickType != JoystickType::Floating) return;
    // As far as the finger has moved, but never further than it takes for that to stand on the rim.
    const auto away = [&](Vector2 finger) { return inputAt(finger, radius(), data.pressCamera.get()); };
    const Vector2 now = away(data.position);
    // In units of the radius. With a radius of 100 and the finger at 1.5, a step of 0.3 moves the
    // background by 30, and a step of 0.8 only by 50, which leaves the finger on the rim. Inside
    // the rim the second term is not positive and nothing moves.
    const float way = std::min(distance(now, away(data.position - data.delta)), length(now) - 1);
    if (way <= 0) return;
    background->setAnchoredPosition(background->anchoredPosition() + stage::normalized(now) * way * radius());
}

// Also when the game has ended meanwhile: it would stay held.
void VariableJoystick::onPointerUp(stage::PointerData& data) {
    if (data.id != pointerId) return;
    Joystick::onPointerUp(data);
    reset();
}

// Reports the held input on each update, also when the finger rests and no drag arrives.
void VariableJoystick::SandboxUpdate() {
    if (!press) return;
    if (const auto engine = component()) engine.notifyDragStay(input.x, input.y);
}

void VariableJoystick::SandboxOnDisable() {
    if (pointerId == illegalPointerID || !background) return;
    // Stands for the release that a disabled joystick may not get. The id is enough, as
    // onPointerUp reads nothing else of it.
    stage::PointerData data;
    data.id = pointerId;
    onPointerUp(data);
}

} // namespace ui
