// Who may ask for a game, and what becomes of it.
#include "app/play/mirel_play_game_manager.h"
#include "app/play/play_flow_test.h"
#include "app/shell/sandbox_sdk.h"
#include "bindings/host_api/classes.h"
#include "protocol/messages.h"

namespace {

using namespace testing;
using enum ::app::ePlayGameStateEnum;

// Requests come in here by three ways: as messages and taps of the host shell, by name through
// call(), and as events of the engine through want(). What became of them is read from state(),
// machine(), hub() and story().
class RequestsToPlay : public PlayFlowTest {
protected:
    // The host shell calls by name, without the engine.
    static void call(const char* request, const std::string& info) {
        stage::sendToScene(::app::SandboxSDK::Instance()->object()->name, request, info);
    }
    // The engine's callbacks take this instance as their first argument.
    void* api() const { return engine::ssMirelApi::_instance().__Instance(); }

    // Somebody has begun to play the game already, and takes the player along.
    std::string tokenFor(const std::string& game) {
        // The rooms are asked directly, with the input of a playTeamGame request, so the player's
        // own flow does not move.
        const auto input = stage::Json::object({{"input", stage::Json::object({{"gameID", game}})}});
        return backend.rooms.answer("playTeamGame", input)["businessToken"].as<std::string>();
    }
    // The engine wants something to be played.
    template <class Data> void want(protocol::FlatBufferBuilder& builder, protocol::Offset<Data> data) const {
        // The tag is taken from the type of the data, so the two cannot disagree in the event.
        const auto kind = protocol::sPlayGameEventDataTraits<Data>::enum_value;
        const auto bytes = protocol::finish(builder, protocol::CreatesPlayGameEvent(builder, kind, data.Union()));
        engine->post(standin::Bytes(bytes.begin(), bytes.end()));
    }
    void wantGame(const char* id, const char* roomHost) const {
        protocol::FlatBufferBuilder builder;
        // A FlatBuffers table cannot be begun while another is being built, so room and game are
        // finished first, then the play, and the event around it last in want().
        const auto room = protocol::CreatesConnectRoomInfoDirect(builder, roomHost, "key", nullptr, "r1");
        const auto game = protocol::CreatesOnlineGameDirect(builder, id, nullptr, "map");
        want(builder, protocol::CreatesPlayOnlineGame(builder, game, room));
    }
};

TEST_F(RequestsToPlay, WhatIsIncompleteIsAnsweredWithAnError) {
    // Each request lacks one thing: the team game its id, the squad game its squadID, the
    // homestead its owner and the room its roomID. The last is not JSON at all and gets the same
    // answer as the first, so that line is expected twice.
    tap("play_team_game", "");
    tap("play_squad", "hill");
    tap("play_homestead", "hill");
    shell.send("msg_native_join_room", R"({"roomInfo":{"gameID":"hill","assetID":"hill-map"}})");
    call("onNativePlayTeamGame", "no json");
    wait(1);
    EXPECT_THAT(story(), UnorderedElementsAre("shell MsgGameOnError msg_native_play_team_game : data invalid. ",
                                              "shell MsgGameOnError msg_native_play_squad : data invalid. ",
                                              "shell MsgGameOnError msg_native_play_homestead : data invalid. ",
                                              "shell MsgGameOnError join room data invalid",
                                              "shell MsgGameOnError msg_native_play_team_game : data invalid. "));
    EXPECT_EQ(state(), kIdleState);
}

TEST_F(RequestsToPlay, AllKindsLeadIntoTheirGame) {
    // Appended to the fields that tap() writes, hence the comma in front. The token belongs to a
    // play that was begun before the loop.
    const std::string begun = R"(,"businessToken":")" + tokenFor("hill") + R"(")";
    const std::function<void()> requests[] = {
        [this] { tapSquadGame("hill"); },
        [this] { tap("play_homestead", "hill", R"(,"homesteadOwnerID":"bob")"); },
        [this] {
            shell.send("msg_native_join_room",
                       R"({"roomInfo":{"gameID":"hill","assetID":"hill-map","roomID":"hill-room"}})");
        },
        [&] { tap("tick_room", "hill", begun); },
    };
    // The elements are taken by reference because their addresses count: the distance to the start
    // of the array is the index in the trace, and requests + 1 is the homestead, the only one for
    // which isHomesteadGame may be set.
    for (const auto& request : requests) {
        SCOPED_TRACE(&request - requests);
        request();
        wait(3);
        EXPECT_EQ(state(), kRunningState);
        EXPECT_EQ(machine().roomInfo()->roomID, "hill-room");
        EXPECT_EQ(hub().isHomesteadGame, &request == requests + 1);
        leave();
        wait(1);
    }
}

TEST_F(RequestsToPlay, TheScreenLiesAndStaysOnUntilTheGameIsLeft) {
    const std::function<void()> requests[] = {
        [this] { tapTeamGame("hill"); },
        [this] { tapSquadGame("hill"); },
        [this] { wantGame("hill", "1.2.3.4:99"); },
    };
    // Begins upright, so that a turned screen can only come from the game. Each round has to end
    // upright again, since the next one relies on it.
    platform.screen.setOrientation(stage::Orientation::portrait);
    for (const auto& request : requests) {
        SCOPED_TRACE(&request - requests);
        // Progress without an end keeps the game in its preparation, so the screen is checked
        // before anything runs.
        engine->answer("sAsyncPrepareGame", {{0, 50}}); // it takes its time
        request();
        wait(1);
        EXPECT_NE(platform.screen.orientation(), stage::Orientation::portrait);
        EXPECT_TRUE(platform.services.keepsScreenOn);
        leave();
        wait(1);
        EXPECT_FALSE(platform.services.keepsScreenOn);
        EXPECT_EQ(platform.screen.orientation(), stage::Orientation::portrait);
    }
    tapTeamGame("hill");
    wait(1);
    // Set only now, when "hill" has had its time to start, so it is "cave" that hangs in its
    // preparation. Leaving "hill" must not give the screen free while "cave" still needs it.
    engine->answer("sAsyncPrepareGame", {{0, 50}});
    accept("cave"); // the end of one game begins the next
    wait(1);
    EXPECT_NE(platform.screen.orientation(), stage::Orientation::portrait);
    EXPECT_TRUE(platform.services.keepsScreenOn);
}

TEST_F(RequestsToPlay, NewerGamesAreLeftToTheHostShell) {
    // Emptied so that the answer to this request is the only message that ElementsAre finds.
    shell.told.clear();
    shell.send("msg_native_play_squad",
               R"({"squadID":"s1","gameInfo":{"id":"hill","assetID":"a","assetInfo":{"archiveVersion":95}}})");
    wait(1);
    EXPECT_THAT(shell.told, ElementsAre(StartsWith("msg_game_incompatible {\"game\":{\"id\":\"hill\"")));
    // Besides that one message nothing happens: no start is told to the host shell, and neither
    // engine nor backend is asked for anything.
    EXPECT_THAT(story(), IsEmpty());
}

TEST_F(RequestsToPlay, TheHostShellMayCallByName) {
    const std::string game = R"({"id":"hill","assetID":"hill-map"})";
    // The same call understands two forms: a list with gameDetail and uiStack in objects of their
    // own, and a single object with gameInfo.
    for (const std::string& info :
         {R"([{"gameDetail":)" + game + R"(},{"uiStack":[{"page":"p"}]}])", R"({"gameInfo":)" + game + "}"}) {
        call("onNativePlayTeamGame", info);
        wait(2);
        EXPECT_EQ(state(), kRunningState) << info;
        leave();
        wait(1);
    }
    call("onNativePlaySquad", R"({"squadID":"s1","gameInfo":)" + game + "}");
    wait(2);
    EXPECT_EQ(state(), kRunningState);
}

TEST_F(RequestsToPlay, TheEngineBringsTheRoomOfItsGames) {
    // The room comes along with the event, so the story has no search for one. The backend hears
    // of the game only when it has loaded.
    wantGame("hill", "1.2.3.4:99");
    wait(1);
    EXPECT_THAT(story(),
                ElementsAre("shell MsgGameStart", "engine sAsyncPrepareGame", "engine postLoadGame hill",
                            "engine postPlayGameInRoom hill", "shell MsgGameRunning", "backend playGameOnLoadFinish"));
    // The port is the part of the room's host after the colon, 99 here. "nowhere" below has no
    // such part, and that request ends in the error dialog.
    EXPECT_EQ(machine().roomInfo()->roomPort, 99);
    wantGame("cave", "nowhere"); // from inside the game
    wait(1);
    EXPECT_THAT(story(), Contains("shell DialogMessage 20020100"));
}

TEST_F(RequestsToPlay, TheEngineOpensTheWardrobe) {
    const auto openWardrobe = [this] {
        protocol::FlatBufferBuilder builder;
        want(builder, protocol::CreatesPlayLocalSmapDirect(builder, "avatar_setting"));
        wait(1);
        EXPECT_EQ(state(), kRunningState);
        EXPECT_TRUE(hub().isSmapLocalMode());
    };
    openWardrobe();
    EXPECT_THAT(story(), ElementsAre(EndsWith("WardrobePlaceHolder_place_b.scene")));
    leave();
    wait(1);
    // A local game has no room, so no leaveGameV1 goes to the backend, unlike after a team game.
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "shell MsgGameStop"));

    for (const double seconds : {0.6, 3.}) { // on his way into a game, and in it
        accept("cave");
        wait(seconds);
        openWardrobe();
        // The accepted game had a seat under its id. It must be given back when the wardrobe
        // opens, not only when the player leaves.
        EXPECT_EQ(backend.rooms.seat(), "") << "the backend has no part in it";
        leave();
        wait(1);
    }
}

