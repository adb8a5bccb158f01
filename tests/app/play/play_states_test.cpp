/*
 * Drives the play state machine from the hub into games, rooms and homesteads and back, with a
 * scripted backend, engine and host shell around it. A test first arranges answers with
 * backend.treat or engine->answer, then raises a wish with play, join, accept, tap or ask, and
 * lets time pass with wait. Afterwards it compares the machine's state with what the shell and
 * engine were told (story), what the backend was asked (asked) and which seat it holds. Both story
 * and asked start afresh once read, so the order of reads decides which stretch of time a check
 * covers. Many tests end in expectBackInTheHub, which proves that nothing of the old play lingers.
 */
#include "app/backend/graph_query.h"
#include "app/play/play_flow_test.h"
#include "app/play/play_game_network_close_state.h"
#include "app/play/prepare_game_state.h"
#include "app/play/starting_states.h"
#include "app/screens/game_network_close.h"
#include "app/screens/play_game_panel.h"
#include "app/screens/ui_player_hub_message.h"
#include "app/texts/localization_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"

namespace {

using namespace ::app;
using namespace records;
using enum ePlayGameStateEnum;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class PlayStates : public PlayFlowTest {
protected:
    // Hands over the requests since the last call and leaves the list empty. A call whose result
    // is dropped therefore just discards the past, so that the next check sees new requests alone.
    std::vector<std::string> asked() { return std::exchange(backend.requests, {}); }
    // Dereferences both the game info and its id, so call it only while the machine has a game.
    std::string played() const { return *machine().gameInfo()->id; }

    // The hub shows again, and whatever is asked for next begins.
    void expectBackInTheHub() {
        wait(6); // what a message or a silent backend takes at most
        EXPECT_EQ(state(), kIdleState);
        // Looks at the story since it was last read. A test that reads it just before calling this
        // demands that the message comes within the six seconds above.
        EXPECT_THAT(story(), Contains("shell MsgGameStop"));
        // A second game serves as the probe: if a late answer or an old engine job were still
        // around, cave would not be loading after half a second. Treatments left over for
        // playTeamGame or roomInfo would hit this play too.
        play<PlayTeamGameEvent>("cave"), wait(0.5);
        EXPECT_EQ(state(), kTickRoomInfoState);
        EXPECT_THAT(story(), Contains("engine postLoadGame cave"));
        // Ends the probe and empties the story, so the caller can go on from an idle hub. The
        // requests are not emptied; call asked() for that.
        cancel(), wait(1);
        story();
    }
};

// After the fourth failed try the machine sends leaveGameV1 and goes idle by itself.
TEST_F(PlayStates, ATeamGameIsAskedForFourTimes) {
    // Cut-off requests and refusals marked retryable draw on the same four tries. Each treatment
    // is used up by one request, so the four below leave none for the probe in expectBackInTheHub.
    const client::Backend::Treatment noWay{.cutOff = true}, notNow{.error = 500, .retryable = true};
    for (const auto& treatment : {noWay, notNow, notNow, noWay}) backend.treat("playTeamGame", treatment);
    play<PlayTeamGameEvent>("hill");
    wait(0.4);
    // At 0.4 seconds the cut-off first try has not been repeated yet. The two refusals in the
    // middle then add no pause, so the other three tries and the leave all fit into the next 0.4
    // seconds.
    EXPECT_THAT(asked(), ElementsAre("playTeamGame"));
    wait(0.4);
    EXPECT_THAT(asked(), ElementsAre("playTeamGame", "playTeamGame", "playTeamGame", "leaveGameV1"))
        << "a refusal costs no time";
    EXPECT_EQ(state(), kIdleState);
    EXPECT_THAT(story(), Not(Contains("shell MsgGameStop"))) << "the player still reads why";
    expectBackInTheHub();
}

// Two limits follow each other: the tries to get into the room, then the time spent polling for
// it.
TEST_F(PlayStates, ARoomIsAskedForThreeTimesAndWaitedForSixMinutes) {
    for (int i = 0; i < 2; ++i) backend.treat("joinGameV2", {.cutOff = true});
    // More cut-offs than polls can happen in six minutes, so that no poll gets through before the
    // time is up.
    for (int i = 0; i < 400; ++i) backend.treat("pollJoinGame", {.cutOff = true});
    join("hill");
    wait(0.9);
    // One request by 0.9 seconds and one more by 1.9. The third, which has no treatment left,
    // succeeds and starts the polling.
    EXPECT_THAT(asked(), ElementsAre("joinGameV2"));
    wait(1);
    EXPECT_THAT(asked(), ElementsAre("joinGameV2"));
    // Brings the total to 0.9 + 1 + 359 = 360.9 seconds, where the machine must still be waiting.
    // Four seconds later it must have given up, so the limit lies between 360.9 and 364.9 seconds.
    wait(359);
    EXPECT_EQ(state(), kJoinGameState);
    EXPECT_THAT(asked(), Contains("pollJoinGame").Times(testing::Gt(300)));
    wait(4);
    EXPECT_EQ(state(), kIdleState);
    expectBackInTheHub();
}

// Two late answers are tried: one that arrives while another play is under way, and one that
// arrives in the hub.
TEST_F(PlayStates, AnswersCountOnlyForThePlayThatAsked) {
    backend.treat("playTeamGame", {.delay = 1});
    play<PlayTeamGameEvent>("hill");
    cancel();
    wait(0.5);
    backend.treat("joinGameV2", {.delay = 1});
    join("boat");
    // Now at 1.1 seconds. The answer for hill came at 1.0 and must not have moved the machine,
    // while the one for boat is due at 1.5. It arrives after the cancel below, during the wait in
    // expectBackInTheHub.
    wait(0.6);
    EXPECT_EQ(state(), kJoinGameState);
    cancel();
    expectBackInTheHub();
}

// Engine events carry a game's id, and those for a game other than the current one must change
// neither the state nor what the shell and engine are told.
TEST_F(PlayStates, NewsOfAnotherGameDisturbNone) {
    const auto tellOfCave = [this] {
        for (const int code : {1, 2, 3, 4, 8, 9, 10, 12}) engine->post(standin::PlayEvent{code, 0, "cave"});
    };
    // Reports the download at 50 percent and then falls silent, which holds the machine in
    // kWaitForSandboxState while the foreign events arrive.
    engine->answer("sAsyncPrepareGame", {{0, 50}}); // and no more for now
    play<PlayTeamGameEvent>("hill"), wait(1);
    story();
    tellOfCave(), wait(1);
    EXPECT_EQ(state(), kWaitForSandboxState);
    EXPECT_THAT(story(), testing::IsEmpty());
    // The same code 2 that had no effect for cave ends the preparation when it names hill.
    engine->post(standin::PlayEvent{2, 0, "hill"}), wait(1);
    EXPECT_EQ(state(), kRunningState);
}

// Without OnlyPlayer the three ways to start a game are ignored: no state change and no word to
// the engine or shell. Leaving still works, but goes to the engine alone, without leaveGameV1 or
// MsgGameStop.
TEST_F(PlayStates, EditorsOnlyLeaveGames) {
    settings::setting().OnlyPlayer = false;
    engine->post(standin::PlayEvent{9}), wait(1); // it has begun one by itself
    play<PlayTeamGameEvent>("hill"), tapTeamGame("hill"), accept("cave"), wait(1);
    EXPECT_EQ(state(), kIdleState);
    EXPECT_THAT(story(), testing::IsEmpty());
    EXPECT_EQ(MessageManager::Instance()->CurrentState, MessageManager::eGameState::kInPlayerHub);
    EXPECT_FALSE(machine().OnBackClick());
    ask<LeaveGameEvent>(), wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame"));
}

// While a game is being left, a lost line must not lead to kNetworkCloseState, whether another
// game follows or the hub does.
TEST_F(PlayStates, AGameThatIsBeingLeftMayLoseItsLine) {
    const standin::PlayEvent lineLost{10, 102};
    play<PlayTeamGameEvent>("hill"), wait(1);
    // The join makes the machine leave hill, and the lost line arrives in the middle of that. Cave
    // must start all the same.
    join("cave"), engine->post(lineLost), wait(3);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(played(), "cave");
    story();
    ask<LeaveGameEvent>(), engine->post(lineLost), wait(1);
    EXPECT_EQ(state(), kIdleState);
    // The exact list also shows that the lost line caused no second leave and no second message.
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

// The text shown depends on the error code in the reply's extensions: a translated text with the
// code, the backend's own message with the code, or the general failure text.
TEST_F(PlayStates, ARefusalIsToldInWords) {
    std::string extensions;
    // The old handler is copied into the lambda before platform.network is overwritten. Reading
    // platform.network inside the lambda instead would make it call itself without end. The
    // variable extensions is held by reference, so the loop below can change the reply.
    platform.network = [&, network = platform.network](const stage::HttpRequest& request, auto answer) {
        // Only joins are refused; other requests still reach the scripted backend.
        if (stage::asText(request.body).find("joinGameV2") == std::string_view::npos) return network(request, answer);
        stage::HttpResult result{.status = 200};
        stage::append(result.body, stage::asBytes(R"({"errors":[{"message":"No.","extensions":)" + extensions + "}]}"));
        answer(result);
    };
    // Gives texts to just two codes. Code 1092 needs a name for {0}, and 4711 has no entry.
    stage::writeText(settings::runtimeValue().StoragePath + "/resources/common/localization/en/application.csv",
                     "locKey,en\nerror_code_1058,Full\nerror_code_1092,{0} has left\n");
    LocalizationManager::Instance()->OnLoadLocalization();
    // Read after the reload, so that the expected text comes from the same table as the shown one.
    const std::string failed = localized("START_GAME_FAILED");
    // The first entry spells out std::pair because the list takes its element type from it; the
    // braced entries after it are converted to that type.
    for (const auto& [given, told] : {std::pair(R"({"errcode":1058})", std::string("Full(1058)")),
                                      {R"({"errcode":1092})", "No.(1092)"}, // who is not known here
                                      {R"({"errcode":4711})", failed},
                                      {"{}", failed},
                                      {"null", failed}}) {
        extensions = given;
        join("hill"), wait(0.1);
        EXPECT_EQ(machine().m_message->m_messageText->text(), told) << given;
        // Lets the message run out, so the next round does not read the text of this one.
        wait(6);
    }
}

// Each way starts in the hub and has to end there, with the probe game still playable. The ways
// share one machine, so one that left something behind would also show up in those after it.
TEST_F(PlayStates, EveryStateHasAWayOut) {
    struct Way {
        const char* what;
        std::function<void()> go;
    };
    const auto playHill = [this] {
        play<PlayTeamGameEvent>("hill");
        wait(1);
    };
    const Way ways[] = {
        {"cancelled before the preparation", [] { play<PlayTeamGameEvent>("hill"), cancel(); }},
        {"a full room", [] { play<PlayTeamGameEvent>("boat"); }},
        {"no game in the request", [] { EXPECT_ANY_THROW(ask<SquadTickRoomInfoEvent>()); }},
        {"a room that is gone", [&] { backend.treat("roomInfo", {.error = 1003}), playHill(); }},
        {"cancelled while the backend is silent",
         [&] {
             // With roomInfo lost the machine waits for an answer that does not come, so the state
             // is still kTickRoomInfoState after a second and the cancel is what ends it.
             backend.treat("roomInfo", {.lost = true}), playHill();
             EXPECT_EQ(state(), kTickRoomInfoState);
             cancel();
         }},
        {"not downloaded", [&] { engine->answer("sAsyncPrepareGame", {{1}}), playHill(); }},
        {"not loaded",
         [&] {
             engine->answer("postLoadGame", {{3}}), playHill();
             EXPECT_EQ(state(), kWaitForSandboxState) << "the host shell's dialog is open";
             // The failure alone does not end the play here. It stays in kWaitForSandboxState
             // until the player leaves.
             leave();
         }},
        {"not started, and the backend is silent",
         [&] {
             // The game fails to start and the leave that follows gets no answer. The six seconds
             // in expectBackInTheHub are long enough for the machine to stop waiting for it, since
             // LeaveGame gives up after five.
             backend.treat("leaveGameV1", {.lost = true});
             engine->answer("postPlayGameInRoom", {{8}}), playHill();
         }},
        {"line lost",
         [&] {
             playHill(), engine->post(standin::PlayEvent{10, 103}), wait(1);
             EXPECT_EQ(state(), kNetworkCloseState);
             // A lost line holds the machine in kNetworkCloseState until the player decides, so
             // the way has to leave explicitly.
             leave();
         }},
        {"left", [&] { playHill(), leave(); }},
    };
    for (const auto& [what, go] : ways) {
        SCOPED_TRACE(what);
        go();
        expectBackInTheHub();
    }
}

// The player answers the host shell's dialog, if there is one.
TEST_F(PlayStates, AGameThatFailsToLoadTakesNoSeat) {
    // Three ways in, four failure codes and two moments make 24 rounds. In each the backend must
    // have given the seat before the failure and taken it back after it.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"squad game", [this] { tapSquadGame("hill"); }},
        {"room", [] { join("hill"); }},
        {"homestead", [this] { tap("play_homestead", "hill", R"(,"homesteadOwnerID":"bob")"); }},
    };
    for (const auto& [way, go] : ways)
        for (const int failure : {1, 3, 8, 12})
            for (const double seconds : {0.3, 1.}) {
                SCOPED_TRACE(stage::format("{0}, {1} after {2} seconds", way, failure, seconds));
                // Keeps the engine silent about loading, so that the load is still open when the
                // test posts the failure itself.
                engine->answer("postLoadGame", {});
                go(), wait(seconds);
                EXPECT_EQ(backend.rooms.seat(), "hill");
                // An event without a game's id counts for the current play, unlike the events for
                // cave in NewsOfAnotherGameDisturbNone.
                engine->post(standin::PlayEvent{failure}), wait(1);
                leave(), wait(6);
                EXPECT_EQ(state(), kIdleState);
                EXPECT_EQ(backend.rooms.seat(), "");
            }
}

// Or comes to a game that the backend has no part in. Else he is asked later whether he wants back.
TEST_F(PlayStates, WhoeverComesBackToTheHubHasNoSeat) {
    const auto goHome = [] { ask<TeleportToHomeEvent>([](auto& event) { event.hostID = "bob"; }); };
    // Three cut-offs exhaust the tries of a lookup. TheGameOfARoomIsLookedUp shows this for game:
    // after two, the third still gets through.
    const auto dead = [this](const char* request) {
        for (int i = 0; i < 3; ++i) backend.treat(request, {.cutOff = true});
    };
    const auto loseLine = [this](host::eNetworkCloseReason reason) {
        engine->post(standin::PlayEvent{10, int(reason)}), wait(1);
    };
    // Each way begins in a running hill with its seat taken, and may involve a second seat on the
    // way out. Neither may be left at the end.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"a full room", [] { accept("boat"); }},
        {"a closed room", [&] { backend.treat("joinGameV2", {.error = 1003}), accept("cave"); }},
        {"an invitation to nowhere",
         [] { ask<PlayInvitationGameEvent>([](auto& event) { event.inviteList.emplace(); }); }},
        {"a home that does not answer", [&] { dead("queryUserInfo"), goHome(); }},
        {"a home whose game does not", [&] { dead("game"), goHome(); }},
        {"a home that is closed", [&] { backend.treat("visitHomestead", {.error = 1003}), goHome(); }},
        {"a room that is being opened, left", [&] { accept("cave"), wait(0.6), leave(); }},
        {"a room that is being opened, given up", [&] { accept("cave"), wait(0.6), machine().OnBackClick(); }},
        {"a squad's game, left at once", [&] { leave(), wait(1), tapSquadGame("cave"), wait(0.1), leave(); }},
        {"a match, left", [&] { leave(), wait(1), tapTeamGame("cave"), wait(0.5), leave(); }},
        {"a match, refused", [&] { backend.treat("matchplay", {.error = 7}), tapTeamGame("cave"), wait(1), leave(); }},
        {"another game, given up before it begins", [&] { tapTeamGame("cave"), wait(0.05), machine().OnBackClick(); }},
        {"a lost line, and he does not want back",
         [&] { loseLine(host::eNetworkCloseReason::kClientHeartbeat), leave(); }},
        {"thrown out", [&] { loseLine(host::eNetworkCloseReason::kSvrHeartbeat), leave(); }},
        {"a game for one, while a room is being opened",
         [&] { accept("cave"), wait(0.6), play<PlaySinglePlayerGameEvent>("hill"), wait(2), leave(); }},
        {"a game for one, while another is being loaded",
         [&] {
             // The engine does not answer the start of cave, so that play hangs with its seat
             // taken when the game for one replaces it.
             engine->answer("postPlayGameInRoom", {});
             accept("cave"), wait(3);
             EXPECT_EQ(state(), kWaitForSandboxState);
             play<PlaySinglePlayerGameEvent>("hill"), wait(2), leave();
         }},
    };
    for (const auto& [what, go] : ways) {
        SCOPED_TRACE(what);
        play<PlayTeamGameEvent>("hill"), wait(1);
        // Stops the test at once, because the ways make no sense without a running game to come
        // from.
        ASSERT_EQ(state(), kRunningState);
        EXPECT_EQ(backend.rooms.seat(), "hill");
        // Longer than the six seconds used elsewhere, as some ways leave one game, begin another
        // and leave that as well.
        go(), wait(12);
        EXPECT_EQ(state(), kIdleState);
        EXPECT_EQ(backend.rooms.seat(), "");
    }
    play<PlayTeamGameEvent>("hill"), wait(1);
    loseLine(host::eNetworkCloseReason::kSvrReplace);
    // Drops the requests made so far, so the check below covers the leave alone. After kSvrReplace
    // the seat belongs to the other phone, and a leaveGameV1 from here would take it away.
    asked();
    leave(), wait(1);
    EXPECT_THAT(asked(), testing::IsEmpty()) << "he plays on another phone";
}

