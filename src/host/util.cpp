/*
 * Answers network and permission questions from the facts and services that the platform object
 * holds, and puts a folder in front of the process's PATH. A permission request is only added to a
 * list here, while hasPermission reads a separate set, so asking does not by itself change the
 * answer.
 */
#include "host/util.h"
#include "stage/device/platform.h"
#include <cstdlib>
#include <filesystem>

namespace host {
namespace {

constexpr const char* recordAudio = "android.permission.RECORD_AUDIO";

} // namespace

bool Util::CheckNetwork() { return stage::platform().facts.reachability != stage::Reachability::none; }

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

// Types other than the microphone count as granted, without a lookup.
bool Util::hasPermission(ePermissionType type) {
    return type != ePermissionType::kMicrophone || stage::platform().services.permissions.contains(recordAudio);
}

void Util::requirePermission(ePermissionType type) {
    if (type == ePermissionType::kMicrophone) stage::platform().services.requestedPermissions.push_back(recordAudio);
}

void Util::InitWindows() { SetEnvPath::SetPath(std::filesystem::current_path() / "Qt.runtime"); }

void SetEnvPath::SetPath(const std::string& dllPath) {
    const char* const present = std::getenv("PATH");
    const std::string path = present ? present : "";
    // Once the folder stands in PATH, further calls leave it alone. In front, it is searched
    // before the other folders; the 1 lets setenv replace the present value.
    if (path.find(dllPath) == path.npos) setenv("PATH", (dllPath + ':' + path).c_str(), 1);
}

} // namespace host
