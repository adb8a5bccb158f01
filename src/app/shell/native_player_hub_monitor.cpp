/*
 * Plays the host shell's side of the conversation within the client's own process. What the client
 * sends passes from EditorMonitorSandboxSDK to the single NativePlayerHubMonitor, which answers
 * the handshake itself and raises onOtherMessage for the rest. Answers go back by two ways: as
 * buffers through protocol::sendToEngine, and as named texts through PlatformSandboxSDK to a scene
 * object. The text way works only after EditorMonitorSandboxSDK::init, and a login can be sent
 * only after SetLoginResult.
 */
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/common_headers.h"
#include "app/shell/native_messages.h"
#include "app/shell/sandbox_sdk.h"
#include "app/texts/localization_manager.h"
#include "bridge/editor_object.h"
#include "bridge/sandbox_dll.h"
#include "foundation/event_bus.h"
#include "host/sandbox_manager.h"
#include "protocol/conversions.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/device/host_shell.h"

namespace app {

using foundation::EventUtil::EventType;
using settings::setting;

// Keeps the name because sendMessage addresses its texts to it, and puts this object in the
// monitor as a plain pointer, which the monitor does not own.
void EditorMonitorSandboxSDK::init(const std::string& gameObject) {
    receiver = gameObject;
    NativePlayerHubMonitor::Instance()->PlatformSandboxSDK = this;
}

// A text goes straight to the listeners, even one named like a handshake message; only the
// overload with an eEngineMessage can make the monitor ready.
void EditorMonitorSandboxSDK::send(const std::string& msg, const OptText& msgInfo) {
    NativePlayerHubMonitor::Instance()->onOtherMessage(msg, msgInfo);
}
void EditorMonitorSandboxSDK::send(eEngineMessage msg, const Parameters& parameters) {
    NativePlayerHubMonitor::Instance()->receiveMessage(msg, parameters);
}

void EditorMonitorSandboxSDK::sendMessage(const std::string& msg, const OptText& msgInfo) const {
    stage::sendToScene(receiver, "receiveNativeMessage", stage::toJson(Message{msg, msgInfo}).write());
}

// onDestroy removes the handler with the same pair of object and method, so the two must change
// together.
void NativePlayerHubMonitor::OnInitialize() {
    foundation::EventUtil::Register(EventType::kSetLoginFlowEnd, {this, &NativePlayerHubMonitor::OnLoginFlowEnd});
}
void NativePlayerHubMonitor::onDestroy() {
    foundation::EventUtil::Remove(EventType::kSetLoginFlowEnd, {this, &NativePlayerHubMonitor::OnLoginFlowEnd});
    BehaviourSingleton::onDestroy();
}

// Does nothing before msg_ready, because receiveMessage then takes care of the login or the start
// itself. Once the client is ready, the end of the login flow sends the login, or in the Electron
// editor starts the runtime.
void NativePlayerHubMonitor::OnLoginFlowEnd(std::span<const stage::Value>) {
    if (!isReady) return;
    if (!setting().IsElectronEditor) return SendLoginInfo();
    if (setting().EnableEditorService) {
        engine::EditorObject::initEditorService();
        // Set only after initEditorService has returned, and before the runtime is told to go on.
        setting().EditorServiceReady = true;
    }
    engine::SandboxDLL::onMirelRuntimeReady();
}

// Listeners of onOtherMessage get the first parameter alone, or no text when there are none;
// further parameters are dropped.
void NativePlayerHubMonitor::receiveMessage(eEngineMessage msg, const Parameters& parameters) {
    if (msg == eEngineMessage::msg_pre_ready) return sendInit();
    if (msg != eEngineMessage::msg_ready)
        return onOtherMessage(std::string(nameOf(msg)), parameters.empty() ? OptText() : parameters[0]);
    // Set before anything is sent or raised, so that listeners of onReadyEvent already find it
    // true. The headers go out before the event and before any login.
    isReady = true;
    AppUtil::CommonHeader headers;
    AppUtil::StandaloneCommonHeaderHelper::init(headers);
    SendNativeMessage(eNativeMessage::msg_native_header,
                      AppUtil::DictionaryToJsonString(AppUtil::ConvertCommonHeaderToDic(headers)));
    onReadyEvent();
    // Both settings start the game without sending a login reply.
    if (setting().IsElectronEditor || setting().IgnoreLogin)
        host::SandboxManager::instance()->PostStartGame();
    else
        SendLoginInfo();
}

void NativePlayerHubMonitor::sendInit() const {
    const auto& facts = stage::platform().facts;
    // Keeps what stands before the first dash: "en-US" has it at 2 and gives "en". Without a dash,
    // find gives npos and the whole text stays.
    const std::string osLanguage = facts.language.substr(0, facts.language.find('-'));
    protocol::FlatBufferBuilder builder;
    // FlatBuffers cannot write a text while a table is being built, so every text is written first
    // and only its offset handed on. The write calls among the arguments below also finish before
    // the table begins.
    const auto write = [&](const OptText& text) { return protocol::writeText(builder, text); };
    const auto storagePath = write(settings::runtimeValue().StoragePath), deviceInfo = write(DeviceID::getDeviceInfo()),
               serverConfig = write(setting().currentServerConfig), deviceId = write(facts.deviceId),
               appVersion = write(facts.appVersion),
               appLanguage =
                   write(LocalizationManager::ConvertLanguage(LocalizationManager::Instance()->currentLanguage)),
               systemLanguage = write(LocalizationManager::ConvertLanguage(osLanguage)),
               environment = write(setting().SENTRY_ENV);
    // The editor's message takes the storage path twice; both fields share the one text already
    // written.
    if (!setting().OnlyPlayer)
        return protocol::sendToEngine(
            builder,
            protocol::CreatesInitEditorSandbox(builder, storagePath, write(settings::RuntimeValue::InstallDataPath()),
                                               deviceInfo, serverConfig, write(DeviceID::getDeviceID()), storagePath,
                                               appLanguage, appVersion, systemLanguage, write(setting().explorer),
                                               write(setting().creatorUrl), false, 0, 0, environment));
    protocol::sendToEngine(
        builder, protocol::CreatesInitPlayerHubSandbox(builder, storagePath, deviceInfo, serverConfig, deviceId,
                                                       appVersion, appLanguage, systemLanguage, false, 0, environment));
}

// Without a registered PlatformSandboxSDK the message is dropped silently.
void NativePlayerHubMonitor::SendNativeMessage(eNativeMessage msg, const OptText& msgInfo) const {
    if (PlatformSandboxSDK) PlatformSandboxSDK->sendMessage(std::string(nameOf(msg)), msgInfo);
}

void NativePlayerHubMonitor::SendLoginInfo() const {
    if (!loginReply) return stage::log("Nobody has signed in yet.");
    protocol::sendToEngine(protocol::FlatBufferApi::CreatesAsyncProtocol(*loginReply, m_account));
}

namespace {

// A member without braces around it, to be set into the object that request builds.
constexpr const char* game = R"("gameInfo": {"id": "1", "name": "Example", "assetID": "1", "archiveVersion": 94,
    "commonGamePlaces": [{"assetID": "2"}], "assetInfo": {"archiveVersion": 94}})";