// Moving from one game to the next is not a return to the hub, hence no MsgGameStop at the end
// although two plays were given up.
TEST_F(PlayStates, AnInvitationWinsOverWhateverBegins) {
    play<PlayTeamGameEvent>("cave");
    accept("hill");
    EXPECT_EQ(state(), kJoinGameState) << "at once, while the engine has nothing to do with it";
    accept("cave");
    EXPECT_EQ(played(), "hill") << "until the engine has ended the preparation";
    wait(3);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(played(), "cave");
    EXPECT_THAT(story(), Not(Contains("shell MsgGameStop")));
}

// Whatever is played next is of its own kind.
TEST_F(PlayStates, OnlyAHomesteadHasAnOwner) {
    // Visits the same game under different owners, so a change in isHomesteadOwner can only come
    // from the owner's id. The player here counts as ann.
    const auto visit = [this](const char* owner) {
        ask<PlayHomesteadEvent>([owner](auto& event) {
            event.gameInfo = client::Game{.id = "hill"}.info();
            event.homesteadOwnerID = owner;
        });
        wait(1);
        EXPECT_EQ(state(), kRunningState);
        EXPECT_TRUE(hub().isHomesteadGame);
    };
    visit("ann");
    EXPECT_TRUE(hub().isHomesteadOwner);
    leave(), wait(1);
    visit("bob");
    EXPECT_FALSE(hub().isHomesteadOwner);
    leave(), wait(1);
    // The same game again, now as a game for one: the homestead flag must not survive from the
    // visit before.
    play<PlaySinglePlayerGameEvent>("hill"), wait(1);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_FALSE(hub().isHomesteadGame);
    leave(), wait(1);

    ask<PlayTeamGameEvent>([](auto& event) {
        event.gameInfo = client::Game{.id = "hill"}.info();
        event.privacyInfo.emplace().privacyType = "ONLY_FRIEND";
    });
    wait(1);
    EXPECT_TRUE(hub().isPrivateRoom);
    // Joining a room of the same game starts a new play, which must drop the private flag of the
    // one before.
    join("hill"), wait(2);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_FALSE(hub().isPrivateRoom);
}

