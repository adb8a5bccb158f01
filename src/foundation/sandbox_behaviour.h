// Scripts that live on the engine's frame: the stage tells them of their life, and the engine's late update runs their
// hooks. Main thread only; work from elsewhere comes through `MirelApiCallingManager`.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/event.h"
#include "stage/scene/script.h"
#include <vector>

namespace foundation {

// The host calls `Update` from the engine's late-update callback. Managers that are no `SandboxBehaviour` register
// their own hooks. A hook that throws is logged and does no harm to the others.
class SandboxBehaviourManager : public Singleton<SandboxBehaviourManager>,
                                public std::enable_shared_from_this<SandboxBehaviourManager> {
public:
    using Hook = stage::Callback<>;
    using FlagHook = stage::Callback<bool>;

    // Once, at the next update and before its loop hooks.
    void RegisterAwake(Hook hook) { once(std::move(hook)); }
    void RegisterStart(Hook hook) { once(std::move(hook)); }
    void RegisterEnable(Hook hook) { once(std::move(hook)); }
    void RegisterDisable(Hook hook) { once(std::move(hook)); }
    void RegisterDestroy(Hook hook) { once(std::move(hook)); }
    void RegisterApplicationQuit(Hook hook) { once(std::move(hook)); }
    void RegisterApplicationPause(FlagHook hook, bool pause) {
        once([=] { hook(pause); });
    }
    void RegisterApplicationFoucs(FlagHook hook, bool foucs) {
        once([=] { hook(foucs); });
    }

    // At every update, in the order of registration: all three feed one list. What is registered twice runs twice.
    void RegisterUpdate(Hook hook) { addLoopAction(std::move(hook)); }
    void RegisterLateUpdate(Hook hook) { addLoopAction(std::move(hook)); }
    void RegisterFixedUpdate(Hook hook) { addLoopAction(std::move(hook)); }
    // Take out the last equal hook. During an update no hook equal to it runs any more.
    void UnregisterUpdate(const Hook& hook) { removeLoopAction(hook); }
    void UnregisterLateUpdate(const Hook& hook) { removeLoopAction(hook); }
    void UnregisterFixUpdate(const Hook& hook) { removeLoopAction(hook); }

    // Does nothing when one of its loop hooks calls it.
    void Update();
    // Also ends a running pass.
    void Clear();

protected:
    void OnFinalize() override { Clear(); }

private:
    void once(Hook call) { onceAction.push_back(std::move(call)); }
    void addLoopAction(Hook hook);
    void removeLoopAction(const Hook& hook);

    std::vector<Hook> onceAction;
    std::vector<Hook> loopAction;
    std::vector<Hook> m_loopInvocationList; // what a pass walks
    std::vector<Hook> m_pendingDeleteLoopActions;
    bool m_isInLoopAction = false;
    bool m_loopActionChange = false;
};

class SandboxBehaviour : public stage::Script {
public:
    virtual void SandboxAwake() {} // at once, when the script wakes
    virtual void SandboxStart() {}
    virtual void SandboxOnEnable() {}
    virtual void SandboxOnDisable() {}
    virtual void SandboxUpdate() {}
    virtual void SandboxOnDestroy() {}
    virtual void SandboxOnApplicationQuit() {}
    virtual void SandboxOnApplicationPause(bool /*pause*/) {}
    virtual void SandboxOnApplicationFocus(bool /*focus*/) {}
    virtual void SandboxLateUpdate() {} // right after the script's own SandboxUpdate
    virtual void SandboxFixedUpdate() {}

    // A subclass that overrides one of these calls it as well.
    void onWake() override { SandboxAwake(); }
    void onStart() override;
    void onEnable() override;
    void onDisable() override;
    void onDestroy() override;
    void onQuit() override;
    void onPause(bool pause) override;
    void onFocus(bool focus) override;

private:
    template <class... Arguments>
    stage::Callback<Arguments...> hook(void (SandboxBehaviour::*operation)(Arguments...)) {
        // The hooks of disabling and destroying come after the script has left the scene.
        return {std::static_pointer_cast<SandboxBehaviour>(shared_from_this()), operation};
    }
};

} // namespace foundation
