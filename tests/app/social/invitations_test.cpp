// What others want of the player, and what becomes of it.
#include "app/play/player_hub_manager.h"
#include "app/play/recorded_flow.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/shell/session.h"
#include "app/social/faces.h"
#include "app/social/friend_invitation_dialog.h"
#include "app/social/game_quit_menu.h"
#include "app/social/player_lists.h"
#include "app/social/squad_invitations.h"
#include "host/sandbox_manager.h"
#include "social_test.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/world.h"
#include "support/log_recorder.h"

using namespace app;
using testing::ElementsAre;
using testing::IsEmpty;
using enum GameQuitMenu::DisplayMode;
using enum records::InviteType;

namespace {

class Invitations : public SocialTest {
protected:
    // Tells what hangs below the invitation root, in the order of the children, and then destroys
    // it. A second call therefore finds only what has come up since, which lets one test go
    // through many cases.
    static std::string shown() {
        const auto& root = app::GlobalGameobject::InvitationRoot();
        std::string shown;
        for (const auto& widget : root->children())
            if (widget) shown += widget->component<NotificationDialog>() ? "dialog " : "countdown ";
        for (const auto& widget : root->children()) stage::destroy(widget);
        return shown;
    }
};

} // namespace

TEST_F(Invitations, ComeUpByTypeSquadGameAndPlatform) {
    struct Case {
        // One row is played twice, as a phone and as a desktop; the last two fields are what
        // shown() has to return there. An empty text means that nothing comes up.
        records::InviteType type;
        bool runs, inSquad, squadPlays; // in the room of the invitation
        const char *phone, *desktop;
    };
    PlayerHubManager& hub = *PlayerHubManager::Instance();
    RecordedFlow flow;
    // The hub gets the bare address of a local object. It has to be taken back at the end of the
    // test, before flow goes out of scope, or the hub would point at a dead object.
    hub.playGameSM = &flow;
    // Read in pairs, the rows show the rules: a room invitation comes up for a player without a
    // squad and not for one in a squad; the countdown comes up when the squad plays the game of
    // the invitation and not when it plays none.
    for (const Case& c : {Case{TEAM_INVITATION, true, false, false, "dialog ", "dialog "},
                          {ROOM_INVITATION, false, false, false, "", "dialog "}, // the host shell shows it
                          {ROOM_INVITATION, true, true, false, "", ""},
                          {SQUAD_ROOM_INVITATION, true, true, true, "countdown ", "countdown "},
                          {SQUAD_ROOM_INVITATION, true, true, false, "", ""},
                          {HOMESTEAD_INVITATION, true, false, false, "dialog ", "dialog "},
                          {HOMESTEAD_INVITATION, false, false, false, "", ""}}) {
        run(c.runs);
        flow.squadPlay = true;
        for (const auto& [kind, expected] :
             {std::pair(stage::PlatformKind::android, c.phone), {stage::PlatformKind::desktop, c.desktop}}) {
            platform.facts.platform = kind;
            // The squad of the round before is left first, so inSquad holds for this round alone.
            // The app is told of the squad before the invitation is made, because what it shows
            // depends on the squad it knows.
            backend.people.leaveSquad();
            if (c.inSquad) backend.people.joinSquad(3, c.squadPlays ? "market" : "");
            tell();
            backend.people.invite(c.type, "3", "market");
            tell();
            EXPECT_EQ(shown(), expected) << nameOf(c.type) << c.runs << c.inSquad << c.squadPlays;
        }
    }
    hub.playGameSM = nullptr;
}

TEST_F(Invitations, OfUnknownKindsLoseNoOthers) {
    run(true);
    // The unknown kind stands first on purpose: the room invitation behind it in the same list,
    // and the squad list behind both, must still be read.
    news().ProcessJsonData(R"({"data":{"inviteMsg":{"version":"7","inviteList":[{"inviteType":"NEW_KIND"},)"
                           R"({"inviteType":"ROOM_INVITATION","inviteID":"a\"b"}]},"squadMyInviteInfo":{"list":[]}}})");
    const auto dialog = app::GlobalGameobject::InvitationRoot()->componentBelow<NotificationDialog>();
    ASSERT_TRUE(dialog);
    std::string query;
    // This network keeps the request and gives no answer, so the dialog has to close on the tap
    // itself and not on the reply.
    platform.network = [&](const stage::HttpRequest& request, auto) { query = stage::asText(request.body); };
    dialog->m_nope->clicked();
    EXPECT_FALSE(dialog);
    // The id a"b is escaped twice. As a string in the query it becomes a\"b, and as the query is
    // itself a string in JSON, that becomes a\\\"b in the body.
    EXPECT_THAT(query, testing::HasSubstr(R"(rejectInvite(input:{inviteID:\"a\\\"b\"}))")) << "whole";
    EXPECT_TRUE(news().m_squadMyInviteInfoReply);
}

