#include "host/start.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "stage/core/error.h"

namespace host {

void startHost(stage::App&) {
    settings::Log::takeOver();
    // An option that cannot be read ends the reading; what was read before it holds.
    stage::guard("the command line", SandboxManager::InitCmdArgs);
}

} // namespace host
