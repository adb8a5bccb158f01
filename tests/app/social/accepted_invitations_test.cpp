// Where "Join" leads when the answer takes its time, the squad goes on, or the player wants something else by then.
#include "app/backend/login_manager.h"
#include "app/play/play_flow_test.h"
#include "app/screens/global_gameobject.h"
#include "app/social/notifications.h"
#include "app/social/team_invitation_message.h"
#include "support/random_play.h"

namespace {

using namespace app;
using enum ePlayGameStateEnum;
using enum records::InviteType;

// The tests act as friends, backend and engine, and let time pass with wait(). Calls joined by
// commas run from left to right, and no test time passes between them unless one of them waits.
class AcceptedInvitations : public PlayFlowTest {
protected:
    AcceptedInvitations() {
        addNotifications();
        backend.rooms.games.push_back({.id = "lake", .title = "Lake", .players = 2});
    }

    static TeamInvitationMessage& news() { return *MessageManager::Instance()->teamMessage(); }
    // Accepts the first invitation in the news directly, without a dialog. This hides the join()
    // of the base class, so tests that mean that one have to write PlayFlowTest::join.
    void join(const char* game) {
        backend.people.invite(ROOM_INVITATION, "2", game);
        const auto told = stage::Json::parse(backend.people.news().value());
        news().Accept(told["data"]["inviteMsg"]["inviteList"][0].as<records::InviteMsg>(), "[]");
    }
    // All of them play there, and call him.
    void squadGoesTo(const char* game) {
        // The squad is moved before it calls, so that the news, read once at the end, already
        // shows it in the game it calls him to.
        backend.people.joinSquad(3, game);
        backend.people.invite(SQUAD_ROOM_INVITATION, "2", game);
        news().ProcessJsonData(backend.people.news());
    }
    // Empty whenever no game runs, which includes the way into one. A test that expects ""
    // therefore has to wait long enough for a late start to show.
    std::string playing() const { return state() == kRunningState ? *machine().gameInfo()->id : ""; }
};

TEST_F(AcceptedInvitations, LeadNowhereOnceThePlayerWantsSomethingElse) {
    // Each choice stands beside the game that must run in the end; after a logout that is none.
    const std::pair<const char*, std::function<void()>> choices[] = {
        {"hill", [this] { tapTeamGame("hill"); }},
        {"lake", [this] { join("lake"); }},
        {"", [] { LoginManager::Instance()->DoLogoutFinish(); }},
    };
    for (const bool runs : {false, true})
        for (const auto& [game, choose] : choices) {
            SCOPED_TRACE(stage::format("{0} {1}", runs ? "from a game" : "from the hub", game));
            if (runs) tapTeamGame("hill"), wait(2);
            // The answer takes 2, and he changes his mind after 0.5, so the one for the cave comes
            // when it is no longer wanted. The wait of 10 gives a wrong start time to show itself.
            backend.treat("acceptInvite", {.delay = 2});
            join("cave"), wait(0.5);
            choose(), wait(10);
            EXPECT_EQ(playing(), game);
            leave(), wait(1);
        }
}

TEST_F(AcceptedInvitations, AreFollowedAlsoWhenTheLineOrTheGameHasItsOwnPlans) {
    const auto breakLine = [this] { engine->post(standin::PlayEvent{10, 103}), wait(0.5); };
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"the line breaks",
         [&] {
             tapTeamGame("hill"), wait(2);
             join("lake"), breakLine();
             // Proves that the case is what it claims: the break shows after 0.5, while the answer
             // takes 1 and is still on its way.
             EXPECT_EQ(state(), kNetworkCloseState);
         }},
        {"the line is broken",
         [&] {
             tapTeamGame("hill"), wait(2);
             breakLine(), join("lake");
         }},
        {"the line breaks while he is called",
         [&] {
             backend.people.joinSquad(3, "hill");
             news().ProcessJsonData(backend.people.news());
             PlayFlowTest::join("hill"), wait(3);
             // Nobody touches "Join" here: for a player in squad play the news alone is enough to
             // take him along.
             squadGoesTo("lake"), wait(1), breakLine();
         }},
        {"the game wants to begin anew, but does not run",
         [&] {
             tapTeamGame("hill"), wait(2);
             // The wish to enter the hill again comes while the answer is out and the line is
             // down. It must not win over the lake.
             join("lake"), breakLine(), PlayerHubManager::reEnterGame();
         }},
        {"the game for one wants to be elsewhere",
         [&] {
             play<records::PlaySinglePlayerGameEvent>("hill"), wait(2);
             // The teleport to the cave is asked for right after the acceptance, before its
             // answer; the invitation still decides.
             join("lake"), hub().triggerQuickTeleport("cave", "cave-map", {}, {}, {});
         }},
    };
    for (const auto& [what, go] : cases) {
        SCOPED_TRACE(what);
        backend.treat("acceptInvite", {.delay = 1});
        go(), wait(12);
        EXPECT_EQ(playing(), "lake");
        leave(), wait(1);
        // Ends the squad and lets the client hear of it, or the next case would begin inside one.
        backend.people.leaveSquad();
        news().ProcessJsonData(backend.people.news());
    }
}

