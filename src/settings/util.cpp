/*
 * Reads the device's network state and permissions from the platform's records, and prepares the
 * process's search path. Permissions are looked up by their Android names.
 */
#include "settings/util.h"
#include "stage/device/platform.h"
#include <cstdlib>
#include <filesystem>

namespace settings {
namespace {

// "" for what needs none.
std::string permissionFor(Util::ePermissionType type) {
    switch (type) {
    case Util::ePermissionType::kMicrophone:
        return "android.permission.RECORD_AUDIO";
    case Util::ePermissionType::kReadStorage:
        return "android.permission.READ_EXTERNAL_STORAGE";
    case Util::ePermissionType::kWriteStorage:
        return "android.permission.WRITE_EXTERNAL_STORAGE";
    }
    // Reached by a number outside the enumeration, which callers then treat as needing no
    // permission.
    return "";
}

} // namespace

bool Util::CheckNetwork() { return stage::platform().facts.reachability != stage::Reachability::none; }

// The texts are results that callers may compare, so their spelling has to stay.
const char* Util::GetNetworkTypeString() {
    switch (stage::platform().facts.reachability) {
    case stage::Reachability::none:
        return "NotReachable";
    case stage::Reachability::carrier:
        return "CarrierDataNetwork";
    case stage::Reachability::localNetwork:
        return "LocalAreaNetwork";
    }
    return "Unknow";
}

bool Util::hasPermission(ePermissionType type) {
    const std::string permission = permissionFor(type);
    return permission.empty() || stage::platform().services.permissions.contains(permission);
}

// Each call adds an entry, also for a permission that is already granted or requested;
// `hasPermission` shows the outcome.
void Util::requirePermission(ePermissionType type) {
    const std::string permission = permissionFor(type);
    if (!permission.empty()) stage::platform().services.requestedPermissions.push_back(permission);
}

void Util::InitWindows() { SetEnvPath::SetPath(std::filesystem::current_path() / "Qt.runtime"); }

// A second call with the same folder changes nothing, since PATH then contains it. The last
// argument of `setenv` lets it replace the present value.
void SetEnvPath::SetPath(const std::string& dllPath) {
    const char* const present = std::getenv("PATH");
    const std::string path = present ? present : "";
    if (path.find(dllPath) == path.npos) setenv("PATH", (dllPath + ':' + path).c_str(), 1);
}

} // namespace settings