TEST_F(Invitations, ComeUpOnce) {
    run(true);
    std::string list;
    // The lists grow from a to a, b to a, b, c, and the id serves as a new version for each. That
    // makes six entries in all, and three dialogs: an invitation that is already on show must not
    // come up again with the next list.
    for (const char* id : {"a", "b", "c"}) { // all of them wait for an answer when the next one comes
        list += stage::format(R"({0}{{"inviteType":"ROOM_INVITATION","inviteID":"{1}"}})", list.empty() ? "" : ",", id);
        news().ProcessJsonData(
            stage::format(R"({{"data":{{"inviteMsg":{{"version":"{0}","inviteList":[{1}]}}}}}})", id, list));
    }
    EXPECT_EQ(shown(), "dialog dialog dialog ");
}

TEST_F(Invitations, AreAnsweredOneByOneHoweverFastThePlayerTaps) {
    run(true);
    news().ProcessJsonData(R"({"data":{"inviteMsg":{"version":"1","inviteList":[)"
                           R"({"inviteType":"ROOM_INVITATION","inviteID":"a"},)"
                           R"({"inviteType":"ROOM_INVITATION","inviteID":"b"}]}}})");
    const auto dialogs = app::GlobalGameobject::InvitationRoot()->componentsBelow<NotificationDialog>();
    ASSERT_EQ(dialogs.size(), 2u);
    // The second dialog is answered first. A tap on the other one 0.2 s later is ignored, since it
    // was probably meant for the first; 1.2 s after that first answer it counts. The clock is
    // moved by hand, without a frame in between.
    dialogs[1]->m_nope->clicked();
    platform.clock.setRealTime(platform.clock.realTime() + 0.2);
    dialogs[0]->m_nope->clicked();
    EXPECT_TRUE(dialogs[0]) << "he has not seen it yet";
    platform.clock.setRealTime(platform.clock.realTime() + 1);
    dialogs[0]->m_nope->clicked();
    EXPECT_FALSE(dialogs[0]);

    for (const char* leader : {"13", "3", "5", "7"}) backend.people.wantInSquad(leader, 1);
    tell();
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    // The button is looked up again for each tap, because after the first one another invitation
    // may have taken its place. The first tap comes after a pause of 1 s and counts, the second
    // after 0.2 s and does not.
    const auto tapTwice = [&](const std::function<stage::Ref<stage::Button>()>& below) {
        for (const double pause : {1., 0.2}) {
            platform.clock.setRealTime(platform.clock.realTime() + pause);
            below()->clicked();
        }
    };
    tapTwice([&] { return menu->m_InvitationModule->m_declineButton; });
    // Four were waiting. Two quick taps in the menu take one of them, and two in the list of all
    // take one more, so 3 and then 2 are left.
    EXPECT_EQ(SquadInvitationHelper::Instance()->pending().size(), 3u);
    const auto all = DialogStack::Instance().Push<SquadInvitationDialog>(DialogViewConst::SquadInvitationDialog);
    tapTwice([&] { return all->m_content->child(0)->component<SquadInvitationItem>()->m_declineButton; });
    EXPECT_EQ(SquadInvitationHelper::Instance()->pending().size(), 2u);
}

TEST_F(Invitations, AreSeeThroughUntilThePictureOfTheirGameIsThere) {
    run(true);
    // One treatment is used up by one request, and two pictures ask for the same file: that of the
    // dialog and that of the line copied below.
    for (int i = 0; i < 2; ++i) backend.treat("market.png", {.delay = 1});
    backend.people.invite(ROOM_INVITATION, "3", "market");
    tell();
    const auto& root = GlobalGameobject::InvitationRoot();
    const auto dialog = root->componentBelow<NotificationDialog>();
    const auto line = stage::copy(stage::loadAsset<stage::Template>(NotificationBg::path)->root.get(), root)
                          ->component<NotificationBg>();
    line->SetIconImage("another", dialog->invitation().roomGameInfo->iconURL);
    // Transparent and without a sprite go together while the picture is on its way; both have to
    // change once it is there. The same is asked of both widgets, as they load their pictures
    // separately.
    for (const auto& icon : {dialog->m_iconImg, line->m_iconImg}) {
        step();
        EXPECT_EQ(icon->color().a, 0);
        EXPECT_FALSE(icon->sprite());
    }
    step(60);
    for (const auto& icon : {dialog->m_iconImg, line->m_iconImg}) {
        EXPECT_EQ(icon->color(), stage::Color::white);
        EXPECT_TRUE(icon->sprite());
    }
}

