/*
 * Opens, hides and reopens the login, privacy and hub pages, and builds the addresses they load.
 * An address gets the server's default parameters, the language and the screen's safe inset, then
 * goes to the browser component, which keeps each page's state. Opening the hub or a game's detail
 * also registers the functions that pages may call. Hiding comes in several forms that share that
 * state: for a game, for the avatar, or for a nested user of the screen, whose view of what was
 * shown lies on a stack. Waking must come first, as it finds the browser component.
 */
#include "app/social/web/player_hub_web_wrapper.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/shell/common_headers.h"
#include "app/shell/session.h"
#include "app/social/web/in_app_browser.h"
#include "app/social/web/navigation_bar.h"
#include "app/texts/localization_manager.h"
#include "records/social_records.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "stage/net/address.h"

namespace app {

using stage::Json;
using enum WebBrowser::eWebState;

namespace {

constexpr int page0 = WebBrowser::WEB_ID_0, hub = WebBrowser::WEB_ID_1;
constexpr const char* WEB_KEY_UI_STACK = "uiStack";

const std::optional<ServerConfig>& config() { return session().serverConfig(); }
std::string hubUrl(const std::string& path) {
    const ServerConfig server = config().value_or(ServerConfig());
    // The question mark is already in the text here, so the inset is joined with an ampersand. A
    // path of "/42" gives the games address, "/42?", the default parameters, "&language=en" and
    // then "&left=" and the rest.
    return PlayerHubWebWrapper::AppendNotchSafeUrl(stage::format(
        "{0}{1}?{2}&{3}", server.hubGamesURL, path, server.defaultParams, PlayerHubWebWrapper::LanguageParam()));
}

void turn(bool landscape) {
    if (landscape)
        ScreenOrientationController::Instance()->SetLandscapeOrientation();
    else
        ScreenOrientationController::Instance()->SetPortraitOrientation();
}
template <class T> void hide(const stage::Ref<T>& part) {
    if (!part) return;
    if constexpr (std::is_same_v<T, stage::SceneObject>)
        part->setActive(false);
    else
        part->object()->setActive(false);
}
Json insetArguments(const ui::NotchSafeInset& inset) {
    return Json::array({inset.left, inset.top, inset.right, inset.bottom, 0});
}
// The bar's existence is saved before the bar is switched off, as ShowPlayerHubWeb restores what
// was saved. In the other order it would save the state that this function itself has just caused.
void hideNavigation() {
    NavigationBar::SaveExistence();
    NavigationBar::SetNavigation(false);
}

} // namespace

void PlayerHubWebWrapper::onWake() {
    webBrowser = object()->component<WebBrowser>();
    InAppBrowser::SetResourcePath(settings::runtimeValue().StoragePath);
    hide(m_webBackground);
    hide(m_webFront);
    hide(m_webTouchOutside);
    // The check is needed although hide() above takes an absent part: here the reference itself is
    // used.
    if (m_webTouchOutside) m_webTouchOutside->clicked.add([this] { HideBrowser(hub); });
}
void PlayerHubWebWrapper::onStart() { PlayerHubManager::Instance()->playerHubWebWrapper = this; }
void PlayerHubWebWrapper::onEnable() {
    ui::NotchScreenManager::Instance()->onNotchSafeInsetChanged.add({this, &PlayerHubWebWrapper::OnNotchSafeReady});
}
void PlayerHubWebWrapper::onDisable() {
    // The manager may be gone before this script when the application shuts down, hence the
    // question before it is used.
    if (ui::NotchScreenManager::HasInstance())
        ui::NotchScreenManager::Instance()->onNotchSafeInsetChanged.remove(
            {this, &PlayerHubWebWrapper::OnNotchSafeReady});
    // A newer wrapper may have taken this place in its onStart, so only an entry that still points
    // here is cleared.
    if (PlayerHubManager::HasInstance() && PlayerHubManager::Instance()->playerHubWebWrapper == this)
        PlayerHubManager::Instance()->playerHubWebWrapper = nullptr;
}

void PlayerHubWebWrapper::OnNotchSafeReady(const ui::NotchSafeInset& inset) {
    // Calls wait for a page that cannot take them yet, so a page that is not active gets none. It
    // learns the inset from its address when it is next loaded.
    for (const int page : {page0, hub})
        if (webBrowser->isWebActive(page)) ExcuteJS(page, "setNotchSafeInset", insetArguments(inset));
}

// Addresses

std::string PlayerHubWebWrapper::LanguageParam() {
    return "language=" + LocalizationManager::Instance()->twoLetterISOLanguage;
}
std::string PlayerHubWebWrapper::HubGamesUrl() { return hubUrl(""); }

std::optional<std::string> PlayerHubWebWrapper::GetNotchSafeWebParams() {
    if (!ui::NotchScreenManager::HasInstance()) return {};
    const auto notch = ui::NotchScreenManager::Instance();
    const ui::NotchSafeInset& inset = notch->safeInset();
    return stage::format("left={0}&top={1}&right={2}&bottom={3}&orientation={4}", inset.left, inset.top, inset.right,
                         inset.bottom, notch->displayRotation());
}

std::string PlayerHubWebWrapper::AppendNotchSafeUrl(const std::string& url) {
    const auto parameters = GetNotchSafeWebParams();
    // An empty address must stay empty: WebBrowser::OpenURL takes it to mean that no new page is
    // to be awaited. With parameters added it would count as a page to load.
    if (url.empty() || !parameters) return url;
    return url + (url.find('?') == url.npos ? '?' : '&') + *parameters;
}

// Pages

void PlayerHubWebWrapper::ShowLoginWebBrowser(const std::string& url) {
    if (settings::setting().IgnoreLogin)
        return stage::log("{0}: IgnoreLogin:{1}", "PlayerHubWebWrapper", settings::setting().IgnoreLogin);
    turn(false);
    webBrowser->OpenURL(AppendNotchSafeUrl(url), page0);
    ExcuteJS(page0, "commonHeader", Json::array({AppUtil::GetCommonHeaderStr()}));
}

void PlayerHubWebWrapper::OpenPlayerHub() {
    stage::platform().services.keepsScreenOn = false;
    // The login page is closed, not hidden, which also drops the calls that still wait for it.
    DestroyBrowser(page0);
    ShowBrowser(HubGamesUrl(), hub);
    ExcuteJS(hub, "commonHeader", Json::array({AppUtil::GetCommonHeaderStr()}));
}

void PlayerHubWebWrapper::ShowBrowser(const std::string& url, int webID) {
    turn(false);
    hide(m_webBackground);
    webBrowser->ShowBrowser(url, webID);
    refreshAvatar(webID);
    Register();
}

void PlayerHubWebWrapper::OpenBrowser(const std::string& url, int webID) {
    turn(false);
    hide(m_webBackground);
    hide(m_webFront);
    webBrowser->OpenURL(url, webID);
    ExcuteJS(webID, "commonHeader", Json::array({AppUtil::GetCommonHeaderStr()}));
    refreshAvatar(webID);
}

void PlayerHubWebWrapper::refreshAvatar(int webID) {
    // The order of the two conditions matters. For another page the exchange is not reached, so
    // the mark stays until the hub opens; for the hub it is cleared at once and one refresh is
    // sent.
    if (webID == hub && std::exchange(avatarDirty, false)) ExcuteJS(hub, "refreshAvatar", Json::array());
}

void PlayerHubWebWrapper::ShowGameDetail(const std::string& gameID) {
    OpenBrowser(hubUrl("/" + stage::escaped(gameID)), hub);
    Register();
}

void PlayerHubWebWrapper::Register() {
    // Subscribers register first, so the wrapper's own changeLanguage replaces one of theirs with
    // that name. This runs at each opening of the hub; the same names are then simply overwritten.
    onRegisterFunction();
    webBrowser->RegisterFunction("changeLanguage", ChangeLanguage);
}

void PlayerHubWebWrapper::ShowPlayerHubWeb() {
    ShowBrowser(HubGamesUrl(), hub);
    NavigationBar::RestoreExistence();
}
void PlayerHubWebWrapper::HidePlayerHubWeb(bool landscape) {
    // A hub that is already hidden is left alone. Otherwise a second call would save the bar
    // again, after the first had switched it off, and ShowPlayerHubWeb would bring back the wrong
    // state.
    if (webBrowser->isWebActive(hub)) {
        HideBrowser(hub);
        hideNavigation();
    }
    if (landscape) turn(true);
}
void PlayerHubWebWrapper::HideWebForAvatar() {
    // A repeated request ends here for the same reason: the bar's saved state must come from the
    // first one. ShowWebForAvatar clears the mark.
    if (std::exchange(m_isWebHideForAvatar, true)) return;
    HideBrowser(hub);
    hideNavigation();
}
void PlayerHubWebWrapper::ShowWebForAvatar() {
    m_isWebHideForAvatar = false;
    ShowPlayerHubWeb();
}
void PlayerHubWebWrapper::CloseBrowser(bool landscape) const {
    if (landscape) turn(true);
    hide(m_webTouchOutside);
    hide(m_webBackground);
    hide(m_webFront);
    // Without a number this hides both pages. They are not destroyed, so calls that wait for them
    // are kept.
    webBrowser->HideBrowser();
}

void PlayerHubWebWrapper::OnPrivacyEvent(ePrivacyEvent event) {
    isShowPrivacy = true;
    const auto pages = config() ? config()->playerhub : std::nullopt;
    std::string url;
    // The path of the configuration wins if it has text, otherwise the constant does: a domain D
    // without a terms path gives D followed by "/terms". Without a playerhub section the address
    // stays empty.
    if (pages && event == ePrivacyEvent::kTerms)
        url = pages->domainCompatible.value_or("") + (stage::hasText(pages->terms) ? *pages->terms : termsURL);
    if (pages && event == ePrivacyEvent::kPrivacyPolicy)
        url = pages->domainCompatible.value_or("") +
              (stage::hasText(pages->privacy_policy) ? *pages->privacy_policy : privacyPolicyURL);
    ShowBrowser(url, page0);
}
void PlayerHubWebWrapper::DestroyPrivacyBrowser() const {
    // The login page uses the same view, so it is left alone as long as no privacy event has come.
    if (isShowPrivacy) DestroyBrowser(page0);
}

void PlayerHubWebWrapper::SaveWebBrowserVisibility() {
    std::array<bool, WebBrowser::WEB_NUMBER> shown{};
    for (const int page : {page0, hub}) {
        shown[std::size_t(page)] = webBrowser->isWebActive(page);
        if (!shown[std::size_t(page)]) continue;
        HideBrowser(page);
        if (page == hub) hide(m_webTouchOutside);
    }
    // An entry is pushed even if no page was shown, so that saves and restores pair up. With only
    // the hub open, a first save pushes {false, true} and one nested in it {false, false}; the
    // first restore then shows nothing and the second shows the hub.
    m_webStyleStack.push_back(shown);
}
void PlayerHubWebWrapper::RestoreWebBrowserVisibility() {
    if (m_webStyleStack.empty()) return;
    const auto shown = m_webStyleStack.back();
    m_webStyleStack.pop_back();
    // The empty address marks the page active without awaiting a new one. Going through
    // ShowBrowser also turns the screen to portrait and sends an avatar refresh that is still due.
    for (const int page : {page0, hub})
        if (shown[std::size_t(page)]) ShowBrowser("", page);
}

// What pages say

void PlayerHubWebWrapper::ChangeLanguage(const Json& arguments) {
    const std::string language = ConvertJSParam(arguments).as<records::LanguageData>().language.value_or("");
    if (!language.empty())
        LocalizationManager::Instance()->OnLanguageChanged({LocalizationManager::ConvertLanguage(language), "", 1});
}

Json ConvertJSParam(const Json& arguments) {
    if (arguments.kind() != Json::Kind::Array || arguments.items().empty()) return nullptr;
    const Json& payload = arguments[0];
    // Text is parsed only if no UI stack comes with it. ["{}"] gives an empty object, while ["{}",
    // {"uiStack": []}] gives the text "{}" unchanged. Arguments that are no array, or an empty
    // one, give null.
    const bool hasStack = arguments.items().size() == 2 && arguments[1][WEB_KEY_UI_STACK].kind() != Json::Kind::Invalid;
    return !hasStack && payload.kind() == Json::Kind::String ? Json::parse(payload.as<std::string>()) : payload;
}
OptText GetUiStack(const Json& arguments) {
    const Json& stack = arguments[1][WEB_KEY_UI_STACK];
    // The stack is handed on as JSON text, whatever its kind; only a missing key gives none.
    return stack.kind() == Json::Kind::Invalid ? OptText() : OptText(stack.write());
}

} // namespace app
