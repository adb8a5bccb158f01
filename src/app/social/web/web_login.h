// The login on a web page of the platform, for clients that play their host shell themselves (`SimulateHostShell`). The
// page says who has signed in; from there the login goes the way that the host shell's would. The phone may keep it for
// the next start. Stands beside the web pages, on their object.
#pragma once
#include "app/backend/login_manager.h"
#include "app/backend/saved_login.h"
#include "app/social/web/player_hub_web_wrapper.h"
#include "foundation/event_bus.h"

namespace app {

class WebLogin : public LoginBase {
public:
    bool m_isAutoLogin = true;             // uses the saved login, and keeps it
    bool saveCookie = true;                // until the next logout
    bool m_ignoreLogin = false;            // the player goes on without one
    bool nextSettingAvatarAtLogin = false; // he is new, and gets a name before the hub opens

    void StartLogin();
    // Without waiting for the page any longer.
    void EndLogin();
    void StartLogout(const OptText& uiStack) override;
    void OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) override;
    void DeleteCookie() override;

    void onWake() override;
    void onStart() override;
    void onEnable() override;
    void onDisable() override;

private:
    void onPageEnable(foundation::EventUtil::Arguments);
    void RegisterFunctions();
    void ShowLoginPage();
    void OnJsLoginClick(const stage::Json& arguments);
    void EndLoginPage();
    void setAutoLogin(bool on);
    void DoLogout();

    void OnLogin(const records::LoginReply& loginReply);
    void OnEndFlowEvent();
    void TellLanguage() const;
    void OpenPlayerHub();
    void OnNicknameFinished(const records::DisplayUserInfo& user);
    void reportPlayerHub(const char* action);

    // What all pages are told in their address, but for the language, which may change.
    std::string BuildLoginParam(const OptText& account) const;
    OptText cookiePath() const; // none without a backend
    bool keepsLogin() const { return m_isAutoLogin && saveCookie; }

    stage::Ref<PlayerHubWebWrapper> webWrapper;
    bool willOpenPlayerHub = false, flowControlEnded = false;
    std::optional<double> startOpenPlayerHubTime; // while the hub's page loads
};

} // namespace app
