// Whether there is a newer version of the app, and what the host shell says while it is fetched. Nobody starts a check
// yet: this keeps what one finds out, and knows which package suits which version.
#pragma once
#include "foundation/singleton.h"
#include "records/social_records.h"
#include "stage/core/event.h"
#include "stage/core/json.h"
#include "stage/core/value.h"
#include "stage/device/host_shell.h"

namespace app {

using stage::OptText;

// Patterns of versions: "0.43.*". They match anywhere in a version.
using VersionPatterns = std::optional<std::vector<std::string>>;

struct ReleasePackage {
    OptText version, file, packageName;
    VersionPatterns from, excludeReg, force; // versions that update to it, that don't, and that must

    bool isFrom(const std::string& version) const { return isMatch(version, from); }
    bool isExclude(const std::string& version) const { return isMatch(version, excludeReg); }
    bool isForce(const std::string& version) const { return isMatch(version, force); }
    static bool isMatch(const std::string& input, const VersionPatterns& patters);

    DESCRIBE(ReleasePackage, version, file, packageName, from, excludeReg, force)
};

struct ReleaseDir {
    std::optional<std::vector<std::string>> servers;
    std::optional<std::vector<ReleasePackage>> releases;

    // For the running app: the first that is meant for its version, else the newest. Null without any.
    const ReleasePackage* target() const;

    DESCRIBE(ReleaseDir, servers, releases)
};

class AppUpdateChecker : public foundation::BehaviourSingleton<AppUpdateChecker> {
public:
    static constexpr const char* PANEL_ID_INVITER_IN_GAME_UPDATE = "inviter_in_game_update";

    enum class AppUpdateStatus { kLatest, kNeedUpdate, kCheckFailed, kNeedTransfer };
    enum class AppDownloadStatus {
        STATUS_PENDING,
        STATUS_RUNNING,
        STATUS_PAUSED,
        STATUS_SUCCESSFUL,
        STATUS_FAILED,
        STATUS_NO_DOWNLOADING
    };
    enum class Status {
        kInit,
        kRequestRunning,
        kRequestFinish,
        kVersionNoticePending,
        kVersionNoticeRunning,
        kCheckingEnded
    };
    struct AppUpdateInfo {
        bool force = false;
        OptText appName, url, versionName, versionNotice;
    };

    AppDownloadStatus downloadStatus = AppDownloadStatus::STATUS_NO_DOWNLOADING;
    stage::Event<> cancelEvent, onResumeEvent, playGameUpdateCancelEvent;
    stage::Event<const stage::Json&> onDownloadStatusChanged;
    AppUpdateInfo appUpdateInfo;
    Status status = Status::kInit;
    AppUpdateStatus appUpdateStatus = AppUpdateStatus::kLatest;
    bool isNeedUpdate() const { return appUpdateStatus == AppUpdateStatus::kNeedUpdate; }
    bool isForceUpdate = false;
    std::optional<records::VersionNoticePayload> versionNotice;
    bool serverConfigCompletion = false;
    void OnServerConfigSuccess() { serverConfigCompletion = true; }

    // The host shell calls these by name.
    void QuitGameFromAndroid();
    void Cancel() { cancelEvent(); }
    void OnResume() { onResumeEvent(); }
    void CancelPlayGameUpdate() { playGameUpdateCancelEvent(); }
    void OnStatus() {}

    // -1, 0 or 1, part by part. What is no version is compared as text.
    static int CompareVersion(const OptText& left, const OptText& right);
    // The same for the host shell. None when that has no such class.
    static std::shared_ptr<stage::HostObject> CreateJavaAppUpdateInfo(const AppUpdateInfo& info);

protected:
    void OnInitialize() override { object()->staysLoaded = true; }

private:
    DESCRIBE(AppUpdateChecker, operation(QuitGameFromAndroid), operation(Cancel), operation(OnResume),
             operation(CancelPlayGameUpdate), operation(OnStatus))
};

} // namespace app
