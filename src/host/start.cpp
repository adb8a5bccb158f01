#include "host/start.h"
#include "host/host_callbacks.h"
#include "host/sandbox_manager.h"
#include "settings/app_log.h"
#include "settings/build.h"
#include "stage/core/error.h"
#include "terrain/terrain_manager.h"

namespace host {

void startHost(stage::App&) {
    settings::Log::takeOver();
    // An option that cannot be read ends the reading; what was read before it holds.
    stage::guard("the command line", SandboxManager::InitCmdArgs);
    serveHostCallbacks();
    serveCaptures();
    terrain::TerrainManager::busyEnd().add(SandboxManager::OnTerrainBusyEnd);
    if (settings::Build::appVersion() != settings::Build::VERSION_STRING)
        stage::logWarning("application version not equal:{0},Application.version:{1}", settings::Build::VERSION_STRING,
                          settings::Build::appVersion());
}

} // namespace host
