/*
 * Builds the addresses of remote resources from the configured ones, and sets or restores what a
 * game may change on the screen and in the scene. Both prefixes end in the same version folder and
 * differ in what stands before it. Frame rate and vertical sync go back to saved values, the
 * render settings to fixed ones.
 */
#include "settings/setting.h"
#include "settings/build.h"
#include "stage/core/error.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"
#include "stage/net/address.h"
#include "stage/scene/app.h"
#include <cstdlib>

namespace settings {
namespace {

// This version's resources, below any server's address.
std::string resourceFolder() { return stage::format("resource/release/android/{0}/", Build::VERSION_STRING); }

// The folder that a relative address starts from.
std::string folderOf(const std::string& address) {
    // The query is cut off before the last slash is sought, as it may hold slashes itself: a path
    // of /a/b.json?v=1/2 gives /a/. Without a query the length is far too large, and `substr`
    // stops at the end of the text.
    const std::string root = stage::schemeAndAuthority(address);
    const std::string path = address.substr(root.size(), address.find_first_of("?#") - root.size());
    return root + (path.empty() ? "/" : path.substr(0, path.rfind('/') + 1));
}

} // namespace

// The variable can only turn this off; unset or with another text, it leaves the choice to the
// field.
bool Setting::UseRemoteInternalRes() const {
    const char* const local = std::getenv("USE_LOCAL_RESOURCES");
    return !(local && stage::sameText(local, "true")) && m_useRemoteInternalRes;
}

std::string Setting::InternalListRemotePrefix() const {
    try {
        return folderOf(Prefix.value_or("")) + resourceFolder();
    } catch (const stage::FormatError&) {
        throw stage::ArgumentError(stage::format("no address of remote assets: {0}", Prefix));
    }
}

// Joined as it is, so `cdn` has to end in a slash.
std::string Setting::InternalResRemotePrefix() const { return cdn + resourceFolder(); }

std::string Setting::GetAvatarVersionString(int version) { return "v" + std::to_string(version); }
// Only "v3" passes; "3" and "v03" don't.
bool Setting::IsSupportVersionString(std::string_view version) { return version == GetAvatarVersionString(3); }

// Must come before a game sets its own rate. Without it, recovery writes the initial -1 and 0.
void Setting::saveDefaltSyncSetting() {
    const stage::Screen& screen = stage::platform().screen;
    m_defaltTargetFrameRate = screen.targetFrameRate;
    m_defaltVSyncCount = screen.verticalSync;
}

void Setting::recoveryDefaltSyncSetting() const {
    stage::Screen& screen = stage::platform().screen;
    screen.targetFrameRate = m_defaltTargetFrameRate;
    screen.verticalSync = m_defaltVSyncCount;
}

void Setting::recoveryRenderSetting() {
    stage::environment().ambientColor = {0.5f, 0.5f, 0.5f, 1};
    stage::environment().shadowDistance.reset();
    stage::lightAllLayers();
}

void Setting::recoverySettings() const {
    recoveryDefaltSyncSetting();
    recoveryRenderSetting();
}

void Setting::setTargetFrameRate(int frameRate) const {
    if (frameRate == -1) return recoveryDefaltSyncSetting();
    stage::platform().screen.targetFrameRate = frameRate;
    stage::platform().screen.verticalSync = 0; // else that would decide
}

Setting& setting() { return stage::ofApp<Setting>(); }

} // namespace settings
