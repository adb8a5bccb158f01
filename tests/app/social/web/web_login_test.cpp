// The login on a web page, with the page in the test's hand.
#include "app/screens/dialog_stack.h"
#include "app/screens/set_user_nickname.h"
#include "app/shell/native_player_hub_monitor.h"
#include "app/shell/session.h"
#include "app/social/social_test.h"
#include "app/social/web/web_login.h"
#include "app/start_up/web_login_flow.h"
#include "host/sandbox_manager.h"
#include "settings/setting.h"
#include "stage/core/files.h"
#include "stage/core/random.h"
#include "support/log_recorder.h"

using namespace app;
using stage::Json;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

namespace {

// Starts the client with nobody signed in and plays the part of both web pages: tests report loads
// and script callbacks in a page's name, then look at the opened addresses, the saved login and
// what the host shell was told.
class WebLoginTest : public ClientTest {
protected:
    static constexpr int loginPage = 0, hubPage = 1;
    const std::string server = "https://a.example/graphql";

    WebLoginTest() {
        // The settings are in place before startScene, so the scene's objects find them when they
        // begin.
        settings::Setting& set = settings::setting();
        set.NativePlayerHub = false;
        set.SimulateHostShell = true;
        set.SavedLoginKey = "12345678";
        set.SavedLoginStart = "abcdefgh";
        set.currentServerConfig = Json::object({{"backend", Json::object({{"apiSvr", server}})},
                                                {"loginUrl", "https://login.example/in"},
                                                {"hubGamesURL", "https://hub.example/games"},
                                                {"playerhub", Json::parse(R"({"s":"7","param":{"from":"app"}})")},
                                                {"editor", Json::object()}})
                                      .write();
        const auto helper = std::make_shared<stage::HostObject>();
        // Takes the place of the host shell's class. The list is cleared at each call, so it holds
        // the facts of the last login and not a sum of several.
        helper->methods["onLoginGameServerFinish"] = [this](const stage::Value::List& facts) {
            told.clear();
            for (const stage::Value& fact : facts) told.push_back(fact.toText());
            return stage::Value();
        };
        platform.hostShell->classes["com.tamsor.development.orvellibrary.LoginHelper"] = helper;
        startScene();
        step(3);
        pages->calls.clear();
        backend.requests.clear();
    }

    // Both reports go out before the one step, so the start and the end of the load arrive
    // together. Tests that need the time between them send the messages themselves.
    void load(int page, const char* address) {
        TestPages::say("OnBrowserStartedLoading", address, page);
        TestPages::say("OnBrowserFinishedLoading", address, page);
        step();
    }
    // The data is the function's name, a comma and the arguments as JSON, which may have commas of
    // their own.
    void call(const std::string& function, const std::string& arguments, int page = loginPage) {
        TestPages::say("OnBrowserJSCallback", function + "," + arguments, page);
        step();
    }
    void showLoginPage() {
        foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kLoginUiPage);
        load(loginPage, "https://login.example/in");
    }
    void signIn(const std::string& name = "ann", int page = loginPage) {
        call("userLogin",
             stage::format(R"([{{"account":"{0}@a.example","password":"{0}-secret","token":"{0}-secret-key",
            "userId":"{0}-id","numberID":"42","name":"{0}","timestamp":"1700000000"}}])",
                           name),
             page);
    }
    // Gives an empty text both for a missing file and for an empty one, so tests need not care how
    // a login was removed.
    std::string savedText() const {
        const std::string path = GetCookiePath(server, true);
        return stage::hasFile(path) ? stage::readText(path) : "";
    }
    // The address that a page was opened at last.
    std::string opened() {
        std::string address;
        for (const std::string& call : pages->take())
            if (call.starts_with("open ")) address = call;
        return address;
    }

    std::vector<std::string> told; // to the host shell, of the last login
    static LoginManager& manager() { return *LoginManager::Instance(); }
    static WebLogin& login() { return *stage::findComponent<WebLogin>(); }
};

} // namespace

