#include "settings/main_thread_actions.h"
#include "settings/runtime_value.h"
#include "stage/core/error.h"
#include <utility>

namespace settings {

void MainThreadActions::post(MainThreadAction action, bool callsEngine) {
    constexpr int deepest = 32; // of reports that are answered by what is reported again
    if (isMainThread() && m_running < deepest && (!callsEngine || runtimeValue().engineListens)) {
        const Deeper deeper{++m_running};
        return action();
    }
    const std::lock_guard lock(m_lock);
    m_waiting.push_back(std::move(action));
}

void MainThreadActions::run(std::string_view name) {
    std::vector<MainThreadAction> actions;
    {
        const std::lock_guard lock(m_lock);
        actions.swap(m_waiting);
    }
    for (const auto& action : actions) stage::guard(name, action);
}

} // namespace settings
