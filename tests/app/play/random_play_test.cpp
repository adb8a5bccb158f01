// A player who never waits: taps, goes back, accepts, signs out and loses his line in any frame. What he comes to must
// be the hub or a game that he asked for, and the engine must be of the same mind.
#include "app/backend/login_manager.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/play_flow_test.h"
#include "app/social/ui_menu.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "support/random_play.h"

namespace {

using enum ::app::ePlayGameStateEnum;

// Each round collects its acts in done, which serves twice: as the trace of a failure, and to tell
// expectOneMind and the test which checks still hold after a disturbed backend or a sign-out.
class RandomWishes : public PlayFlowTest, public testing::WithParamInterface<unsigned>, protected RandomPlay {
protected:
    RandomWishes() : RandomPlay(GetParam()) {}

    void act() {
        // Drawn for every act, also for those that take no game, so done may name a game that had
        // no part in the act.
        const char* const game = pick({"hill", "cave", "boat"});
        const std::pair<const char*, std::function<void()>> acts[] = {
            {"team game", [&] { tapTeamGame(game); }},
            {"squad game", [&] { tapSquadGame(game); }},
            {"room", [&] { join(game); }},
            {"invitation", [&] { accept(game); }},
            {"game for one", [&] { play<records::PlaySinglePlayerGameEvent>(game); }},
            {"homestead", [&] { tap("play_homestead", game, R"(,"homesteadOwnerID":"bob")"); }},
            {"wardrobe", [] { ::app::AvatarPlayerHub::ShowAvatarSetting(); }},
            {"teleport",
             [&] {
                 // Only a running game is covered by the picture here. However the teleport ends,
                 // expectOneMind wants the picture gone once the flow is at rest.
                 if (state() == kRunningState) showTeleportImage();
                 hub().triggerQuickTeleport(game, stage::format("{0}-map", game), {}, {}, "token");
             }},
            {"home", [] { ask<records::TeleportToHomeEvent>([](auto& event) { event.hostID = "bob"; }); }},
            {"again", [] { ::app::PlayerHubManager::reEnterGame(); }},
            {"leave", [&] { leave(); }},
            {"back", [&] { machine().OnBackClick(); }},
            {"menu", [&] { app::UIMenu::instance()->OnQuitGame(); }},
            {"sign out", [&] { ::app::LoginManager::Instance()->onLogoutFinishEvent(); }},
            {"line lost", [&] { engineSays(10, 102); }},
            {"given up", [&] { engineSays(11); }},
            {"local network", [&] { engineSays(pick({13, 14})); }},
            {"backend",
             [&] {
                 // The act's name puts the word "backend" into done, and expectOneMind then leaves
                 // out the check of the seat. The act "late leave" lacks that word on purpose of
                 // the same check: a leave that is merely slow must still free the seat.
                 backend.treat(pick({"detail", "matchplay", "assignment", "matchready", "leavegame", "playTeamGame",
                                     "roomInfo", "joinGameV2", "pollJoinGame", "leaveGameV1"}),
                               pick<client::Backend::Treatment>(
                                   {{.delay = 0.3}, {.delay = 6}, {.lost = true}, {.cutOff = true}, {.error = 1058}}));
             }},
            {"late leave", [&] { backend.treat("leaveGameV1", {.delay = 1}); }},
            {"slow engine", [&] { engine->leaveGamesIn(1 + below(200)); }},
            {"failure", [&] { engineSays(pick({1, 3, 8, 12})); }},
        };
        const auto& [name, go] = pick(acts);
        // Written before the act runs, so the state in the trace is the one that the act met.
        done += stage::format("{0} {1} ({2}), ", name, game, state());
        go();
    }
    void engineSays(int code, int argument = 0) { engine->post(standin::PlayEvent{code, argument}); }