TEST_F(AcceptedInvitations, ToAHomeLeadThereFromAnywhere) {
    // The waits choose the moment: 0.5 after the tap he is still on his way into the cave, after 4
    // he plays there.
    const std::pair<const char*, std::function<void()>> places[] = {
        {"the hub", [] {}},
        {"the way into a game", [this] { tapSquadGame("cave"), wait(0.5); }},
        {"a game", [this] { tapTeamGame("cave"), wait(4); }},
        {"a game for one", [this] { play<records::PlaySinglePlayerGameEvent>("cave"), wait(2); }},
        {"a broken line",
         [this] { tapTeamGame("cave"), wait(4), engine->post(standin::PlayEvent{10, 103}), wait(0.5); }},
    };
    // Neither room nor game is named: the kind and the inviter are enough, and the inviter's "2"
    // has to come back as the owner of the home.
    records::InviteMsg home;
    home.inviteType = nameOf(HOMESTEAD_INVITATION);
    home.inviterID = "2";
    for (const auto& [place, go] : places) {
        SCOPED_TRACE(place);
        go();
        news().Accept(home, "[]"), wait(8);
        // An assertion, because roomInfo() is dereferenced next.
        ASSERT_EQ(state(), kRunningState);
        EXPECT_EQ(machine().roomInfo()->homesteadOwnerID, "2");
        EXPECT_THAT(story(), testing::Contains("shell MsgGameStart"));
        leave(), wait(1);
        // Read and thrown away, so that what was told for this place does not count for the next.
        story();
    }
}

TEST_F(AcceptedInvitations, CanBeAcceptedAgainAfterADeadLine) {
    const auto& root = GlobalGameobject::InvitationRoot();
    for (const auto platformKind : {stage::PlatformKind::android, stage::PlatformKind::desktop}) {
        platform.facts.platform = platformKind;
        tapTeamGame("hill"), wait(2);
        backend.people.invite(ROOM_INVITATION, "2", "lake");
        news().ProcessJsonData(backend.people.news());
        backend.treat("acceptInvite", {.lost = true});
        root->componentBelow<NotificationDialog>()->m_join->clicked();
        // The dialog goes as soon as it is touched, without waiting for the answer.
        EXPECT_EQ(root->childCount(), 0);
        // Long enough for the client to give up the lost request. The dialog then comes back
        // together with the error, and the invitation can be taken up again.
        wait(11);
        ASSERT_TRUE(root->componentBelow<NotificationDialog>());
        EXPECT_TRUE(root->componentBelow<NotificationBgError>()) << "he reads why";
        // The loss concerned one request: nothing is set again here, and the second touch gets its
        // answer.
        root->componentBelow<NotificationDialog>()->m_join->clicked(), wait(8);
        EXPECT_EQ(playing(), "lake");
        leave(), wait(1);
    }
}

