/*
 * Answers how much disk space is free by asking AndroidSandboxSDK.
 */
#include "app/shell/file_mgr.h"
#include "app/shell/platform_channel.h"

namespace app {

std::int64_t FileMgr::GetFreeDiskSpace() { return AndroidSandboxSDK::GetFreeDiskSpace(); }

} // namespace app