TEST_F(Invitations, AreNotForTheNextPlayer) {
    run(true);
    // Two ways to another player: a logout, which gets three frames to take effect, and a sign-in
    // on top of the old one, which has to clear everything at once, without a frame.
    const std::function<void()> changes[] = {[&] { shell.send("msg_native_logout", ""), step(3); },
                                             [&] { signIn(R"({"userID":"2"})"); }}; // while the former one is there
    const auto hub = PlayerHubManager::Instance();
    const auto& root = app::GlobalGameobject::InvitationRoot();
    for (const auto& change : changes) {
        signIn(R"({"userID":"1"})");
        // What is known of squads lies in three places: the hub has his own squad, the helper has
        // the invitations that wait, and the menu has its mark. The change has to clear all of
        // them.
        backend.people.joinSquad(3, "market");
        backend.people.wantInSquad("13", 3);
        tell();
        EXPECT_TRUE(hub->isInSquad());
        EXPECT_EQ(SquadInvitationHelper::Instance()->pending().size(), 1u);
        change();
        EXPECT_FALSE(hub->isInSquad());
        EXPECT_THAT(SquadInvitationHelper::Instance()->pending(), IsEmpty());
        EXPECT_FALSE(GameQuitMenu::m_isInvited());

        signIn(R"({"userID":"1"})");
        // The squad is left before the room invitation is made, since such an invitation does not
        // come up for a player who is in one.
        backend.people.leaveSquad();
        tell();
        backend.people.invite(ROOM_INVITATION, "3", "market");
        tell();
        EXPECT_EQ(root->childCount(), 1);
        change();
        EXPECT_EQ(root->childCount(), 0);
    }
}

TEST_F(Invitations, ANewKeyChangesNothingElse) {
    backend.people.joinSquad(3, "market");
    tell();
    // The same player signs in with full data, with an empty object and with null. The last two
    // name no user, so the one known before has to stay, and his squad with him.
    for (const char* userInfo : {R"({"userID":"1","name":"Player"})", "{}", "null"}) {
        signIn(userInfo);
        EXPECT_EQ(app::session().userInfo()->userID, "1") << userInfo;
        EXPECT_TRUE(PlayerHubManager::Instance()->isInSquad()) << userInfo;
    }
}

TEST_F(Invitations, OfTheSquadAreFollowedAfterThreeSeconds) {
    run(true);
    RecordedFlow flow;
    flow.squadPlay = true;
    PlayerHubManager::Instance()->playGameSM = &flow;
    backend.people.joinSquad(3, "market");
    tell();
    records::InviteMsg invitation;
    invitation.inviteType = "SQUAD_ROOM_INVITATION";
    invitation.roomID = client::roomOf("market");
    // Handed straight to the desktop implementation, past the news from the backend, so the
    // countdown begins at a known time.
    news().m_standaloneImp->AddInvitation(invitation, "");
    const auto countdown = app::GlobalGameobject::InvitationRoot()->componentBelow<SquadInviteNotification>();
    EXPECT_TRUE(countdown->OnBackEvent()) << "changes nothing";
    const double begin = platform.clock.realTime();
    // After 2.9 s there is 0.1 s left, and the text says 1 s: what remains is rounded up, so the
    // count does not reach 0 while the widget is still on show.
    platform.clock.setRealTime(begin + 2.9);
    step();
    ASSERT_TRUE(countdown);
    EXPECT_THAT(countdown->m_content->text(), testing::HasSubstr(" 1 s"));
    asked();
    platform.clock.setRealTime(begin + 3.1);
    step(2);
    EXPECT_FALSE(countdown);
    EXPECT_THAT(asked(), ElementsAre("acceptInvite", "leaveGameV1")) << "it names no game";

    // The second countdown begins at 3.1 s and would be over at 6.1 s. The clock goes to 9 s, well
    // past that, so an empty list of requests means that it was given up and not that it still
    // runs.
    news().m_standaloneImp->AddInvitation(invitation, "");
    flow.squadPlay = false;
    step();
    platform.clock.setRealTime(begin + 9);
    step(2);
    EXPECT_THAT(asked(), IsEmpty()) << "he has left the squad's game, and may play another";
    PlayerHubManager::Instance()->playGameSM = nullptr;
}

TEST_F(Invitations, OfTheHostShellExpireOnce) {
    // Three invitations last 1 s each, and one of them is joined before. After 1.2 s there is one
    // acceptance and a refusal for each of the other two: the time of the joined one must not send
    // a refusal as well.
    const auto phone = news().m_androidImp;
    for (const char* id : {"kept", "joined", "other"})
        phone->addAutoDestroy(
            stage::Json::object({{"inviteID", id}, {"inviteType", "ROOM_INVITATION"}, {"duration", 1}}).write());
    phone->joinInvitation(R"({"inviteID":"joined","inviteType":"ROOM_INVITATION"})");
    step(int(1.2 / frame));
    EXPECT_THAT(asked(), ElementsAre("acceptInvite", "leaveGameV1", "rejectInvite", "rejectInvite"));
    phone->DestroyAll();
}