TEST_F(WebLoginTest, APageSignsThePlayerInAndOut) {
    LogRecorder log;
    WebLoginFlow flow(*stage::findComponent<FlowControl>());
    flow.Start();
    // Nothing has been saved yet, so token and account are empty. The address of the server is
    // escaped because it is itself a parameter of the address.
    EXPECT_THAT(opened(), StartsWith("open 0 https://login.example/in?from=app&api=https%3A%2F%2Fa.example%2Fgraphql"
                                     "&token=&account=&playerhub=true&v=0.43.0.254482&s=7&language="));
    EXPECT_TRUE(manager().isLogging());
    load(loginPage, "https://login.example/in");
    // A loaded page is not yet a login: the flow ends with the player's data, in the same step
    // that brings them.
    EXPECT_FALSE(flow.IsEnd());
    signIn();
    EXPECT_TRUE(flow.IsEnd());
    step(2);

    EXPECT_TRUE(manager().isLoggedIn());
    EXPECT_EQ(GraphQuery::state().s_userToken, "ann-secret-key");
    EXPECT_EQ(login().account(), "ann@a.example");
    // The order is that of the arguments of the host's method: user, number, token, an empty one,
    // server.
    EXPECT_THAT(told, ElementsAre("ann-id", "42", "ann-secret-key", "", server));
    EXPECT_EQ(session().ServerTimeInLogin, 1'700'000'000);
    EXPECT_THAT(opened(), AllOf(StartsWith("open 1 https://hub.example/games?from=app&"),
                                HasSubstr("&token=ann-secret-key&account=&")));
    // The account may be read in the file, but neither password nor token may stand there in plain
    // text.
    EXPECT_THAT(savedText(), AllOf(HasSubstr("ann@a.example"), Not(HasSubstr("secret"))));

    // The hub's page has not loaded yet, so it is not heard. If it were, the logout would go out
    // before the lost reply is arranged below.
    call("switchOrBind", R"([null,{"uiStack":[]}])", hubPage);
    load(hubPage, "https://hub.example/games");
    // Without a reply the client stays in eLoggingOut, which the check five frames later shows.
    backend.treat("logout", {.lost = true});
    call("switchOrBind", R"([null,{"uiStack":[]}])", hubPage);
    step(5);
    EXPECT_EQ(manager().state, eLoginState::eLoggingOut);
    // Asking again and again ends the wait without the server's answer. Token and saved login are
    // gone afterwards, and the login page opens once, however often he asked.
    for (int i = 0; i < 3; ++i) call("switchOrBind", R"([null,{"uiStack":[]}])", hubPage); // he loses his patience
    step(5);
    EXPECT_TRUE(manager().isLogging());
    EXPECT_EQ(GraphQuery::state().s_userToken, "");
    // The account is still offered for the next login, but the token is not.
    EXPECT_THAT(pages->take(), Contains(HasSubstr("&token=&account=ann%40a.example&")).Times(1));
    EXPECT_EQ(savedText(), "");
    EXPECT_THAT(log.lines, Not(Contains(HasSubstr("secret"))));
}

TEST_F(WebLoginTest, TheNextStartNeedsNoQuestions) {
    LogRecorder log;
    showLoginPage();
    signIn();
    pages->calls.clear();
    // Shown again, the page gets the saved token and account in its address, and the saved
    // password through a script once it has loaded.
    showLoginPage();
    EXPECT_THAT(pages->take(), AllOf(Contains(HasSubstr("&token=ann-secret-key&account=ann%40a.example&")),
                                     Contains(HasSubstr(R"(passwordLogin("ann@a.example", "ann-secret", )"))));

    // The choice is written to a file of its own at once, so it can outlast the login.
    call("setAutoLogin", R"([{"autoLogin":false}])");
    EXPECT_EQ(stage::readText(folder / "storage/cookie/autoLogin.txt"), "false");
    // With autoLogin off ben is not written down, and the record of ann from before stays as it
    // was.
    signIn("ben");
    EXPECT_EQ(SavedLogin::read(GetCookiePath(server, true)).name, "ann") << "nothing is kept any more";
    step(3);
    showLoginPage();
    // The engine may report a logout while the login page is up. With nobody signed in, this must
    // not delete the saved login; the same report after a real login, below, does.
    engine->callbacks().ssMirelApi.ssIdeLogout(nullptr, true);
    EXPECT_NE(savedText(), "") << "nobody is in";
    signIn();
    step(3);
    engine->callbacks().ssMirelApi.ssIdeLogout(nullptr, true);
    EXPECT_EQ(savedText(), "");
    // A second WebLogin begins with the stored choice and not with a default.
    const auto next = stage::newObject("Next")->add<WebLogin>();
    EXPECT_FALSE(next->m_isAutoLogin);
    EXPECT_THAT(log.lines, Not(Contains(HasSubstr("secret"))));
}

TEST_F(WebLoginTest, ThePageOfOneCanSignInAnother) {
    showLoginPage();
    signIn();
    load(hubPage, "https://hub.example/games");
    // The data comes from the hub's page while ann is still in, so this is a change of players
    // without a logout asked for by anybody.
    signIn("ben", hubPage);
    step(3);
    EXPECT_EQ(login().token(), "ben-secret-key");
    EXPECT_EQ(SavedLogin::read(GetCookiePath(server, true)).name, "ben");
    // The change must not leave the login page open over the hub.
    EXPECT_FALSE(UiLogin::Instance()->m_webBrowser->isWebActive(loginPage));

    load(hubPage, "https://hub.example/games");
    // With autoLogin off cleo is not saved, and the record of ben has to go as well. Otherwise the
    // next start would sign in ben, who is no longer the player.
    call("setAutoLogin", R"([{"autoLogin":false}])", hubPage);
    signIn("cleo", hubPage);
    step(3);
    EXPECT_EQ(login().token(), "cleo-secret-key");
    EXPECT_EQ(savedText(), "") << "of the player who was here before";
}

TEST_F(WebLoginTest, WhoLeavesIsNotSignedInAgain) {
    showLoginPage();
    signIn();
    TestPages::say("OnBrowserClosed", "", loginPage);
    step();
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kLoginUiPage);
    // Reports only the start of the load, so whatever the client wants to run at its end is still
    // waiting when the login and the logout come.
    TestPages::say("OnBrowserStartedLoading", "https://login.example/in", loginPage);
    signIn(); // the page knows him, and does not wait for the password
    step(3);
    call("switchOrBind", "[]", loginPage);
    step(5);
    // The rest makes sense only with the login page waiting for a player, so the test stops here
    // if that fails.
    ASSERT_TRUE(manager().isLogging());
    pages->calls.clear();
    load(loginPage, "https://login.example/in");
    // The header is the one script that runs when the load ends. A passwordLogin left over from
    // before the logout would appear as a second call and sign him in again.
    EXPECT_THAT(pages->take(), ElementsAre(StartsWith("run 0 commonHeader")));
}