TEST_F(RequestsToPlay, ATeamGameCanBeLeftForAnother) {
    tapTeamGame("hill");
    wait(1);
    const std::string token = tokenFor("cave");
    // Reads away the lines of the first game, so that those checked below belong to the change
    // alone.
    story();
    engine->callbacks().ssMirelApi.prepareTeleporting(api(), "cave", "cave-map", "", "", token.c_str());
    wait(4);
    EXPECT_EQ(machine().gameInfo()->id, "cave");
    EXPECT_EQ(machine().gameInfo()->name, "Cave") << "its menu has no title";
    // The host shell must not hear of a stop between the two games, although the engine quits the
    // first one.
    EXPECT_THAT(story(), AllOf(Contains("engine quitCurrentGame"), Contains("engine postPlayGameInRoom cave"),
                               Not(Contains("shell MsgGameStop"))));

    // Entering again has to lead to the game of the teleport, not to "hill", which was tapped
    // first.
    engine->callbacks().ssMirelApi.reenterGame(api());
    wait(4);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_THAT(story(), Contains("engine postPlayGameInRoom cave"));
}

TEST_F(RequestsToPlay, AHomesteadIsLookedForThreeTimes) {
    // Goes straight to the machine, past host shell and engine, and begins with the question about
    // the user.
    const auto visit = [] {
        const auto home = std::make_shared<records::TeleportToHomeEvent>();
        home->hostID = "bob";
        machine().transit(kUserInfoState, home);
    };
    const client::Backend::Treatment noWay{.cutOff = true};
    for (const char* request : {"queryUserInfo", "game"}) {
        SCOPED_TRACE(request);
        // One treatment serves one request, so three of them spoil all three tries.
        for (int i = 0; i < 3; ++i) backend.treat(request, noWay);
        visit();
        wait(5.9);
        // Two tries fall within the first 5.9 seconds and the third before 6.4. The first count
        // has emptied the story, so the second finds just the one new line. After it the visit is
        // given up.
        EXPECT_EQ(std::ranges::count(story(), stage::format("backend {0}", request)), 2);
        wait(0.5);
        EXPECT_EQ(std::ranges::count(story(), stage::format("backend {0}", request)), 1);
        EXPECT_EQ(state(), kIdleState);
        wait(5);
    }
    // Without an answer the visit hangs at its first question. Leaving must end it all the same,
    // and the host shell must be told.
    backend.treat("queryUserInfo", {.lost = true});
    visit();
    wait(1);
    leave();
    wait(1);
    EXPECT_EQ(state(), kIdleState);
    EXPECT_EQ(lastOfShell(), "shell MsgGameStop");

    // A leave that gets no answer must not keep the visit from its game.
    backend.treat("leaveGameV1", {.lost = true});
    visit();
    wait(8);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(machine().roomInfo()->homesteadOwnerID, "bob");
}

} // namespace
