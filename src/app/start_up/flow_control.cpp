/*
 * Runs the start-up steps one after the other, each a FlowBase made from a list that the settings
 * determine. onStart begins the first; onUpdate begins the next once the last has called End, and
 * otherwise shows its progress and updates it. A step that fails without calling End therefore
 * holds the sequence where it is. Steps share the FlowControl as their context and report their
 * start and outcome under their class name.
 */
#include "app/start_up/flow_control.h"
#include "app/downloads/download_mgr.h"
#include "app/screens/download_slider.h"
#include "app/shell/reporter_manager.h"
#include "app/start_up/download_flows.h"
#include "app/start_up/start_flows.h"
#include "app/texts/localization_manager.h"
#include "host/sandbox_manager.h"
#include "stage/core/log.h"

namespace app {

std::string FlowBase::name() const {
    // typeid on a polymorphic object gives the derived class. The namespace is cut off after the
    // last colon, so "app::EndFlow" gives "EndFlow"; with no colon, npos + 1 wraps to 0 and the
    // whole name stays.
    const std::string name = stage::typeName(typeid(*this));
    return name.substr(name.rfind(':') + 1);
}

void FlowBase::End() {
    Progress = 1;
    stage::log("------{0} Flow end; Time eclipsed : {1}", name(),
               float(stage::platform().clock.realTime() - m_beginTime));
    m_isEnd = true;
}

void FlowBase::report(std::string_view outcome, const Texts& more) const {
    const double time = stage::platform().clock.realTime() - m_beginTime;
    ReporterManager::Instance()->Report(ClientMonitorData(stage::format("{0}_{1}", name(), outcome), time, more));
}

// Nothing has taken any time yet.
void FlowBase::ReportStart() const { ReporterManager::Instance()->Report(ClientMonitorData(name() + "_start")); }
void FlowBase::ReportFailed(const std::string& failReason) const {
    stage::logError("{0} : {1}", name(), failReason);
    report("failed", {{"reason", failReason}});
}

void FlowBase::stopWithoutRoom(std::int64_t wanted) const {
    // Names at least the minimum: 0 or 50 becomes 200, while 1500 stays 1500.
    if (const auto& screen = m_context.FlowUI) screen->NotEnoughSpace(std::max(wanted, MIN_DISK_SPACE));
    ReportFailed(stage::format("Not Enough Space; Remained:{0}", FileMgr::GetFreeDiskSpace()));
}

// The name is taken by value because the coroutine goes on after its caller has returned; a
// reference could dangle by then. The callback has its own copy, and reports each failure but
// marks the file as failed only when told that it is hopeless.
stage::Routine<> FlowBase::DownloadFileList(std::string fileName) {
    FileDownloading = fileName;
    co_await DownloadMgr::Instance()->DownloadFileList(
        fileName, [this, fileName](const std::string& address, int failuresBefore, bool hopeless) {
            report("download_failed", {{"file", address}, {"times", stage::toText(failuresBefore)}});
            if (!hopeless) return;
            FileDownloadFailed = fileName;
            ReportFailed("Retried over 5 times");
        });
    FileDownloading.clear();
    ReportSuccess();
    End();
}

void FlowControl::onWake() { host::SandboxManager::GlobalInitialize(); }

std::vector<FlowControl::Make> FlowControl::InitFlows() {
    using enum settings::Setting::eInitResPolicy;
    const bool remote = settings::setting().UseRemoteInternalRes();
    stage::log("FlowControl : use remote resource : {0}; {1}", remote, settings::setting().InitResourcesPolicy);
    // Any policy but kZipOnCloud needs no fetching step, whatever remote says.
    if (settings::setting().InitResourcesPolicy != kZipOnCloud) {
        stage::log("Init Resources Control: UseStreamingAssets");
        return {make<StartFlow>, make<EndFlow>};
    }
    if (!remote) {
        stage::log("Init Resources Control: Use Local InternalRes");
        return {make<StartFlow>, make<LocalResourceFlow>, make<EndFlow>};
    }
    stage::log("Init Resources Control: UseRemoteInternalRes");
    return {make<StartFlow>, make<DldFileListFlow>, make<DldResourceFlow>, make<EndFlow>};
}

void FlowControl::onStart() {
    FlowUI = stage::findComponent<DownloadSlider>();
    if (FlowUI) {
        const auto version = LocalizationManager::Instance()->getInternalValue("key_vesion");
        FlowUI->m_versionText->setText(version.value_or("") + stage::platform().facts.appVersion);
    }
    m_flowDefines = InitFlows();
    m_beginTime = stage::platform().clock.realTime();
    begin();
}

void FlowControl::onUpdate() {
    if (m_interrupt || m_flows.empty()) return;
    // A loop, because a step may end within its own Start; several such steps then pass in one
    // frame. The count keeps begin within the list, and the last step stays at the back after it
    // has ended.
    while (m_flows.back()->IsEnd() && m_flows.size() < m_flowDefines.size()) {
        begin();
        stage::log("------{0} Flow begin.", m_flows.back()->name());
    }
    FlowBase& flow = *m_flows.back();
    if (flow.IsEnd()) return;
    if (const std::string tips = flow.Tips(); FlowUI && !tips.empty()) {
        FlowUI->Progress = flow.Progress;
        FlowUI->Tips = tips;
        FlowUI->NetworkError(DownloadMgr::Instance()->isOffline());
    }
    flow.Update();
}

// One that cannot start leaves the client where it is.
void FlowControl::begin() {
    const Make make = m_flowDefines[m_flows.size()];
    // The step is stored before it starts. If Start throws, the step is already the last one and
    // has not ended, so onUpdate does not begin it again.
    m_flows.push_back(make(*this));
    m_flows.back()->Start();
}

void FlowControl::interruptFlows() {
    // Covers the steps that have ended too, so interrupt must bear being called on those.
    for (const auto& flow : m_flows) flow->interrupt();
    m_interrupt = true;
}

} // namespace app