TEST_F(WebLoginTest, AReplyThatComesTooLateSignsNobodyIn) {
    showLoginPage();
    // The logout's reply takes 0.2 seconds, which leaves time to look at the state between.
    backend.treat("logout", {.delay = 0.2});
    // There is no step between the two messages, so login and logout arrive in the same frame, and
    // the answers to the login find the player already leaving.
    TestPages::say("OnBrowserJSCallback", R"(userLogin,[{"account":"a","token":"key"}])", loginPage);
    TestPages::say("OnBrowserJSCallback", "switchOrBind,[]", loginPage);
    step(5);
    EXPECT_EQ(manager().state, eLoginState::eLoggingOut);
    // The token must be empty while the logout still runs, and not just after it.
    EXPECT_EQ(GraphQuery::state().s_userToken, "");
    step(20);
    EXPECT_TRUE(manager().isLogging());
    EXPECT_THAT(opened(), StartsWith("open 0 https://login.example/in"));
}

TEST_F(WebLoginTest, ANewPlayerGetsANameBeforeTheHubOpens) {
    showLoginPage();
    const auto dialog = [] { return stage::findComponent<SetUserNickname>(); };
    const auto signInNew = [&] {
        // Makes the next login ask for a name first. The dialog then stands between the login and
        // the hub, whose page must not be opened yet.
        login().nextSettingAvatarAtLogin = true;
        signIn();
        step(3);
        // A failed assertion leaves this lambda only, and the test goes on after it.
        ASSERT_TRUE(dialog());
        EXPECT_THAT(pages->take(), Not(Contains(HasSubstr(" 1 https://hub.example"))));
    };
    signInNew();
    // The answer about the player takes half a second, so the logout started two lines below
    // overtakes it. When it arrives at last, it must neither keep the dialog nor open the hub.
    backend.treat("queryMyself", {.delay = 0.5});
    dialog()->StartSetUserInfo();
    manager().StartLogout({});
    step(60);
    EXPECT_FALSE(dialog()) << "he left meanwhile";
    EXPECT_TRUE(manager().isLogging());
    EXPECT_THAT(pages->take(), Not(Contains(HasSubstr("https://hub.example"))));

    // The same again without a logout: the name is accepted, the dialog closes and the hub opens.
    signInNew();
    dialog()->StartSetUserInfo();
    step(5);
    EXPECT_FALSE(dialog());
    EXPECT_THAT(opened(), StartsWith("open 1 https://hub.example"));
}