    // He waits at last, and answers the dialogs that are open.
    void comeToRest() {
        // Acts may have left bad treatments and a slow engine behind. Both are set right first, so
        // that they do not hold up the waiting below.
        backend.treatWell();
        engine->leaveGamesIn(1);
        // A flow that is neither idle nor running after 12 seconds, for example one under an error
        // dialog, is left and waited for again. After the fourth time expectOneMind judges
        // whatever state there is.
        for (int i = 0; i < 4; ++i) {
            wait(12);
            if (state() == kIdleState || state() == kRunningState) return wait(5); // he reads what it says
            leave();
        }
    }
    void expectOneMind() {
        // The state of the machine is the measure, and the runtime value, the sandbox manager and
        // the picture have to agree with it.
        const bool plays = state() == kRunningState;
        EXPECT_TRUE(plays || state() == kIdleState) << nameOf(state());
        EXPECT_EQ(settings::runtimeValue().isRunning(), plays);
        EXPECT_EQ(host::SandboxManager::instance()->hasGame, plays);
        EXPECT_FALSE(teleportImage()->active());
        // A play can run without game info, so the ids are compared only where there is one.
        if (plays && machine().gameInfo()) EXPECT_EQ(engineGame, machine().gameInfo()->id);
        // The seat is known for sure only if nothing kept a leave from the backend. Then it is the
        // game's id in a multiplayer game, such as "hill", and empty in the hub or in a game for
        // one.
        const bool canLeave = done.find("backend") == done.npos && done.find("sign out") == done.npos;
        const bool hasSeat = plays && hub().gameMode == records::eSandboxSmapMode::kMultiPlayer;
        if (canLeave) EXPECT_EQ(backend.rooms.seat(), hasSeat ? machine().gameInfo()->id : "");
        // In the hub neither a wish to reconnect nor the setting of a LAN client may be left over.
        if (!plays)
            EXPECT_FALSE(host::SandboxManager::instance()->isReconnect || settings::setting().IsLANConnectClientPlayer);
    }

    // The last start, running or stop line decides. story() gives only the lines since it was last
    // read, so without such a line the answer of the former call stands, which is why it is kept
    // in a member.
    bool shellShowsGame() {
        for (const std::string& line : story()) {
            if (line == "shell MsgGameStart" || line == "shell MsgGameRunning") m_shellShowsGame = true;
            if (line == "shell MsgGameStop") m_shellShowsGame = false;
        }
        return m_shellShowsGame;
    }

    bool m_shellShowsGame = false;
    std::string done;
};

TEST_P(RandomWishes, EndsInTheHubOrInAGame) {
    for (int round = 0; round < 10; ++round) {
        done.clear();
        for (int i = 0; i < 12; ++i) {
            act();
            // Half of the pauses last fewer than 3 frames and the others fewer than 30, at 0.05
            // seconds each. Acts thus follow one another at once or up to 1.45 seconds apart, and
            // meet a flow at its beginning as well as further on.
            for (int frames = below(2) ? below(3) : below(30); frames > 0; --frames) wait(0.05);
        }
        SCOPED_TRACE(done);
        comeToRest();
        expectOneMind();
        const bool signedOut = done.find("sign out") != done.npos; // which the host shell sees by itself
        if (state() == kIdleState) EXPECT_TRUE(!shellShowsGame() || signedOut);

        // Whatever went before, an ordinary team game has to work now, also when the rest was
        // found inside another game.
        tapTeamGame("hill");
        wait(8);
        EXPECT_EQ(state(), kRunningState);
        EXPECT_EQ(machine().gameInfo()->id, "hill");
        expectOneMind();
        leave();
        wait(1);
        EXPECT_EQ(state(), kIdleState);
        EXPECT_FALSE(shellShowsGame());
        expectOneMind();
        // The next round would go on from the broken state and only bury the first failure.
        if (HasFailure()) return;
    }
}

// The end of the range is left out, so the seeds are 1 to 8, each with ten rounds of twelve acts.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomWishes, testing::Range(1u, 9u));

} // namespace
