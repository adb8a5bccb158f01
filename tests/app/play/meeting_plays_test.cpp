// Plays that meet: one is left while the next begins.
#include "app/backend/login_manager.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/play_flow_test.h"
#include "app/social/ui_menu.h"
#include "settings/setting.h"

namespace {

using namespace ::app;
using namespace records;
using enum ePlayGameStateEnum;
using testing::IsEmpty;

class MeetingPlays : public PlayFlowTest {
protected:
    struct Act {
        const char* what;
        std::function<void()> go;
    };
    const std::vector<Act> beginnings = {
        {"a team game", [this] { tapTeamGame("cave"); }},
        {"a squad game", [this] { tapSquadGame("cave"); }},
        {"a homestead", [this] { tap("play_homestead", "cave", R"(,"homesteadOwnerID":"bob")"); }},
        {"a room", [] { join("cave"); }},
        {"an invitation", [] { accept("cave"); }},
        {"a game for one", [] { play<PlaySinglePlayerGameEvent>("cave"); }},
        {"the wardrobe", [] { AvatarPlayerHub::ShowAvatarSetting(); }},
        {"the local network", [this] { engineSays(connecting); }},
    };
    const std::span<const Act> seats{beginnings.begin(), 5}; // take one
    const std::vector<Act> ends = {
        {"left", [this] { leave(); }},
        {"given up", [] { machine().OnBackClick(); }},
        {"signed out", [] { LoginManager::Instance()->onLogoutFinishEvent(); }},
        {"given up by the engine", [this] { engineSays(left); }},
        {"not even left", [] {}},
    };
    static constexpr int left = 11, preloadFailed = 12, connecting = 13, notConnected = 14;
    void engineSays(int code, int argument = 0) { engine->post(standin::PlayEvent{code, argument}); }