TEST_F(WebLoginTest, HowTheHubComesUpIsReportedOnce) {
    std::string reports;
    NativePlayerHubMonitor::Instance()->onOtherMessage.add([&](const std::string&, const OptText& info) {
        // Joins the endings of the matching messages in the order they come, so a report made
        // twice would show up in the text.
        for (const char* end : {"start", "success", "failed"})
            if (info && info->find(stage::format("enter_player_hub_{0}", end)) != info->npos) reports += end;
    });
    showLoginPage();
    signIn();
    step(2);
    // The data is the address, a comma and the error. The good load after it adds no "success",
    // because the attempt was already reported as failed.
    TestPages::say("OnBrowserFinishedLoadingWithError", "https://hub.example/games,no way", hubPage);
    load(hubPage, "https://hub.example/games");
    EXPECT_EQ(reports, "startfailed");
}

TEST_F(WebLoginTest, TheBackendLearnsOnceWhichLanguageThePlayerHasChosen) {
    showLoginPage();
    // The number is how often the backend should be told in that round: once for English, not
    // again for the same language, once more for zh_CN. The name hides the fixture's list of the
    // same name.
    for (const auto& [language, told] : {std::pair("en", 1), {"en", 0}, {"zh_CN", 1}}) {
        LocalizationManager::Instance()->OnLanguageChanged({language, "", 1});
        // Cleared in each round, so that the count covers this login alone.
        backend.requests.clear();
        signIn();
        step(3);
        EXPECT_EQ(std::ranges::count(backend.requests, "setUserLanguage"), told) << language;
        load(hubPage, "https://hub.example/games");
    }
}

