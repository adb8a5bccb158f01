/*
 * Runs an action at once or queues it until `run` takes it. The lock is released around each call,
 * so an action may post again without a deadlock.
 */
#include "settings/main_thread_actions.h"
#include "settings/runtime_value.h"
#include "stage/core/error.h"
#include <utility>

namespace settings {

void MainThreadActions::post(MainThreadAction action, bool callsEngine, ActionSubject subject) {
    if (!isMainThread()) {
        const std::lock_guard lock(m_lock);
        m_waiting.push_back({{}, std::move(action)});
        return;
    }
    const Answers::Next next(m_answers);
    {
        const std::lock_guard lock(m_lock);
        // Even when the new action runs at once, or the older answer would follow it.
        if (subject.property)
            std::erase_if(m_waiting, [&](const Waiting& earlier) { return earlier.subject == subject; });
        if (next.waits() || (callsEngine && !runtimeValue().engineListens)) {
            m_waiting.push_back({next.waits() ? subject : ActionSubject(), std::move(action)});
            return;
        }
    }
    action();
}

void MainThreadActions::run(std::string_view name) {
    const Answers::Next next(m_answers);
    // At most as many run as wait now: one that posts itself again is left for the next call.
    std::unique_lock lock(m_lock);
    // Each may take back some behind it.
    for (auto left = m_waiting.size(); left > 0 && !m_waiting.empty(); --left) {
        MainThreadAction action = std::move(m_waiting.front().action);
        m_waiting.pop_front();
        lock.unlock();
        // The exchange destroys the action's captures here, while the lock is still open.
        stage::guard(name, std::exchange(action, {}));
        lock.lock();
    }
    if (m_waiting.empty()) m_answers.startAnew();
}

void MainThreadActions::forget() {
    const std::lock_guard lock(m_lock);
    m_waiting.clear();
}

} // namespace settings