    std::string dialog() {
        const auto all = story();
        const auto found = std::ranges::find_if(all, [](auto& line) { return line.starts_with("shell Dialog"); });
        return found == all.end() ? "none" : found->substr(found->rfind(' ') + 1);
    }
    void expectToPlay(const char* game, double seconds = 4) {
        wait(seconds);
        EXPECT_EQ(state(), kRunningState);
        EXPECT_EQ(machine().gameInfo()->id, game);
        EXPECT_EQ(engineGame, game);
    }
    void expectTheHub() {
        wait(6);
        EXPECT_EQ(state(), kIdleState);
        EXPECT_FALSE(host::SandboxManager::instance()->hasGame);
        tapTeamGame("hill"), expectToPlay("hill", 2);
        leave(), wait(1);
        story();
    }
};

TEST_F(MeetingPlays, TheNextGameComesWhereverTheLastOneWas) {
    for (const Act& beginning : beginnings)
        for (const Act& end : ends)
            for (const int frames : {0, 1, 2, 3, 4, 5, 6, 8, 12, 22, 30}) {
                SCOPED_TRACE(stage::format("{0}, {1} after {2} frames", beginning.what, end.what, frames));
                beginning.go(), wait(0.05 * frames);
                end.go();
                tapTeamGame("hill"), expectToPlay("hill", 2);
                EXPECT_FALSE(settings::setting().IsLANConnectClientPlayer);
                leave(), wait(0.5);
                ASSERT_EQ(state(), kIdleState);
                ASSERT_EQ(lastOfShell(), "shell MsgGameStop");
            }
}

TEST_F(MeetingPlays, WhoeverLeavesComesToTheHubFromAnywhere) {
    for (const Act& beginning : beginnings)
        for (const int frames : {1, 2, 3, 4, 5, 6, 8, 12, 22, 30}) {
            SCOPED_TRACE(stage::format("{0} after {1} frames", beginning.what, frames));
            beginning.go(), wait(0.05 * frames);
            leave(), wait(1);
            ASSERT_EQ(state(), kIdleState);
            EXPECT_EQ(lastOfShell(), "shell MsgGameStop");
            wait(2);
            ASSERT_EQ(state(), kIdleState) << "it begins all the same";
            story();
        }
}

TEST_F(MeetingPlays, TheHostShellHearsThatAGameEndsWithItsPlayer) {
    auto signInAnother = [this, player = 0]() mutable { // while the former one is still there
        shell.send("msg_native_login",
                   stage::format(R"({{"token":"key","userInfo":{{"userID":"{0}"}},"svrInfo":{{}}}})", ++player));
        wait(1);
        return lastOfShell();
    };
    EXPECT_EQ(signInAnother(), "") << "nobody has played";
    for (const Act& beginning : beginnings)
        for (const int frames : {2, 5, 8, 30}) {
            SCOPED_TRACE(stage::format("{0} after {1} frames", beginning.what, frames));
            beginning.go(), wait(0.05 * frames);
            backend.requests.clear();
            EXPECT_EQ(signInAnother(), "shell MsgGameStop");
            EXPECT_THAT(backend.requests, testing::Not(testing::Contains("leaveGameV1"))) << "in nobody's name";
            ASSERT_EQ(state(), kIdleState);

            beginning.go(), wait(0.05 * frames);
            LoginManager::Instance()->DoLogoutFinish(), wait(1);
            EXPECT_FALSE(machine().OnBackClick()) << "there is nothing to cancel";
            story();
            EXPECT_EQ(signInAnother(), "") << "it sees a logout by itself";
        }
    ask<CheckLastPlayGameEvent>(), wait(1);
    EXPECT_FALSE(machine().OnBackClick()) << "there was none";
}

TEST_F(MeetingPlays, TheLastWishOfAFrameCounts) {
    for (const Act& beginning : std::span(beginnings).subspan(3)) { // the host shell's come with the next frame
        SCOPED_TRACE(beginning.what);
        beginning.go(), accept("hill"), expectToPlay("hill");
        leave(), wait(1);
    }
}

// Also while it enters its room.
TEST_F(MeetingPlays, ATeamGameGivesWayToWhateverThePlayerAccepts) {
    for (const auto& accepted : {+[] { accept("hill"); }, +[] { join("hill"); }})
        for (int frames = 38; frames < 50; ++frames) {
            SCOPED_TRACE(frames);
            tapTeamGame("cave"), wait(0.05 * frames);
            accepted(), expectToPlay("hill", 2);
            leave(), wait(1);
        }
}

// Two seconds longer than anybody waits for it. The player may want the same game once more.
TEST_F(MeetingPlays, TheEngineMayStillBeLeavingTheLastGame) {
    engine->leaveGamesIn(140);
    for (const Act& next : seats)
        for (const char* last : {"hill", "cave"})
            for (const int seconds : {0, 4, 6, 8}) {
                SCOPED_TRACE(stage::format("{0}, {1} seconds after {2}", next.what, seconds, last));
                tapSquadGame(last), wait(1), story();
                leave(), wait(seconds);
                next.go(), expectToPlay("cave", 12);
                EXPECT_EQ(backend.rooms.seat(), "cave");
                EXPECT_EQ(std::ranges::count(story(), "shell MsgGameStop"), seconds > 5);
                leave(), wait(8);
                EXPECT_EQ(state(), kIdleState);
                EXPECT_EQ(lastOfShell(), "shell MsgGameStop");
            }
}

TEST_F(MeetingPlays, TheMenusLateAnswerIsNotForTheNextGame) {
    for (const bool matched : {false, true}) { // else the menu names no game either
        matched ? tapTeamGame("hill") : tapSquadGame("hill"), wait(1);
        backend.treat("leavegame", {.delay = 3});
        app::UIMenu::instance()->OnQuitGame();
        accept("cave"), wait(2.5);
        expectToPlay("cave", 6);
        EXPECT_EQ(backend.rooms.seat(), "cave");
        leave(), wait(1);
    }
}

TEST_F(MeetingPlays, WhatTheEngineCannotPrepareIsRefused) {
    engine->answer("sAsyncPrepareGame", {{preloadFailed}});
    backend.treat("joinGameV2", {.delay = 2});
    accept("hill"), wait(1);
    EXPECT_EQ(dialog(), "20020100");
    leave(), expectTheHub();

    engine->answer("postLoadGame", {{left}}); // by itself
    tapTeamGame("hill"), wait(2);
    EXPECT_EQ(dialog(), "20020100");
    leave(), expectTheHub();
}

TEST_F(MeetingPlays, ALostRequestIsSentAgain) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"matchready", [this] { tapTeamGame("cave"); }},
        {"assignment", [this] { tapTeamGame("cave"); }},
        {"roomInfo", [this] { tapSquadGame("cave"); }},
        {"pollJoinGame", [] { join("cave"); }},
    };
    for (const auto& [request, begin] : cases) {
        SCOPED_TRACE(request);
        backend.treat(request, {.lost = true});
        begin(), expectToPlay("cave", 16);
        leave(), wait(1);
    }
}

