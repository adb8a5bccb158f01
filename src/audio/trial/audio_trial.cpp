/*
 * Fires a test event at the start, and steers a camera by mouse and keys. In each update the
 * camera turns unless locked, then zooms, then moves, so a move follows the new direction. Mouse
 * and keys set targets, and the angles and the pace approach them by a share in each update.
 */
#include "audio/trial/audio_trial.h"
#include "audio/controller/bgm_control_mgr.h"
#include "stage/device/platform.h"

namespace audio {

using stage::Key;

void AudioTest::onStart() {
    const std::string event = stage::format("Prototype_{0}BGM_{1}", curEventNameEnum, customEventName);
    if (const auto manager = BGMControlMgr::Instance()) manager->customEventHandler.FireEvent({event, paramValue});
}

namespace {

float ClampValue(float angle, float least, float most) {
    // Takes off one turn at most: 370 becomes 10 before it is clamped, while 300 stays and meets
    // the upper limit.
    if (angle < -360) angle += 360;
    if (angle > 360) angle -= 360;
    return stage::clamp(angle, least, most);
}

float pushed(std::initializer_list<Key> back, std::initializer_list<Key> forth) {
    const auto held = [](Key key) { return stage::platform().input.held(key); };
    // 1, -1 or 0; opposite keys held together cancel out.
    return float(std::ranges::any_of(forth, held)) - float(std::ranges::any_of(back, held));
}

} // namespace

void cameraController::onStart() {
    m_camera = object()->component<stage::Camera>();
    stage::debugGui().drawing.add({this, &cameraController::draw});
}

void cameraController::onUpdate() {
    if (!_lock) turn();
    zoom();
    move();
}

void cameraController::turn() {
    const stage::Input& input = stage::platform().input;
    if (!input.held(Key::rightButton)) return;
    constexpr float axis = 0.1f; // of a mouse that moves by a pixel
    // By default 10 pixels move the target by 10 * 0.1 * 100 * 0.08 = 8 degrees, and a view at
    // rest by a fifth of that, 1.6.
    m_xRotation -= input.pointerMovement().x * axis * xRotationSpeed * 0.08f;
    m_yRotation += input.pointerMovement().y * axis * yRotationSpeed * 0.08f;
    m_xNow = stage::lerp(m_xNow, m_xRotation, rotateSmooth);
    m_yNow = stage::lerp(m_yNow, m_yRotation, rotateSmooth);
    // The target falls back to the smoothed angle within its limits, so movement beyond them does
    // not pile up.
    m_yRotation = ClampValue(m_yNow, float(yRotationMinLimit), float(yRotationMaxLimit));
    object()->setRotation(stage::Quaternion::euler({-m_yNow, -m_xNow, 0}));
}

void cameraController::zoom() {
    constexpr float axis = 0.1f; // of a notch
    const stage::Platform& platform = stage::platform();
    m_fov += fovSpeed * platform.input.wheel() * axis * float(platform.clock.delta) * 100;
    // Applied even when the wheel rests. m_fov starts at 0, so the first update sets the lower
    // limit unless GetDefaultFov was called before.
    m_fov = ClampValue(m_fov, float(fovMinLimit), float(fovMaxLimit));
    if (m_camera) m_camera->fieldOfView = m_fov;
}

void cameraController::move() {
    m_forward = stage::lerp(m_forward, pushed({Key('s'), Key::down}, {Key('w'), Key::up}), moveSpeed);
    m_right = stage::lerp(m_right, pushed({Key('a'), Key::left}, {Key('d'), Key::right}), moveSpeed);
    const stage::Vector3 way = object()->right() * m_right + object()->forward() * m_forward;
    // moveSpeed is both the share of the smoothing and the length of the step: at full pace 0.05
    // for each update by default.
    object()->setPosition(object()->position() + way * (0.5f * moveSpeed));
}

void cameraController::draw(stage::DebugGui& gui) {
    gui.label({10, 10, 200, 20}, _lock ? "!!!!!!!!!!!" : "------------");
}

} // namespace audio
