#include "settings/main_thread_actions.h"
#include "settings/runtime_value.h"
#include "stage/core/error.h"
#include <utility>

namespace settings {

void MainThreadActions::post(MainThreadAction action, bool callsEngine, ActionSubject subject) {
    constexpr int deepest = 32;
    const bool ours = isMainThread(), answers = ours && m_running > 0;
    if (answers) m_answersWait |= m_running == deepest;
    const bool answersLater = answers && m_answersWait;
    {
        const std::lock_guard lock(m_lock);
        if (ours && subject.property)
            std::erase_if(m_waiting, [&](const Waiting& earlier) { return earlier.subject == subject; });
        if (!ours || answersLater || (callsEngine && !runtimeValue().engineListens)) {
            m_waiting.push_back({answersLater ? subject : ActionSubject(), std::move(action)});
            return;
        }
    }
    const Deeper deeper{++m_running};
    action();
}

void MainThreadActions::run(std::string_view name) {
    const Deeper deeper{++m_running};
    std::unique_lock lock(m_lock);
    // Each may take back some behind it.
    for (auto left = m_waiting.size(); left > 0 && !m_waiting.empty(); --left) {
        MainThreadAction action = std::move(m_waiting.front().action);
        m_waiting.pop_front();
        lock.unlock();
        stage::guard(name, std::exchange(action, {}));
        lock.lock();
    }
    m_answersWait &= !m_waiting.empty();
}

void MainThreadActions::forget() {
    const std::lock_guard lock(m_lock);
    m_waiting.clear();
}

} // namespace settings
