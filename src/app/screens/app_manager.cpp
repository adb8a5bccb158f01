/*
 * Turns back presses, pauses and the wish to quit into calls on the hub's UI, the engine's host
 * and the app. A back press goes to the first taker in a fixed order: an open dropdown, the hub's
 * dialog, the running game's quit menu, then the hub's own back handling. If none takes it, the
 * player is asked whether to quit.
 */
#include "app/screens/app_manager.h"
#include "app/backend/graph_query.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/shell/sandbox_sdk.h"
#include "app/shell/ui_track.h"
#include "foundation/timing.h"
#include "host/sandbox_manager.h"
#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"
#include "settings/runtime_value.h"
#include "stage/scene/scenes.h"
#include "stage/scene/tween.h"
#include "stage/ui/dropdown.h"

namespace app {

void AppManager::onWake() {
    object()->staysLoaded = true;
    protocol::FlatBufferApi::RegisterAsync(protocol::sAsyncContent::sOnBackPress,
                                           [manager = stage::Ref(this)](const auto&) {
                                               // The callback stays registered after this call and
                                               // may outlast the manager, so the reference is
                                               // checked first.
                                               if (manager) manager->onBackPressed();
                                           });
}

void AppManager::onStart() {
    PlayerHubUiManager::Instance()->onWebBackEvent.add({this, &AppManager::ShowAppQuitDialog});
}

void AppManager::onPause(bool paused) {
    if (const auto host = host::SandboxManager::instance()) host->SandboxOnGamePause(paused);
}

void AppManager::onBackPressed() {
    for (const auto& choice : stage::findComponents<stage::Dropdown>()) // what lies open above all else closes first
        if (choice->isOpen()) return choice->close();
    const auto hub = PlayerHubUiManager::Instance();
    if (!hub) return ShowAppQuitDialog();
    if (hub->toDialog()) return;
    const auto host = host::SandboxManager::instance();
    // The lobby also counts as a running game, but back must not open the quit menu there: with
    // both flags true the press goes on to OnBackClick.
    const bool inLobby = host && host->isPlayMainCity;
    if (settings::runtimeValue().isRunning() && !inLobby) return hub->quitGameMenuEvent();
    if (!PlayerHubUiManager::OnBackClick()) ShowAppQuitDialog();
}

void AppManager::ShowAppQuitDialog() {
    // On Android the host shell is asked to show the dialog; elsewhere the app shows its own.
    if (stage::platform().facts.platform == stage::PlatformKind::android)
        SandboxSDK::Instance()->EngineMessageToNative(eEngineMessage::msg_show_app_quit_dialog);
    else
        QuitAppDialog();
}

void AppManager::QuitAppDialog() {
    // While a dialog is up, another back press must not stack a second one on it.
    if (m_QuitGameDialogBg) return;
    m_QuitGameDialogBg = DialogStack::Show(DialogViewConst::QuitGameDialogBg);
    stage::tweenScale(m_QuitGameDialogBg, stage::Vector3::one, 0.2);
}

void AppManager::onQuitApp() {
    // Quits on the answer to the report, whatever it says, or after the five seconds below, so a
    // silent backend cannot hold the app open.
    ReportGraphql::ReportQuitPlayerHub(GraphQuery::QuitHubReason::QUIT_BUTTON, createQuitUIStack(),
                                       [](auto, const auto&) { stage::App::current().quit(); });
    constexpr float timeOut = 5; // seconds
    object()->add<foundation::DelayTask>()->Delay(timeOut, [] { stage::App::current().quit(); });
}

void AppManager::ExitDetection() {
    if (!stage::platform().input.wentUp(stage::Key::escape)) return;
    protocol::FlatBufferBuilder builder;
    // Goes out as the kind of message that onWake listens for, instead of calling onBackPressed
    // directly.
    protocol::sendToEngine(builder, protocol::CreatesOnBackPress(builder));
}

std::string AppManager::createQuitUIStack() {
    return UiAction::ToJson({ButtonStack(UiAction::BUTTON_QUIT), PageStack(UiAction::PAGE_QUIT_APP)});
}

} // namespace app
