/*
 * Turns mouse and keyboard input into movement of the camera object, through one current state at
 * a time. Each update of the controller goes by way of the state machine to HandleInput of that
 * state. The default state waits for a button or key and hands over to flying, dragging or
 * orbiting, and these go back to it once theirs is let go. Entering a state notes the pointer's
 * position as the start for measuring movement, so an overriding Enter has to call the base one
 * too.
 */
#include "voxel/editor/editor_camera.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"
#include "stage/sound/sound_components.h"
#include "voxel/editor/cursor_movement.h"
#include "voxel/map/level_generator.h"

namespace voxel {
namespace {

using stage::Key;
using stage::Quaternion;
using stage::Vector3;

const stage::Input& input() { return stage::platform().input; }

bool eitherHeld(Key left, Key right) { return input().held(left) || input().held(right); }
bool altHeld() { return eitherHeld(Key::leftAlt, Key::rightAlt); }
bool shiftHeld() { return eitherHeld(Key::leftShift, Key::rightShift); }
// From -1 to 1.
float axis(std::initializer_list<Key> less, std::initializer_list<Key> more) {
    // A direction counts once however many of its keys are held, and opposite ones cancel: D with
    // the right arrow gives 1, A with D gives 0.
    const auto held = [](Key key) { return input().held(key); };
    return float(std::ranges::any_of(more, held)) - float(std::ranges::any_of(less, held));
}

// What the pointer is on, if there is anything.
const RaycastResult* pointedAt() {
    // The result stays the editor's own, so use the pointer at once and don't keep it.
    const auto& editor = cursorMovement::instance();
    return editor && editor->GetRaycastResult().did_impact ? &editor->GetRaycastResult() : nullptr;
}
Vector3 middleOfMap() {
    const auto& generator = levelGenerator::instance();
    // Width serves for both x and z: width 64 and height 16 give (32, 8, 32).
    return Vector3{float(generator->width), float(generator->height), float(generator->width)} / 2;
}

void turnAround(stage::SceneObject& object, const Vector3& point, const Vector3& axis, float degrees) {
    // The same turn goes to the offset from the point and to the rotation, so the distance to the
    // point doesn't change.
    const Quaternion turn = Quaternion::axisAngle(axis, degrees);
    object.setPlacement(point + turn * (object.position() - point), turn * object.rotation());
}

} // namespace

stage::SceneObject& CameraState::camera() const { return *m_cameraStateMachine.GetCameraController().object(); }
const CameraController& CameraState::controller() const { return m_cameraStateMachine.GetCameraController(); }
void CameraState::Enter() { m_previousMousePos = input().pointer(); }
// Also stores the present position, so a second call with the pointer unmoved gives zero.
stage::Vector2 CameraState::takePointerMovement() {
    return input().pointer() - std::exchange(m_previousMousePos, input().pointer());
}
// As with 60 pictures a second. A longer frame brings more pixels by itself.
float CameraState::degreesPerPixel() const { return controller().m_cameraRotateSensitivty * 30 / 60; }

void DefaultCameraState::HandleInput() {
    // Just the sign of the wheel matters, not its amount: with a scroll speed of 100 one call
    // moves the camera by 1 unit.
    if (const float wheel = input().wheel(); wheel && CameraController::IsMouseOverGameWindow()) {
        const float step = controller().m_scrollSpeed * 0.01f;
        camera().setPosition(camera().position() + camera().forward() * (wheel > 0 ? step : -step));
    }
    // The first press that is found wins. The new state is entered now but handles input from the
    // next update on.
    if (input().wentDown(Key::rightButton))
        m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_flythroughState);
    else if (input().wentDown(Key::middleButton))
        m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_moveState);
    else if (input().wentDown(Key::leftAlt) || input().wentDown(Key::rightAlt) ||
             (shiftHeld() && input().wentDown(Key::leftButton))) // many a desktop moves its windows with Alt
        m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_orbitState);
}