// A join during a running game is kept until the leave is answered or given up. A second join in
// the meantime is dropped.
TEST_F(PlayStates, AWishWaitsUntilTheGameIsLeft) {
    play<PlayTeamGameEvent>("hill"), wait(1);
    backend.treat("leaveGameV1", {.lost = true});
    join("cave");
    join("boat");
    // Just short of the five seconds after which a silent leave is given up, so hill must still be
    // the current game. Four more seconds are enough to give up and get cave running.
    wait(4.8);
    EXPECT_EQ(played(), "hill");
    wait(4);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(played(), "cave") << "the first wish counts";

    asked();
    PlayerHubManager::reEnterGame(), wait(3);
    // Cave was entered by a join, yet entering it again goes through playTeamGame. The matcher
    // leaves order and further requests open.
    EXPECT_THAT(asked(), testing::IsSupersetOf({"leaveGameV1", "playTeamGame", "roomInfo"}));
    EXPECT_EQ(state(), kRunningState);
}

// A game for one has its own requests for playing and quitting, and none of the polling that a
// room brings.
TEST_F(PlayStates, AGameForOneIsNotLeftForARoom) {
    play<PlaySinglePlayerGameEvent>("hill"), wait(90);
    // Ninety seconds pass and the three requests of the start remain the only ones, so nothing is
    // sent at intervals.
    EXPECT_THAT(asked(), ElementsAre("playSingleGame", "joinSingleGame", "playGameOnLoadFinish"));
    // The teleport must be ignored. The next call of asked() covers this second too, so it also
    // proves that the teleport asked the backend for nothing.
    ask<QuickTeleportEvent>(), wait(1);
    EXPECT_EQ(state(), kRunningState);
    PlayerHubManager::reEnterGame(), wait(1);
    EXPECT_THAT(asked(), ElementsAre("quitSingleGame", "playSingleGame", "joinSingleGame", "playGameOnLoadFinish"));
    EXPECT_EQ(state(), kRunningState);
}

