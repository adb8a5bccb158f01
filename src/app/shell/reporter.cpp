/*
 * Two receivers of reports: one turns them into messages to the host shell through SandboxSDK, the
 * other writes each call as a line to the log.
 */
#include "app/shell/reporter.h"
#include "app/shell/sandbox_sdk.h"
#include "settings/app_log.h"
#include "stage/core/json.h"

namespace app {

void NativeReporter::ReportJson(const std::string& eventName, const std::string& json) {
    // The data is parsed so that it becomes a nested value and not a quoted text: {"a":1} arrives
    // as "eventData":{"a":1}. ReporterManager::send catches the exceptions that come out of here.
    const auto report = stage::Json::object({{"eventKey", eventName}, {"eventData", stage::Json::parse(json)}});
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_report_json, {report.write()});
}
void NativeReporter::ReportRoleCreate() {
    // Goes the way of texts, as bufferKinds has no row for this message.
    SandboxSDK::Instance()->EngineMessageToNative(eEngineMessage::msg_report_role_create);
}
void NativeReporter::ReportPlayIndeed() {
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_report_play_indeed);
}

namespace {

// The call is passed as an argument and not joined to the pattern, so braces in reported JSON are
// not taken for placeholders.
void note(const std::string& call) { settings::Log::i(settings::Log::DefautChannel, "DummyReporter:{0}", call); }

} // namespace

void DummyReporter::Init() { note("Init()"); }
void DummyReporter::ReportImmediate(const std::string& eventName, const std::vector<OptText>& vars) {
    std::string call = "ReportImmediate:" + eventName;
    // A missing text still gets its comma, which keeps the positions: "a", none, "b" gives
    // ",a,,b".
    for (const OptText& text : vars) call += "," + text.value_or("");
    note(call);
}
void DummyReporter::ReportJson(const std::string& eventName, const std::string& json) {
    note("ReportJson:" + eventName + "," + json);
}
void DummyReporter::ReportActivate() { note("ReportActivate()"); }
void DummyReporter::ReportRoleCreate() { note("ReportRoleCreate()"); }
void DummyReporter::ReportRoleInfo(const OptText&, const OptText&) { note("ReportRoleCreate()"); } // as readers know it
void DummyReporter::ReportTutorialComplete() { note("ReportTutorialComplete()"); }
void DummyReporter::ReportPlayIndeed() { note("ReportPlayIndeed()"); }
void DummyReporter::SetNickname(const OptText& nickname) {
    note("SetNickname(nickname=" + nickname.value_or("") + ")");
}

} // namespace app
