/*
 * Checks how PlayerHubManager turns calls into events for the play, which games it accepts and how
 * it passes on the team's game. A RecordedFlow takes the place of the play state machine and keeps
 * the event it receives, which the tests then read back by type. No game is started; the current
 * game is simply what the flow holds.
 */
#include "app/backend/login_manager.h"
#include "app/play/avatar_player_hub.h"
#include "app/play/player_hub_manager.h"
#include "app/play/recorded_flow.h"
#include "support/app.h"
#include <gmock/gmock.h>

using namespace app;
using namespace records;

class PlayerHubManagerTest : public AppTest {
protected:
    PlayerHubManagerTest() {
        EXPECT_FALSE(hub->currentGame());
        // Both pointers have to lead to the flow, or some calls would still reach the real
        // machine.
        hub->playerHubPlayGameMgr = &flow;
        hub->playGameSM = &flow;
        flow.game.emplace().id = "g0";
        // Gives the current game a place, which the quick teleport is expected to carry over.
        flow.game->gamePlaces = {{{"hall", "a0"}}};
    }

    RecordedFlow flow;
    const stage::Ref<PlayerHubManager> hub = PlayerHubManager::Instance();
};

TEST_F(PlayerHubManagerTest, RequestsBecomeEventsOfThePlay) {
    PlayerHubManager::reEnterGame();
    EXPECT_EQ(flow.got<ReEnterGameEvent>().gameInfo->id, "g0");
    EXPECT_EQ(flow.event->uiStack, R"([{"page":"reenter"}])");

    hub->triggerQuickTeleport("g1", "a1", "c1", "u1", "key");
    const auto& teleport = flow.got<QuickTeleportEvent>();
    EXPECT_EQ(teleport.roomInfo->homesteadOwnerID, "u1");
    EXPECT_EQ(teleport.gameInfo->commonAssetID(), "c1");
    EXPECT_EQ(teleport.gameInfo->gamePlaces->front().assetID, "a0") << "the places of the game that is left";
    EXPECT_EQ(teleport.businessToken, "key");

    InviteMsg invitation;
    // A homestead invitation without a room becomes a teleport to the inviter's home, with a page
    // stack of its own in place of "[1]". Once a room is set, room and stack are passed on as
    // given.
    invitation.inviteType = "HOMESTEAD_INVITATION";
    invitation.inviterID = "u2";
    hub->OnAcceptInvite(invitation, "[1]");
    EXPECT_EQ(flow.got<TeleportToHomeEvent>().hostID, "u2");
    EXPECT_EQ(flow.event->uiStack, R"([{"page":"teleport"}])");
    invitation.roomID = "r1";
    hub->OnAcceptInvite(invitation, "[1]");
    EXPECT_EQ(flow.accepted, "r1[1]");

    hub->OnLeaveGame("[2]");
    EXPECT_EQ(flow.got<LeaveGameEvent>().uiStack, "[2]");
    AvatarPlayerHub::ShowAvatarSetting();
    EXPECT_THAT(*flow.got<PlaySmapLocalEvent>().scenePath, testing::EndsWith("/WardrobePlaceHolder_place_b.scene"));
    LoginManager::Instance()->DoLogoutFinish();
    flow.got<LogoutEvent>();
}

TEST_F(PlayerHubManagerTest, NewFormatsAreNotPlayed) {
    GameInfo game;
    game.archiveVersion = 99;
    game.assetInfo = {94};
    EXPECT_TRUE(PlayerHubManager::isCompatible(game)) << "its own version does not count";
    // Format 94 is the last one accepted, and 95 is refused. The asset's format decides, not
    // archiveVersion.
    game.assetInfo = {95};
    EXPECT_FALSE(PlayerHubManager::isCompatible(game));
}

TEST_F(PlayerHubManagerTest, TheTeamsGameReplacesTheOwn) {
    std::string heard;
    hub->onReplaceGame.add([&](const PlayGameInfo& play) { heard += *play.gameInfo->gameID; });
    hub->playerHubWebEvent = [&](bool none) { heard += none ? " none" : "?"; };
    hub->onTeamInfo(stage::Json::parse(R"({"data":{"teamInfo":{"gameInfo":{"gameID":"g1"}}}})").as<TeamInfoData>());
    // Empty team info replaces no game and reports none through the web event instead.
    hub->onTeamInfo({});
    EXPECT_EQ(heard, "g1 none");
    EXPECT_FALSE(hub->checkTeamInfo);
}
