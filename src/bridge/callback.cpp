/*
 * Logs a warning for a callback without a function and a report for one that threw, both under
 * owner.name.
 */
#include "bridge/callback.h"
#include "stage/core/error.h"
#include "stage/core/log.h"

namespace engine {

void reportMissing(const char* owner, const char* name) {
    stage::logWarning("The engine called {0}.{1}, which nobody serves.", owner, name);
}

void reportFailure(const char* owner, const char* name) noexcept {
    stage::reportException(std::string(owner) + '.' + name);
}

} // namespace engine
