#include "host/start.h"
#include "host/app_log.h"
#include "host/sandbox_manager.h"
#include "stage/core/error.h"

namespace host {

void startHost(stage::App&) {
    Log::takeOver();
    // An option that cannot be read ends the reading; what was read before it holds.
    stage::guard("the command line", SandboxManager::InitCmdArgs);
}

} // namespace host
