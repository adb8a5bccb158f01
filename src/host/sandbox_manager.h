// Hosts the sandbox engine: starts it, steps it once a frame, hands it the player's input and requests, and ends it.
// Stands on an object of its own name. Main thread only.
#pragma once
#include "engine_api/records.h"
#include "stage/core/maths.h"
#include "stage/scene/script.h"
#include <mutex>

namespace host {

class SandboxManager : public stage::Script {
public:
    // The one that woke last; none before any did.
    static stage::Ref<SandboxManager> instance();

    // Start, in this order.
    static void GlobalInitialize(); // loads the engine and gives it our callbacks
    void onWake() override;
    void onStart() override;
    void StartSandbox();    // opens the handshake with the host shell ...
    void OnSandboxInited(); // ... which ends with the engine's word that it is initialised
    bool isLoadedDLL() const { return m_isLoadedDLL; }

    // The engine is stepped while this is set, after all late updates of the frame's scripts.
    bool enableSandboxUpdate = true;
    void onLateUpdate() override;
    void onFocus(bool hasFocus) override { SetFocusInSandbox(hasFocus); }
    void onQuit() override;

    // From inside the engine's step.
    void sandboxUpdate();
    void sandboxLateUpdate();
    void SetFocusInSandbox(bool hasFocus) { m_mirelHasFocus = hasFocus; }
    // During the late update whatever is meant for the engine may be done at once.
    bool IsConcurrentSafe() const { return m_isConcurrentSafe; }

    // Runs once, at the start of the engine's next update.
    void AddAction(std::function<void()> action) { sandboxAction.push_back(std::move(action)); }
    void SetTargetCameraRotation(const stage::Quaternion& rotation) { targetCameraRotation = rotation; }
    void SandboxOnGamePause(bool state);
    bool ignoreFocusFlag = false; // keys are not for the engine now

private:
    void collectInputs();
    void UpdateCameraSize();
    void UpdateInputs();
    void UpdateCameraRotation();
    bool ignoreInput() const;
    void MouseScreenCheck();

    std::recursive_mutex lockObj; // held for each step
    bool m_isLoadedDLL = false;
    bool m_isConcurrentSafe = false;
    bool m_mirelHasFocus = false;

    std::vector<std::function<void()>> sandboxAction;
    std::optional<stage::Quaternion> targetCameraRotation; // not sent yet
    stage::Int2 screenSize;                                // sent last
    std::vector<native::sTouch> touches;                   // of this frame
    native::sGyroscope inputGyroscope{};
    bool sandboxGyroscopeEnable = false;
    bool m_mouseInScreen = false;
};

} // namespace host