TEST_F(Invitations, OfSquadsAreAnsweredInTheMenu) {
    run(true);
    // The same leader asks twice and counts once, so two invitations wait. The number beside him
    // is the size of his squad, which the card shows as that many pictures.
    for (const auto& [leader, members] : {std::pair("13", 3), {"13", 3}, {"3", 1}})
        backend.people.wantInSquad(leader, members);
    tell();
    EXPECT_EQ(SquadInvitationHelper::Instance()->pending().size(), 2u) << "one of each";
    // Three pictures are expected both times. Were those of the first opening kept and new ones
    // added, the second would show six.
    for (int time = 0; time < 2; ++time) { // a menu opened again shows the same card
        const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
        EXPECT_EQ(menu->displayMode(), eNoTeamInvited);
        EXPECT_EQ(menu->m_InvitationModule->m_snapShot->childCount(), 3);
        DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu);
    }
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    menu->m_InvitationModule->m_declineButton->clicked();
    step(3);
    EXPECT_EQ(menu->m_InvitationModule->m_slogan->text(), "Join Leo Fischer") << "the next one";
    menu->m_InvitationModule->m_viewAllInvitations->clicked();
    const auto all = stage::findComponent<SquadInvitationDialog>();
    ASSERT_EQ(all->m_content->childCount(), 1);
    // A tap that follows the last answer too closely is ignored, so a second has to pass before
    // the next invitation can be accepted.
    platform.clock.setRealTime(platform.clock.realTime() + 1);
    all->m_content->child(0)->component<SquadInvitationItem>()->m_acceptButton->clicked();
    step(3);
    EXPECT_FALSE(all);
    ASSERT_TRUE(menu) << "it lies below";
    // The accepted squad had one member, and with the player it has two. The list of invitations
    // closes, while the menu below stays open and changes to the new squad by itself.
    EXPECT_EQ(menu->displayMode(), eTeamList);
    EXPECT_EQ(menu->m_squadMembersPool.size(), 2u);
    EXPECT_FALSE(GameQuitMenu::m_isInvited());
}

TEST_F(Invitations, OfSquadsCanBeAcceptedAgainAfterADeadLine) {
    run(true);
    backend.people.wantInSquad("13", 3);
    tell();
    backend.treat("squadAcceptInvite", {.cutOff = true});
    // The first round meets the cut connection and the second does not. That the second menu opens
    // with the invitation again shows that a failed answer does not use it up.
    for (const auto expected : {eNoTeamInvited, eTeamList}) {
        const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
        ASSERT_EQ(menu->displayMode(), eNoTeamInvited);
        platform.clock.setRealTime(platform.clock.realTime() + 1);
        menu->m_InvitationModule->m_acceptButton->clicked();
        step(3);
        EXPECT_EQ(menu->displayMode(), expected);
        DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu);
    }
}

TEST_F(Invitations, OfOtherSquadsAreSeenWhenTheOwnOneEnds) {
    run(true);
    backend.people.joinSquad(3, "");
    tell();
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    step(3);
    backend.people.wantInSquad("3", 2);
    tell();
    EXPECT_EQ(menu->displayMode(), eTeamList);
    // An empty list means that the squad is over. The menu is open all the while and must change
    // at once, without a frame, to the invitation that came in while the squad was still there.
    news().ProcessJsonData(R"({"data":{"squadInfoVersion":{"list":[]}}})");
    EXPECT_EQ(menu->displayMode(), eNoTeamInvited);
    EXPECT_EQ(menu->m_InvitationModule->m_snapShot->childCount(), 2);
}

TEST_F(Invitations, OfSquadsLeadIntoThemAndLeaveTheOthersForLater) {
    run(true);
    const auto menu = [] { return DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu); };
    // With 0 frames the dialogs are closed right after the tap, before a frame could bring the
    // answer; with 3 they are closed later. The squad has to be known in both cases, so taking in
    // the answer must not depend on an open menu.
    for (const auto& [framesUntilClosed, openAtTheEnd] : {std::pair(0, true), {3, false}}) {
        backend.people.wantInSquad("13", 3);
        backend.people.wantInSquad("3", 2);
        tell();
        platform.clock.setRealTime(platform.clock.realTime() + 1);
        menu()->m_InvitationModule->m_acceptButton->clicked();
        step(framesUntilClosed);
        DialogStack::Instance().PopAll();
        step(3);
        EXPECT_EQ(menu()->displayMode(), eTeamList) << "before the next news";
        // Three members and the player himself.
        EXPECT_EQ(menu()->m_squadMembersPool.size(), 4u);

        if (!openAtTheEnd) DialogStack::Instance().PopAll();
        // Now the squad ends, once with the menu open and once with it closed. The invitation of
        // the other leader has waited through all this, and must show both on the menu button and,
        // with its two members, in the menu.
        news().ProcessJsonData(R"({"data":{"squadInfoVersion":{"list":[]}}})");
        EXPECT_EQ(UIMenu::instance()->menuButton->sprite(), UIMenu::instance()->sprite_alertMenu);
        EXPECT_EQ(menu()->displayMode(), eNoTeamInvited);
        EXPECT_EQ(menu()->m_InvitationModule->m_snapShot->childCount(), 2) << "the other one";
        DialogStack::Instance().PopAll();
        backend.people.leaveSquad();
        tell();
    }
}

