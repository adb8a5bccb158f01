#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/session.h"
#include "app/social/web/ui_login.h"
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "protocol/messages.h"
#include "settings/build.h"
#include "settings/setting.h"
#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/render_target.h"

namespace host {

using stage::OptText;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

// What an answer of the engine is about.
enum EStringCallbackType { EGetSuitList };
enum EBoolCallbackType { EUploadAvatarSuitList, EUploadAvatarHeadSnapshot, EUploadAvatarBodySnapshot };

void NativeGetSuitListCallback(engine::Text jsonData, int callType, int result) {
    stage::log("{0}", jsonData);
    const auto host = SandboxManager::instance();
    if (host && callType == EGetSuitList) host->suitListEvent(jsonData, result != 0);
}

void NativeBoolCallback(int success, int callType) {
    if (const auto hub = app::UiLogin::Instance(); hub && callType == EUploadAvatarBodySnapshot && success)
        hub->RefreshAvatar();
    const auto host = SandboxManager::instance();
    if (host && callType == EUploadAvatarSuitList) host->uploadAvatarResultEvent(success != 0);
}

} // namespace

void SandboxManager::OnTryLogin(const OptText& jwtToken, const OptText& account, const records::DisplayUserInfo& user) {
    SandboxDLL::login(jwtToken, user.userID, account, user.name.value_or(""), user.avatarJSON.value_or(""),
                      user.gender);
}

void SandboxManager::OnLogout() { SandboxDLL::logout(); }

void SandboxManager::OnSetNickname(const OptText& nickname) const {
    if (m_isLoadedDLL) SandboxDLL::setNickname(nickname.value_or(""));
}

bool SandboxManager::ShouldShowGender() { return SandboxDLL::shouldShowGender(); }

void SandboxManager::CallGetSuitList() {
    SandboxDLL::GetSuitListFromServer(engine::guarded<&NativeGetSuitListCallback>, EGetSuitList);
}

void SandboxManager::OnUploadSuitList(const OptText& jsonData) {
    SandboxDLL::UploadSuitList(jsonData, engine::guarded<&NativeBoolCallback>, EUploadAvatarSuitList);
}

void SandboxManager::onUploadSnapshot(const stage::Asset<stage::RenderTarget>& picture, int type) {
    const stage::Bytes png = stage::toPng(*stage::copyOf(picture));
    const auto answer = engine::guarded<&NativeBoolCallback>;
    if (type == 0)
        SandboxDLL::UploadAvatarHeadSnapshot(png.data(), int(png.size()), answer, EUploadAvatarHeadSnapshot);
    else
        SandboxDLL::UploadAvatarBodySnapshot(png.data(), int(png.size()), answer, EUploadAvatarBodySnapshot);
}

void SandboxManager::onGetAvatarStringCallBack(const OptText& data) { SandboxDLL::getAvatarStringCallBack(data); }
void SandboxManager::onGetParticleStringCallBack(const OptText& data) {
    SandboxDLL::getParticleCollectionCallback(data);
}

std::string SandboxManager::RoomSvrVersion() {
    char version[128] = {};
    SandboxDLL::getRoomSvrVersion(version, sizeof version);
    return {version, ::strnlen(version, sizeof version)};
}

ProfilerHeader SandboxManager::GetProfilerHeader() const {
    ProfilerHeader header;
    if (const auto& server = app::session().serverConfig()) {
        header.serverName = server->serverName();
        header.serverApi = server->apiSvr();
    }
    if (const auto& user = app::session().userInfo()) header.userID = user->userID;
    header.version = settings::Build::VERSION_STRING;
    header.gameID = GameID();
    header.roomID = roomID();
    header.numberIDStr = "";
    return header;
}

stage::Ref<stage::Camera> SandboxManager::EditCamera() { return stage::Camera::main(); }

void SandboxManager::ShowNativeDialog(const OptText& code) {
    protocol::FlatBufferBuilder builder;
    const auto dialog = protocol::CreatesDialogMessage(builder, protocol::writeText(builder, code));
    protocol::sendToHostShell(builder, protocol::sMessageType::DialogMessage, dialog);
}

void SandboxManager::onSendAddrToSandbox() {
    const OptText& address = settings::setting().localTestServerAddr;
    if (!stage::hasText(address)) return;
    stage::logWarning("button clicked start sending msg");
    protocol::FlatBufferBuilder builder;
    protocol::sendToEngine(builder, protocol::CreatesLANConnectServer(builder, protocol::writeText(builder, address)));
    app::NativePlayerHubMonitor::Instance()->SendNativeMessage(
        app::eNativeMessage::msg_native_LAN_connect_server,
        stage::format("{{\n\t\"server_addr\":{0}\n}}", stage::Json(*address).write()));
}

} // namespace host