TEST_F(PlayStates, AfterALostLineThePlayerChooses) {
    // Keeps the two actions instead of running them, so the test decides when the player answers.
    // The flag isOpen tells whether the machine closed the dialog itself.
    struct : IGameNetworkClose {
        void showDialog(host::eNetworkCloseReason, PopUpDialog::Action yes, PopUpDialog::Action no) override {
            confirm = yes;
            cancel = no;
            isOpen = true;
        }
        void DestroyDialog() override { isOpen = false; }
        PopUpDialog::Action confirm, cancel;
        bool isOpen = false;
    } dialog;
    platform.facts.platform = stage::PlatformKind::desktop;
    DialogManager::Instance()->m_gameNetworkClose = &dialog;
    const auto loseLine = [&](host::eNetworkCloseReason reason) {
        engine->post(standin::PlayEvent{10, int(reason)});
        wait(1);
        EXPECT_EQ(state(), kNetworkCloseState);
        // Empties the story, so that later checks see only what the player's choice brought about.
        story();
    };

    tapTeamGame("hill"), wait(2);
    loseLine(host::eNetworkCloseReason::kClientHeartbeat);
    // After a missed heartbeat, yes means going back into the same game; after kSvrStop below it
    // means going back to the hub.
    dialog.confirm(), wait(2);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_THAT(story(), Contains("engine postPlayGameInRoom hill"));

    loseLine(host::eNetworkCloseReason::kSvrStop);
    dialog.confirm();
    expectBackInTheHub();
    play<PlayTeamGameEvent>("hill"), wait(1);
    loseLine(host::eNetworkCloseReason::kClientHeartbeat);
    EXPECT_TRUE(dialog.isOpen);
    // Leaving past the open dialog must close it as well, which the check of isOpen confirms.
    leave(); // without an answer
    expectBackInTheHub();
    EXPECT_FALSE(dialog.isOpen);
    play<PlayTeamGameEvent>("hill"), wait(1);
    loseLine(host::eNetworkCloseReason::kSvrReplace);
    dialog.confirm(), wait(1);
    // Yes after kSvrReplace logs the player out. No MsgGameStop is sent in this case, so
    // expectBackInTheHub cannot be used here.
    EXPECT_THAT(story(), ElementsAre("shell MsgLogOut", "engine cancelPlayGame"));
    EXPECT_EQ(state(), kIdleState);
}

