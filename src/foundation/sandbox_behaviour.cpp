/*
 * Turns the stage's calls on a script into hooks and runs them all from one update. Life events go
 * into a queue that is emptied once, while update hooks stay in a list until they are
 * unregistered. Each pass walks a copy of that list, so hooks may register and unregister others
 * while it runs.
 */
#include "foundation/sandbox_behaviour.h"

namespace foundation {
namespace {

SandboxBehaviourManager& manager() { return SandboxBehaviourManager::Instance(); }

} // namespace

void SandboxBehaviourManager::addLoopAction(Hook hook) {
    loopAction.push_back(std::move(hook));
    m_loopActionChange = true;
}

void SandboxBehaviourManager::removeLoopAction(const Hook& hook) {
    auto last = std::find(loopAction.rbegin(), loopAction.rend(), hook);
    // A reverse iterator's base lies one element further on, so it is advanced first to erase the
    // very element found.
    if (last != loopAction.rend()) loopAction.erase(std::next(last).base());
    // The running pass walks its own copy, which the erase above does not touch, so the removal is
    // noted for it here.
    if (m_isInLoopAction) m_pendingDeleteLoopActions.push_back(hook);
    m_loopActionChange = true;
}

void SandboxBehaviourManager::Update() {
    if (m_isInLoopAction) return;
    const auto self = shared_from_this(); // a hook may dispose of all singletons
    // The queue is emptied before its hooks run; what they queue in turn waits for the next
    // update.
    for (const Hook& call : std::exchange(onceAction, {})) stage::guard("a hook of the sandbox frame", call);

    // Copied after the queued hooks have run, so a loop hook that they add already runs in this
    // pass, while one added by a loop hook waits for the next.
    if (std::exchange(m_loopActionChange, false)) m_loopInvocationList = loopAction;
    m_isInLoopAction = true;
    for (std::size_t i = 0; i < m_loopInvocationList.size(); ++i) {
        // A copy, because the hook may call Clear and empty the list that holds it.
        const Hook hook = m_loopInvocationList[i];
        const auto& removed = m_pendingDeleteLoopActions;
        if (std::find(removed.begin(), removed.end(), hook) == removed.end())
            stage::guard("a hook of the sandbox frame", hook);
    }
    m_isInLoopAction = false;
    m_pendingDeleteLoopActions.clear();
}

void SandboxBehaviourManager::Clear() {
    onceAction.clear();
    loopAction.clear();
    // A running pass checks the size at each step and so ends here.
    m_loopInvocationList.clear();
    m_loopActionChange = true;
}

void SandboxBehaviour::onStart() { manager().RegisterStart(hook(&SandboxBehaviour::SandboxStart)); }

void SandboxBehaviour::onEnable() {
    manager().RegisterEnable(hook(&SandboxBehaviour::SandboxOnEnable));
    manager().RegisterUpdate(hook(&SandboxBehaviour::SandboxUpdate));
    manager().RegisterLateUpdate(hook(&SandboxBehaviour::SandboxLateUpdate));
    manager().RegisterFixedUpdate(hook(&SandboxBehaviour::SandboxFixedUpdate));
}

// The update hooks stop at once, but SandboxOnDisable is only queued and runs at the next update.
void SandboxBehaviour::onDisable() {
    manager().RegisterDisable(hook(&SandboxBehaviour::SandboxOnDisable));
    manager().UnregisterUpdate(hook(&SandboxBehaviour::SandboxUpdate));
    manager().UnregisterLateUpdate(hook(&SandboxBehaviour::SandboxLateUpdate));
    manager().UnregisterFixUpdate(hook(&SandboxBehaviour::SandboxFixedUpdate));
}

void SandboxBehaviour::onDestroy() { manager().RegisterDestroy(hook(&SandboxBehaviour::SandboxOnDestroy)); }
void SandboxBehaviour::onQuit() {
    manager().RegisterApplicationQuit(hook(&SandboxBehaviour::SandboxOnApplicationQuit));
}

void SandboxBehaviour::onPause(bool pause) {
    manager().RegisterApplicationPause(hook(&SandboxBehaviour::SandboxOnApplicationPause), pause);
}
void SandboxBehaviour::onFocus(bool focus) {
    manager().RegisterApplicationFoucs(hook(&SandboxBehaviour::SandboxOnApplicationFocus), focus);
}

} // namespace foundation
