/*
 * Carries the host's side of each frame to the engine and back. onLateUpdate gathers touches and
 * gyroscope readings into members and then starts the engine's update; sandboxUpdate sends them as
 * commands, along with keys, wheel, screen size, notch insets and camera rotation.
 * sandboxLateUpdate serves the editors and the behaviours. Values such as the screen size are
 * remembered and sent only when they change. onQuit takes all of this down in a fixed order.
 */
#include "bindings/binding_delegates_container.h"
#include "bindings/host_api/classes.h"
#include "bridge/editor_object.h"
#include "bridge/sandbox_dll.h"
#include "foundation/sandbox_behaviour.h"
#include "host/engine_log.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_field.h"
#include "ui/notch_screen_manager.h"
#include <utility>

namespace host {

namespace SandboxDLL = engine::SandboxDLL;
using engine::ssMirelApi;

namespace {

// Two numbers for each key: its own, and what it does in this frame.
std::array<int, 2 * stage::keyCount> keyStateArray() {
    // Filled completely by the loop: key 3 has its number at index 6 and its state at index 7.
    std::array<int, 2 * stage::keyCount> states;
    for (int key = 0; key < stage::keyCount; ++key) {
        states[std::size_t(2 * key)] = key;
        states[std::size_t(2 * key + 1)] = int(stage::platform().input.stateOf(stage::Key(key)));
    }
    return states;
}

native::sTouch asEngineTouch(const stage::Touch& touch) {
    // Filled by position, so this order has to match the fields of native::sTouch.
    return {touch.position.x,
            touch.position.y,
            touch.deltaPosition.x,
            touch.deltaPosition.y,
            touch.rawPosition.x,
            touch.rawPosition.y,
            native::eTouchPhase(touch.phase),
            touch.deltaTime,
            touch.tapCount,
            touch.fingerId,
            touch.pressure,
            touch.maximumPossiblePressure,
            native::eTouchType(touch.type),
            touch.altitudeAngle,
            touch.azimuthAngle,
            touch.radius,
            touch.radiusVariance};
}

// Then its notches are for that alone.
bool wheelTurnsAList(const stage::Input& input) {
    const auto events = stage::EventSystem::current();
    if (input.wheel() == 0 || !events) return false;
    const auto below = events->raycast(input.pointer());
    // Only the first hit is asked: a list that lies behind something else does not take the wheel.
    return !below.empty() && stage::findHandler(below[0].object, stage::PointerEvent::scroll);
}

native::sVector3 asVector(const stage::Vector3& v) { return {v.x, v.y, v.z}; }
native::sQuaternion asQuaternion(const stage::Quaternion& q) { return {q.x, q.y, q.z, q.w}; }

} // namespace

void SandboxManager::onLateUpdate() {
    const std::lock_guard lock(lockObj);
    // A game may have stopped the engine, which must hear all the same that it is left.
    if (!enableSandboxUpdate && !m_leavesUntil) return;
    // Before the engine's update, so that it works with the input of this frame.
    collectInputs();
    SandboxDLL::updateSandboxes();
    m_justAsked = false;
}

void SandboxManager::collectInputs() {
    stage::Input& input = stage::platform().input;
    touches.clear();
    for (const stage::Touch& touch : input.touches()) touches.push_back(asEngineTouch(touch));

    stage::Gyroscope& gyroscope = input.gyroscope;
    // The device's gyroscope runs only while the engine wants it. When it is off, the last reading
    // stays in inputGyroscope but is not sent.
    gyroscope.enabled = sandboxGyroscopeEnable;
    if (sandboxGyroscopeEnable)
        inputGyroscope = {asQuaternion(gyroscope.attitude), asVector(gyroscope.gravity),
                          asVector(gyroscope.rotationRate), asVector(gyroscope.rotationRateUnbiased),
                          gyroscope.updateInterval,         asVector(gyroscope.userAcceleration)};
}

void SandboxManager::sandboxUpdate() {
    // The list is emptied before the first action runs, so an action may add another, which then
    // waits for the next update. Each has its own guard, and one that fails does not hold up the
    // rest.
    for (const auto& action : std::exchange(sandboxAction, {})) stage::guard("an action for the engine", action);
    UpdateCameraSize();
    UpdateInputs();
    UpdateNotchScreen();
    UpdateCameraRotation();
    performRequest();
}

void SandboxManager::UpdateCameraSize() {
    const stage::Int2 size = settings::RuntimeValue::ScreenSize();
    if (size == screenSize) return;
    screenSize = size;
    int numbers[] = {size.x, size.y};
    ssMirelApi::_instance().sendCommandScreenSize(numbers, std::size(numbers));
}

void SandboxManager::UpdateInputs() {
    const ssMirelApi api = ssMirelApi::_instance();
    const stage::Input& input = stage::platform().input;
    // Only the keys are withheld; touches, wheel and pointer movement are sent regardless.
    if (!ignoreInput()) {
        auto keys = keyStateArray();
        api.sendCommandKeycodeArray(keys.data(), std::size(keys));
    }
    // Sent even when no touch follows, so those of the frame before do not stay.
    api.sendCommandTouchReset();
    for (const native::sTouch& touch : touches) api.sendCommandTouch(touch);
    if (sandboxGyroscopeEnable) api.sendCommandGyroscope(inputGyroscope);
    // Asked after sending: a new wish takes effect in the next collectInputs, and a reading is
    // gathered before it is first sent.
    sandboxGyroscopeEnable = api.gyroscopeEnable();
    if (!wheelTurnsAList(input)) m_wheel += input.wheel();
    // The engine gets whole notches and the rest is carried over. A turn of 0.4 sends 0; a further
    // 0.7 makes 1.1, which sends 1 and keeps 0.1.
    const int notches = stage::toInt(m_wheel);
    m_wheel -= float(notches);
    api.sendCommandMouseWheel(notches);
    api.sendCommandMouseAxis(input.pointerMovement().x, input.pointerMovement().y);
}

// Also while the player types.
bool SandboxManager::ignoreInput() const {
    const auto events = stage::EventSystem::current();
    const auto selected = events ? events->selected() : nullptr;
    return ignoreFocusFlag || (selected && selected->component<stage::InputField>());
}

void SandboxManager::UpdateNotchScreen() {
    if (!ui::NotchScreenManager::HasInstance()) return;
    const auto notch = ui::NotchScreenManager::Instance();
    // Brings the size up to date as well as telling whether to send it, so it has to come before
    // the size is read.
    if (!notch->ScreenNotchSizeUpdate()) return;
    const stage::Vector4 size = notch->ScreenNotchSize();
    float insets[] = {size.x, size.y, size.z, size.w};
    ssMirelApi::_instance().sendNotchAreaSize(insets, std::size(insets));
}

void SandboxManager::UpdateCameraRotation() {
    // Taking the rotation out clears it, so each one is sent once.
    if (const auto rotation = std::exchange(targetCameraRotation, {}))
        ssMirelApi::_instance().sendCommandMainCameraRotation(asQuaternion(*rotation));
}

void SandboxManager::sandboxLateUpdate() {
    // Closes engineListens on every way out, exceptions included. The assignment below both sets
    // the flag and yields the reference that open is bound to.
    struct Window {
        bool& open;
        ~Window() { open = false; }
    } const window{settings::runtimeValue().engineListens = true};

    if (m_ideManager) m_ideManager->update(stage::platform().clock.delta);
    if (settings::setting().IsElectronEditor) engine::EditorObject::editorLoopUpate(stage::platform().clock.delta);
    MouseScreenCheck();
    foundation::SandboxBehaviourManager::Instance().Update();
}

void SandboxManager::MouseScreenCheck() {
    const bool inside = settings::RuntimeValue::isMouseInGameWindow();
    // Stores the new state and compares it with the old, so the engine hears only of crossings.
    if (std::exchange(m_mouseInScreen, inside) != inside) ssMirelApi::_instance().sendCommandIsMouseInMirel(inside);
}

void SandboxManager::SandboxOnGamePause(bool state) {
    // A pause that comes before the engine is loaded is dropped, not made up for later.
    if (m_isLoadedDLL) SandboxDLL::OnGamePause(state);
}

void SandboxManager::OnTerrainBusyEnd() {
    const auto host = instance();
    // Handed over as an action instead of being called on the spot, and only while there is a
    // desktop editor.
    if (host && host->m_ideManager) host->AddAction(IdeObject::terrainBusyEnd);
}

void SandboxManager::onQuit() {
    if (!hasStartedEngine()) return; // it ends also when the host shell never confirmed it
    // The log is closed first, while the engine is still there.
    if (m_isLoadedDLL) stage::guard("the HTML log", EngineLog::Shutdown);
    // Ends the editor, whose destructor still calls the engine, so it has to go before
    // quitPlayerSandbox.
    m_ideManager.reset();
    engineEnds();
    SandboxDLL::quitPlayerSandbox();
    // After the engine has quit, so the delegates outlast whatever it calls on its way out.
    engine::BindingDelegatesContainer::disposeBindingDelegates();
    setLoadedDLL(false);
    // With this and the flag below cleared, onLateUpdate returns early and no longer reaches the
    // ended engine.
    m_leavesUntil.reset();
    enableSandboxUpdate = false;
}

} // namespace host
