#pragma once
#include "stage/core/files.h"

namespace host::StoragePathManager {

// Runs the action while no other thread or process runs one under that key.
template <class Action> void MutexExecEasy(std::string_view mutexKey, Action&& action) {
    const stage::FileLock lock(mutexKey);
    action();
}

} // namespace host::StoragePathManager
