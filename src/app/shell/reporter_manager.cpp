/*
 * Builds the JSON of reports and passes them to a receiver, at present a NativeReporter. Reports
 * with a key go out at once through send, which logs failures instead of throwing them. Reports
 * such as the activation go through whenActive, which holds them in reportActions until
 * activateLater opens the gate. OnInitialize must create the receiver first, since everything else
 * uses it.
 */
#include "app/shell/reporter_manager.h"
#include "app/shell/session.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace app {

// The shorter constructor fills in the action and has_avatar; this one adds the time and the
// further texts.
ClientMonitorData::ClientMonitorData(std::string action, double timeCost, Texts more)
    : ClientMonitorData(std::move(action)) {
    time_cost = GetTimeCost(timeCost);
    this->more = std::move(more);
}

std::string ClientMonitorData::HasAvatar() {
    const auto& user = session().userInfo();
    return !user ? "-1" : user->hasAvatar ? "1" : "0";
}
// Three decimals, so 1.5 seconds become "1.500".
std::string ClientMonitorData::GetTimeCost(double seconds) { return stage::format("{0:0.000}", seconds); }

std::string ClientMonitorData::toJson() const {
    stage::Json object = stage::Json::object();
    // A missing text is written as an empty one, so the name still appears in the report.
    const auto add = [&](std::string_view name, const OptText& text) { object.set(name, text.value_or("")); };
    add("action", action);
    add("has_avatar", has_avatar);
    add("time_cost", time_cost);
    for (const auto& [name, text] : more) add(name, text);
    return object.write();
}

ReportBuilder& ReportBuilder::setEventKey(OptText key) {
    eventKey = std::move(key);
    return *this;
}
ReportBuilder& ReportBuilder::Add(std::string_view key, stage::Json value) {
    node.set(key, std::move(value));
    return *this;
}
std::string ReportBuilder::toJson() const {
    // Works on a copy, so the builder stays as it was and can be added to and written again.
    // has_avatar is read at this moment, while ClientMonitorData reads it when constructed.
    stage::Json whole = node;
    whole.set("has_avatar", ClientMonitorData::HasAvatar());
    return whole.write();
}

void ReporterManager::OnInitialize() {
    reporter = std::make_unique<NativeReporter>();
    reporter->Init();
    run(activateLater());
    // At once: whoever asks for it first counts from here.
    appOpenTime = stage::platform().clock.realTime();
    Report(ClientMonitorData("app_open"));
}

stage::Routine<> ReporterManager::activateLater() {
    co_await stage::seconds(1.2);
    // Set before the waiting reports run, so that one made while they run goes straight through
    // and is not added to an event that has already been raised.
    isReportActive = true;
    reportActions();
}

void ReporterManager::whenActive(std::function<void()> report) {
    if (isReportActive)
        report();
    else
        reportActions.add(std::move(report));
}

// A report without a key is only logged. Whatever the receiver throws as a std::exception, for
// example over JSON that cannot be parsed, ends here as a warning.
void ReporterManager::send(const OptText& eventKey, const std::string& json, std::string_view where) {
    try {
        if (stage::hasText(eventKey))
            reporter->ReportJson(*eventKey, json);
        else
            stage::log("ReporterManager: eventKey IsNullOrEmpty, cannot report, {0}data = {1}", where, json);
    } catch (const std::exception& error) { stage::logWarning("{0}", error.what()); }
}

void ReporterManager::Report(const IReportEvent& event) {
    // typeid of the reference gives the class of the actual event, which tells in the log who left
    // out the key.
    send(event.getEventKey(), event.toJson(), stage::format("type = {0}, ", stage::typeName(typeid(event))));
}
void ReporterManager::ReportJson(const OptText& eventKey, const std::string& json) { send(eventKey, json, ""); }
void ReporterManager::ReportImmediate(const std::string& eventName, const std::vector<OptText>& vars) {
    reporter->ReportImmediate(eventName, vars);
}

void ReporterManager::ReportActivate() {
    whenActive([this] { reporter->ReportActivate(); });
}
void ReporterManager::ReportPlayIndeed() {
    whenActive([this] { reporter->ReportPlayIndeed(); });
}
void ReporterManager::ReportRoleCreate() {
    whenActive([this] { reporter->ReportRoleCreate(); });
}
void ReporterManager::ReportRoleInfo() {
    // Both ids are read when the report runs, not when it is asked for, so a login during the wait
    // still counts.
    whenActive([this] { reporter->ReportRoleInfo(serverId, roleId()); });
}
void ReporterManager::ReportTutorialComplete() {
    whenActive([this] { reporter->ReportTutorialComplete(); });
}

OptText ReporterManager::roleId() {
    const auto& user = session().userInfo();
    // Before anybody has signed in this is an empty text, not none.
    return user ? user->userID : "";
}

} // namespace app
