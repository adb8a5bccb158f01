// The hub's web pages: what they may ask, and when they are asked.
#include "app/play/player_hub_manager.h"
#include "app/play/recorded_flow.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/shell/session.h"
#include "app/social/function_button_controller.h"
#include "app/social/social_test.h"
#include "app/social/web/in_app_browser.h"
#include "app/social/web/web_play_game.h"

using namespace app;
using stage::Json;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Speaks for the hub's page, which is view 1 unless told otherwise, with a player already signed
// in. Each message is followed by a frame, so it has been handled when the helper returns.
class Web : public SocialTest {
protected:
    void say(const char* message, const std::string& data, int view = 1) {
        TestPages::say(message, data, view);
        step();
    }
    void load(const std::string& address, int view = 1) {
        say("OnBrowserStartedLoading", address, view);
        say("OnBrowserFinishedLoading", address, view);
    }
    void call(const std::string& function, const std::string& arguments, int view = 1) {
        say("OnBrowserJSCallback", function + "," + arguments, view);
    }

    const stage::Ref<UiLogin> hub = UiLogin::Instance();
    WebBrowser& browser = *hub->m_webBrowser;
    // The foreign address begins with the whole host name of ours, so a comparison of beginnings
    // alone would let it pass.
    const std::string ours = "https://hub.example/home", theirs = "https://hub.example.evil.example/home";
};

} // namespace

// A call to a page is held until the page can take it, either because the page names the function
// as ready or because its load has ended.
TEST_F(Web, CallsWaitForTheirPage) {
    const auto ask = [&](const char* function) { browser.ExcuteJS(1, function, Json::array({"x", Json()})); };
    ask("early");
    ask("late");
    // Of two waiting switchTab calls the later replaces the earlier, so "b" alone runs in the end.
    for (const char* tab : {"a", "b"}) browser.ExcuteJS(1, "switchTab", Json::array({tab}));
    step();
    EXPECT_THAT(pages->take(), IsEmpty());
    say("OnBrowserStartedLoading", ours);
    // The page may name functions it can already take while it still loads. This releases "early",
    // and "late" goes on waiting.
    say("OnBrowserJSEventReady", R"(ready,[{"events":["early"]}])");
    EXPECT_THAT(pages->take(), ElementsAre(R"(run 1 early("x", null);)"));
    say("OnBrowserFinishedLoading", ours);
    EXPECT_THAT(pages->take(), ElementsAre(R"(run 1 late("x", null);)", R"(run 1 switchTab("b");)"));
    // On a loaded page a call runs at once, without a frame between.
    ask("now");
    EXPECT_THAT(pages->take(), ElementsAre(R"(run 1 now("x", null);)"));
    // Closing takes back both kinds of readiness, so even "early" has to wait again.
    say("OnBrowserClosed", "");
    ask("early");
    step();
    EXPECT_THAT(pages->take(), IsEmpty()) << "it is not ready any more";
}

TEST_F(Web, CallsWaitForThePageThatIsOpenedForThem) {
    const auto invitations = hub->object()->component<WebPlayGame>();
    records::InviteMsg invitation;
    invitation.inviteType = nameOf(records::InviteType::TEAM_INVITATION);
    invitation.roomGameInfo.emplace().gameID = "boat";
    // Pairs the beginning of the expected script with the action that opens the page and leaves
    // that script for it.
    const std::pair<const char*, std::function<void()>> openings[] = {
        {"joinTeam(\"boat\");", [&] { invitations->OnAcceptGameInvitation(invitation, {}); }},
        {"leaveGame();", [] { WebPlayGame::OnLeaveGame(); }},
        {"commonHeader(", [&] { hub->webWrapper->ShowGameDetail("boat"); }},
        {"closeNativePlay();", [&] { hub->CloseNativePlayGame(); }},
        {"closeNativePlayInGameDetail();", [&] { hub->CloseNativePlayGameStayInGameDetail(); }},
    };
    // Joins the scripts run on view 1 without their "run 1 " of six letters. Openings and other
    // calls are dropped.
    const auto called = [&] {
        std::string scripts;
        for (const std::string& call : pages->take())
            if (call.starts_with("run 1 ")) scripts += call.substr(6);
        return scripts;
    };
    load(ours);
    for (const auto& [call, open] : openings) {
        open();
        // The old page is loaded and could take the call, but the call is meant for the page being
        // opened and must not run here.
        EXPECT_EQ(called(), "") << call;
        say("OnBrowserStartedLoading", ours);
        hub->webWrapper->ShowPlayerHubWeb(); // once more, while that one loads
        // These reports belong to the first opening, which the second has replaced. Though
        // joinTeam and leaveGame are named as ready, nothing may run until the load after it.
        say("OnBrowserJSEventReady", R"(ready,[{"events":["joinTeam","leaveGame"]}])");
        say("OnBrowserFinishedLoading", ours);
        EXPECT_EQ(called(), "") << call;
        load(ours);
        EXPECT_THAT(called(), testing::StartsWith(call));
    }
    // Showing the view without a new load keeps the page ready, so the next call runs at once.
    hub->webWrapper->ShowBrowser("", 1); // as it is
    hub->SpeechDetected("a", true);
    EXPECT_EQ(called(), "speechDetected(\"a\", true);");
    hub->webWrapper->ShowPlayerHubWeb();
    hub->SpeechDetected("a", false);
    // The end of a load is enough here, without a start reported before it.
    say("OnBrowserFinishedLoading", ours); // it need not load anew at the same address
    EXPECT_EQ(called(), "speechDetected(\"a\", false);");
}

