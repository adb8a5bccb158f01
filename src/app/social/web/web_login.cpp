/*
 * Signs the player in through a web page, then opens the hub page and starts the game as the
 * settings direct. StartLogin loads a saved login, shows the page and may sign in by script; the
 * page answers through the functions registered with the browser, and OnJsLoginClick hands the
 * result to NativePlayerHubMonitor. OnLoginReply takes the reply, brings session parameters and
 * request headers up to date, and lets OnEndFlowEvent decide what opens next. The saved login,
 * m_token and the flags behind keepsLogin are shared between login and logout, so the order in
 * which DoLogout reads and resets them matters.
 */
#include "app/social/web/web_login.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/set_user_nickname.h"
#include "app/shell/common_headers.h"
#include "app/shell/native_messages.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/session.h"
#include "app/texts/localization_manager.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/core/log.h"
#include "stage/device/host_shell.h"
#include "stage/net/address.h"

namespace app {

using foundation::EventUtil::Broadcast;
using foundation::EventUtil::EventType;
using settings::setting;
using stage::Json;
namespace EventUtil = foundation::EventUtil;

namespace {

constexpr int loginPage = WebBrowser::WEB_ID_0, hubPage = WebBrowser::WEB_ID_1;
constexpr const char* androidHelperClass = "com.tamsor.development.orvellibrary.LoginHelper";

// What the page says of who has signed in.
struct LoginResult {
    OptText account, password, userId, numberID, name, token;
    std::int32_t gender = 0;
    OptText avatarJSON;
    std::int64_t imWorldChannelID = 0;
    OptText timestamp, imEnvID;
    bool hasAvatar = false, setAvatar = false;
    DESCRIBE(LoginResult, account, password, userId, numberID, name, token, gender, avatarJSON, imWorldChannelID,
             timestamp, imEnvID, hasAvatar, setAvatar)

