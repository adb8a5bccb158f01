/*
 * Obtains the server configuration, lets the player choose if several are offered, and puts the
 * result into the session. ServerConfigFlow keeps the response and broadcasts it as
 * kServerConfigObtained; ServerConfigController receives it, shows the chooser or takes the text
 * directly, and broadcasts success or failure. Errors travel as JSON with an "error" member, so a
 * timeout follows the same path as a refusal by the server.
 */
#include "app/start_up/server_config_flow.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/ui_choose_server_config.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/server_config.h"
#include "app/shell/session.h"
#include "stage/core/log.h"

namespace app {

using foundation::EventUtil::Broadcast;
using foundation::EventUtil::EventType;
using stage::Json;
namespace EventUtil = foundation::EventUtil;

namespace {

void fail(const Json& error) {
    // A string is shown as it is, without JSON quotes; any other value is written out as JSON.
    const std::string text = error.kind() == Json::Kind::String ? error.as<std::string>() : error.write();
    stage::log("Failed get config from server!{0}", text);
    Broadcast(EventType::kServerConfigFailed, {text});
}

} // namespace

void ServerConfigController::onEnable() {
    EventUtil::Register(EventType::kServerConfigObtained, {this, &ServerConfigController::OnServerConfigObtained});
}
void ServerConfigController::onDisable() {
    EventUtil::Remove(EventType::kServerConfigObtained, {this, &ServerConfigController::OnServerConfigObtained});
}

void ServerConfigController::OnServerConfigObtained(EventUtil::Arguments arguments) {
    const auto text = arguments.empty() ? stage::OptText() : arguments[0].as<stage::OptText>();
    const Json json = Json::parse(text.value_or(""));
    if (json.kind() != Json::Kind::Object) return;
    if (json["error"].present()) return fail(json["error"]);
    // Without a "config" object the text is itself one configuration, and there is nothing to
    // choose.
    if (json["config"].kind() != Json::Kind::Object) return OnServerConfigChoosed(text);
    // The handler is added only when the chooser is made, so a further list shown in the same
    // chooser does not call it twice.
    if (!m_chooser) {
        m_chooser = DialogStack::Show(DialogViewConst::ChooseServerCanvas)->component<UiChooseServerConfig>();
        m_chooser->onConfigChoosed.add({this, &ServerConfigController::OnServerConfigChoosed});
    }
    m_chooser->object()->setActive(true);
    m_chooser->setConfigJson(*text);
}

void ServerConfigController::OnServerConfigChoosed(const stage::OptText& config) {
    stage::log("OnServerConfigChoosed:{0}", config);
    settings::setting().currentServerConfig = config;
    const Json json = Json::parse(config.value_or(""));
    if (json.kind() == Json::Kind::Null) return fail("json is null.");
    if (json.kind() != Json::Kind::Object) return fail("json not object.");
    if (json["error"].present()) return fail(json["error"]);
    // Set before the success broadcast, so that listeners find the configuration in the session.
    session().setServerConfig(ServerConfig::parse(config));
    if (m_chooser) stage::destroy(m_chooser->object());
    Broadcast(EventType::kServerConfigSuccess);
}

void ServerConfigFlow::OnDownloadSuccess(const std::string& response) {
    configStr = response;
    checkStatus = kFinished;
}
void ServerConfigFlow::OnDownloadJsonError() {
    configStr = Json::object({{"error", "timeout."}}).write();
    checkStatus = kTimeOut;
}
void ServerConfigFlow::OnLocalServerConfigList(const std::string& list) {
    // Sets checkStatus to kFinished first, which SetServerConfig reads to report success rather
    // than failure.
    OnDownloadSuccess(list);
    SetServerConfig(list);
}

void ServerConfigFlow::SetServerConfig(const std::string& text) {
    report(checkStatus == kFinished ? "config_get_success" : "config_get_failed");
    settings::setting().serverConfigList = text;
    Broadcast(EventType::kServerConfigObtained, {text});
}

void ServerConfigFlow::chosen(const char* action) {
    report(action);
    // Only notes the wish to end; the next Update calls End.
    WillEnd = true;
}

void ServerConfigFlow::report(const char* action) const {
    ReporterManager::Instance()->Report(ClientMonitorData(action, stage::platform().clock.realTime() - startTime));
}

void ServerConfigFlow::Update() {
    if (WillEnd) End();
}

} // namespace app