// Here the engine takes the lead: its connecting event alone moves the machine out of the hub, or
// out of a room, without any request to play.
TEST_F(PlayStates, GamesInTheLocalNetworkComeAndGo) {
    const auto engineSays = [this](int code) { engine->post(standin::PlayEvent{code}), wait(0.1); };
    constexpr int playing = 9, lost = 10, connecting = 13, failed = 14;
    engineSays(connecting);
    EXPECT_EQ(state(), kWaitForSandboxState);
    engineSays(failed);
    expectBackInTheHub();

    play<PlayTeamGameEvent>("hill"), wait(1);
    engineSays(connecting), wait(1);
    EXPECT_EQ(state(), kWaitForSandboxState) << "the room is left for it";
    engineSays(playing), engineSays(lost);
    EXPECT_EQ(state(), kNetworkCloseState);
    story();
    ask<ReconnectGameEvent>(), wait(1);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_THAT(story(), Not(Contains("engine sAsyncPrepareGame"))) << "it is loaded, and not of the backend's";
    EXPECT_EQ(hub().gameMode, eSandboxSmapMode::kLANConnection);
    // With no room to enter again, the call ends the game and leads to the hub.
    PlayerHubManager::reEnterGame(); // which a room alone offers
    expectBackInTheHub();
}

