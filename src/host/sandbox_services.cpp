/*
 * Passes on to the engine what the app's screens want, and carries answers back. A request that
 * expects an answer hands over one of two plain callbacks together with a number that says what it
 * is about; the callback finds the manager through instance() and raises the event for that
 * number. Dialogs go to the host shell instead, as a message.
 */
#include "bridge/sandbox_dll.h"
#include "host/sandbox_manager.h"
#include "protocol/messages.h"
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
// Both enums begin at 0, so EUploadAvatarSuitList and EGetSuitList are the same number. Each has a
// meaning only in the callback it is sent with.
enum EBoolCallbackType { EUploadAvatarSuitList, EUploadAvatarHeadSnapshot, EUploadAvatarBodySnapshot };

void NativeGetSuitListCallback(engine::Text jsonData, int callType, int result) {
    stage::log("{0}", jsonData);
    const auto host = SandboxManager::instance();
    if (host && callType == EGetSuitList) host->suitListEvent(jsonData, result != 0);
}

// The outcomes are told unevenly: a suit list reports success and failure, a body picture only
// success, and a head picture raises nothing. Without a manager the answer is dropped.
void NativeBoolCallback(int success, int callType) {
    const auto host = SandboxManager::instance();
    if (!host) return;
    if (callType == EUploadAvatarBodySnapshot && success) host->avatarPictureUploaded();
    if (callType == EUploadAvatarSuitList) host->uploadAvatarResultEvent(success != 0);
}

} // namespace

void SandboxManager::OnTryLogin(const OptText& jwtToken, const OptText& account, const records::DisplayUserInfo& user) {
    SandboxDLL::login(jwtToken, user.userID, account, user.name.value_or(""), user.avatarJSON.value_or(""),
                      user.gender);
}

void SandboxManager::OnLogout() { SandboxDLL::logout(); }

void SandboxManager::OnSetNickname(const OptText& nickname) const {
    // Before the handshake has ended the name is dropped, not kept for later.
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
    // The buffer starts zeroed, so one left untouched gives an empty text. The bounded length
    // covers the other end: 128 characters without a terminator are taken whole, with no read
    // beyond them.
    SandboxDLL::getRoomSvrVersion(version, sizeof version);
    return {version, ::strnlen(version, sizeof version)};
}

stage::Ref<stage::Camera> SandboxManager::EditCamera() { return stage::Camera::main(); }

void SandboxManager::ShowNativeDialog(const OptText& code) {
    protocol::FlatBufferBuilder builder;
    const auto dialog = protocol::CreatesDialogMessage(builder, protocol::writeText(builder, code));
    protocol::sendToHostShell(builder, protocol::sMessageType::DialogMessage, dialog);
}

} // namespace host
