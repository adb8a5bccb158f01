#include "app/shell/file_mgr.h"
#include "stage/core/error.h"
#include "stage/device/host_shell.h"

namespace app {

std::int64_t FileMgr::GetFreeDiskSpace() {
    try {
        const auto sdk = stage::platform().hostShell->find("com.zestvorko.sandbox.SandboxSDK");
        return sdk->call("GetFreeDiskSpace").toWhole();
    } catch (const std::exception&) { return 1024; }
}

} // namespace app