// CheckLastPlayGameEvent offers a room only if the backend still holds a seat and the room is
// open. The dialog here agrees on the spot.
TEST_F(PlayStates, ARoomThatIsStillHeldCanBeJoinedAgain) {
    const auto dialog = std::make_shared<stage::HostObject>();
    // Hides the fixture's asked() within this test and holds the game's name that the dialog was
    // given.
    std::string asked;
    dialog->methods["showRejoinGameDialog"] = [&](const auto& arguments) {
        asked = arguments[2].toText();
        // Sends the player's yes to the scene object named by the second argument, while the
        // dialog call is still running.
        stage::sendToScene(arguments[1].toText(), "onDialogSure", "");
        return stage::Value();
    };
    platform.hostShell->classes["com.tamsor.development.orvellibrary.dialog.AvatarDialogHelper"] = dialog;
    ask<CheckLastPlayGameEvent>(), wait(1);
    EXPECT_EQ(state(), kIdleState);
    EXPECT_EQ(asked, "") << "there is none";

    // This silence is spent on the check's own roomInfo. Had the play got it, the play would hang
    // in kTickRoomInfoState instead of running.
    backend.treat("roomInfo", {.lost = true});
    ask<CheckLastPlayGameEvent>(), play<PlayTeamGameEvent>("hill"), wait(1);
    EXPECT_EQ(state(), kRunningState) << "the player does not wait for the answer";
    ask<CheckLastPlayGameEvent>(), wait(2);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_THAT(story(), Contains("engine cancelPlayGame")) << "one game at a time";
    leave(), wait(1);
    asked = "";

    // Takes the seat directly at the backend, past the machine, so the hub stays idle and knows
    // nothing of the game.
    backend.rooms.answer("playTeamGame", stage::Json::parse(R"({"input":{"gameID":"cave"}})"));
    ask<CheckLastPlayGameEvent>(), wait(1);
    EXPECT_EQ(state(), kIdleState);
    EXPECT_EQ(asked, "") << "its room is not open yet";

    backend.rooms.answer("playTeamGame", stage::Json::parse(R"({"input":{"gameID":"hill"}})"));
    ask<CheckLastPlayGameEvent>(), wait(2);
    EXPECT_EQ(asked, "Hill");
    EXPECT_EQ(state(), kRunningState);
}

