// The hub's screen: begins what runs while a player is signed in, follows the games that he plays, and answers the
// hub's web pages (page_functions.cpp).
#pragma once
#include "app/play/play_game.h"
#include "app/social/message_manager.h"
#include "app/social/web/navigation_bar.h"
#include "app/social/web/player_hub_web_wrapper.h"
#include "host/sandbox_events.h"

namespace app {

class PingManager;

class UiLogin : public stage::Script, public IPlayGameObserver {
public:
    static stage::Ref<UiLogin> Instance(); // the last one that woke; none without a hub

    // All on the same object.
    stage::Ref<PingManager> m_pingManager;
    stage::Ref<PlayerHubWebWrapper> webWrapper;
    stage::Ref<WebBrowser> m_webBrowser;

    // The hub's buttons, after the login; either may be absent.
    stage::Ref<stage::SceneObject> m_buttonsRoot, m_showFriedsButtonObj;
    void SetMenuButtonLayout(MessageManager::eGameState state) const;
    bool isDisableWebInteraction = false; // pages open no games

    // Gets the pages' requests to play. Only where the hub is ours.
    ISandboxPlayGameListener* mirelPlayGameListener = nullptr;
    stage::Ref<stage::Script> webPlayGameListener;

    void onWake() override;
    void onStart() override;

    // Of the play-game flow.
    void CloseNativeInvitationPlayGame() override {}
    void CloseNativePlayGame() override;
    void CloseNativePlayGameStayInGameDetail() override;
    void ShowEngine(bool landscape) override { webWrapper->HidePlayerHubWeb(landscape); }

    // To the hub's page.
    void RefreshAvatar() { call("refreshAvatar"); }
    void RefreshWebDailyChest() const { call("refreshDailyChest"); }
    void SpeechDetected(const OptText& playerID, bool speaks) const;
    void SwitchTeamVoiceStatus(bool on) const { call("switchTeamVoiceStatus", stage::Json::array({on})); }
    void SwitchSelfMicStatus(bool on) const { call("switchSelfMicStatus", stage::Json::array({on})); }

    bool MainCityWebActive() const { return m_webBrowser->isWebActive(WebBrowser::WEB_ID_1); }
    void setMainCityWebActive(bool active) const;
    void ToggleMainCityWeb() const { setMainCityWebActive(!MainCityWebActive()); }
    void CloseBrowser(bool landscape) const { webWrapper->CloseBrowser(landscape); }
    void SaveWebBrowserVisibility() const { webWrapper->SaveWebBrowserVisibility(); }
    void RestoreWebBrowserVisibility() const { webWrapper->RestoreWebBrowserVisibility(); }
    static void NavigationBarEventListener(NavigationBar::BrowserEventType event);
    static std::string PersonalUrl();

    static void ClearTeamInfo();
    static void PerformVoiceLogin();
    void JoinSquadVoice(const OptText& squadID) const;

private:
    void call(const std::string& function, const stage::Json& arguments = stage::Json::array()) const {
        m_webBrowser->ExcuteJS(WebBrowser::WEB_ID_1, function, arguments);
    }
    void OnPostLogin();
    void OnPlayGameSuccess(const host::SandboxEventPlayGameSuccess& event);
    void OnQuitGame(const host::SandboxEventQuitGame& event);
    void OnNetworkClose(const host::SandboxEventNetworkClose& event);

    // What pages ask for: their payload, and the way through their UI.
    void RegisterFunctions();
    void refuse() const { call("closeNativePlayInGameDetail"); }
    void orRefuse(const std::function<bool()>& play) const;
    bool CheckPlayGameCompatible(const records::GameInfo& game) const;
    bool playTeamGame(const stage::Json& payload, const OptText& uiStack) const;
    bool playSingleGame(const stage::Json& payload) const;
    bool playSquadGame(const stage::Json& payload, const OptText& uiStack) const;
    void joinGame(const stage::Json& payload, const OptText& uiStack) const;
    void muteTeam(bool mute, const OptText& uiStack) const;
    void muteSelf(bool mute, const OptText& uiStack) const;
};

} // namespace app
