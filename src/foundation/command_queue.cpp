#include "foundation/command_queue.h"
#include <deque>

namespace foundation {
namespace {

std::recursive_mutex m_lock;
std::deque<MirelApiCallingManager::Command> m_commandQueue;

} // namespace

void MirelApiCallingManager::PushCommand(Command command) {
    const std::lock_guard guard(m_lock);
    m_commandQueue.push_back(std::move(command));
}

void MirelApiCallingManager::SandboxUpdate() {
    const std::lock_guard guard(m_lock);
    while (!m_commandQueue.empty()) {
        const Command command = std::move(m_commandQueue.front());
        m_commandQueue.pop_front();
        command();
    }
}

} // namespace foundation
