#include "app/backend/app_version_notice.h"
#include "app/backend/graph_query.h"
#include "app/shell/reporter_manager.h"

namespace app {

void AppVersionNotice::Run(const VersionNoticeInput& versionNoticeInput, Callback callback) {
    if (status == Status::kCompletion) return callback(versionNotice);
    onVersionNotice.push_back(std::move(callback));
    if (std::exchange(status, Status::kRunning) == Status::kRunning) return;
    input = versionNoticeInput;
    startTime = stage::platform().clock.realTime();
    ReporterManager::Instance()->Report(ClientMonitorData("app_update_notice_start"));
    ask();
}

stage::Routine<> AppVersionNotice::GetVersionNotice() {
    co_await stage::seconds(2);
    ask();
}

void AppVersionNotice::ask() {
    GraphQuery::SendRequest<VersionNoticePayload>(GraphQuery::CreateVersionNotice(input),
                                                  [notice = stage::Ref(this)](const auto* result) {
                                                      if (notice) notice->OnVersionNoticeResult(result);
                                                  });
}

void AppVersionNotice::OnVersionNoticeResult(const GraphQLResult<VersionNoticePayload>* result) {
    ReportBuilder report(ClientMonitorData::eventKey);
    report.SetTimeCost(stage::platform().clock.realTime() - startTime);
    if (result && result->data) {
        versionNotice = result->data;
        report.SetAction("app_update_notice_success");
    } else {
        report.SetAction("app_update_notice_failed");
        if (!result) {
            report.Add("request", "null");
        } else if (const GraphQLError* error = result->error()) {
            if (error->extensions) report.Add("errcode", error->extensions->errcode);
        } else {
            report.Add("network_error", result->mirelWebRequest.networkError());
            report.Add("http_error", result->mirelWebRequest.httpError());
        }
    }
    ReporterManager::Instance()->Report(report);
    status = Status::kCompletion;
    for (const Callback& callback : std::exchange(onVersionNotice, {})) callback(versionNotice);
}

} // namespace app