TEST_F(WebLoginTest, SomeStartTheSandboxAtOnce) {
    // Counts the sandbox starts since the last call. The engine's calls are copied before they are
    // forgotten, and the game is stopped so that the next count begins without one.
    const auto started = [this] {
        step(3);
        const auto calls = engine->calls();
        engine->forgetCalls();
        host::SandboxManager::instance()->GameStopped();
        return std::ranges::count(calls, "postInitPlayerSandbox", &standin::Call::name);
    };
    // With the login ignored, the flow is over as soon as it starts, and no page has to answer.
    settings::setting().IgnoreLogin = true;
    WebLoginFlow flow(*stage::findComponent<FlowControl>());
    flow.Start();
    EXPECT_TRUE(flow.IsEnd());
    EXPECT_EQ(started(), 0) << "the host shell's part does that";
    login().EndLogin();
    settings::setting().IgnoreLogin = false;

    // A creator gets the sandbox instead of the hub's page, and his login is saved at another path
    // than a player's: the second argument of GetCookiePath is false here and true in savedText.
    settings::setting().OnlyPlayer = false; // but a creator
    showLoginPage();
    signIn();
    EXPECT_EQ(started(), 1);
    EXPECT_FALSE(UiLogin::Instance()->m_webBrowser->isWebActive(hubPage));
    EXPECT_TRUE(stage::hasFile(GetCookiePath(server, false)));
}

// Logins, logouts and answers that cross, as players and networks have them: in the end all agree on who is there.
TEST_F(WebLoginTest, EndsAsThePlayerHasLeftIt) {
    WebBrowser& browser = *UiLogin::Instance()->m_webBrowser;
    // Fixed seeds make a failure repeatable, and the seed is printed with it. The rounds share one
    // client, so a later seed starts from the state in which the one before it ended.
    for (const int seed : {1, 2, 3, 4}) {
        stage::Random random{std::uint64_t(seed)};
        LogRecorder log;
        // If the last round ended with a player signed in, this one goes on from there.
        if (!manager().isLoggedIn()) showLoginPage();
        for (int i = 0; i < 60; ++i) {
            // Speaks for the page that is shown. When neither is, it speaks for the hub's, so
            // messages from a hidden page occur too.
            const int page = browser.isWebActive(loginPage) ? loginPage : hubPage;
            switch (random.between(0, 6)) {
            case 0:
                load(page, page == loginPage ? "https://login.example/in" : "https://hub.example/games");
                break;
            case 1:
                login().nextSettingAvatarAtLogin = random.between(0, 3) == 0;
                // Goes on to sign in, so the request for a name is tried together with a login.
                [[fallthrough]];
            case 2:
                // The name has the step's number in it, so a token from an earlier login of the
                // round differs from the current one and would be noticed below.
                if (page == loginPage) signIn(stage::format("player{0}", i));
                break;
            case 3:
                // Late and broken-off replies make a logout overlap with the logins and loads of
                // the steps after it.
                backend.treat("logout", {.delay = random.between(0.0f, 0.3f), .cutOff = random.between(0, 2) == 0});
                call("switchOrBind", "[]", page);
                break;
            case 4:
                if (const auto dialog = stage::findComponent<SetUserNickname>()) dialog->m_confirm->clicked();
                break;
            default:
                // The other numbers let time pass, so replies land at different points between the
                // actions.
                step(random.between(1, 10));
            }
        }
        // Replies that are still under way have to arrive before the state is compared; the delays
        // above are at most 0.3 seconds.
        step(60);
        // An open name dialog holds back the hub although the player is signed in. It is confirmed
        // first, or the check of the hub's page below would not hold.
        if (const auto dialog = stage::findComponent<SetUserNickname>()) {
            dialog->m_confirm->clicked();
            step(10);
        }
        // One fact decides the rest: a signed-in player has the hub's page, a token for queries
        // and a saved login with that token. Without him there is the login page, and both tokens
        // are empty.
        const bool in = manager().isLoggedIn();
        EXPECT_TRUE(in || manager().isLogging()) << seed;
        EXPECT_EQ(browser.isWebActive(hubPage), in) << seed;
        EXPECT_EQ(browser.isWebActive(loginPage), !in) << seed;
        EXPECT_EQ(GraphQuery::state().s_userToken, in ? login().token() : "") << seed;
        EXPECT_EQ(SavedLogin::read(GetCookiePath(server, true)).token.value_or(""), login().token()) << seed;
        for (const std::string& line : log.lines) EXPECT_FALSE(line.starts_with("0 ")) << seed << line;
    }
}
