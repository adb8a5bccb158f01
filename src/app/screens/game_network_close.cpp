/*
 * Shows why a connection closed as a localized pop-up, and keeps a reference to each pop-up so
 * that they can later be destroyed together. On start the component puts itself into the
 * DialogManager, through which others can reach it, and takes itself out on destruction. Each
 * report also goes to the native side as an engine message. Besides direct calls to DestroyDialog,
 * a change to the running state clears the pop-ups, except where only a player runs.
 */
#include "app/screens/game_network_close.h"
#include "app/screens/dialog_stack.h"
#include "app/shell/sandbox_sdk.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"

namespace app {
namespace {

using namespace AppLocalizationKey;
using enum host::eNetworkCloseReason;

// getMessage searches this from the front and compares each entry, so the order is free. A reason
// without an entry gets the text for unknown ones.
constexpr std::pair<host::eNetworkCloseReason, Key> sNetworkCloseReasonStr[] = {
    {kSvrUnknow, KEY_NETWORK_CLOSE_UNKNOWN},
    {kSvrStop, KEY_NETWORK_CLOSE_SERVER_STOP},
    {kSvrHeartbeat, KEY_NETWORK_CLOSE_SERVER_HEART_BEAT},
    {kSvrRecvError, KEY_NETWORK_CLOSE_SERVER_RECV_ERROR},
    {kSvrReplace, KEY_NETWORK_CLOSE_REPLACE},
    {kSvrKicked, KEY_NETWORK_CLOSE_KICKED},
    {kSvrAuthError, KEY_NETWORK_CLOSE_AUTH_ERROR},
    {kSvrVersionIncompatible, KEY_NETWORK_CLOSE_VERSION_ERROR},
    {kSvrRefuseAll, KEY_NETWORK_CLOSE_REFUSE_ALL_ERROR},
    {kClientConnectTimeout, KEY_NETWORK_CLOSE_CLIENT_TIMEOUT},
    {kClientHeartbeat, KEY_NETWORK_CLOSE_CLIENT_HEART_BEAT},
    {kClientRecvError, KEY_NETWORK_CLOSE_CLIENT_RECV_ERROR},
    {kClientTrafficExceed, KEY_NETWORK_CLOSE_CLIENT_TRAFFIC_EXCEED},
    {kClientPlayerSpawnFailed, KEY_NETWORK_CLOSE_CLIENT_PLAYER_SPAWN_FAILED},
};

} // namespace

std::string GameNetworkClose::getMessage(host::eNetworkCloseReason reason) {
    for (const auto& [known, key] : sNetworkCloseReasonStr)
        if (known == reason) return localized(key);
    return localized(KEY_NETWORK_CLOSE_UNKNOWN);
}

void GameNetworkClose::onWake() {
    settings::runtimeValue().OnRunningStateChanged.add({this, &GameNetworkClose::OnRunningStateChanged});
}
void GameNetworkClose::OnRunningStateChanged(bool running) {
    if (running && !settings::setting().OnlyPlayer) DestroyDialog(); // a player's client does so when a game runs again
}

void GameNetworkClose::onStart() { DialogManager::Instance()->m_gameNetworkClose = this; }
void GameNetworkClose::onDestroy() {
    // HasInstance comes first so that teardown does not ask for a manager that is gone. The
    // comparison leaves the entry alone if another component has registered since.
    if (DialogManager::HasInstance() && DialogManager::Instance()->m_gameNetworkClose == this)
        DialogManager::Instance()->m_gameNetworkClose = nullptr;
}

void GameNetworkClose::showDialog(host::eNetworkCloseReason reason, PopUpDialog::Action confirm,
                                  PopUpDialog::Action cancel) {
    // This relies on the order of the enum: whatever lies from kClientConnectTimeout to
    // kClientPlayerSpawnFailed offers to reconnect, so a new reason declared between them gets two
    // buttons too.
    const bool mayReconnect = reason >= kClientConnectTimeout && reason <= kClientPlayerSpawnFailed;
    const auto object = DialogStack::Show(DialogViewConst::PopUpDialog);
    mDialogs.push_back(object);
    const auto dialog = object->component<PopUpDialog>();
    dialog->setStyle(mayReconnect ? PopUpDialog::eStyle::kTwoButton : PopUpDialog::eStyle::kOneButton);
    dialog->setSureText(localized(mayReconnect ? KEY_NETWORK_RECONNCT : KEY_YES));
    dialog->setCancelText(localized(KEY_CANCEL));
    dialog->Show(getMessage(reason), std::move(confirm), std::move(cancel));
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_error,
                                                              {stage::format("{0}", reason)});
}

void GameNetworkClose::DestroyDialog() {
    // The exchange empties the member before the first dialog is destroyed, so a second call finds
    // nothing left to do.
    for (const auto& dialog : std::exchange(mDialogs, {})) stage::destroy(dialog);
}

} // namespace app
