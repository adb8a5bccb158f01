/*
 * Turns a back press into a step back in the hub or the question whether to quit, and ends the app
 * once quitting is reported. onWake subscribes to the back message, which leads through
 * onBackPressed to ShowAppQuitDialog.
 */
#include "app/shell/app_manager.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_ui_manager.h"
#include "app/shell/sandbox_sdk.h"
#include "app/shell/ui_track.h"
#include "host/not_built.h"
#include "host/sandbox_manager.h"
#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"

namespace app {

void AppManager::onWake() {
    object()->staysLoaded = true;
    protocol::FlatBufferApi::RegisterAsync(protocol::sAsyncContent::sOnBackPress,
                                           [manager = stage::Ref(this)](const auto&) {
                                               // The registered callback can outlive the script, so
                                               // the reference is tested before use.
                                               if (manager) manager->onBackPressed();
                                           });
}

void AppManager::onStart() { PlayerHubUiManager::Instance()->onWebBackEvent.add(&AppManager::ShowAppQuitDialog); }

void AppManager::onPause(bool paused) {
    if (const auto host = host::SandboxManager::instance()) host->SandboxOnGamePause(paused);
}

void AppManager::onBackPressed() {
    // The dialog comes when there is no hub UI, or when OnBackClick returns false for the press.
    if (!PlayerHubUiManager::Instance() || !PlayerHubUiManager::OnBackClick()) ShowAppQuitDialog();
}

void AppManager::ShowAppQuitDialog() {
    if (stage::platform().facts.platform == stage::PlatformKind::android)
        SandboxSDK::Instance()->EngineMessageToNative(eEngineMessage::msg_show_app_quit_dialog);
    else
        host::notBuiltYet("DialogStack");
}

void AppManager::onQuitApp() {
    // The app quits inside the report's callback, not after this call. The callback ignores its
    // arguments, so a failed report that reaches it ends the app too.
    ReportGraphql::ReportQuitPlayerHub(GraphQuery::QuitHubReason::QUIT_BUTTON, createQuitUIStack(),
                                       [](auto, const auto&) { stage::App::current().quit(); });
}

std::string AppManager::createQuitUIStack() {
    return UiAction::ToJson({ButtonStack(UiAction::BUTTON_QUIT), PageStack(UiAction::PAGE_QUIT_APP)});
}

} // namespace app
