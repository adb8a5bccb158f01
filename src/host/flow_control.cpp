/*
 * Takes the client through its start-up steps, one flow after another. FlowControl chooses a list
 * of makers when it starts, then makes and starts a flow only once the one before has ended. In
 * each frame it updates the last flow made, until that flow calls End, which raises the flag that
 * FlowControl looks at. FlowBase gives the flows their name, their reports and a routine that
 * fetches the list of files from the server.
 */
#include "host/flow_control.h"
#include "app/shell/common_headers.h"
#include "app/shell/file_mgr.h"
#include "app/shell/reporter_manager.h"
#include "host/not_built.h"
#include "host/sandbox_manager.h"
#include "host/start_flows.h"
#include "host/util.h"
#include "stage/core/log.h"
#include "stage/core/object_stream.h"
#include "stage/net/http.h"

namespace host {
namespace {

// Answers why there is none.
std::string takeFileList(const stage::HttpResult& result) {
    // Empty text means success. A failed transfer, an answer that is no list and an error while
    // reading all come back as text, so the caller has one thing to test.
    if (!result.error().empty()) return result.error();
    try {
        auto list = stage::readObject<std::vector<app::AssetFileInfo>>(result.body);
        if (!list) return "the answer is no file list";
        // The stored list is replaced only after the new one has been read completely.
        app::FileMgr::Instance().ServerFileList = std::move(list);
        return {};
    } catch (const stage::Error& error) { return error.what(); }
}

const char* nameOfReachability() {
    switch (stage::platform().facts.reachability) {
    case stage::Reachability::none:
        return "NotReachable";
    case stage::Reachability::carrier:
        return "ReachableViaCarrierDataNetwork";
    case stage::Reachability::localNetwork:
        return "ReachableViaLocalAreaNetwork";
    }
    // Reached for a value that is none of the enumerators.
    return "";
}

} // namespace

// typeid looks at the object's real class, so a flow made as StartFlow gives "StartFlow" and not
// the base. Without a colon rfind answers npos, and adding 1 wraps to 0, which keeps the whole
// name.
std::string FlowBase::name() const {
    const std::string name = stage::typeName(typeid(*this));
    return name.substr(name.rfind(':') + 1);
}

void FlowBase::End() {
    Progress = 1;
    stage::log("------{0} Flow end; Time eclipsed : {1}", name(),
               float(stage::platform().clock.realTime() - m_beginTime));
    m_isEnd = true;
}

// Name and outcome are joined to one event, such as "StartFlow_failed", with the seconds since the
// flow's begin time.
void FlowBase::report(std::string_view outcome, const Texts& more) const {
    const double time = stage::platform().clock.realTime() - m_beginTime;
    app::ReporterManager::Instance()->Report(
        app::ClientMonitorData(stage::format("{0}_{1}", name(), outcome), time, more));
}

void FlowBase::ReportFailed(const std::string& failReason) const {
    stage::logError("{0} : {1}", name(), failReason);
    report("failed", {{"reason", failReason}});
}

// The name is taken by value because the routine outlives the call: a reference could point to
// text that is gone after the first wait.
stage::Routine<> FlowBase::DownloadFileList(std::string fileName) {
    constexpr int mostTries = 5;
    constexpr double pause = 2;

    const std::string address = setting().InternalListRemotePrefix() + fileName;
    FileDownloading = fileName;
    for (int failures = 0;;) {
        // Built anew in each round, since sending moves the request away.
        stage::HttpRequest request{.address = address};
        app::AppUtil::AddDeviceHeader(request);
        const std::string failure = takeFileList(co_await stage::send(std::move(request)));
        if (failure.empty()) break;
        // Counts the failures before this one, so the first report says 0.
        report("download_failed", {{"file", address}, {"times", stage::toText(failures)}});
        if (++failures > mostTries || !Util::CheckNetwork()) {
            FileDownloadFailed = fileName;
            notBuiltYet("DownloadMgr");
            ReportFailed("Retried over 5 times");
            stage::log("download file error, type ServerDataFile, {0}, NetworkReachability {1}", address,
                       nameOfReachability());
        }
        stage::log("{0}", failure);
        co_await stage::seconds(pause);
    }
    // Reached only by the break, when the list has been stored. End comes last because it lets
    // FlowControl go on to the next flow.
    FileDownloading.clear();
    ReportSuccess();
    End();
}

void FlowControl::onWake() { SandboxManager::GlobalInitialize(); }

// Answers makers and not flows, so that a later flow does not exist before its turn. Under a
// policy other than kZipOnCloud there is nothing between start and end; with local resources,
// LocalResourceFlow comes between.
std::vector<FlowControl::Make> FlowControl::InitFlows() {
    using enum Setting::eInitResPolicy;
    const bool remote = setting().UseRemoteInternalRes();
    stage::log("FlowControl : use remote resource : {0}; {1}", remote, Setting::InitResourcesPolicy);
    if (Setting::InitResourcesPolicy != kZipOnCloud) {
        stage::log("Init Resources Control: UseStreamingAssets");
        return {make<StartFlow>, make<EndFlow>};
    }
    if (!remote) {
        stage::log("Init Resources Control: Use Local InternalRes");
        return {make<StartFlow>, make<LocalResourceFlow>, make<EndFlow>};
    }
    stage::log("Init Resources Control: UseRemoteInternalRes");
    notBuiltYet("DldFileListFlow");
    notBuiltYet("DldResourceFlow");
    return {make<StartFlow>, make<EndFlow>};
}

void FlowControl::onStart() {
    notBuiltYet("DownloadSlider");
    // The list must be filled before begin, which reads its first entry.
    m_flowDefines = InitFlows();
    m_beginTime = stage::platform().clock.realTime();
    begin();
}

void FlowControl::onUpdate() {
    // Empty until onStart has begun the first flow.
    if (m_interrupt || m_flows.empty()) return;
    // A loop, because a flow may end within its own Start; several such flows then pass in a
    // single frame. The size test stops it at the last flow, which stays in the list after its
    // end.
    while (m_flows.back()->IsEnd() && m_flows.size() < m_flowDefines.size()) {
        begin();
        stage::log("------{0} Flow begin.", m_flows.back()->name());
    }
    if (!m_flows.back()->IsEnd()) m_flows.back()->Update();
}

// One that cannot start leaves the client where it is.
void FlowControl::begin() {
    // The number of flows made so far is the index of the next: with one in the list, entry 1 is
    // taken. There must be one left, which onUpdate tests before it calls.
    const Make make = m_flowDefines[m_flows.size()];
    m_flows.push_back(make(*this));
    m_flows.back()->Start();
}

// Flows that have ended are told too. The flag then makes onUpdate return at once, so no further
// flow is begun or updated.
void FlowControl::interruptFlows() {
    for (const auto& flow : m_flows) flow->interrupt();
    m_interrupt = true;
}

} // namespace host
