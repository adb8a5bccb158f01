#include "editor/layout/surface_move_camera.h"
#include "editor/layout/ui_editor_manager.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "stage/device/platform.h"

namespace editor {

using stage::Vector2;
using stage::Vector3;

void SurfaceMoveCamera::setLookAtTarget(const Object& target) {
    if (!target) return;
    _lookAtTarget = target;
    m_goal = {target->position() + target->rotation() * Vector3{0, 0, -_cameraZOffset}, target->rotation()};
    fly(Flight::there);
}

void SurfaceMoveCamera::ReturnOriginalPosition() {
    _lookAtTarget = nullptr;
    fly(_movedCamera ? Flight::back : Flight::none);
}

void SurfaceMoveCamera::fly(Flight flight) {
    m_flight = flight;
    _moveBeginTime = stage::platform().clock.time;
}

// It starts from where it is each time, and so slows down.
void SurfaceMoveCamera::onUpdate() {
    if (m_flight == Flight::none) return;
    if (settings::runtimeValue().isRunning()) return letGo(); // a game has put it where it wants
    // It waits for the editor.
    if (m_flight == Flight::there && !UiEditorManager::isOn()) return fly(Flight::there);
    if (!_movedCamera) {
        _movedCamera = host::SandboxManager::EditCamera();
        if (!_movedCamera) return;
        m_home = {_movedCamera->object()->position(), _movedCamera->object()->rotation()};
    }
    constexpr double seconds = 1;
    const Pose& goal = m_flight == Flight::there ? m_goal : m_home;
    const double flown = stage::platform().clock.time - _moveBeginTime;
    if (flown <= seconds) {
        const auto& camera = *_movedCamera->object();
        return place({lerp(camera.position(), goal.position, float(flown)),
                      slerp(camera.rotation(), goal.rotation, float(flown))});
    }
    place(goal);
    if (std::exchange(m_flight, Flight::none) == Flight::back) letGo();
}

void SurfaceMoveCamera::letGo() {
    m_flight = Flight::none;
    _movedCamera = nullptr;
    _cameraZOffset = nearest;
    _preScale = 1;
}

void SurfaceMoveCamera::updateScale(const Object& target, float scale) {
    if (!target || target != _lookAtTarget || !_movedCamera || scale == _preScale || !(scale > 0)) return;
    const float before = _cameraZOffset, after = nearest / scale;
    place(m_goal);
    const auto turn = m_goal.rotation = target->rotation();
    const Vector2 pointer = stage::platform().input.pointer();
    const Vector3 pointed = _movedCamera->screenToWorld({pointer.x, pointer.y, before});
    const Vector3 aside = pointed - (m_goal.position + turn * Vector3{0, 0, before});
    m_goal.position = pointed + turn * Vector3{0, 0, -after} - aside * (after / before);
    place(m_goal);
    m_flight = Flight::none;
    _cameraZOffset = after;
    _preScale = scale;
}

void SurfaceMoveCamera::updateSurfacePosition(const Object& target, Vector2 way) {
    if (!target || target != _lookAtTarget || !_movedCamera) return;
    m_goal.rotation = target->rotation();
    place(m_goal);
    const auto seen = [&](Vector2 point) { return _movedCamera->screenToWorld({point.x, point.y, _cameraZOffset}); };
    const Vector2 pointer = stage::platform().input.pointer();
    m_goal.position += seen(pointer + way) - seen(pointer);
    place(m_goal);
    m_flight = Flight::none;
}

void SurfaceMoveCamera::resetCanvasScale() {
    updateScale(_lookAtTarget, 1);
    if (_lookAtTarget) fly(Flight::there);
}

void SurfaceMoveCamera::resetDistance(bool isSurface) {
    if (!isSurface) return ReturnOriginalPosition();
    _cameraZOffset = nearest;
    _preScale = 1;
}

} // namespace editor