TEST_F(AcceptedInvitations, OfTheSquadLeadToWhereItIs) {
    // One run: the squad plays on the hill, calls to the cave and, after the pause, on to the
    // lake. Wherever the second call catches him, the last one counts.
    const auto follow = [this](double pause) {
        SCOPED_TRACE(pause);
        backend.people.joinSquad(3, "hill");
        news().ProcessJsonData(backend.people.news());
        PlayFlowTest::join("hill"), wait(3);
        // A failure here returns from the lambda alone; the loop goes on with the next pause.
        ASSERT_TRUE(hub().isInSquadPlay());
        squadGoesTo("cave"), wait(pause);
        squadGoesTo("lake"), wait(12);
        EXPECT_EQ(playing(), "lake");
        // Longer than the 4 that the slow engine set below takes to leave a game, so each run
        // begins with the last one over.
        leave(), wait(5);
    };
    // Thirty pauses from 0.1 to 5.9, so that the second call falls at many different points of the
    // way from the hill to the cave.
    for (double pause = 0.1; pause < 6; pause += 0.2) follow(pause);

    // It may have gone on before the engine has left the first game.
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    // In place of the engine's own way to quit, this one posts event 11 only after 4. The next
    // call can then arrive while the first game is still being left.
    engine->set(api, "quitCurrentGame", [this](const auto&) {
        machine().after(4, [this] { engine->post(standin::PlayEvent{11}); });
        return standin::Value();
    });
    // Reaches further than the loop above, as leaving alone now takes 4: twenty pauses from 0.1 to
    // 7.7.
    for (double pause = 0.1; pause < 8; pause += 0.4) follow(pause);
}

TEST_F(AcceptedInvitations, OfTheSquadLeadNowhereOnceThePlayerHasLeftIt) {
    backend.people.joinSquad(3, "hill");
    news().ProcessJsonData(backend.people.news());
    PlayFlowTest::join("hill"), wait(3);
    backend.treat("acceptInvite", {.delay = 2});
    // He leaves 3.5 after the call. The wait of 10 that follows shows that nothing takes him to
    // the cave later on.
    squadGoesTo("cave"), wait(3.5);
    leave(), wait(10);
    EXPECT_EQ(playing(), "");
}

