#include "settings/main_thread_actions.h"
#include "settings/runtime_value.h"
#include "stage/core/error.h"

namespace settings {

void MainThreadActions::post(MainThreadAction action, bool callsEngine, ActionSubject subject) {
    constexpr int deepest = 32;
    if (isMainThread()) {
        const bool waits = m_running == deepest || (m_running > 0 && !m_answers.empty());
        if (subject.property) std::erase_if(m_answers, [&](const auto& earlier) { return earlier.first == subject; });
        if (waits) {
            m_answers.emplace_back(subject, std::move(action));
            return;
        }
        if (!callsEngine || runtimeValue().engineListens) {
            const Deeper deeper{++m_running};
            return action();
        }
    }
    const std::lock_guard lock(m_lock);
    m_waiting.push_back(std::move(action));
}

void MainThreadActions::run(std::string_view name) {
    const Deeper deeper{++m_running};
    // Each may replace some behind it.
    for (auto left = m_answers.size(); left > 0 && !m_answers.empty(); --left) {
        const MainThreadAction answer = std::move(m_answers.front().second);
        m_answers.pop_front();
        stage::guard(name, answer);
    }
    std::vector<MainThreadAction> actions;
    {
        const std::lock_guard lock(m_lock);
        actions.swap(m_waiting);
    }
    for (const auto& action : actions) stage::guard(name, action);
}

} // namespace settings
