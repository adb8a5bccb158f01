#include "host/sandbox_manager.h"
#include "host_api/ss_mirel_api.h"

namespace host_api {

using host::SandboxManager;

void ssMirelApi::mirelUpdate() {
    if (const auto host = SandboxManager::instance()) host->sandboxUpdate();
}
void ssMirelApi::mirelLateUpdate() {
    if (const auto host = SandboxManager::instance()) host->sandboxLateUpdate();
}
void ssMirelApi::enableSandboxUpdate(bool enable) {
    if (const auto host = SandboxManager::instance()) host->enableSandboxUpdate = enable;
}
void ssMirelApi::setFocus(bool _focus) {
    if (const auto host = SandboxManager::instance()) host->SetFocusInSandbox(_focus);
}

} // namespace host_api