TEST_F(Invitations, NewsOfTheSquadOutdateAnswersThatAreStillOnTheirWay) {
    run(true);
    std::function<void()> answerLate;
    // Lets requests through to the former network, but holds back the answers to two of them. The
    // bracket in the search text matters: without it squadInfo would also match squadInfoVersion.
    // Only the latest answer is kept, as a later one overwrites it.
    platform.network = [&, network = platform.network](const stage::HttpRequest& request, auto reply) {
        const std::string_view query = stage::asText(request.body);
        const bool ofSquad = query.find("squadInfo(") != query.npos || query.find("squadAcceptInvite(") != query.npos;
        const auto keep = [&answerLate, reply](const stage::HttpResult& result) {
            answerLate = [=] { reply(result); };
        };
        network(request, ofSquad ? keep : reply);
    };
    // The menu opens on a squad of 3 and asks for its details. Before the answer is let through,
    // the news say that there are 5 members, or that there is no squad. The late answer must not
    // bring the 3 back.
    for (const int members : {5, 0}) {
        backend.people.joinSquad(3, "");
        tell();
        const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
        EXPECT_TRUE(menu->m_teamListModule->m_title->text().ends_with("(3)")) << "known before";
        step(3);
        if (members)
            backend.people.joinSquad(members, "");
        else
            backend.people.leaveSquad();
        tell();
        answerLate();
        step(2);
        EXPECT_EQ(menu->m_squadMembersPool.size(), std::size_t(members));
        EXPECT_EQ(menu->displayMode(), members ? eTeamList : eNoTeam);
        DialogStack::Instance().PopAll();
    }
    // He accepts an invitation to a squad that would have 4 with him. Before the answer arrives,
    // the news tell of 6, once in that same squad and once in that of another leader. Both times
    // the 6 must remain.
    for (const char* leader : {"13", "2"}) { // he may have gone on to another one
        backend.people.wantInSquad("13", 3);
        tell();
        platform.clock.setRealTime(platform.clock.realTime() + 1);
        const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
        menu->m_InvitationModule->m_acceptButton->clicked();
        step(3);
        backend.people.joinSquad(6, "", leader);
        tell();
        answerLate();
        step(2);
        EXPECT_EQ(PlayerHubManager::Instance()->currentSquadInfo()->members->size(), 6u) << leader;
        DialogStack::Instance().PopAll();
        backend.people.leaveSquad();
        tell();
    }
}

TEST_F(Invitations, OfASquadThatHasEndedItIsAskedAnew) {
    // Reads the version that the heartbeat request sends along, as a copy, so values from
    // different moments can be compared.
    const auto known = [] {
        const auto& heartbeat = GraphQuery::state().s_requestData.at(GraphQuery::MessageType::eTeamInvitation);
        return heartbeat.m_variables->at("SQUAD_INFO_VERSION");
    };
    const std::string nothing = known();
    news().ProcessJsonData(
        R"({"data":{"squadInfoVersion":{"list":[{"squadID":"s","version":"7","latestInfo":{"squadID":"s"}}]}}})");
    EXPECT_NE(known(), nothing);
    // Once the squad is gone, the version has to go back to what was sent at the start. Were 7
    // still sent, a return to the same squad at version 7 would look like nothing new.
    news().ProcessJsonData(R"({"data":{"squadInfoVersion":{"list":[]}}})");
    EXPECT_EQ(known(), nothing) << "the same squad may have him again";
}

TEST_F(Invitations, TheMenuCountsWhoIsLeftOfTheSquad) {
    run(true);
    backend.people.joinSquad(5, "");
    tell();
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    // The menu stays open while two members leave, so the number in its title has to go down from
    // 5 to 3 and not just up.
    for (const int members : {5, 3}) {
        backend.people.joinSquad(members, "");
        tell();
        step(3);
        const auto& title = menu->m_teamListModule->m_title->text();
        EXPECT_TRUE(title.ends_with(stage::format("({0})", members))) << title;
    }
}

