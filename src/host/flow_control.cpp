#include "host/flow_control.h"
#include "host/sandbox_manager.h"

namespace host {

void FlowControl::onWake() { SandboxManager::GlobalInitialize(); }

} // namespace host
