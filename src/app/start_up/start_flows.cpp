/*
 * Carries out three start-up steps. The first measures the start and looks for disk space, the
 * second replaces the stored resources with the installed ones, and the last loads the texts,
 * removes the start-up screen and wakes the hub. The first two pass control on through End(); the
 * last does not call it, since its IsEnd() is true from the start.
 */
#include "app/start_up/start_flows.h"
#include "app/downloads/file_mgr.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/download_slider.h"
#include "app/shell/reporter_manager.h"
#include "app/texts/localization_manager.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"

namespace app {

void StartFlow::Start() {
    const auto reports = ReporterManager::Instance();
    reports->ReportActivate();
    reports->startLoadingTime = stage::platform().clock.realTime();
    // With the app opened at 2.0 and loading begun at 5.5 this reports 3.5, so startLoadingTime
    // has to be set first.
    reports->Report(ClientMonitorData("start_loading", reports->startLoadingTime - reports->appOpenTime));
    const auto& screen = m_context.FlowUI;
    if (screen) screen->object()->setActive(true);
    stage::guard("what was being written when the app was killed",
                 [] { stage::removeDrafts(settings::runtimeValue().StoragePath); });
    if (FileMgr::GetFreeDiskSpace() < MIN_DISK_SPACE) return stopWithoutRoom();
    if (settings::Setting::checkAsset) return End();
    if (screen) screen->addError("asseturl not set or invalid");
}

void LocalResourceFlow::Start() {
    const std::string target = settings::runtimeValue().StoragePath + "/resources";
    const std::string source = settings::RuntimeValue::InstallDataPath() + "/../resources";
    stage::log("{0}", source);
    if (stage::hasFolder(source)) {
        // Removing the target first keeps files that the source no longer has from staying behind.
        // It waits until the source is known to exist.
        stage::removeFolder(target);
        stage::copyFolder(source, target);
        stage::removeFile(settings::runtimeValue().StoragePath + "/" + FileMgr::fileListName);
    } else {
        stage::logError("There are no resources in {0}: those of before are kept.", source);
    }
    End();
}

void EndFlow::Start() {
    // Comes before the hub's event, so that whoever reacts to that finds the application's texts.
    LocalizationManager::Instance()->OnLoadLocalization();
    if (m_context.FlowUI) stage::destroy(m_context.FlowUI->object());
    PlayerHubManager::Instance()->EndFlowEvent();
    const double time = stage::platform().clock.realTime() - m_context.beginTime();
    stage::log("------ FlowControl all end; Time eclipsed : {0}", float(time));
    ReporterManager::Instance()->Report(ClientMonitorData(name() + "_end", time));
}

} // namespace app