TEST_F(PlayStates, AGameShowsHowFarItIsWhereTheHostShellDoesNot) {
    const PlayGamePanel& panel = *machine().panel;
    const auto shows = [&] { return panel.object()->active(); };
    // Posts one engine event, gives the panel a moment and returns the text it then shows.
    const auto textAt = [&](int code, int percent = 0) {
        engine->post(standin::PlayEvent{code, percent}), wait(0.1);
        return panel.m_loadingText->text();
    };
    // The numbers do not follow the order of events: loaded is 4 but comes after preloading, which
    // is 6.
    constexpr int download = 0, downloaded = 2, reading = 5, preloading = 6, connected = 7, playing = 9, loaded = 4;
    play<PlayTeamGameEvent>("hill"), wait(0.05);
    EXPECT_FALSE(shows());
    leave(), wait(1);

    machine().prepareGameState->enableLoadingUI = true;
    // All three steps stay unanswered, so the texts below change only through the events the test
    // posts.
    for (const char* step : {"sAsyncPrepareGame", "postLoadGame", "postPlayGameInRoom"}) engine->answer(step, {});
    play<PlayTeamGameEvent>("hill"), wait(2);
    EXPECT_TRUE(shows());
    EXPECT_TRUE(panel.m_progress->object()->active());
    EXPECT_EQ(textAt(download, 40), stage::format(localized("key_downloading_percent"), 40));
    EXPECT_FLOAT_EQ(panel.m_downloadProgress->value(), 0.4f);
    EXPECT_EQ(textAt(downloaded), "");
    EXPECT_EQ(textAt(reading, 20), localized("key_loading"));
    EXPECT_EQ(textAt(preloading, 99), localized("key_loading_resources"));
    // Only at 100 percent does the text move on; at 99 it still speaks of resources. The loaded
    // event after it changes nothing.
    EXPECT_EQ(textAt(preloading, 100), localized("key_connect_to_room"));
    EXPECT_EQ(textAt(loaded), localized("key_connect_to_room"));
    EXPECT_EQ(textAt(connected), localized("key_wait_for_sync_world"));
    EXPECT_TRUE(shows());
    textAt(playing);
    EXPECT_FALSE(shows());
    leave(), wait(1);

    play<PlayTeamGameEvent>("cave"), wait(0.5);
    EXPECT_TRUE(shows());
    panel.m_backButton->clicked(), wait(1);
    EXPECT_FALSE(shows());
    EXPECT_EQ(state(), kIdleState);
}