    records::LoginReply reply() const {
        records::LoginReply reply;
        reply.token = token;
        const auto time = stage::tryParse<std::int64_t>(timestamp.value_or(""));
        reply.svrInfo = {std::max<std::int64_t>(0, time.value_or(0)), imEnvID};
        auto& user = reply.userInfo.emplace();
        user.userID = userId;
        user.numberID = numberID;
        user.name = name;
        user.gender = gender;
        user.avatarJSON = avatarJSON;
        user.imWorldChannelID = imWorldChannelID;
        return reply;
    }
};

std::string storage(const char* file) { return settings::runtimeValue().StoragePath + "/" + file; }
std::string autoLoginPath() { return storage("cookie/autoLogin.txt"); }

// No file gives no text, which callers can tell from a file that is empty.
OptText textOf(const std::string& path) { return stage::hasFile(path) ? OptText(stage::readText(path)) : std::nullopt; }

// Reads the last id before writing the current one, since the comparison needs the old file. On a
// first start there is no last id, so nothing is warned of and the id is just stored.
void rememberDevice() {
    const std::string id = DeviceID::getDeviceID(), path = storage("device_id.txt");
    stage::log("Device ID={0}", id);
    const OptText last = textOf(path);
    if (stage::hasText(last) && last != id) stage::logWarning("device id changed. last={0},current={1}", last, id);
    stage::writeText(path, id);
}

void startGame() {
    if (const auto host = host::SandboxManager::instance()) host->PostStartGame();
}

} // namespace

void WebLogin::onWake() {
    LoginManager::Instance()->loginBase = this;
    webWrapper = object()->component<PlayerHubWebWrapper>();
    stage::guard("remembering the device", rememberDevice);
    // Without the file m_isAutoLogin keeps its default of true. With it, any text but "true" turns
    // the choice off, an empty file included.
    stage::guard("the choice to stay signed in", [this] {
        if (const OptText chosen = textOf(autoLoginPath()))
            m_isAutoLogin = stage::sameText(stage::trimmed(*chosen), "true");
    });
}

void WebLogin::onStart() {
    LoginManager::Instance()->onPostLogoutFinishEvent.add({this, &WebLogin::DoLogout});
    // This handler and the one that OpenPlayerHub adds for a finished load both end in
    // reportPlayerHub, which reports nothing unless an opening is being timed.
    webWrapper->webBrowser->m_inAppBrowserBridge->OnFectchError(
        [this](const Json&) { reportPlayerHub("enter_player_hub_failed"); }, hubPage);
    RegisterFunctions();
}

// The login begins with this event rather than with the object's start. onDisable must name the
// same event and method, or the registration would outlive the enabled state.
void WebLogin::onEnable() { EventUtil::Register(EventType::kLoginUiPage, {this, &WebLogin::onPageEnable}); }
void WebLogin::onDisable() { EventUtil::Remove(EventType::kLoginUiPage, {this, &WebLogin::onPageEnable}); }

void WebLogin::onPageEnable(EventUtil::Arguments) {
    stage::log("LoginWeb onPageEnable");
    StartLogin();
}

// The login page

void WebLogin::StartLogin() {
    SavedLogin saved;
    // Has to come before ShowLoginPage, because the token and account read here go into the page's
    // address. With automatic login off, or no server known, saved stays empty and the password
    // branch below is not taken.
    if (const OptText path = cookiePath(); path && m_isAutoLogin) {
        saved = SavedLogin::read(*path);
        m_token = saved.token.value_or("");
        m_account = saved.account.value_or("");
    }
    // Skips the page altogether: the login flow is declared over, and OnEndFlowEvent tests the
    // same setting to go straight to the game.
    if (setting().IgnoreLogin) {
        m_ignoreLogin = true;
        return Broadcast(EventType::kSetLoginFlowEnd);
    }
    if (!session().serverConfig()) return;

    ShowLoginPage();
    const auto signIn = [this](const char* function, const OptText& account, const OptText& password) {
        webWrapper->ExcuteJS(loginPage, function, Json::array({account, password, AppUtil::GetCommonHeaderStr()}));
    };
    if (stage::hasText(setting().UserName) && stage::hasText(setting().Password)) {
        // An account from the settings is not to replace the player's saved one: with both flags
        // off keepsLogin is false, and OnJsLoginClick writes nothing. The flags are set directly,
        // not through setAutoLogin, so the choice on disk stays as it was.
        m_isAutoLogin = saveCookie = false;
        signIn("accountPWDLogin", setting().UserName, setting().Password);
    } else if (stage::hasText(saved.password)) {
        signIn("passwordLogin", m_account, saved.password);
    }
}

void WebLogin::ShowLoginPage() {
    const auto& config = session().serverConfig();
    if (!config) return;
    const std::string parameters = BuildLoginParam(m_account);
    LoginManager::Instance()->state = eLoginState::eLogging;
    webWrapper->ShowLoginWebBrowser(
        stage::format("{0}?{1}&{2}", config->loginUrl, parameters, PlayerHubWebWrapper::LanguageParam()));
}

// Puts the server's additional parameters first and the login's own after them, as name=value
// pairs joined by "&". The session must have a server configuration, which both callers check
// first. A server parameter {"x": "1"} gives "x=1&api=...&token=..." and so on up to "s".
std::string WebLogin::BuildLoginParam(const OptText& account) const {
    const ServerConfig& config = *session().serverConfig();
    const std::pair<const char*, OptText> own[] = {{"api", config.serverApi},
                                                   {"token", stage::escaped(m_token.value_or(""))},
                                                   {"account", stage::escaped(account.value_or(""))},
                                                   {"playerhub", setting().OnlyPlayer ? "true" : "false"},
                                                   {"v", config.version},
                                                   {"s", config.sVersion()}};
    std::string text;
    const WebConfigBase* pages = config.webConfig();
    const Json more = pages && pages->param.present() ? pages->param : Json::object();
    for (const auto& [name, value] : more.members()) {
        // A name that occurs twice in the address would leave it open which value counts, so a
        // clash with one of the login's own names throws instead.
        if (std::ranges::any_of(own, [&](const auto& parameter) { return name == parameter.first; }))
            throw stage::KeyTaken(stage::format("the server configuration sets \"{0}\", which the login does", name));
        text += stage::format("{0}={1}&", name, value.as<OptText>());
    }
    for (const auto& [name, value] : own) text += stage::format("{0}={1}&", name, value);
    // Each pair has added a trailing "&", and the login's own pairs are always there, so text is
    // not empty and its last character is that separator.
    text.pop_back();
    return text;
}

void WebLogin::RegisterFunctions() {
    WebBrowser& pages = *webWrapper->webBrowser;
    pages.RegisterFunction("userLogin", [this](const Json& arguments) { OnJsLoginClick(arguments); });
    pages.RegisterFunction("onIgnoreLogin", [this](const Json&) {
        // Once set, m_ignoreLogin stays set, even if guest login is disabled when the page calls
        // again.
        m_ignoreLogin = m_ignoreLogin || setting().EnableGuestLogin;
        setting().OnlyPlayer = true;
    });
    pages.RegisterFunction("switchOrBind", [this](const Json& arguments) { StartLogout(GetUiStack(arguments)); });
    pages.RegisterFunction("setAutoLogin", [this](const Json& arguments) {
        setAutoLogin(ConvertJSParam(arguments)["autoLogin"].as<bool>());
    });
    pages.RegisterFunction("showFloatWeb", [](const Json&) {});
}

// Changes the flag before the file, so the choice holds for this run even where it cannot be
// written. onWake reads the file at the next start.
void WebLogin::setAutoLogin(bool on) {
    m_isAutoLogin = on;
    stage::guard("keeping the choice to stay signed in",
                 [&] { stage::writeText(autoLoginPath(), on ? "true" : "false"); });
}

// Takes the page's "userLogin" call. A payload that is no object is ignored and the page stays
// open. Otherwise the login is saved if keepsLogin allows it, passed on, and the page closed; a
// failed save is logged and does not hold up the login.
void WebLogin::OnJsLoginClick(const Json& arguments) {
    stage::log("OnJsLoginClick");
    const Json payload = ConvertJSParam(arguments);
    if (payload.kind() != Json::Kind::Object) return;
    const auto login = payload.as<LoginResult>();
    if (const OptText path = cookiePath(); path && keepsLogin()) {
        const SavedLogin saved{login.token, login.name, login.userId, login.account, login.password};
        if (!stage::guard("keeping the login", [&] { saved.write(*path); })) stage::log("write cookie failed.");
    }
    NativePlayerHubMonitor::Instance()->SetLoginResult(login.reply(), login.account);
    EndLoginPage();
}

void WebLogin::EndLoginPage() {
    webWrapper->DestroyBrowser(loginPage);
    Broadcast(EventType::kSetLoginFlowEnd);
}
// After the first OnEndFlowEvent the flow has ended for good, so a later call goes directly to
// what follows the login. Before that, the page is closed and the end of the flow broadcast.
void WebLogin::EndLogin() {
    if (flowControlEnded)
        OnEndFlowEvent();
    else
        EndLoginPage();
}

// Signed in

void WebLogin::OnLoginReply(const std::optional<records::LoginReply>& loginReply, const OptText& account) {
    // It was on its way when the player left again.
    if (!loginReply || LoginManager::Instance()->state == eLoginState::eLoggingOut) return;
    // The order matters: OnLogin sets the request headers before OnEndFlowEvent may send the
    // language, and willOpenPlayerHub has to be set before OnEndFlowEvent reads it.
    LoginBase::OnLoginReply(loginReply, account);
    OnLogin(*loginReply);
    willOpenPlayerHub = true;
    OnEndFlowEvent();
}

void WebLogin::OnLogin(const records::LoginReply& loginReply) {
    // Works on a copy of the configuration, since BuildLoginParam still reads the session's own
    // while the new value is made; the copy is moved in afterwards. The account is left empty in
    // these defaults, so they contain "account=" with nothing after it.
    if (auto config = session().serverConfig()) {
        config->defaultParams = BuildLoginParam("");
        session().setServerConfig(std::move(config));
    }
    GraphQuery::SetHttpHeader(AppUtil::GetCommonHeaderMap());

    const stage::Platform& platform = stage::platform();
    if (platform.facts.platform != stage::PlatformKind::android) return;
    // Missing user or server details are replaced by empty records, so the call still goes out
    // with whatever is known.
    stage::guard("telling the host shell of the login", [&] {
        const auto user = session().userInfo().value_or(records::DisplayUserInfo());
        const auto server = loginReply.svrInfo.value_or(records::SvrInfo());
        const auto& config = session().serverConfig();
        platform.hostShell->find(androidHelperClass)
            ->call("onLoginGameServerFinish",
                   {user.userID, user.numberID, m_token, server.imEnvID, config ? config->apiSvr() : std::nullopt});
    });
}

// Decides what follows the login, and can run more than once. The two requests, for a nickname and
// for the hub, are cleared as they are taken, so a later call does not repeat them.
void WebLogin::OnEndFlowEvent() {
    flowControlEnded = true;
    if (setting().IgnoreLogin) return startGame();
    if (LoginManager::Instance()->isLoggedIn()) {
        TellLanguage();
        OnPostLogin();
    }
    // A new player names himself first. The hub then waits for OnNicknameFinished, because the
    // else branch that would open it now is passed over.
    if (std::exchange(nextSettingAvatarAtLogin, false)) {
        const auto dialog = DialogStack::Instance().Push<SetUserNickname>(DialogViewConst::SetUserNickname);
        dialog->onUserInfoEvent.add({this, &WebLogin::OnNicknameFinished});
    } else if (std::exchange(willOpenPlayerHub, false)) {
        OpenPlayerHub();
    }
    // A client for the hub alone stops here: no game is started and the browser is left open.
    if (setting().OnlyPlayer) return;
    startGame();
    webWrapper->CloseBrowser(true);
}

// The backend writes to the player, too.
void WebLogin::TellLanguage() const {
    const auto texts = LocalizationManager::Instance();
    // The order of the two tests counts: without OnlyPlayer the change mark is not touched and
    // remains for a later call. With it, the mark is cleared before sending, so one change of
    // language leads to one request.
    if (!setting().OnlyPlayer || !std::exchange(texts->isLanguageConfigChanged, false)) return;
    GraphQuery::SendRequest<records::UserLanguageReply>(
        GraphQuery::CreateQuery(records::UserLanguageInput{records::UserLanguageMode::AUTO_SET, texts->currentLanguage},
                                {}),
        [](const GraphQLResult<records::UserLanguageReply>* result) {
            const bool answered = result && result->data;
            stage::log("UserLanguageReply: {0}", answered ? stage::toText(result->data->pass) : "");
        });
}

void WebLogin::OnNicknameFinished(const records::DisplayUserInfo&) { OpenPlayerHub(); }

void WebLogin::OpenPlayerHub() {
    ReporterManager::Instance()->Report(ClientMonitorData("enter_player_hub_start"));
    // Taken before the page is opened, so that the reported time covers the whole load. A set
    // value also means that an outcome is still awaited.
    startOpenPlayerHubTime = stage::platform().clock.realTime();
    webWrapper->OpenPlayerHub();
    webWrapper->webBrowser->m_inAppBrowserBridge->WhenLoaded([this] { reportPlayerHub("enter_player_hub_success"); },
                                                             hubPage);
}

// How the page came up first counts.
void WebLogin::reportPlayerHub(const char* action) {
    // Taking the start time out makes a second outcome find none and report nothing. Opened at
    // 12.0 and loaded at 14.5, the hub is reported with 2.5.
    if (const auto start = std::exchange(startOpenPlayerHubTime, std::nullopt))
        ReporterManager::Instance()->Report(ClientMonitorData(action, stage::platform().clock.realTime() - *start));
}

// And out again

void WebLogin::StartLogout(const OptText& uiStack) {
    // Asks for the logout; the local state is cleared later in DoLogout, when the login manager
    // raises onPostLogoutFinishEvent.
    LoginManager::Instance()->StartLogoutAvatar(
        [](GraphQuery::Status, const std::string&) { // whatever the backend says
            NativePlayerHubMonitor::Instance()->SendNativeMessage(eNativeMessage::msg_native_logout, {});
        },
        uiStack);
}

// Clears the local login, either to return to the login page or because another login is already
// under way. In the second case no page is shown, and the saved login survives if keepsLogin
// holds. That test must precede the reset of saveCookie, which would change its answer.
void WebLogin::DoLogout() {
    const bool isReplaced = LoginManager::Instance()->isLogging();
    if (!isReplaced || !keepsLogin()) DeleteCookie(); // else it is the next player's already
    // Emptied before ShowLoginPage, which would otherwise put the old token into the address.
    // m_account is kept, so the page is still told the last account.
    m_token = "";
    saveCookie = true;
    // The hub is closed before its outcome is known, so a late load or error must not be reported.
    startOpenPlayerHubTime.reset();
    webWrapper->DestroyBrowser(hubPage);
    if (!isReplaced) ShowLoginPage();
}

// The path depends on the backend's address and on OnlyPlayer, so a change of either looks for the
// saved login under other arguments. Without a configuration or an address there is no path, and
// callers then neither read, write nor delete.
OptText WebLogin::cookiePath() const {
    const auto& config = session().serverConfig();
    const std::string server = (config ? config->apiSvr() : std::nullopt).value_or("");
    return server.empty() ? OptText() : GetCookiePath(server, setting().OnlyPlayer);
}
void WebLogin::DeleteCookie() {
    if (const OptText path = cookiePath()) stage::guard("forgetting the login", [&] { stage::removeFile(*path); });
}

} // namespace app
