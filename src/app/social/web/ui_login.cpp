/*
 * Ties the login, the games in the sandbox and the hub's web page together. Waking finds the
 * components on the same object and subscribes the page functions to the wrapper's event; starting
 * subscribes to the login, the hub manager and the sandbox. From there events drive the code: a
 * login begins the ping and the message requests, a game that starts sets the state, buttons and
 * orientation, and one that ends lets the screen sleep again. Calls to the hub's page go by name
 * through one private helper.
 */
#include "app/social/web/ui_login.h"
#include "app/backend/login_manager.h"
#include "app/backend/ping_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/screens/setting_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/session.h"
#include "app/social/game_quit_menu.h"
#include "app/social/im_manager.h"
#include "app/social/team_info_update_message.h"
#include "bindings/host_api/classes.h"
#include "foundation/event_bus.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"

namespace app {

using foundation::EventUtil::Broadcast;
using foundation::EventUtil::EventType;
using stage::Json;
using eGameState = MessageManager::eGameState;

namespace {

struct Current {
    stage::Ref<UiLogin> screen;
};

void keepScreenOn(bool on) { stage::platform().services.keepsScreenOn = on; }

} // namespace

stage::Ref<UiLogin> UiLogin::Instance() { return stage::ofApp<Current>().screen; }

void UiLogin::onWake() {
    // Set on waking, so other scripts can find the screen before its onStart has run. A later
    // screen replaces an earlier one.
    stage::ofApp<Current>().screen = this;
    webWrapper = object()->component<PlayerHubWebWrapper>();
    m_webBrowser = object()->component<WebBrowser>();
    m_pingManager = object()->component<PingManager>();
    // The wrapper raises this event each time it opens the hub, so the functions are registered
    // again then, not just once.
    webWrapper->onRegisterFunction.add({this, &UiLogin::RegisterFunctions});
}

void UiLogin::onStart() {
    LoginManager::Instance()->loginBase->onPostLogin.add({this, &UiLogin::OnPostLogin});
    PlayerHubManager::Instance()->onShowEngine.add({this, &UiLogin::ShowEngine});
    const auto host = host::SandboxManager::instance();
    // The login and the hub manager are subscribed before this check. Without a sandbox the player
    // can still sign in; only the game events are missed.
    if (!host) return stage::logError("UiLogin:Start() SandboxManager.instance is null.");
    host->playGameSuccessHandler.add({this, &UiLogin::OnPlayGameSuccess});
    host->sandboxQuitHandler.add({this, &UiLogin::OnQuitGame});
    host->networkCloseHandler.add({this, &UiLogin::OnNetworkClose});
    host->avatarPictureUploaded.add({this, &UiLogin::RefreshAvatar});
}

void UiLogin::OnPostLogin() {
    m_pingManager->PingStart();
    const auto messages = MessageManager::Instance();
    messages->BeginRequest();
    messages->CurrentState = eGameState::kInPlayerHub;
    const auto hub = PlayerHubManager::Instance();
    // Both conditions are needed: the setting that the hub is shown as web pages, and a manager
    // that takes requests to play. Otherwise mirelPlayGameListener stays null, so its users must
    // check it.
    if (settings::setting().WebPlayerHub && hub->playerHubPlayGameMgr) {
        mirelPlayGameListener = hub->playerHubPlayGameMgr;
        mirelPlayGameListener->RegisterObserver(this);
        // It sends the flow back to where it begins; a game that runs would run on without it.
        if (!settings::runtimeValue().isRunning())
            mirelPlayGameListener->receiveEvent(std::make_shared<records::CheckLastPlayGameEvent>());
        NavigationBar::OnStartCheckMomentQuery();
    }
    if (m_buttonsRoot) m_buttonsRoot->setActive(true);
}

// Games

void UiLogin::OnPlayGameSuccess(const host::SandboxEventPlayGameSuccess& event) {
    if (!settings::setting().OnlyPlayer) return; // an editor tries his game
    // OnQuitGame takes this back, and so does the wrapper's OpenPlayerHub.
    keepScreenOn(true);
    MessageManager::Instance()->CurrentState = eGameState::kInMatch;
    SetMenuButtonLayout(eGameState::kInMatch);
    engine::ssMirelApi::_instance().sendCommandAudioEnable(settings::setting().SoundState);
    Broadcast(EventType::kOnJoinGame);
    ReporterManager::Instance()->ReportPlayIndeed();
    if (const auto menu = GameQuitMenu::instance()) menu->ClearCurrentPlayersPool();
    SettingDialog::forgetChange();
    ScreenOrientationController::Instance()->SetScreenOrientation(event.screenOrientation);
    // Read after the orientation has been set, and from the screen, not from the event: it keeps
    // what the platform reports at this moment.
    IMManager::Instance()->gameOrientation = stage::platform().screen.orientation();
}

// In a game there is no room for friends; in the main city there is, beside the other buttons.
void UiLogin::SetMenuButtonLayout(eGameState state) const {
    const bool inCity = state == eGameState::kInMainCity;
    // States other than the main city and a match leave the buttons as they are. A match hides the
    // friends button but does not move the root.
    if (!inCity && state != eGameState::kInMatch) return;
    if (m_showFriedsButtonObj) m_showFriedsButtonObj->setActive(inCity);
    if (inCity && m_buttonsRoot) m_buttonsRoot->component<stage::RectTransform>()->setAnchoredPosition({297, -2});
}

void UiLogin::OnQuitGame(const host::SandboxEventQuitGame&) {
    // The toast manager may be absent, while the managers below are taken for granted.
    if (const auto toasts = ToastManager::Instance()) toasts->ClearAll();
    PlayerHubUiManager::Instance()->QuitGameEvent();
    keepScreenOn(false);
    ClearTeamInfo();
    Broadcast(EventType::kOnQuitGame);
}

void UiLogin::OnNetworkClose(const host::SandboxEventNetworkClose&) { Broadcast(EventType::kOnNetWorkClose); }

void UiLogin::ClearTeamInfo() { MessageManager::Instance()->m_teamInfoUpdateMessage->ResetVersion(); }

// The hub's page

void UiLogin::CloseNativePlayGame() {
    // The mark is cleared before the item is chosen, so the bar no longer has it set while its
    // item changes.
    if (const auto bar = NavigationBar::instance()) bar->changeRoute = false;
    NavigationBar::SetNavigationItem(NavigationBar::RecommendItem);
    webWrapper->ShowPlayerHubWeb();
    // Sent after the page is shown. If the page cannot take the call yet, it waits there.
    call("closeNativePlay");
}
void UiLogin::CloseNativePlayGameStayInGameDetail() {
    stage::log("stay Game detail");
    webWrapper->ShowPlayerHubWeb();
    // The page hears a different function than in CloseNativePlayGame, and the navigation item is
    // not touched, so the player stays with the game's detail.
    refuse();
}

void UiLogin::SpeechDetected(const OptText& playerID, bool speaks) const {
    // The player must stay the first argument: calls that wait are merged by it. ["7", true]
    // replaces a waiting ["7", false] but leaves one for "8". A missing ID becomes empty text, so
    // such calls replace each other.
    call("speechDetected", Json::array({playerID.value_or(""), speaks}));
}

void UiLogin::setMainCityWebActive(bool active) const {
    // This goes straight to the browser, not through the wrapper. The screen is not turned, no
    // functions are registered and an avatar refresh that is due is not sent.
    if (active)
        m_webBrowser->ShowBrowser(PlayerHubWebWrapper::HubGamesUrl(), WebBrowser::WEB_ID_1);
    else
        m_webBrowser->HideBrowser(WebBrowser::WEB_ID_1);
}

std::string UiLogin::PersonalUrl() {
    const auto& config = session().serverConfig();
    // Without a configuration or a personal address the result is empty, as AppendNotchSafeUrl
    // adds nothing to empty text.
    return PlayerHubWebWrapper::AppendNotchSafeUrl(config ? config->personalURL.value_or("") : "");
}

void UiLogin::NavigationBarEventListener(NavigationBar::BrowserEventType event) {
    const auto screen = Instance();
    if (!screen) return;
    // Any event but kDisplayHomepage counts as the personal page. That page shares view 0 with
    // login and privacy, so one view is hidden before the other is shown: home hides 0 and shows
    // 1, anything else the reverse.
    const bool home = event == NavigationBar::BrowserEventType::kDisplayHomepage;
    screen->m_webBrowser->HideBrowser(home ? WebBrowser::WEB_ID_0 : WebBrowser::WEB_ID_1);
    screen->m_webBrowser->ShowBrowser(home ? PlayerHubWebWrapper::HubGamesUrl() : PersonalUrl(),
                                      home ? WebBrowser::WEB_ID_1 : WebBrowser::WEB_ID_0);
}

} // namespace app