// Nothing leads the player these three ways yet.
TEST_F(PlayStates, AfterALostLineAnotherRoomCanBeJoined) {
    play<PlayTeamGameEvent>("hill"), wait(1);
    engine->post(standin::PlayEvent{10, 103}), wait(1);
    // Calls the state directly. The cast to a reference throws if the machine is in another state,
    // so it checks that too.
    dynamic_cast<PlayGameNetworkCloseState&>(*machine().currentState).OnRoomInfo(room("cave"));
    wait(3);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(played(), "cave");
    EXPECT_EQ(machine().roomInfo()->roomID, "cave-room");
}

TEST_F(PlayStates, TheBackendMayHaveToAgreeToAnInvitation) {
    // Hides the fixture's accept() and builds the play by hand. The transit has to come first,
    // since the cast below looks for the invitation in the current state.
    const auto accept = [] {
        machine().transit(kPlayInvitationGameState, nullptr);
        machine().setGameInfo(GameInfo(room("hill")));
        machine().setRoomInfo(PlayerHubRoomInfo(room("hill")));
        auto& invitation = dynamic_cast<PlayInvitationGameState&>(*machine().currentState);
        GraphQuery::SendRequest<CodeMessage>(GraphQuery::CreateAcceptInvite("i1", {}),
                                             [&](const auto* reply) { invitation.OnAcceptInviteCallback(reply); });
    };
    accept(), wait(3);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(played(), "hill");
    leave(), wait(1);
    story();

    backend.treat("acceptInvite", {.error = 500});
    accept(), wait(3.5);
    EXPECT_EQ(state(), kIdleState);
    // At 3.5 seconds the machine is idle already, but the shell is told only later, within the
    // wait of expectBackInTheHub.
    EXPECT_THAT(story(), Not(Contains("shell MsgGameStop"))) << "the player still reads why";
    expectBackInTheHub();

    // Cancelled before the backend has answered, so its consent arrives for a play that is over.
    accept(), cancel();
    expectBackInTheHub();
}

// A request that carries only a room makes the machine ask for the game first, up to three times,
// before it joins.
TEST_F(PlayStates, TheGameOfARoomIsLookedUp) {
    const auto enter = [this] {
        const auto request = std::make_shared<PlayGameWithRoomInfoEvent>();
        request->roomInfo = room("hill");
        machine().transit(kPlayGameWithRoomState, request);
        wait(3);
    };
    for (int i = 0; i < 2; ++i) backend.treat("game", {.cutOff = true});
    enter();
    EXPECT_THAT(asked(), ElementsAre("game", "game", "game", "joinGameV2", "pollJoinGame", "playGameOnLoadFinish"));
    EXPECT_EQ(state(), kRunningState);
    leave(), wait(1);

    for (int i = 0; i < 3; ++i) backend.treat("game", {.cutOff = true});
    enter();
    expectBackInTheHub();
    // One above the highest format that PlayerHubManagerTest finds playable, which is 94. Hill
    // stays changed for the rest of the test, so the teleport below goes to cave.
    backend.rooms.games[0].mapFormat = 95;
    enter();
    expectBackInTheHub();

    // Brings game and room along.
    const auto teleport = std::make_shared<TeleportEvent>();
    teleport->gameInfo = client::Game{.id = "cave"}.info();
    teleport->roomInfo = PlayerHubRoomInfo(room("cave"));
    machine().transit(kPlayGameWithRoomState, teleport), wait(1);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(machine().roomInfo()->roomID, "cave-room");
}

} // namespace
