/*
 * Forwards the engine's frame calls, its update switch and its focus to the SandboxManager
 * instance, which is looked up anew on each call.
 */
#include "host/sandbox_manager.h"
#include "host_api/ss_mirel_api.h"

namespace host_api {

using host::SandboxManager;

void ssMirelApi::mirelUpdate() { SandboxManager::instance()->sandboxUpdate(); }
void ssMirelApi::mirelLateUpdate() { SandboxManager::instance()->sandboxLateUpdate(); }
void ssMirelApi::enableSandboxUpdate(bool enable) { SandboxManager::instance()->enableSandboxUpdate = enable; }
void ssMirelApi::setFocus(bool _focus) { SandboxManager::instance()->SetFocusInSandbox(_focus); }

} // namespace host_api