// What is added must bring its own leading comma, as it follows the game directly: `, "squadID":
// "1"` becomes one more member, and an empty text adds none. Doubled braces come out single, and
// uiStack is a text that itself holds JSON, hence the escaped quotes.
std::string request(std::string_view more) {
    return stage::format(R"({{"uiStack": "[{{\"page\":\"example\"}}]", {0}{1}}})", game, more);
}

} // namespace

void NativePlayerHubMonitor::TestPlayTeamGame() const {
    SendNativeMessage(eNativeMessage::msg_native_play_team_game, request(""));
}
void NativePlayerHubMonitor::TestPlayHomestead() const {
    SendNativeMessage(eNativeMessage::msg_native_play_homestead, request(R"(, "homesteadOwnerID": "1")"));
}
void NativePlayerHubMonitor::TestSquadPlay() const {
    SendNativeMessage(eNativeMessage::msg_native_play_squad, request(R"(, "squadID": "1")"));
}
void NativePlayerHubMonitor::TestJoinRoom() const {
    SendNativeMessage(eNativeMessage::msg_native_join_room,
                      R"({"roomInfo": {"gameID": "1", "assetID": "1", "roomID": "1", "roomAddr": "127.0.0.1",
                          "roomPort": 7777}})");
}

// The address goes out twice, as a buffer to the engine and as a text to the scene object. Without
// an address neither is sent.
void NativePlayerHubMonitor::onSendAddrToSandbox() const {
    const OptText& address = settings::setting().localTestServerAddr;
    if (!stage::hasText(address)) return;
    stage::logWarning("button clicked start sending msg");
    protocol::FlatBufferBuilder builder;
    protocol::sendToEngine(builder, protocol::CreatesLANConnectServer(builder, protocol::writeText(builder, address)));
    // Json::write brings the quotes and escapes, so the pattern has none around {0}.
    SendNativeMessage(eNativeMessage::msg_native_LAN_connect_server,
                      stage::format("{{\n\t\"server_addr\":{0}\n}}", stage::Json(*address).write()));
}

} // namespace app