TEST_F(Invitations, TheMenuFollowsTheRoom) {
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    records::RoomInfo room;
    room.privacy = records::RoomPrivacyInfo{"PASSWORD", "2", "Sailors"};
    // The player has the id 1. The host changes to him and away again, so the settings button has
    // to be hidden, shown and hidden once more in the same menu.
    for (const char* host : {"2", "1", "2"}) {
        room.privacy->hostUserID = host;
        menu->OnRoomInfoReceived(room);
        EXPECT_EQ(menu->displayMode(), ePrivateRoom);
        // One side is made a std::string so that the texts are compared; two plain pointers would
        // be compared by address.
        EXPECT_EQ(menu->privateRoomSettingButton->object()->active(), host == std::string("1"));
    }
    EXPECT_EQ(menu->m_privateRoomName->text(), "Sailors");
    room.privacy.reset();
    menu->OnRoomInfoReceived(room);
    EXPECT_EQ(menu->displayMode(), eNoTeam);
}

TEST_F(Invitations, TheMenuAndTheFriendsShowAllWhoHaveAnId) {
    // Answers at once, with the same two people for the menu's and for the friends' query; only
    // the name of the field differs. The first of them has no userID and must be left out of both,
    // so the other's name appears twice.
    platform.network = [](const stage::HttpRequest& request, auto answer) {
        const bool friends = stage::asText(request.body).find("queryIMFriends") != std::string_view::npos;
        stage::HttpResult result{.status = 200};
        stage::append(result.body, stage::asBytes(stage::format(
                                       R"({{"data":{{"{0}":[{{"name":"Ann"}},{{"userID":"7","name":"Bob"}}]}}}})",
                                       friends ? "queryIMFriends" : "userListInGame")));
        answer(result);
    };
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    const auto dialog = DialogStack::Instance().Push<FriendInvitationDialog>(DialogViewConst::FriendInvitationDialog);
    step(3);
    std::string names;
    for (const auto& player : menu->object()->componentsBelow<PlayerAvatarItem>()) names += player->m_name->text();
    for (const auto& row : dialog->m_content->componentsBelow<FriendInvitationItem>()) names += row->m_nameText->text();
    EXPECT_EQ(names, "BobBob");
}

TEST_F(Invitations, TheMenuTakesARefusalForNone) {
    // Set up before the menu is opened, so that it hears what is logged while the refused answers
    // are taken in. A refusal has to be read as no players, not as data of a wrong type.
    const LogRecorder log;
    for (const char* request : {"queryUserInfo", "userListInGame"}) backend.treat(request, {.error = 500});
    DialogStack::Instance().Push(DialogViewConst::GameQuitMenu);
    step(3);
    EXPECT_THAT(log.lines, testing::Not(testing::Contains(testing::HasSubstr("CastError"))));
}

TEST_F(Invitations, NamesAreCutWhereTheDotsJustFit) {
    // The width is measured, not the number of letters: twenty narrow ones fit into 124, six wide
    // ones do not. Five wide ones and the dots do, so no more is cut off than needed.
    for (const auto& [name, shown] : {std::pair("WWWWW", "WWWWW"),
                                      {"WWWWWW", "WWWWW..."},
                                      {"iiiiiiiiiiiiiiiiiiii", "iiiiiiiiiiiiiiiiiiii"},
                                      {"Bartholomew Smith", "Bartholom..."},
                                      {"陈雨桐雨桐雨", "陈雨桐雨..."}})
        EXPECT_EQ(fitted(name, 22, 124), shown);
}

TEST_F(Invitations, FollowTheLanguage) {
    run(true);
    backend.people.wantInSquad("13", 3);
    tell();
    records::InviteMsg home;
    home.inviteType = "HOMESTEAD_INVITATION";
    home.inviterName = "Ann";
    // Builds everything from nothing in the present language. That is the measure for the test:
    // texts changed in place must equal those of views that were opened after the change.
    const auto open = [&] {
        DialogStack::Instance().PopAll();
        news().m_standaloneImp->DestroyAll();
        for (const auto* view : {&DialogViewConst::GameQuitMenu, &DialogViewConst::FriendInvitationDialog,
                                 &DialogViewConst::SquadInvitationDialog})
            DialogStack::Instance().Push(*view);
        news().m_standaloneImp->AddInvitation(home, "");
        step(3);
    };
    const auto texts = [] {
        std::string texts;
        for (const auto& root : {GlobalGameobject::DialogCanvas()->object(), GlobalGameobject::InvitationRoot()})
            for (const auto& text : root->componentsBelow<stage::Text>(true)) texts += text->text() + "\n";
        return texts;
    };
    for (auto& game : backend.rooms.games) game.title = game.id; // the backend told its name in the former language
    // Without a squad the menu shows the invitation, with three members it shows the squad, so the
    // texts of both modes are compared.
    for (const int members : {0, 3}) {                           // of his squad
        if (members) backend.people.joinSquad(members, ""), tell();
        LocalizationManager::Instance()->OnNativeSetLanguage("en");
        open();
        LocalizationManager::Instance()->OnNativeSetLanguage("zh_CN");
        const std::string changed = texts();
        open();
        EXPECT_EQ(changed, texts());
    }
}