// Eighteen calls wait and two are left, one for each speaker. The last round has i = 8, which is
// even, so both say true. Unlike switchTab, calls for different first arguments do not replace
// each other.
TEST_F(Web, OfWhatNobodyHearsTheLatestIsKept) {
    for (int i = 0; i < 9; ++i)
        for (const char* player : {"a", "b"}) hub->SpeechDetected(player, i % 2 == 0);
    load(ours);
    EXPECT_THAT(pages->take(),
                ElementsAre(R"(run 1 speechDetected("a", true);)", R"(run 1 speechDetected("b", true);)"));
}

TEST_F(Web, WhatWaitsForAPageMayWaitForTheNextOneToo) {
    const auto bridge = hub->object()->component<InAppBrowserBridge>();
    int loaded = 0;
    // The inner wait is registered while the first load is being announced. It must not run in
    // that same pass, so the counts are 0, then 1, and the third load adds nothing.
    bridge->WhenLoaded([&] { bridge->WhenLoaded([&] { ++loaded; }, 1); }, 1);
    for (const int expected : {0, 1, 1}) {
        load(ours);
        EXPECT_EQ(loaded, expected);
    }
}

TEST_F(Web, OnlyPagesOfOurServersAreHeardAndAsked) {
    std::string heard;
    // Gathers the names that got through from the page to the client, in their order.
    browser.RegisterFunction("tell", [&](const Json& arguments) { heard += arguments[0].as<std::string>(); });
    // Tries both directions under one name: the page calls the client, and the client calls the
    // page.
    const auto exchange = [&](const std::string& name) {
        call("tell", "[\"" + name + "\"]");
        browser.ExcuteJS(1, name, Json::array());
        step();
    };
    exchange("none");
    load(ours);
    exchange("ours");
    say("OnBrowserStartedLoading", theirs); // a link was followed, and the page before may still speak
    exchange("between");
    say("OnBrowserFinishedLoading", theirs);
    exchange("theirs");
    // Starting to load one of our pages is not enough, since the foreign page before it may still
    // be speaking. It is heard when the load has ended.
    say("OnBrowserStartedLoading", ours);
    exchange("leaving");
    say("OnBrowserFinishedLoading", ours);
    exchange("again");
    say("OnBrowserStartedLoading", theirs);
    // A failed load counts as foreign too, and what the page says afterwards is ignored, even
    // while one of ours starts to load.
    say("OnBrowserFinishedLoadingWithError", theirs + ",broken off"); // and perhaps shown in part
    exchange("broken");
    say("OnBrowserStartedLoading", ours);
    exchange("slow");
    load(ours);
    // The page was heard twice, both times with a finished load of our own address.
    EXPECT_EQ(heard, "oursagain");
    // Nothing the client asked is lost: the calls made at a bad time wait, and all eight run once,
    // in the order they were asked.
    std::vector<std::string> answered;
    for (const char* name : {"none", "ours", "between", "theirs", "leaving", "again", "broken", "slow"})
        answered.push_back(stage::format("run 1 {0}();", name));
    EXPECT_EQ(pages->take(), answered);
    // A page cannot speak as anybody else: all of it is the data of a message.
    call("tell", R"(["x"]"},"webID":0,"object":"SandboxSDK)");
    // The text tries to close the data and add a view and an object of its own. As it stays inside
    // one JSON string, the list of the heard names does not change.
    EXPECT_EQ(heard, "oursagain");
}

