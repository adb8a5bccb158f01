/*
 * Two roads lead out of the client: texts wait in MsgSendQueue until onLateUpdate sends them,
 * while buffers go to PlatformSandboxSDK at once. Inwards, receiveNativeMessage unpacks the JSON
 * envelope and hands it to NativeMessageToFlatBuffers. The start ends in OnPostInited, which takes
 * over the configuration, the language and the sandbox in that order and then answers with
 * msg_ready. Both roads need the channel that OnInitialize makes.
 */
#include "app/shell/sandbox_sdk.h"
#include "app/shell/common_headers.h"
#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/server_config.h"
#include "app/shell/session.h"
#include "app/texts/localization_manager.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "protocol/messages.h"
#include "settings/app_log.h"
#include "settings/setting.h"
#include "settings/util.h"
#include "stage/core/json.h"
#include "stage/device/platform.h"

namespace app {

namespace Log = settings::Log;

namespace {

struct PlayerInfoMessage {
    OptText userId;
    DESCRIBE(PlayerInfoMessage, userId)
};
struct ImageJsonData {
    std::string taskId, srcBuffer;
    OptText fileName;
    DESCRIBE(ImageJsonData, taskId, srcBuffer, fileName)
};

} // namespace

void SandboxSDK::OnInitialize() {
    if (settings::setting().SimulateHostShell)
        PlatformSandboxSDK = std::make_unique<EditorMonitorSandboxSDK>();
    else
        PlatformSandboxSDK = std::make_unique<AndroidSandboxSDK>();
    PlatformSandboxSDK->init(object()->name);
}

void SandboxSDK::EngineMessageToNative(eEngineMessage msg, const OptText& msgInfo) {
    // Nothing is sent here, so the call works even before there is a channel.
    MsgSendQueue.emplace_back(msg, msgInfo);
}

void SandboxSDK::onLateUpdate() {
    // Each message is taken off the queue before it is sent. One that is queued during send
    // therefore still leaves in this frame, and one whose send throws is not sent again.
    while (!MsgSendQueue.empty()) {
        const auto [msg, msgInfo] = std::move(MsgSendQueue.front());
        MsgSendQueue.pop_front();
        // Without a channel the message is dropped here, not kept for a later frame.
        if (PlatformSandboxSDK) PlatformSandboxSDK->send(std::string(nameOf(msg)), msgInfo);
    }
}

void SandboxSDK::EngineMessageToNativeByFlatBuffer(eEngineMessage msg, const Parameters& parameters) {
    if (!PlatformSandboxSDK)
        return Log::i(Log::DefautChannel, "PlatformSandboxSDK is empty+++++++++++++++++++++++++++++++++");
    Log::i(Log::DefautChannel, "EngineMessageToNativeByFlatBuffer {0}", msg);
    PlatformSandboxSDK->send(msg, parameters);
}

void SandboxSDK::save2Album(std::int32_t taskId, stage::BytesView image, const OptText& fileName) {
    const auto platform = stage::platform().facts.platform;
    // On other platforms the request ends here without a message.
    if (platform != stage::PlatformKind::android && platform != stage::PlatformKind::iOS) return;
    // The image travels as base64 text within JSON, and the task's number as text, too: 7 becomes
    // "7".
    const ImageJsonData data{std::to_string(taskId), stage::toBase64(image), fileName};
    EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_save2Album, {stage::toJson(data).write()});
}

void SandboxSDK::showPlayerInfo(const OptText& userId) {
    EngineMessageToNative(eEngineMessage::msg_player_show, stage::toJson(PlayerInfoMessage{userId}).write());
}
void SandboxSDK::closePlayerInfo() { EngineMessageToNative(eEngineMessage::msg_player_close); }

void SandboxSDK::receiveNativeMessage(const OptText& data) {
    Log::i(Log::DefautChannel, "SandboxSDK : receiveNativeMessage {0}", data);
    // Parsing, conversion and dispatch share one try, so an exception in any of them costs this
    // message alone.
    try {
        const auto message = stage::Json::parse(data.value_or("")).as<Message>();
        NativeMessageToFlatBuffers::onMessage(message.msg, message.msgInfo);
    } catch (const std::exception& error) { Log::i(Log::DefautChannel, error.what()); }
}

void SandboxSDK::onNativeLogin(const OptText& msgInfo) {
    const auto reply = stage::Json::parse(msgInfo.value_or("")).as<records::LoginReply>();
    // The sandbox manager gets the token first; those who listen to onLogin hear of it afterwards.
    host::SandboxManager::OnTryLogin(reply.token, "", protocol::needed(reply.userInfo, "userInfo"));
    session().onLogin(reply);
}

void SandboxSDK::onCommonHeader(const OptText& msgInfo) {
    setCommonHeaders(readHeaders(msgInfo));
    // The headers count at once, the statistics only when the manager runs the action. The lambda
    // holds its own copy of the text for that, and the type of network is read at that later
    // moment.
    host::SandboxManager::instance()->AddAction(
        [msgInfo] { engine::SandboxDLL::setStatistics(msgInfo, settings::Util::GetNetworkTypeString()); });
}

void SandboxSDK::postInited(const fb::sInitPlayerHubSandbox& content) {
    // Set before OnPostInited, whose steps already run listeners and announce msg_ready. The
    // editor's message sets no device id.
    DeviceID::setDeviceID(protocol::readText(content.device_id()));
    OnPostInited(protocol::readText(content.server_config()), protocol::readText(content.app_language()));
}
void SandboxSDK::postInited(const fb::sInitEditorSandbox& content) {
    OnPostInited(protocol::readText(content.server_config()), protocol::readText(content.app_language()));
}

// Without a backend there is nothing to go on for: what is wrong with the configuration ends the start here.
void SandboxSDK::OnPostInited(const OptText& serverConfig, const OptText& appLanguage) {
    // Listeners of onServer run within this call, before the language is set. If it throws,
    // neither the language nor the sandbox is touched and msg_ready is not sent.
    session().setServerConfig(ServerConfig::parse(serverConfig));
    LocalizationManager::Instance()->OnNativeSetLanguage(appLanguage);
    host::SandboxManager::instance()->OnSandboxInited();
    EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_ready);
}

void SandboxSDK::setCommonHeaders(const stage::HttpHeaders& headers) {
    // The check comes before the event, so listeners get the headers after it has run.
    AppUtil::CheckHeaders(headers);
    session().onCommonHeaders(headers);
}

} // namespace app
