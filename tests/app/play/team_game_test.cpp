// Games from the tap to the hub again, as backend, engine and host shell see them.
#include "app/play/play_flow_test.h"
#include "app/shell/reporter_manager.h"
#include "app/social/ui_menu.h"
#include "stage/scene/world.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::UnorderedElementsAre;

using PlayedGames = PlayFlowTest;

TEST_F(PlayedGames, ATeamGameFromTapToHub) {
    tapTeamGame("cave");
    wait(4);
    // The assignment is asked for three times: before the download, after loading, and after
    // matchready. Only then does the engine play the game in its room.
    EXPECT_THAT(story(), ElementsAre("backend detail", "backend matchplay", "backend assignment",
                                     "engine sAsyncPrepareGame", "engine postLoadGame cave", "backend assignment",
                                     "backend matchready", "backend assignment", "engine postPlayGameInRoom cave",
                                     "shell MsgGameRunning", "backend playGameOnLoadFinish"));
    leave();
    wait(1);
    // The check above has emptied the story, so these are the lines of the leave alone, in their
    // order.
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

// As an editor starts it, or a client for tests.
TEST_F(PlayedGames, ATeamGameDoesNotWaitForAnEngineThatWasStartedWithoutGame) {
    // The engine runs without a game by now. A flow that waited for it to start once more would
    // not get to running in the two seconds below.
    sandbox().PostStartGame();
    wait(0.2);
    tapTeamGame("hill");
    wait(2);
    EXPECT_THAT(story(), Contains("shell MsgGameRunning"));
}

TEST_F(PlayedGames, ASquadGameFromTapToHub) {
    tapSquadGame("cave");
    wait(4);
    // Unlike a team game this one is announced with MsgGameStart. It asks for its room twice,
    // before the download and after loading, and needs no matchready.
    EXPECT_THAT(story(),
                ElementsAre("shell MsgGameStart", "backend playTeamGame", "backend roomInfo",
                            "engine sAsyncPrepareGame", "engine postLoadGame cave", "backend roomInfo",
                            "engine postPlayGameInRoom cave", "shell MsgGameRunning", "backend playGameOnLoadFinish"));
    leave();
    wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

TEST_F(PlayedGames, OneThatCannotBePlayedSaysSoAndTheNextOneCan) {
    // A refused request is answered with an error, while one that is cut off stands for a broken
    // connection.
    const client::Backend::Treatment refused{.error = 7}, cutOff{.cutOff = true};
    const struct {
        const char* what;
        std::function<void()> prepare;
        // Holds for each case that names no dialog of its own, which only the lost line does.
        const char* dialog = "shell DialogMessage 20020100";
    } cases[] = {
        {"full", [this] { backend.rooms.games[0].players = backend.rooms.games[0].seats; }},
        {"no description", [&] { backend.treat("detail", refused); }},
        {"no match", [&] { backend.treat("matchplay", cutOff); }},
        {"no room",
         [&] {
             // One cut off request is enough to spoil matchplay, but the assignment has to fail
             // three times in a row.
             for (int i = 0; i < 3; ++i) backend.treat("assignment", cutOff);
         }},
        {"download", [this] { engine->answer("sAsyncPrepareGame", {{0, 50}, {1}}); }},
        {"preload", [this] { engine->answer("postLoadGame", {{12}}); }},
        {"load", [this] { engine->answer("postLoadGame", {{3}}); }},
        {"start", [this] { engine->answer("postPlayGameInRoom", {{8}}); }},
        {"line lost", [this] { engine->answer("postPlayGameInRoom", {{10, 102}}); }, "shell DialogMessage 20020000"},
    };
    for (const auto& [what, prepare, dialog] : cases) {
        SCOPED_TRACE(what);
        prepare();
        tapTeamGame("hill");
        wait(3);
        EXPECT_EQ(lastOfShell(), dialog);
        leave();
        wait(1);
        // lastOfShell() has taken the lines up to the dialog. What remains is the same for every
        // case, also for those that failed before the engine had anything to do. Their order is
        // left open.
        EXPECT_THAT(story(),
                    UnorderedElementsAre("shell MsgGameStop", "engine quitCurrentGame", "backend leaveGameV1"));

        // Undoes the case "full", which set the players to the number of seats, or the next tap
        // would be turned away too.
        backend.rooms.games[0].players = 1;
        tapTeamGame("hill");
        wait(1);
        EXPECT_THAT(story(), Contains("shell MsgGameRunning"));
        leave();
        wait(1);
        // Drops the lines of this leave, which would otherwise mix with those of the next case.
        story();
    }
}

TEST_F(PlayedGames, LateAnswersAreNotForTheNextGame) {
    for (const char* request : {"detail", "matchplay", "assignment"}) {
        SCOPED_TRACE(request);
        // The answer needs a second, but the player leaves after half of one, so it comes when
        // nobody waits for it. The leave's own lines are read away first, and after that nothing
        // more may happen.
        backend.treat(request, {.delay = 1});
        tapTeamGame("hill");
        wait(0.5);
        leave();
        wait(0.2);
        story();
        wait(1);
        EXPECT_THAT(story(), IsEmpty());

        backend.treat(request, {.delay = 1});
        tapTeamGame("hill");
        wait(0.5);
        // Now the late answer for "hill" falls into the flow of "cave". If it were taken for an
        // answer to the second tap, the room would be the wrong one or the game would be posted
        // twice.
        tapTeamGame("cave"); // without leaving the first
        wait(4);
        EXPECT_EQ(machine().roomInfo()->roomID, "cave-room");
        EXPECT_EQ(std::ranges::count(story(), "engine postPlayGameInRoom cave"), 1);
        leave();
        wait(1);
        story();
    }
}

TEST_F(PlayedGames, TheMenuLeavesAtTheLatestAfterFiveSeconds) {
    tapTeamGame("hill");
    wait(1);
    story();
    // With this answer lost, only the time limit can end the wait. After 4.9 seconds there is just
    // the question, and after 5.9 the whole leave has happened.
    backend.treat("leavegame", {.lost = true});
    app::UIMenu::instance()->OnQuitGame();
    wait(4.9);
    EXPECT_THAT(story(), ElementsAre("backend leavegame"));
    wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

// Of two plays at once, the later one stays.
TEST_F(PlayedGames, AnotherKindOfGameTakesThePlaceOfATeamGame) {
    tapTeamGame("cave");
    wait(0.5);
    tapSquadGame("hill");
    wait(3);
    EXPECT_EQ(machine().roomInfo()->roomID, "hill-room");
    // Counted from the first tap on, so a single line means that "cave" never got to running
    // before "hill" took its place.
    EXPECT_EQ(std::ranges::count(story(), "shell MsgGameRunning"), 1);
    tapTeamGame("cave");
    wait(4);
    EXPECT_EQ(machine().roomInfo()->roomID, "cave-room");
    EXPECT_EQ(std::ranges::count(story(), "shell MsgGameRunning"), 1);
    leave();
    wait(1);
    // The change from "hill" to "cave" was read away with the count before, so the one stop
    // belongs to the leave.
    EXPECT_EQ(std::ranges::count(story(), "shell MsgGameStop"), 1);
}

TEST_F(PlayedGames, TheCloseOfOneGameIsNotForTheNext) {
    for (const char* next : {"play_team_game", "play_squad"}) {
        tapSquadGame("boat"); // full; the message about it delays the close
        wait(1);
        // Both kinds get the squadID, since play_squad is refused without it.
        tap(next, "hill", R"(,"squadID":"s1")");
        // Long enough for the delayed close of "boat" to come while the next game is there. If
        // that game took it for its own, it would not be running any more.
        wait(6);
        EXPECT_EQ(state(), ::app::ePlayGameStateEnum::kRunningState) << next;
        EXPECT_THAT(story(), Not(Contains("shell MsgGameStop"))) << next;
        leave();
        wait(1);
        story();
    }
}

TEST_F(PlayedGames, GoingBackGivesAGameUp) {
    EXPECT_FALSE(machine().OnBackClick()) << "there is nothing to give up";
    // Static because a member function of a local class cannot use the automatic variables of the
    // test around it. Each report replaces the former one.
    static std::vector<stage::OptText> report;
    struct Reporter : app::DummyReporter {
        void ReportImmediate(const std::string&, const std::vector<stage::OptText>& vars) override { report = vars; }
    };
    app::ReporterManager::Instance()->reporter = std::make_unique<Reporter>();
    tapSquadGame("cave");
    wait(0.5);
    story();
    EXPECT_TRUE(machine().OnBackClick());
    wait(1);
    EXPECT_THAT(report, ElementsAre("ann", "cave", ".45", "kTickRoomInfoState", "load_success"));
    // The game had not begun to run, so the engine is told to cancel it and not to quit, and the
    // backend hears of the leave first.
    EXPECT_THAT(story(), ElementsAre("backend leaveGameV1", "engine cancelPlayGame", "shell MsgGameStop"));
}

TEST_F(PlayedGames, AWishToLeaveIsHeardInEveryGame) {
    tapTeamGame("hill");
    wait(1);
    story();
    // Called on the hub itself, past the menu, and it has to end a team game with the same three
    // steps.
    hub().OnLeaveGame("[]");
    wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

TEST_F(PlayedGames, TwentyInARowLeaveNoMoreThanTwo) {
    const auto play = [this](int games) {
        for (int i = 0; i < games; ++i) {
            // Even numbers are team games and odd ones squad games, so two plays hold one of each
            // kind and eighteen hold nine of each.
            i % 2 ? tapSquadGame("hill") : tapTeamGame("hill");
            wait(1);
            leave();
            // Gives routines and requests time to end before they are counted.
            wait(6);
        }
        return std::vector<std::size_t>{stage::findComponents<stage::Component>(true).size(), stage::world().tasks(),
                                        backend.unanswered(), std::size_t(engine->liveBlocks())};
    };
    // What the first two games create may stay for good, so their counts are the measure instead
    // of zero. Anything that grows with each game shows up as a difference after eighteen more.
    const auto after2 = play(2);
    EXPECT_EQ(play(18), after2) << "components, routines, requests, engine objects";
}

} // namespace
