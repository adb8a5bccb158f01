// Which page of the hub is open, and at which address.
#pragma once
#include "app/social/web/player_hub_web.h"
#include "app/social/web/web_browser.h"
#include "stage/ui/button.h"
#include "ui/notch_screen_manager.h"

namespace app {

enum class ePrivacyEvent { kTerms, kPrivacyPolicy };

class PlayerHubWebWrapper : public stage::Script, public IPlayerHubWeb {
public:
    // Those that the server configuration has no path for.
    static constexpr const char *termsURL = "/terms", *privacyPolicyURL = "/privacypolicy";

    stage::Ref<WebBrowser> webBrowser;
    stage::Event<> onRegisterFunction; // pages open: whoever serves them registers his functions
    bool avatarDirty = false;          // the hub does not show it yet

    // Around the pages; each may be absent. A click beside the hub's page hides it.
    stage::Ref<stage::SceneObject> m_webBackground, m_webFront;
    stage::Ref<stage::Button> m_webTouchOutside;

    void ShowLoginWebBrowser(const std::string& url);
    void OpenPlayerHub();
    void ShowPlayerHubWeb();
    void HidePlayerHubWeb(bool landscape);
    void ShowGameDetail(const std::string& gameID);
    void ShowBrowser(const std::string& url, int webID);
    void HideBrowser(int webID) const { webBrowser->HideBrowser(webID); }
    void DestroyBrowser(int webID) const { webBrowser->DestroyBrowser(webID); }
    void CloseBrowser(bool landscape) const;
    void HideWebForAvatar();
    void ShowWebForAvatar();
    void OnPrivacyEvent(ePrivacyEvent event);
    void DestroyPrivacyBrowser() const;
    void ExcuteJS(int page, const std::string& function, const stage::Json& arguments) override {
        webBrowser->ExcuteJS(page, function, arguments);
    }

    // Which pages are shown, for whoever needs the screen for a while. Several may, one within the other.
    void SaveWebBrowserVisibility();
    void RestoreWebBrowserVisibility();
    void ClearWebBrowserVisibility() { m_webStyleStack.clear(); }

    static std::string LanguageParam();
    static std::string HubGamesUrl();
    static std::string AppendNotchSafeUrl(const std::string& url);
    static std::optional<std::string> GetNotchSafeWebParams();

    void onWake() override;
    void onStart() override;
    void onEnable() override;
    void onDisable() override;

private:
    void OpenBrowser(const std::string& url, int webID);
    void Register();
    void refreshAvatar(int webID);
    void OnNotchSafeReady(const ui::NotchSafeInset& inset);
    static void ChangeLanguage(const stage::Json& arguments);

    bool m_isWebHideForAvatar = false, isShowPrivacy = false;
    std::vector<std::array<bool, WebBrowser::WEB_NUMBER>> m_webStyleStack;
};

// What the arguments of a page's call say: [payload] or [payload, {"uiStack"}]. A payload alone may come as text.
stage::Json ConvertJSParam(const stage::Json& arguments);
stage::OptText GetUiStack(const stage::Json& arguments);

} // namespace app