TEST_F(Invitations, FollowTheLanguageWhileTheyAreHidden) {
    run(true);
    backend.people.wantInSquad("13", 3);
    tell();
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    const auto& slogan = *menu->m_InvitationModule->m_slogan;
    const std::string before = slogan.text();
    // The card is hidden when the language changes. It has to have the new text when it is shown
    // again, whether it is written then or was written while hidden.
    menu->SwitchDisplayMode(eNoTeam);
    LocalizationManager::Instance()->OnNativeSetLanguage("zh_CN");
    menu->SwitchDisplayMode(eNoTeamInvited);
    EXPECT_NE(slogan.text(), before);
}

TEST_F(Invitations, FriendsAreInvitedOnceAndNotFromHere) {
    RecordedFlow flow;
    flow.game = records::GameInfo();
    flow.game->id = "market";
    PlayerHubManager::Instance()->playGameSM = &flow;
    const auto dialog = DialogStack::Instance().Push<FriendInvitationDialog>(DialogViewConst::FriendInvitationDialog);
    // The two openings of the list, by Push and by the refresh, must share one request:
    // queryIMFriends stands only once in what was asked.
    dialog->OnRefreshButtonClicked(); // while the first answer is awaited
    step(3);
    const auto friends = dialog->m_content->componentsBelow<FriendInvitationItem>();
    EXPECT_EQ(friends.size(), 11u) << "two of them play this game";
    EXPECT_FALSE(friends[0]->m_addButton->object()->active());
    // The second tap falls before any answer, and must not send a second invitation.
    for (int time = 0; time < 2; ++time) friends[0]->m_inviteButton->clicked();
    EXPECT_THAT(asked(), ElementsAre("queryIMFriends", "inviteMembers"));

    const struct {
        const char* request;
        stage::Ref<stage::Button> button;
        bool atHome;
    } buttons[] = {{"inviteMembers", friends[1]->m_inviteButton, false},
                   {"sendFriendRequest", friends[1]->m_addButton, false},
                   {"inviteToMyHomestead", friends[2]->m_inviteButton, true}};
    // Whether the player is at home decides which request the same kind of button sends. The rows
    // use buttons that no earlier row has touched, because one that has done its work sends
    // nothing more.
    for (const auto& [request, button, atHome] : buttons) {
        SCOPED_TRACE(request);
        PlayerHubManager::Instance()->isHomesteadOwner = atHome;
        const auto ground = button->object()->component<stage::Image>();
        const stage::Color before = ground->color();
        // The first tap fails, and the button gets its colour back and can be used again. Of the
        // two taps after that the first succeeds and the second does nothing: three taps, two
        // requests.
        backend.treat(request, {.cutOff = true});
        button->clicked();
        EXPECT_NE(ground->color(), before);
        step(3);
        EXPECT_EQ(ground->color(), before) << "the line was dead";
        for (int time = 0; time < 2; ++time) button->clicked(), step(3);
        EXPECT_THAT(asked(), ElementsAre(request, request));
    }
    PlayerHubManager::Instance()->playGameSM = nullptr;
}