TEST_F(MeetingPlays, ARoomWithoutAGameIsNotReadyYet) {
    platform.network = [network = platform.network, first = true](const auto& request, auto answer) mutable {
        const bool isPoll = stage::asText(request.body).find("pollJoinGame") != std::string_view::npos;
        if (!isPoll || !std::exchange(first, false)) return network(request, answer);
        stage::HttpResult result{.status = 200};
        stage::append(result.body,
                      stage::asBytes(R"({"data":{"pollJoinGame":{"version":1},"roomInfo":{"roomID":"r"}}})"));
        answer(result);
    };
    join("cave"), expectToPlay("cave");
}

TEST_F(MeetingPlays, ConnectionsInTheLocalNetworkFailForThemselves) {
    engineSays(notConnected), wait(0.2);
    EXPECT_THAT(story(), IsEmpty()) << "the hub shows on";
    tapSquadGame("cave"), wait(0.2);
    engineSays(notConnected), expectToPlay("cave"); // it was another player's
    engineSays(notConnected), expectToPlay("cave");

    engineSays(connecting), engineSays(notConnected); // the game is being left for it
    expectTheHub();
    tapSquadGame("cave"), wait(0.2);
    engineSays(connecting), expectToPlay("cave"); // the player wants this one
    EXPECT_FALSE(settings::setting().IsLANConnectClientPlayer);
}

// A request to leave names no game: a late one would take the next seat. So that is asked for when it is answered.
TEST_F(MeetingPlays, ALateLeaveTakesNoNewSeat) {
    const auto failAt = [this](const char* step, int event) { engine->answer(step, {{event}}), tapSquadGame("hill"); };
    const auto loseLine = [this](int reason) { tapSquadGame("hill"), wait(1), engineSays(10, reason), wait(0.5); };
    const auto giveUp = [this](double seconds) { wait(seconds), machine().OnBackClick(); };
    const Act ways[] = {
        {"left", [&] { tapSquadGame("hill"), wait(1), leave(); }},
        {"given up while a place is asked for", [&] { tapSquadGame("hill"), giveUp(0.1); }},
        {"given up while a room is looked for", [&] { tapSquadGame("cave"), giveUp(0.4); }},
        {"given up while a room is joined", [&] { join("cave"), giveUp(0.4); }},
        {"given up during a match", [&] { tapTeamGame("cave"), giveUp(0.4); }},
        {"given up while it begins", [&] { engine->answer("postPlayGameInRoom", {}), join("hill"), giveUp(1); }},
        {"given up on the way to a home",
         [&] { ask<TeleportToHomeEvent>([](auto& event) { event.hostID = "bob"; }), giveUp(0.2); }},
        {"not loaded", [&] { failAt("postLoadGame", preloadFailed), wait(0.5); }},
        {"not begun", [&] { failAt("postPlayGameInRoom", 8), wait(0.5); }},
        {"full", [&] { tapSquadGame("boat"), wait(0.2); }},
        {"a lost line", [&] { loseLine(103), leave(); }},
        {"thrown out", [&] { loseLine(4), leave(); }},
    };
    for (const Act& way : ways)
        for (const Act& next : seats) {
            SCOPED_TRACE(stage::format("{0}, then {1}", way.what, next.what));
            for (int i = 0; i < 2; ++i) backend.treat("leaveGameV1", {.delay = 1});
            way.go(), wait(0.2);
            next.go(), expectToPlay("cave", 6);
            EXPECT_EQ(backend.rooms.seat(), "cave");
            backend.treatWell();
            leave(), wait(1);
        }
}

// At most the 5 seconds that a leave has, and as long as he wants that game.
TEST_F(MeetingPlays, WhoeverWaitsForASeatMayStillGoBack) {
    for (const Act& next : seats)
        for (const bool goesBack : {true, false}) {
            SCOPED_TRACE(stage::format("{0} {1}", next.what, goesBack));
            backend.treat("leaveGameV1", {.lost = true});
            tapSquadGame("hill"), wait(0.4), machine().OnBackClick();
            next.go(), wait(4.5);
            EXPECT_EQ(backend.rooms.seat(), "hill") << "no other was asked for";
            backend.requests.clear();
            if (goesBack) {
                EXPECT_TRUE(machine().OnBackClick());
                wait(2);
                EXPECT_EQ(state(), kIdleState);
                EXPECT_EQ(lastOfShell(), "shell MsgGameStop");
                EXPECT_THAT(backend.requests, testing::ElementsAre("leaveGameV1"));
                continue;
            }
            expectToPlay("cave");
            leave(), wait(1);
        }
}

} // namespace