void FlythroughCameraState::HandleInput() {
    // Sideways and forward follow the camera's rotation, while Q and E go along the world's
    // vertical; Q wins if both are held.
    Vector3 way = camera().rotation() * Vector3{axis({Key('a'), Key::left}, {Key('d'), Key::right}), 0,
                                                axis({Key('s'), Key::down}, {Key('w'), Key::up})};
    if (input().held(Key('q')))
        way = way - Vector3::up;
    else if (input().held(Key('e')))
        way = way + Vector3::up;
    const float step = controller().m_cameraSpeed * 0.01f * (shiftHeld() ? m_speedMultiplier : 1);
    camera().setPosition(camera().position() + way * step);

    const stage::Vector2 moved = takePointerMovement() * degreesPerPixel();
    const Vector3 angles = camera().localRotation().euler();
    camera().setLocalRotation(
        Quaternion::euler(angles.x + stage::clamp(-moved.y, -89.99f, 89.99f), angles.y + moved.x, angles.z));
    // Asked last, so the movement of the frame in which the button is let go still counts.
    if (!input().held(Key::rightButton)) m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_defaultState);
}

void MoveCameraState::Enter() {
    CameraState::Enter();
    const auto* const hit = pointedAt();
    const auto view = camera().component<stage::Camera>();
    // The depth is fixed for the whole drag. At least 1 keeps the held point in front of the
    // camera even if the middle of the map lies behind it.
    m_depth = std::max(view->worldToScreen(hit ? hit->impact_position : middleOfMap()).z, 1.f);
}
void MoveCameraState::HandleInput() {
    const auto view = camera().component<stage::Camera>();
    const auto heldAt = [&](stage::Vector2 pointer) { return view->screenToWorld({pointer.x, pointer.y, m_depth}); };
    const stage::Vector2 now = input().pointer(), before = now - takePointerMovement();
    // The camera goes against the pointer: with a drag speed of 1 the point held at this depth
    // stays under it.
    camera().setPosition(camera().position() + (heldAt(before) - heldAt(now)) * controller().m_cameraDragSpeed);
    if (!input().held(Key::middleButton)) m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_defaultState);
}

void OrbitCameraState::Enter() {
    CameraState::Enter();
    const auto* const hit = pointedAt();
    pivotPoint = hit ? hit->impact_tile_coords.ToVector3() : middleOfMap();
}
void OrbitCameraState::HandleInput() {
    // Taken even when nothing is dragged; otherwise movement made before the button went down
    // would turn the camera all at once.
    const stage::Vector2 moved = takePointerMovement() * degreesPerPixel();
    if (input().drags(Key::leftButton)) {
        turnAround(camera(), pivotPoint, Vector3::up, moved.x);
        // The camera's right is read after the first turn, as that one has changed it.
        turnAround(camera(), pivotPoint, camera().right(), -moved.y);
    }
    // Alt alone, or Shift and the left button together, keep the orbit going.
    if (!altHeld() && !(shiftHeld() && input().held(Key::leftButton)))
        m_cameraStateMachine.SetCameraState(m_cameraStateMachine.m_defaultState);
}

void CameraStateMachine::SetCameraState(CameraState& cameraState) {
    m_cameraState->Exit();
    m_cameraState = &cameraState;
    m_cameraState->Enter();
}

void CameraController::onWake() {
    if (stage::SoundListener::all().empty() && !object()->component<stage::SoundListener>())
        object()->add<stage::SoundListener>();
}

bool CameraController::IsMouseOverGameWindow() {
    // The edges count: at a width of 800, x may be 0 to 800.
    const stage::Vector2 at = input().pointer();
    const auto& screen = stage::platform().screen;
    return at.x >= 0 && at.x <= float(screen.size().x) && at.y >= 0 && at.y <= float(screen.size().y);
}

} // namespace voxel