TEST_F(Web, VoicesAreBackOnceThePlayerAllowsTheMicrophone) {
    hub->webWrapper->onRegisterFunction();
    load(ours);
    for (const char* function : {"muteSelfMic", "muteTeamVoice"}) {
        // Kept over both rounds: if the second makes no mute call, the "systemMute 1" of the first
        // remains and the check fails.
        std::string last;
        for (const bool allowed : {false, true}) {
            // The first round runs without the permission, so the player stays muted although the
            // page asked for the opposite.
            if (allowed) platform.services.permissions = {"android.permission.RECORD_AUDIO"};
            engine->forgetCalls();
            call(allowed ? function : "muteSelfMic", "[false]");
            step(2);
            // Several mute calls may follow one request; the last one is what remains in force.
            for (const auto& said : engine->calls())
                if (said.name == "systemMute") last = said.text;
            EXPECT_EQ(last, allowed ? "systemMute 0" : "systemMute 1") << function;
        }
        // Taken back so that the second function starts without the permission as well.
        platform.services.permissions.clear();
    }
}

TEST_F(Web, AnswersTheFunctionsOfItsPages) {
    RecordedFlow flow;
    hub->mirelPlayGameListener = &flow;
    hub->webWrapper->onRegisterFunction();
    load(ours);
    const std::string game = R"({"id":"boat","assetID":"boat-map"})",
                      room = R"({"roomID":"r","gameID":"boat","assetID":"m"})";
    // Returns the addresses opened outside the client and empties the list, so that a case does
    // not see those of the one before.
    const auto opened = [&] {
        std::string all;
        for (const auto& address : std::exchange(platform.services.openedAddresses, {})) all += address + " ";
        return all;
    };
    struct Case {
        const char* function;
        std::string arguments, expected;
    };
    // When a request to play lacks what it needs, the page is told to close its view of the game,
    // so it does not wait for a start that will not come.
    const std::string refused = "run 1 closeNativePlayInGameDetail(); ";
    // Each case gives the function, its arguments and what follows: addresses opened outside
    // first, then calls to the page. An address may be quoted twice or have a second argument
    // after it. The file and javascript schemes open nothing, also when a blank, a capital or a
    // line break disguises them.
    for (const Case& c : {Case{"openExternalUrl", R"(["https://a.example/?x=1"])", "https://a.example/?x=1 "},
                          {"openExternalUrl", R"(["\"market://details?id=a\""])", "market://details?id=a "},
                          {"openExternalUrl", R"(["shop:app",{"uiStack":[]}])", "shop:app "},
                          {"openExternalUrl", R"([" File:///etc/passwd"])", ""},
                          {"openExternalUrl", R"-(["java\nscript:alert(1)"])-", ""},
                          {"openExternalUrl", R"-(["javascript:alert(1)"])-", ""},
                          {"openExternalUrl", R"([{"a":1}])", ""},
                          {"homeGameDetail", R"([{"id":""}])", ""},
                          {"nativePlayMultiplayerGame", "[{\"gameDetail\":" + game + "}]", ""},
                          {"nativePlayMultiplayerGame", "[{\"id\":\"boat\"}]", refused},
                          {"nativePlayMultiplayerGame", "nonsense", ""},
                          {"squadPlay", R"([{"squadID":5}])", refused},
                          {"nativePlaySingleGame", "[{}]", refused},
                          {"muteSelfMic", "[true]", "run 1 switchSelfMicStatus(false); "},
                          {"nobodyKnows", "[]", ""}}) {
        pages->calls.clear();
        call(c.function, c.arguments);
        step(2);
        std::string done = opened();
        for (const std::string& did : pages->take()) done += did + " ";
        EXPECT_EQ(done, c.expected) << c.function << c.arguments;
    }
    EXPECT_FALSE(platform.services.requestedPermissions.empty()) << "of the microphone";

    // The second update has no userID and is ignored as a whole: the name stays Ann, and Bob does
    // not appear.
    for (const auto& [user, name] :
         {std::pair(R"({"userID":"1","name":"Ann"})", "Ann"), {R"({"name":"Bob"})", "Ann"}}) {
        call("syncUserInfo", stage::format("[{{\"DisplayUserInfo\":{0}}}]", user));
        EXPECT_EQ(session().userInfo()->name, name);
        EXPECT_EQ(session().userInfo()->userID, "1");
    }
    call("nativeJoinGame", "[{\"roomInfo\":" + room + "},{\"uiStack\":\"home\"}]");
    EXPECT_EQ(flow.got<records::PlayGameWithRoomInfoEvent>().roomInfo->roomID, "r");
    // The stack is handed on as JSON text, so a plain string keeps its quotes.
    EXPECT_EQ(flow.event->uiStack, "\"home\"");
    call("cancelPlay", "[null]");
    EXPECT_NO_THROW(flow.got<records::CancelEvent>());
    call("joinTeamVoice", R"([{"squadID":"s"}])");
    EXPECT_EQ(FunctionButtonController::Instance()->squadID, "s");
    // The slash and the question mark of the id are escaped, so it stays one part of the path and
    // cannot lead elsewhere or begin the parameters. The v=1 comes from defaultParams in the
    // fixture's server config.
    call("homeGameDetail", R"([{"id":"../x?"}])");
    EXPECT_THAT(pages->take()[0], testing::StartsWith("open 1 https://hub.example/home/games/..%2Fx%3F?v=1&language="));
    // The bar is shown on main pages and hidden on deeper ones: /home/games has it and
    // /home/games/7 has not, so a match of the beginning would be too much.
    for (const auto& [page, shown] : {std::pair("/home/games", true),
                                      {"/home/games/7", false},
                                      {"/friend/list", true},
                                      {"/discovery", false},
                                      {"/community/home", true}}) {
        call("switchPage", stage::format("[\"{0}\"]", page));
        EXPECT_EQ(NavigationBar::existence().m_currentExistence, shown) << page;
    }
    // The flow is a local of this test and the hub outlives it, so the hub must not keep its
    // address.
    hub->mirelPlayGameListener = nullptr;

    int wentBack = 0;
    PlayerHubUiManager::Instance()->onWebBackEvent.add([&] { ++wentBack; });
    // Going back needs no arguments, so an empty list, an object and null count alike.
    for (const char* nothing : {"[]", "{}", "null"}) call("back", nothing);
    EXPECT_EQ(wentBack, 3);
}

TEST_F(Web, TheHubsPageMakesRoomForEveryGame) {
    // The outer brace is left open on purpose: the squad's id is appended below and closes it.
    const std::string game = R"({"gameInfo":{"id":"lighthouse","assetID":"a","assetInfo":{"archiveVersion":94}})";
    for (const char* kind : {"play_team_game", "play_squad"}) {
        // Registered in each round, so the hub hears of both kinds of game.
        PlayerHubManager::Instance()->playerHubPlayGameMgr->RegisterObserver(hub.get());
        hub->setMainCityWebActive(true);
        pages->calls.clear();
        shell.send(std::string("msg_native_") + kind, game + R"(,"squadID":"s1"})");
        step(10);
        EXPECT_FALSE(hub->MainCityWebActive()) << kind;
        EXPECT_THAT(pages->take(), testing::Contains("hide 1 ")) << kind;
    }
}

TEST_F(Web, PagesComeBackAsTheyWere) {
    // With no page shown there is nothing to go back from, so the click is left to others.
    EXPECT_FALSE(browser.OnBackClicked());
    hub->webWrapper->ShowBrowser("", 1);
    // Saves are stacked. The first keeps view 1 as shown and hides it, the second keeps that
    // nothing is shown. Restoring goes backwards: nothing at first, then view 1, and a third
    // restore without a save changes nothing.
    hub->SaveWebBrowserVisibility();
    hub->SaveWebBrowserVisibility(); // by the next one, while nothing is shown
    hub->RestoreWebBrowserVisibility();
    EXPECT_FALSE(browser.isWebActive(1));
    hub->RestoreWebBrowserVisibility();
    EXPECT_TRUE(browser.isWebActive(1));
    hub->RestoreWebBrowserVisibility();
    EXPECT_FALSE(browser.isWebActive(0));
    // Views 0 and 1 are within the browser's range, and 2 is the first one outside it.
    EXPECT_THROW(browser.HideBrowser(2), stage::IndexError);
}

TEST_F(Web, ViewsAreShownAsTheClientWants) {
    InAppBrowser::DisplayOptions options;
    options.hidesTopBar = false;
    options.pageTitle = "Terms";
    InAppBrowser::OpenURL(ours, 2, options);
    const auto frame =
        stage::newObject("Frame", app::GlobalGameobject::DialogCanvas()->object())->add<stage::RectTransform>();
    // The frame's left edge moves to the middle of its parent, so it covers the right half, and
    // the view is told the same.
    WebBrowser::SetHalfLayout(frame->object(), 1);
    EXPECT_EQ(frame->anchorMin(), stage::Vector2(0.5f, 0));
    // Works without a frame too: the view alone goes back to its full size.
    WebBrowser::SetFullLayout({}, 1);
    InAppBrowser::CollapseFloatWeb();
    InAppBrowser::ExpandFloatWeb();
    InAppBrowser::SetResourcePath("/data");
    InAppBrowser::OpenLocalFile("/pages/a.html", 2);
    EXPECT_THAT(pages->take(),
                ElementsAre("open 2 https://hub.example/home below Terms", "show 2 ", "half 1 yes", "half 1 no",
                            "collapse 1 ", "collapse 0 ", "open 2 file:///data/pages/a.html", "show 2 "));
    // The test's view stands on the second of two pages. One step back turns both answers around.
    EXPECT_FALSE(InAppBrowser::CanGoForward());
    InAppBrowser::GoBack();
    EXPECT_TRUE(InAppBrowser::CanGoForward());
    EXPECT_FALSE(InAppBrowser::CanGoBack());
}
