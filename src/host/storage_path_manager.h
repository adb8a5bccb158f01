// Keeps processes that share the app's storage apart.
#pragma once
#include "stage/core/files.h"
#include <unistd.h>

namespace host::StoragePathManager {

// Runs the action while no other thread or process runs one under that key.
template <class Action> void MutexExecEasy(std::string_view mutexKey, Action&& action) {
    const stage::FileLock lock(mutexKey);
    action();
}

struct Process {
    int id;
    std::string startTime;
};

// Whether another process than this one is listed under the key: its number, then its start time. Numbers are given
// again, start times are not.
inline bool checkProcessById(const std::vector<Process>& processes, std::string_view key) {
    return std::ranges::any_of(processes, [key](const Process& process) {
        return process.id != getpid() && std::to_string(process.id) + process.startTime == key;
    });
}

} // namespace host::StoragePathManager