// In the player's language if it can be, and wherever he is by then.
TEST_F(Invitations, ThatComeToNothingSayWhy) {
    run(true);
    platform.facts.platform = stage::PlatformKind::desktop;
    RecordedFlow flow;
    flow.game.emplace().id = "market";
    PlayerHubManager::Instance()->playGameSM = &flow;
    backend.people.wantInSquad("13", 3);
    tell();

    std::string request;
    std::vector<std::function<void(const stage::HttpResult&)>> answers;
    // Holds back the answers to the request under test and lets all others pass. The name is
    // captured by reference, so setting it in the loop below is enough to change what is held
    // back.
    platform.network = [&, network = platform.network](const stage::HttpRequest& sent, auto reply) {
        if (stage::asText(sent.body).find(request + "(") == std::string_view::npos) return network(sent, reply);
        answers.push_back(reply);
    };
    // Joins the texts of all toasts and error banners and removes them, so the next round starts
    // with none. A message that came up twice would be found as No.No. and fail.
    const auto said = [&] {
        step();
        std::string said;
        const auto take = [&said](const stage::Ref<stage::Text>& text, const stage::Script& message) {
            said += text->text();
            stage::destroy(message.object());
        };
        for (const auto& toast : stage::findComponents<ToastTextTipView>()) take(toast->m_TipText, *toast);
        for (const auto& banner : stage::findComponents<NotificationBgError>()) take(banner->content, *banner);
        return said;
    };
    IMManager::Instance()->Connect();
    DialogStack& stack = DialogStack::Instance();
    // The dialog is closed right after the tap, while the answer is still held back. The reason
    // has to be shown all the same, so it cannot depend on the dialog.
    const auto inviteFriend = [&](bool toHome) {
        PlayerHubManager::Instance()->isHomesteadOwner = toHome;
        const auto dialog = stack.Push<FriendInvitationDialog>(DialogViewConst::FriendInvitationDialog);
        step(3);
        dialog->m_content->componentBelow<FriendInvitationItem>()->m_inviteButton->clicked();
        stack.PopAll();
    };
    records::InviteMsg fromBob;
    fromBob.inviterName = "Bob";
    const std::string dead = localized("key_network_error"), notNow = localized("error_code_1084");
    // One row is one way to send a request. whenDead is expected when the connection fails,
    // whenLeft for code 1092; the latter is the plain message of the backend except where the
    // inviter's name is at hand.
    const struct {
        const char* request;
        std::function<void()> send;
        std::string whenDead, whenLeft = "No."; // he who has left is known to one of them
    } ways[] = {
        {"inviteMembers",
         [] { IMManager::callbackHandler(IMManager::callback_inviteFriend, R"({"game_extra":"{\"strID\":\"3\"}"})"); },
         dead},
        {"inviteMembers", [&] { inviteFriend(false); }, dead},
        {"inviteToMyHomestead", [&] { inviteFriend(true); }, dead},
        {"squadRejectInvite",
         [&] {
             stack.Push<GameQuitMenu>(DialogViewConst::GameQuitMenu)->m_InvitationModule->OnRejectClicked({});
             stack.PopAll();
         },
         ""},
        {"game",
         [&] {
             const auto menu = stack.Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
             // Three taps, and still the reason may be given only once.
             for (int time = 0; time < 3; ++time) menu->m_inviteButton->clicked();
         },
         dead},
        {"acceptInvite", [&] { news().Accept(fromBob, {}); }, dead, "Bob has left the game already."},
    };
    for (const auto& way : ways) {
        request = way.request;
        // From the best known reason to none: a code with a text of its own is told in the
        // player's language, an unknown or absent code falls back to the message sent along, an
        // error without a message says nothing, and an empty body stands for a dead connection.
        for (const auto& [body, expected] :
             {std::pair(R"({"errors":[{"message":"No.","extensions":{"errcode":1084}}]})", notNow),
              {R"({"errors":[{"message":"No.","extensions":{"errcode":1092}}]})", way.whenLeft},
              {R"({"errors":[{"message":"No.","extensions":{"errcode":4711}}]})", "No."},
              {R"({"errors":[{"message":"No.","extensions":{}}]})", "No."},
              {R"({"errors":[{"message":"No."}]})", "No."},
              {R"({"errors":[{}]})", ""},
              {"", way.whenDead}}) {
            SCOPED_TRACE(stage::format("{0} {1}", request, body));
            way.send();
            step(2);
            ASSERT_FALSE(answers.empty());
            stage::HttpResult result{.status = 200};
            if (!*body) result.failure = "The connection was cut off.";
            stage::append(result.body, stage::asBytes(body));
            // The list is emptied before the answers are given, so a request sent in response is
            // added to the new list and not to the one being walked through.
            for (const auto& answer : std::exchange(answers, {})) answer(result);
            EXPECT_EQ(said(), expected);
        }
        stack.PopAll();
    }
    PlayerHubManager::Instance()->playGameSM = nullptr;
}

// However often they are opened, and whatever happens meanwhile.
TEST_F(Invitations, LeaveNothingBehind) {
    run(true);
    // The rounds differ on purpose: the dialogs get 0, 1 or 2 frames before they are closed, and
    // in every other round they close before the news that the squad is left, else after it. So
    // answers and news also arrive for views that are gone.
    const auto openAll = [&](int times) {
        for (int i = 0; i < times; ++i) {
            backend.people.wantInSquad("13", 3);
            tell();
            DialogStack::Instance().Push(DialogViewConst::GameQuitMenu);
            step(2);
            DialogStack::Instance().Push(DialogViewConst::FriendInvitationDialog);
            DialogStack::Instance().Push(DialogViewConst::SquadInvitationDialog);
            step(i % 3);
            if (i % 2) DialogStack::Instance().PopAll();
            backend.people.leaveSquad();
            tell();
            DialogStack::Instance().PopAll();
        }
        // Gives fades, routines and late answers time to end, so that only what really stays is
        // counted.
        step(100);
        return std::vector<std::size_t>{stage::findComponents<stage::Component>(true).size(),
                                        stage::memoryUses().size(), stage::world().tasks(), backend.unanswered()};
    };
    // The first four rounds take in what is loaded once and kept. Only then is the count a fair
    // measure, and twenty more rounds must not change any of its four numbers.
    const auto before = openAll(4);
    EXPECT_EQ(openAll(20), before) << "components, pictures and meshes, routines, requests";
}
