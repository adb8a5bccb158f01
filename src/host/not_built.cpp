/*
 * Logs each name once per app: the first call puts it into a shared set, and later calls find it
 * there and stay silent.
 */
#include "host/not_built.h"
#include "stage/core/log.h"
#include "stage/scene/app.h"
#include <mutex>
#include <set>

namespace host {
namespace {

struct Said {
    std::mutex lock;
    std::set<std::string, std::less<>> names;
};

} // namespace

void notBuiltYet(std::string_view name) {
    Said& said = stage::ofApp<Said>();
    {
        // Held for the set alone, not while logging.
        const std::lock_guard guard(said.lock);
        if (!said.names.emplace(name).second) return;
    }
    stage::log("{0} is not built yet.", name);
}

} // namespace host