// A player who touches whatever comes up, friends who never stay, and answers that take their time.
class RandomInvitations : public AcceptedInvitations,
                          public testing::WithParamInterface<unsigned>,
                          protected RandomPlay,
                          ISandboxPlayGameListener {
protected:
    RandomInvitations() : RandomPlay(GetParam()) {
        platform.facts.platform = stage::PlatformKind::desktop; // all of them come up in the client
        // From here on the hub talks to this fixture. The overrides below hand each call on to
        // machine(), so play goes on as usual while invitations are checked on their way.
        hub().playerHubPlayGameMgr = this;
    }

    // In the flow's place: sees where invitations lead.
    void OnAcceptGameInvitation(const records::InviteMsg& invitation, const stage::OptText& uiStack) override {
        // Checked at the moment an invitation leads somewhere, as the end of a round no longer
        // shows it. One from the squad must name the room where the squad is now; any other must
        // be the one he touched last.
        if (invitation.inviteType == nameOf(SQUAD_ROOM_INVITATION))
            EXPECT_TRUE(hub().isSquadIn(invitation.roomID)) << done;
        else
            EXPECT_EQ(invitation.inviteID, wish) << done;
        followsSquad = invitation.inviteType == nameOf(SQUAD_ROOM_INVITATION);
        machine().OnAcceptGameInvitation(invitation, uiStack);
    }
    void PlaySinglePlayerGame(const records::GameInfo& game) override { machine().PlaySinglePlayerGame(game); }
    void RegisterObserver(IPlayGameObserver* observer) override { machine().RegisterObserver(observer); }
    void receiveEvent(const PlayEvent& event) override { machine().receiveEvent(event); }

    void act() {
        // Chosen for each act, even one that has no use for it, so the record in done always has
        // the same form.
        const char* const game = pick({"hill", "cave", "lake"});
        const std::pair<const char*, std::function<void()>> acts[] = {
            {"invitation", [&] { backend.people.invite(ROOM_INVITATION, "2", game), tell(); }},
            {"join", [&] { touch(); }},
            {"squad", [&] { moveSquad(game); }},
            {"late answer", [&] { backend.treat("acceptInvite", {.delay = 0.1 * below(50)}); }},
            {"dead line", [&] { backend.treat("acceptInvite", {.cutOff = true}); }},
        };
        const std::pair<const char*, std::function<void()>> rareActs[] = {
            {"other game", [&] { chooseGame(game); }},
            {"squad ends", [&] { backend.people.leaveSquad(), tell(); }},
            {"leave", [&] { followsSquad = false, leave(); }},
            {"next player", [&] { changePlayer(); }},
        };
        // Zero from below(6) brings one of the rare acts, anything else one of the common ones.
        // The rare ones clear up what the others have begun, and too many of them would leave
        // little to go wrong.
        const auto& [name, go] = below(6) ? pick(acts) : pick(rareActs);
        // Noted before the act runs, so that a check failing inside it already prints it.
        done += stage::format("{0} {1}, ", name, game);
        go();
    }
    void touch() {
        const auto dialogs = GlobalGameobject::InvitationRoot()->componentsBelow<NotificationDialog>();
        if (dialogs.empty()) return;
        const auto dialog = pick(dialogs);
        // Set before OnJoinGame(), since the acceptance that follows is compared with it.
        if (!hub().isInSquad()) wish = dialog->invitation().inviteID; // else it leads nowhere
        dialog->OnJoinGame({});
    }
    // The squad may still call him while he leaves the last one.
    void chooseGame(const char* game) {
        // The short wait lets a last call of the squad pass before both marks are wiped. After
        // that no invitation for a room may lead anywhere, as its id cannot match an empty wish.
        PlayFlowTest::join(game), wait(0.3);
        wish = "", followsSquad = false;
    }
    // First it plays where he is.
    void moveSquad(const char* game) {
        // Two steps: if he plays without the squad, it joins him in his game; once he plays with
        // it, or runs no game, it goes to the chosen one and calls him.
        if (state() != kRunningState || hub().isInSquadPlay()) return squadGoesTo(game);
        backend.people.joinSquad(3, *machine().gameInfo()->id);
        tell();
    }
    void tell() { news().ProcessJsonData(backend.people.news()); }
    void changePlayer() {
        wish = "", followsSquad = false;
        // Three ways to change: a logout with a pause, a logout with the login right behind it,
        // and a login over a player who is still there.
        if (below(2)) { // else the next one takes his place
            LoginManager::Instance()->DoLogoutFinish();
            if (below(2)) wait(0.05 * below(60));
        }
        // Doubled braces are how the format writes a single one. ++player gives each login an id
        // not used before in this test, starting with 1.
        shell.send("msg_native_login",
                   stage::format(R"({{"token":"key","userInfo":{{"userID":"{0}"}},"svrInfo":{{}}}})", ++player));
        wait(0.05);
        // Neither the squad nor the open dialogs of the last player may pass to the next one.
        EXPECT_FALSE(hub().isInSquad());
        EXPECT_EQ(GlobalGameobject::InvitationRoot()->childCount(), 0);
    }

    stage::OptText wish; // what he has touched last
    // Whether the invitation that led last came from the squad. Choosing a game, leaving and
    // changing the player clear it, so the end of a round does not ask for company he no longer
    // wants.
    bool followsSquad = false;
    int player = 0;
    std::string done;
};

TEST_P(RandomInvitations, LeadWhereThePlayerWantsToBe) {
    for (int round = 0; round < 20; ++round) {
        done.clear();
        chooseGame("hill"), wait(3);
        for (int i = 0; i < 20; ++i) {
            act();
            // Half of the pauses are at most 0.1, so that acts pile up before answers arrive; the
            // others reach 1.95 and let some of them through.
            wait(0.05 * below(below(2) ? 3 : 40));
        }
        // Ends the late and cut-off answers, so that the wait is enough for everything under way
        // to settle. Only then must the state be running or idle.
        backend.treatWell();
        wait(15);
        SCOPED_TRACE(done);
        EXPECT_TRUE(state() == kRunningState || state() == kIdleState) << nameOf(state());
        const auto& squad = hub().currentSquadInfo();
        // He has to be with the squad only if he followed it last and it still plays; it may have
        // ended or gone without a game since.
        if (state() == kRunningState && followsSquad && squad && squad->playingGame)
            EXPECT_TRUE(hub().isSquadIn(machine().roomInfo()->roomID)) << "he is alone";
        // Stops at the first round that fails, since later ones would start from a state that is
        // already wrong.
        if (HasFailure()) return;
    }
}

// The end of Range is left out, so the seeds are 1 to 8. Each is a test of its own, and one that
// fails can be run again by itself.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomInvitations, testing::Range(1u, 9u));

} // namespace
