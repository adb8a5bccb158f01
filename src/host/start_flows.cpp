/*
 * Steps of the start-up, each run by its Start. StartFlow reports the loading time and checks the
 * disk, LocalResourceFlow renews the stored resources, and EndFlow loads the texts, tells the
 * player hub and reports the time since the context began. The first two hand over by calling End.
 */
#include "host/start_flows.h"
#include "app/play/player_hub_manager.h"
#include "app/shell/file_mgr.h"
#include "app/shell/localization_manager.h"
#include "app/shell/reporter_manager.h"
#include "host/not_built.h"
#include "host/runtime_value.h"
#include "host/sandbox_manager.h"
#include "stage/core/log.h"

namespace host {

void StartFlow::Start() {
    const auto reports = app::ReporterManager::Instance();
    reports->ReportActivate();
    reports->startLoadingTime = stage::platform().clock.realTime();
    reports->Report(app::ClientMonitorData("start_loading", reports->startLoadingTime - reports->appOpenTime));
    const std::int64_t space = app::FileMgr::GetFreeDiskSpace();
    // Exactly MIN_DISK_SPACE is enough. Below it End is not called, and the flow reports failure
    // instead.
    if (space >= MIN_DISK_SPACE) return End();
    notBuiltYet("DownloadSlider");
    ReportFailed(stage::format("Not Enough Space; Remained:{0}", space));
}

void LocalResourceFlow::Start() {
    const std::string target = runtimeValue().StoragePath + "/resources";
    const std::string source = RuntimeValue::InstallDataPath() + "/../resources";
    stage::log("{0}", source);
    if (stage::hasFolder(source)) {
        // Removed first, so that files no longer in the source do not survive the copy. The file
        // list goes only after a copy; without a source, folder and list both stay.
        stage::removeFolder(target);
        stage::copyFolder(source, target);
        stage::removeFile(runtimeValue().StoragePath + "/" + app::FileMgr::fileListName);
    } else {
        stage::logError("There are no resources in {0}: those of before are kept.", source);
    }
    End();
}

void EndFlow::Start() {
    app::LocalizationManager::Instance()->OnLoadLocalization();
    app::PlayerHubManager::Instance()->EndFlowEvent();
    const double time = stage::platform().clock.realTime() - m_context.beginTime();
    stage::log("------ FlowControl all end; Time eclipsed : {0}", float(time));
    app::ReporterManager::Instance()->Report(app::ClientMonitorData(name() + "_end", time));
}

} // namespace host
