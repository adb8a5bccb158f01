/*
 * Posts requests to the sandbox manager and checks which call to the engine the next update makes
 * of them, then plays the engine's events back and checks which handlers hear them. A posted
 * request waits for an update, and leaving a game drops what still waits. After a game is left,
 * the manager waits for the engine's word, event 11, but not without end. Events can thus arrive
 * late and belong to a former game, and much of the code here is about telling those apart from
 * news of the present one.
 */
#include "host/sandbox_test.h"
#include "settings/setting.h"
#include "stage/core/error.h"

namespace {

using namespace host;
using namespace settings;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class PlayRequests : public SandboxTest {
protected:
    PlayRequests() {
        // The scene must stand before the first request, as sandbox() is the manager in it.
        startScene();
        game.id = "7";
        game.assetID = "asset";
        room.roomID = "room";
        room.roomToken = "secret";
    }

    // What the next update asks of the engine: the request alone.
    std::vector<std::string> requests() {
        // Empties the list of earlier calls, so that only those of this one step are returned. The
        // sendCommand calls are input that goes out with the frames and would hide the request.
        calls();
        step();
        auto names = calls();
        std::erase_if(names, [](const std::string& name) { return name.starts_with("sendCommand"); });
        return names;
    }

    records::GameInfo game;
    records::PlayerHubRoomInfo room;
};

TEST_F(PlayRequests, OneAFrameInAFixedOrder) {
    // Posted in the reverse of the order in which they go out: prepare, play, load, reconnect. The
    // order of posting therefore does not matter. Preparing a game shows up as receiveFlatbuffer.
    sandbox().PostLANReconnectPlayGame();
    sandbox().PostLoadGame(game, false);
    sandbox().PostPlayGame(game, room);
    sandbox().PostPrepareGame(game);
    EXPECT_THAT(requests(), ElementsAre("receiveFlatbuffer"));
    EXPECT_THAT(requests(), ElementsAre("postPlayGameInRoom"));
    EXPECT_THAT(requests(), ElementsAre("postLoadGame"));
    EXPECT_THAT(requests(), ElementsAre("postLANReconnectPlayGame"));
    EXPECT_THAT(requests(), IsEmpty());

    // Playing alone replaces the room, and is nothing to ask for, but takes its turn.
    sandbox().PostPlayGame(game, room);
    sandbox().PostPlayGame(game);
    sandbox().PostLoadGame(game, true);
    // This empty update is the turn of the game played alone; the load request has to wait one
    // update longer for it.
    EXPECT_THAT(requests(), IsEmpty());
    EXPECT_THAT(requests(), ElementsAre("postLoadGame"));
}

TEST_F(PlayRequests, AStartedGameHoldsBackAllButTheReconnection) {
    sandbox().PostStartGame();
    // Posted first and yet sent last: while a game is started the load request waits, and
    // GameStopped lets it go. The reconnection passes in the meantime.
    sandbox().PostLoadGame(game, false);
    sandbox().PostLANReconnectPlayGame();
    EXPECT_THAT(requests(), ElementsAre("onMirelRuntimeReady"));
    EXPECT_THAT(requests(), ElementsAre("postLANReconnectPlayGame"));
    EXPECT_THAT(requests(), IsEmpty());
    sandbox().GameStopped();
    EXPECT_THAT(requests(), ElementsAre("postLoadGame"));

    sandbox().PostStartGame();
    sandbox().PostPrepareGame(game);
    sandbox().PostPlayGame(game, room);
    // Cancelling drops the two requests that were held back, so nothing follows the cancellation
    // itself.
    sandbox().CancelPlayGame();
    EXPECT_THAT(requests(), ElementsAre("cancelPlayGame"));
    EXPECT_THAT(requests(), IsEmpty());
}

TEST_F(PlayRequests, ATestClientStartsWithItsOwnNames) {
    // With isLocalTest set, the token, the user and the name from the settings have to reach the
    // engine before it is told that the runtime is ready.
    setting().isLocalTest = true;
    setting().localUserId = "u1";
    setting().localClientName = "Ann";
    setting().localTestMap = "hills";
    setting().localRoomToken = 5;
    sandbox().PostStartGame();
    EXPECT_THAT(requests(), ElementsAre("postInitPlayerSandbox", "setRoomToken", "setUserId", "setNickname",
                                        "onMirelRuntimeReady"));
    sandbox().GameStopped();
    sandbox().PostStartGame();
    // The engine is told of the ready runtime at the first start only, not again when a second
    // game starts.
    EXPECT_THAT(requests(), testing::Not(Contains("onMirelRuntimeReady")));
}

TEST_F(PlayRequests, WhoeverLeftTheGameNeedsItNoMore) {
    sandbox().PostPrepareGame(game);
    sandbox().PostPlayGame(game, room);
    sandbox().PostLoadGame(game, false);
    // A game can switch the updates off, but leaving it must work all the same, or the player
    // could not get out.
    sandbox().enableSandboxUpdate = false; // as the game may have wished
    sandbox().QuitToPlayerHub();
    EXPECT_THAT(requests(), ElementsAre("quitCurrentGame"));
    for (int i = 0; i < 3; ++i) EXPECT_THAT(requests(), IsEmpty());

    sandbox().PostStartGame();
    // After quitting, the next start sets the player sandbox up anew before it reports the runtime
    // as ready.
    EXPECT_THAT(requests(), ElementsAre("postInitPlayerSandbox", "onMirelRuntimeReady"));
}

TEST_F(PlayRequests, OneGameIsLeftBeforeTheNextIsAskedFor) {
    std::string heard;
    sandbox().loadGameSuccessHandler.add([&](const auto&) { heard += "loaded "; });
    sandbox().sandboxQuitHandler.add([&](const auto&) { heard += "left "; });
    sandbox().QuitToPlayerHub();
    requests();
    // With no game to wait for, the quit handler is told within the next update and no request
    // goes to the engine.
    EXPECT_EQ(heard, "left ") << "there was nothing to leave";

    heard.clear();
    sandbox().PostPrepareGame(game);
    requests();
    // Cancelling twice must make one request. The load posted afterwards is dropped, since the
    // game is already being left.
    for (int i = 0; i < 2; ++i) sandbox().CancelPlayGame();
    sandbox().PostLoadGame(game, false); // too late
    EXPECT_THAT(requests(), ElementsAre("cancelPlayGame"));
    sandbox().enableSandboxUpdate = false;   // as the game may wish on its way out
    sandbox().OnPlayGameCallback(4, 0, "7"); // of the former one
    EXPECT_THAT(requests(), IsEmpty());
    EXPECT_EQ(heard, "");
    // A leap of the clock by an hour must not use up the wait for the engine, or a phone that
    // wakes would give up at once. Only the time that the app steps through does so.
    platform.clock.setRealTime(platform.clock.realTime() + 3600); // the phone sleeps
    EXPECT_THAT(requests(), IsEmpty());
    EXPECT_EQ(heard, "");
    app.step(6); // it never says so
    EXPECT_EQ(heard, "left ");
    EXPECT_THAT(requests(), IsEmpty());
    sandbox().PostPrepareGame(game);
    EXPECT_THAT(requests(), ElementsAre("receiveFlatbuffer"));
    heard.clear();
    // The former game still owes its event 11, so the first one is taken as its own and the second
    // as that of the new game.
    sandbox().OnPlayGameCallback(11, 0, "7"); // now it does, of the former one
    EXPECT_EQ(heard, "");
    sandbox().OnPlayGameCallback(11, 0, "7");
    EXPECT_EQ(heard, "left ");
}

// It needs longer to leave one than anybody waits for it.
TEST_F(PlayRequests, WhatTheEngineTellsTooLateIsOfNoOtherGame) {
    // The same codes as in the table of events further down, given names for the ones used here.
    constexpr int downloading = 0, loaded = 4, playing = 9, lineLost = 10, left = 11;
    std::string heard;
    sandbox().sandboxQuitHandler.add([&](const auto&) { heard += "left "; });
    sandbox().networkCloseHandler.add([&](const auto&) { heard += "closed "; });
    const auto ask = [&](const char* id) {
        game.id = id;
        sandbox().PostPrepareGame(game);
        EXPECT_THAT(requests(), ElementsAre("receiveFlatbuffer"));
    };
    // Leaves a game and lets the wait run out, so that the handler hears "left" without a word
    // from the engine. The engine's own event 11 for that game is then still to come.
    const auto leaveLate = [&] {
        sandbox().QuitToPlayerHub();
        requests();
        app.step(6);
        EXPECT_EQ(std::exchange(heard, ""), "left ");
    };
    // Returns what the handlers heard of these events and empties it, so each call is judged by
    // itself.
    const auto tell = [&](const char* id, std::initializer_list<int> codes) {
        for (const int code : codes) sandbox().OnPlayGameCallback(code, 0, id);
        return std::exchange(heard, "");
    };

    // Two games are left with their endings still owed. News of the first must neither reach a
    // handler nor make it look as if there were a game.
    ask("a"), leaveLate();
    ask("b"), leaveLate();
    EXPECT_EQ(tell("a", {loaded, playing}), "");
    EXPECT_FALSE(sandbox().hasGame);
    ask("c");
    // While c is the present game, the endings of a and b are both passed over, although they come
    // in between its own events. Only the ending of c is heard.
    EXPECT_EQ(tell("c", {downloading}) + tell("a", {lineLost, left}) + tell("c", {playing}) + tell("b", {left}), "");
    EXPECT_EQ(tell("c", {left}), "left ");

    ask("a"), leaveLate(), ask("b");
    // Events without a name go by count: the first ending pays for the former game a, the second
    // belongs to b.
    EXPECT_EQ(tell("", {downloading, left}), "") << "without a name";
    EXPECT_EQ(tell("", {left}), "left ");

    // The same game is asked for again, so the name cannot tell the two apart. An ending that
    // comes before any sign of playing is put down to the former one.
    ask("a"), leaveLate(), ask("a");
    EXPECT_EQ(tell("a", {downloading, left, loaded}), "");
    EXPECT_EQ(tell("a", {left}), "left ");
    ask("a"), leaveLate(), ask("a");
    // Playing has been reported, so the engine is already at the new game and the ending can only
    // be that one's.
    EXPECT_EQ(tell("a", {playing, left}), "left ") << "of the former one it never told";
    // Both the former and the present game are being left here, so one ending answers for the two,
    // and a further one is not heard.
    ask("a"), leaveLate(), ask("a"), sandbox().CancelPlayGame();
    EXPECT_EQ(tell("a", {left}), "left ") << "of either";
    EXPECT_EQ(tell("a", {left}), "");

    sandbox().hasBeenAsked(); // for a game that only the engine can name
    // The name is learned from the first event, "map". Its late ending can then be recognised
    // after another game has been asked for.
    tell("map", {loaded}), leaveLate(), ask("a");
    EXPECT_EQ(tell("a", {downloading}) + tell("map", {left}), "");
}

TEST_F(PlayRequests, NewsOfAGameThatIsLeftCountsForNothing) {
    int heard = 0;
    sandbox().networkCloseHandler.add([&](const auto&) { ++heard; });
    sandbox().playGameFailedHandler.add([&](const auto&) { ++heard; });
    // These are the codes of failures and of a closed connection. No game has been asked for, so
    // they must neither set hasGame nor bother the player with a message.
    for (const int code : {1, 3, 8, 10, 12}) {
        sandbox().OnPlayGameCallback(code, 0, "7");
        EXPECT_FALSE(sandbox().hasGame) << code;
    }
    EXPECT_EQ(heard, 0);
}

// Just when it is asked to play it, which it does all the same.
TEST_F(PlayRequests, AGameThatTheEngineGivesUpIsLeft) {
    std::string heard;
    sandbox().sandboxQuitHandler.add([&](const auto&) { heard += "left "; });
    sandbox().OnSandboxInited();
    const std::pair<const char*, std::function<void()>> rows[] = {
        {"receiveFlatbuffer", [this] { sandbox().PostPrepareGame(game); }},
        {"postLoadGame", [this] { sandbox().PostLoadGame(game, false); }},
        {"postPlayGameInRoom", [this] { sandbox().PostPlayGame(game, room); }},
        {"postLANReconnectPlayGame", [this] { sandbox().PostLANReconnectPlayGame(); }},
    };
    for (const auto& [request, post] : rows) {
        SCOPED_TRACE(request);
        sandbox().hasGame = true;
        post();
        // The ending is posted before the update that sends the request, so the two cross. The
        // manager then has to quit the game it has just asked for: one update sends
        // quitCurrentGame, and the handler hears of it in the next.
        engine->post(standin::PlayEvent{11, 0, "7"});
        EXPECT_THAT(requests(), ElementsAre(request));
        EXPECT_EQ(heard, "");
        EXPECT_THAT(requests(), ElementsAre("quitCurrentGame"));
        requests();
        EXPECT_EQ(heard, "left ");
        EXPECT_FALSE(sandbox().hasGame);
        heard.clear();
    }
}

TEST_F(PlayRequests, EachEventHasItsHandler) {
    std::string heard;
// Hangs a listener on the handler of every entry in SANDBOX_EVENTS, each writing its own name. An
// event that reached the wrong handler, or two of them, would spoil the comparison below.
#define EVENT(code, Class, Base, handler)                                                                              \
    sandbox().handler.add(                                                                                             \
        [&](const Class& event) { heard += stage::format("{0}({1}) of {2} ", #code, event.arg0, event.gameID); });
    SANDBOX_EVENTS(EVENT)
#undef EVENT
    const struct {
        // The rows run one after another on the same sandbox, so a row also meets the state that
        // those before it left.
        int code;
        const char* name;
    } rows[] = {
        {0, "kDownloadGame"},    {1, "kDownloadGameFailed"},     {2, "kDownloadGameSuccess"},   {3, "kLoadGameFailed"},
        {4, "kLoadGameSuccess"}, {5, "kReadingMapProgress"},     {6, "kPreloadProgress"},       {7, "kClientConnected"},
        {8, "kPlayGameFailed"},  {9, "kPlayGameSuccess"},        {10, "kNetworkClose"},         {12, "kPreloadFailed"},
        {11, "kQuitGame"},       {15, "kLANSendingMapProgress"}, {16, "kLANSendingMapSuccess"}, {13, "kStartLANConn"},
        {14, "kLANConnFailed"},
    };
    sandbox().OnSandboxInited();
    for (const auto& [code, name] : rows) {
        heard.clear();
        engine->post(standin::PlayEvent{code, 12, "7"});
        step();
        EXPECT_EQ(heard, std::string(name) + "(12) of 7 ");
    }
    heard.clear();
    // The known codes run from 0 to 16. The neighbours on both sides, 17 and -1, must be passed
    // over without a word to any handler.
    sandbox().OnPlayGameCallback(17, 0, "7");
    sandbox().OnPlayGameCallback(-1, 0, "7");
    EXPECT_EQ(heard, "");
}

TEST_F(PlayRequests, EventsReadTheirArgument) {
    auto orientation = eScreenOrientation::kPortrait;
    auto reason = eNetworkCloseReason::kNone;
    sandbox().playGameSuccessHandler.add([&](const auto& event) { orientation = event.screenOrientation; });
    sandbox().networkCloseHandler.add([&](const auto& event) { reason = event.reason; });
    sandbox().OnPlayGameCallback(9, 8, "7");
    EXPECT_EQ(orientation, eScreenOrientation::kLandscapeRight);
    lines.clear();
    // 5 is no value of the enum. The event is delivered all the same, with kLandscapeSensor in its
    // place and a line in the log.
    sandbox().OnPlayGameCallback(9, 5, "7");
    EXPECT_EQ(orientation, eScreenOrientation::kLandscapeSensor);
    EXPECT_THAT(lines, Contains("0 value : 5 cannot convert to enum eScreenOrientation."));
    sandbox().OnPlayGameCallback(10, 102, "7");
    EXPECT_EQ(reason, eNetworkCloseReason::kClientConnectTimeout);
}

TEST_F(PlayRequests, AHandlerThatThrowsDoesNotReachTheEngine) {
    sandbox().OnSandboxInited();
    sandbox().playGameSuccessHandler.add([](const auto&) { throw stage::Error("a broken screen"); });
    engine->post(standin::PlayEvent{9, 12, "7"});
    step();
    EXPECT_THAT(engineLog(), HasSubstr("a broken screen"));
    calls();
    // The next frame must still send its commands, which shows that the error stopped neither the
    // update nor the manager.
    step();
    EXPECT_THAT(calls(), Contains("sendCommandTouchReset"));
}

} // namespace
