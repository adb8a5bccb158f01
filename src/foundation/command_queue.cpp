/*
 * Collects callables from any thread in one app-wide queue and runs them, oldest first, in the
 * sandbox frame.
 */
#include "foundation/command_queue.h"
#include "stage/scene/of_app.h"
#include <deque>

namespace foundation {
namespace {

struct Queue {
    std::recursive_mutex m_lock;
    std::deque<MirelApiCallingManager::Command> m_commandQueue;
};

} // namespace

void MirelApiCallingManager::PushCommand(Command command) {
    auto& [m_lock, m_commandQueue] = stage::ofApp<Queue>();
    const std::lock_guard guard(m_lock);
    m_commandQueue.push_back(std::move(command));
}

void MirelApiCallingManager::SandboxUpdate() {
    auto& [m_lock, m_commandQueue] = stage::ofApp<Queue>();
    const std::lock_guard guard(m_lock);
    while (!m_commandQueue.empty()) {
        // Taken out before it runs, so a throw cannot bring it back next frame. The lock stays
        // held; being recursive, it lets the command push.
        const Command command = std::move(m_commandQueue.front());
        m_commandQueue.pop_front();
        command();
    }
}

} // namespace foundation
