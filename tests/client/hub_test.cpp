// From the page of games to a running game and back: the client, the phone around it and the backend together.
#include "app/play/player_hub_manager.h"
#include "app/shell/native_dialog_helper.h"
#include "app/social/game_quit_menu.h"
#include "app/social/notifications.h"
#include "app/social/quit_dialogs.h"
#include "diagnostics/tools.h"
#include "graphics/path_tracing/acceleration_structure_debug.h"
#include "hub.h"
#include "settings/setting.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/scenes.h"
#include "stage/scene/world.h"
#include "voxel/map/chunk.h"

namespace {

// Tests go this far in one leap and the rest in single frames, so that they can act just before,
// at and after the break.
constexpr double untilLineBreaks = 29.75; // nearly, in the polar station
// Both the number of groups and the stride through the list of games.
constexpr std::size_t groupsOfGames = 4;

TEST_F(Hub, LeadsToAGameAndBack) {
    // One is played with everybody, the other with the player's squad: that is another way through client and backend.
    for (const char* game : {"windmill", "kiosk"}) {
        EXPECT_EQ(enter(game), "");
        // The seat is what the backend believes, so both sides have to agree on where the player
        // is.
        EXPECT_EQ(backend.rooms.seat(), game);
        EXPECT_GT(platform.screen.size().x, platform.screen.size().y);
        leave();
        EXPECT_EQ(backend.rooms.seat(), "");
        step(); // turns the phone
        EXPECT_LT(platform.screen.size().x, platform.screen.size().y);
    }
}

TEST_F(Hub, WaitsBehindTheMapOfTheCommandLine) {
    // Set before the first step, while the start scene has not yet looked for a map to start.
    settings::setting().isLocalTest = true;
    settings::setting().localTestMap = "market";
    ASSERT_TRUE(stepUntil([this] { return guest->plays(); }));
    EXPECT_EQ(guest->phone->game()->id, "market");
    EXPECT_GT(platform.screen.size().x, platform.screen.size().y);
    leave();
    EXPECT_EQ(enter("windmill"), "");
    leave();
}

TEST_F(Hub, NeedNotWaitForTheMapOfTheCommandLine) {
    settings::setting().isLocalTest = true;
    settings::setting().localTestMap = "market";
    ASSERT_TRUE(stepUntil([this] { return guest->phone->game().has_value(); }));
    step();
    // Makes sure that he goes back while the game is still on its way; otherwise the test would
    // show nothing new.
    ASSERT_FALSE(guest->plays());
    guest->phone->goBack();
    EXPECT_TRUE(stepUntil([this] { return inHub(); }));
    EXPECT_EQ(enter("windmill"), "");
}

TEST_F(Hub, SaysThatThereIsNoSuchMap) {
    settings::setting().isLocalTest = true;
    settings::setting().localTestMap = "moon";
    ASSERT_TRUE(stepUntil([this] { return stopped(); }));
    EXPECT_EQ(guest->phone->page->message(), "moon did not start");
    step(2); // turns the phone
    tap(&guest->phone->page->messageButton()->rect());
    // The message's button leads back to the page, and after a failed map any other game has to
    // start as usual.
    EXPECT_TRUE(inHub() && !stopped());
    EXPECT_EQ(enter("windmill"), "");
}

TEST_F(Hub, IsLeftAloneWhileLightIsBaked) {
    guest->play("sunroom");
    ASSERT_TRUE(stepUntil([this] { return guest->plays(); }));
    platform.clock.scale = 1000; // it is over soon, but for the light
    step(5);
    // Exactly one of the two has to be true: while light is baked the guest is not done, however
    // fast his time runs, and without baking he is.
    EXPECT_NE(guest->done(), PathTracing::SceneManager::Instance()->IsProcessing());
}

TEST_F(Hub, CanBeReadWhateverLiesOverAGame) {
    ASSERT_EQ(enter("windmill"), "");
    diagnostics::tools().front().open(); // the monitor
    const auto& page = guest->phone->page;
    page->showMessage([] { return "The line is lost"; }, [] { return "The windmill no longer answers."; });
    step(2);
    tap(&page->messageButton()->rect());
    // The tap closed the message, so the message lay above the monitor and got the touch first.
    EXPECT_FALSE(page->messageButton());
}

TEST_F(Hub, IsFreeOfWhatDevelopersSawInAGame) {
    ASSERT_EQ(enter("kiosk"), "");
    diagnostics::tools().back().open(); // the rays
    EXPECT_TRUE(stage::findComponent<PathTracing::AccelerationStructureDebug>());
    leave();
    // The tool was opened within the game, and has to go with it although nobody closed it.
    EXPECT_FALSE(stage::findComponent<PathTracing::AccelerationStructureDebug>());
}

// The whole label has to match: "Night Train" is not found in "Night Train is full".
bool has(const stage::Ref<stage::SceneObject>& page, std::string_view text) {
    return std::ranges::any_of(page->componentsBelow<stage::Text>(true),
                               [&](const auto& label) { return label->text() == text; });
}

TEST_F(Hub, SpeaksThePlayersLanguageAndSoDoTheMenusOfGames) {
    const std::string tables = "resources/common/localization";
    // Has to be there before the game is entered, so that its menu finds words in both languages.
    stage::copyFolder(platform.facts.assetFolder + "/package/" + tables, folder / "storage/" + tables);
    ASSERT_EQ(enter("kiosk"), "");
    step(2);
    tap(&app::UIMenu::instance()->menuButton->rect());
    // Both are taken once and not opened again, so their labels have to change in place.
    const auto menu = stage::findComponent<app::GameQuitMenu>()->object(),
               card = guest->phone->page->card("kiosk")->object();
    for (const auto& [language, leave, title] :
         {std::tuple("zh_CN", "离开", "海滩小铺"), std::tuple("en", "Leave", "Beach Kiosk")}) {
        guest->phone->speak(language);
        step(3);
        EXPECT_TRUE(has(menu, leave)) << language;
        EXPECT_TRUE(has(card, title)) << language;
    }
}

TEST_F(Hub, ShowsWhatRaysMeetInAMapOfCells) {
    // Comes before enter(), while no mesh of the map has been made that could be thrown away.
    guest->phone->keepMeshes();
    stage::ofApp<voxel::KeptMeshes>().all = true;
    ASSERT_EQ(enter("hill_village"), "");
    const auto [width, height] = platform.screen.size();
    // The ray goes through the pointer, and the middle of the picture is where the village is to
    // be met.
    platform.input.movePointer({float(width) / 2, float(height) / 2});
    diagnostics::tools().back().open(); // the rays
    const auto rays = stage::findComponent<PathTracing::AccelerationStructureDebug>();
    EXPECT_TRUE(stepUntil([&] { return rays->result().IsHit(); }, 200));
}

TEST_F(Hub, SaysAnewWhatIsShownWhenTheLanguageChanges) {
    // Three things are then shown at once: this message, a player's card and the question for a
    // permission. Each has to be translated while it is open.
    EXPECT_EQ(enter("night_train"), "Night Train is full");
    app::NativeDialogHelper::showPlayerDialog("3");
    platform.services.requestedPermissions.push_back("android.permission.RECORD_AUDIO");
    step(2);
    const auto& phone = guest->phone->object();
    // First none of the English words may be left, then all have to be back, so a label that is
    // translated once and then forgotten fails.
    for (const auto& [language, shown] : {std::pair("zh_CN", false), {"en", true}}) {
        guest->phone->speak(language);
        step(3);
        for (const char* english : {"Night Train", "Night Train is full", "Try again when somebody has left.",
                                    "Playing Windmill Hill", "May this app hear you?", "Allow"})
            EXPECT_EQ(has(phone, english), shown) << english;
    }
}

TEST_F(Hub, IsReachedThroughTheMenuOfAGameToo) {
    ASSERT_EQ(enter("kiosk"), "");
    step(2);
    const auto menuButton = app::UIMenu::instance()->menuButton;
    ASSERT_TRUE(menuButton->object()->active());
    tap(&menuButton->rect());
    auto menu = stage::findComponent<app::GameQuitMenu>();
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->m_gameTitle->text(), "Beach Kiosk");

    // From here on the engine's calls come from taps on the menu, which must not reach the game
    // behind it.
    engine->forgetCalls();
    tap(&menu->m_closeButton->rect());
    // A reference turns false once its object is destroyed, so this says that the menu is gone and
    // not merely hidden.
    EXPECT_FALSE(menu);
    tap(&menuButton->rect());
    menu = stage::findComponent<app::GameQuitMenu>();
    tap(&menu->m_quitButton->rect());
    EXPECT_FALSE(menu);
    const auto question = stage::findComponent<app::QuitGameDialog>();
    ASSERT_TRUE(question);
    tap(&question->m_positiveButton->rect());
    for (const auto& call : engine->calls())
        EXPECT_FALSE(call.name.ends_with("onPointerEnter")) << "the game lies behind the menu";
    EXPECT_TRUE(stepUntil([this] { return inHub(); }));
    EXPECT_EQ(backend.rooms.seat(), "");
    // The button belongs to games, so it may not stay over the page.
    EXPECT_FALSE(menuButton->object()->active());
}

TEST_F(Hub, OpensTheMenuOfTheNextGameAtTheFirstTap) {
    ASSERT_EQ(enter("kiosk"), "");
    step(2);
    const auto menuButton = app::UIMenu::instance()->menuButton;
    tap(&menuButton->rect());
    EXPECT_TRUE(app::GameQuitMenu::instance());
    engine->post(standin::PlayEvent{9, 12, "kiosk"}); // which begins in the step in which this one ends
    step(2);
    EXPECT_FALSE(app::GameQuitMenu::instance());
    // One tap has to do. If the menu of the game before still counted as open, this tap would only
    // close it.
    tap(&menuButton->rect());
    EXPECT_TRUE(app::GameQuitMenu::instance());
}

TEST_F(Hub, KnowsWhoseRoomAGameIsPlayedIn) {
    using Mode = app::GameQuitMenu::DisplayMode;
    // A room of his own, a squad and a game with everybody: each makes the menu show its players
    // in another way.
    for (const auto& [game, mode] :
         {std::pair("regatta", Mode::ePrivateRoom), {"kiosk", Mode::eTeamList}, {"windmill", Mode::eNoTeam}}) {
        ASSERT_EQ(enter(game), "");
        app::UIMenu::instance()->triggerMenu();
        const auto menu = app::GameQuitMenu::instance();
        // The players come from the backend some frames after the menu opens; more than one means
        // that others than himself are listed.
        EXPECT_TRUE(
            stepUntil([&] { return menu->displayMode() == mode && menu->m_currentPlayersPool.size() > 1; }, 100));
        EXPECT_EQ(menu->privateRoomSettingButton->object()->active(), mode == Mode::ePrivateRoom) << "he is the host";
        EXPECT_EQ(menu->m_squadMembersPool.size(), mode == Mode::eTeamList ? 4u : 0u);
        leave();
        // Nobody closed the menu, so leaving the game has to do it, or the next round would start
        // with the old one.
        EXPECT_FALSE(menu);
    }
}

TEST_F(Hub, ShowsTheCardOfWhoeverIsTappedUntilThePlayerHasSeenIt) {
    const auto& card = guest->phone->card;
    ASSERT_EQ(enter("windmill"), "");
    step(2);
    app::UIMenu::instance()->triggerMenu();
    const auto menu = app::GameQuitMenu::instance();
    ASSERT_TRUE(stepUntil([&] { return menu->m_currentPlayersPool.contains("3"); }, 100));
    step(2);

    // Four ways to close the card. The last one also ends the game, so it has to stay last: each
    // round begins with a game that runs and a menu that is open.
    const std::function<void()> ends[] = {
        [&] { tap(&menu->m_closeButton->rect()); }, // it lies beside the card, and under its veil
        [&] { platform.input.press(stage::Key::escape); },
        [] { app::NativeDialogHelper::closePlayerDialog(); },
        [&] { engine->askToLeave(); },
    };
    for (const auto& end : ends) {
        // Judges the end of the round before: it closed the card and nothing else, neither the
        // menu below it nor the game.
        EXPECT_FALSE(card->isShown());
        EXPECT_TRUE(guest->plays() && menu);
        tap(&menu->m_currentPlayersPool.at("3")->m_button->rect());
        EXPECT_TRUE(card->isShown());
        EXPECT_EQ(card->name(), "Leo Fischer");
        end();
        step(2);
        // Just one of the ends presses the key, but it must be up again before the next round.
        platform.input.release(stage::Key::escape);
        step(2);
    }
    EXPECT_TRUE(stepUntil([this] { return inHub(); }));
    EXPECT_FALSE(card->isShown());

    // An id that belongs to nobody opens no card, not even an empty one.
    app::NativeDialogHelper::showPlayerDialog("nobody");
    step(2);
    EXPECT_FALSE(card->isShown());
}

TEST_F(Hub, OffersToInviteFriendsWhoAreElsewhere) {
    ASSERT_EQ(enter("market"), "");
    // Two answers of the backend are compared: the list of a game's players and what each friend
    // is said to play. A friend is in the list exactly when his game is this one.
    const stage::Json here = backend.people.answer("userListInGame", stage::Json::object({{"gameID", "market"}}));
    const stage::Json friends = backend.people.answer("queryIMFriends", {});
    int elsewhere = 0;
    for (const stage::Json& each : friends.items()) {
        const auto isEach = [&](const stage::Json& player) { return player["userID"] == each["userID"]; };
        const bool isHere = std::ranges::any_of(here.items(), isEach);
        EXPECT_EQ(client::textOf(each["playingGame"]["gameID"]) == "market", isHere) << each.write();
        // A bool counts as 0 or 1, so this adds up those who could be invited.
        elsewhere += !isHere;
    }
    EXPECT_GT(elsewhere, 5);
}

TEST_F(Hub, ListsThosePlayersWhoAreThere) {
    client::People& people = backend.people;
    // With each game goes the number of squad members who are in it: three here, none there.
    for (const auto& [game, squad] : {std::pair("greenhouse", 3), {"festival", 0}}) {
        ASSERT_EQ(enter(game), "");
        const stage::Json players = people.answer("userListInGame", stage::Json::object({{"gameID", game}}));
        // Tells whether an id is among the players of the game just entered.
        const auto isHere = [&](const stage::Json& id) {
            return std::ranges::any_of(players.items(), [&](const auto& each) { return each["userID"] == id; });
        };
        const stage::Json squads = people.answer("squadInfo", {}), others = people.answer("userListRecommend", {});
        int members = 0;
        for (const auto& each : squads["list"].items())
            for (const auto& member : each["members"].items()) members += isHere(member["userID"]);
        EXPECT_EQ(members, squad) << "without himself";
        EXPECT_GT(others["list"].items().size(), 5u);
        // Whoever is recommended must not be in the game already, as he could not be invited to
        // it.
        for (const auto& each : others["list"].items()) EXPECT_FALSE(isHere(each["user"]["userID"])) << each.write();
        leave();
    }
}

TEST_F(Hub, CallsThePlayerByTheNameThatHeHasChosen) {
    EXPECT_TRUE(stepUntil([this] { return inHub(); }));
    backend.people.answer("setUserNickname", stage::Json::object({{"nickname", "Robin"}}));
    // The page is not opened again: the new name has to reach it while it is shown.
    step(2);
    const auto texts = guest->phone->page->object()->componentsBelow<stage::Text>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const auto& text) { return text->text() == "Robin"; }));
}

TEST_F(Hub, SaysWhatGoesWrong) {
    // Three games that cannot be entered, each for a reason of its own, which the message has to
    // tell.
    for (const auto& [game, message] : {std::pair{"night_train", "Night Train is full"},
                                        {"castle", "Crooked Castle did not start"},
                                        {"city", "This game is too new"}}) {
        EXPECT_EQ(enter(game), message);
        leave();
    }
    EXPECT_EQ(enter("polar_station"), "");
    app.step(untilLineBreaks);
    // The line breaks while the game runs, so this message comes without anybody having asked for
    // a game.
    EXPECT_TRUE(stepUntil([this] { return bool(guest->phone->page->messageButton()); }));
    EXPECT_EQ(guest->phone->page->message(), "The line is lost");
    leave();
    EXPECT_EQ(enter("windmill"), "") << "the next game plays";
}

TEST_F(Hub, TakesAMessageAwayWhenTheSquadPlaysOn) {
    // Lets the first start fail, so that a message is open when the squad moves on.
    engine->answer("postLoadGame", {{3}});
    EXPECT_EQ(enter("kiosk"), "Beach Kiosk did not start");
    backend.people.joinSquad(4, "windmill");
    backend.people.invite(records::InviteType::SQUAD_ROOM_INVITATION, "2", "windmill");
    step(2);
    // The invitation counts down in real time and not in the app's, so 4 seconds pass here without
    // the steps they would take.
    platform.clock.setRealTime(platform.clock.realTime() + 4); // its countdown is over
    EXPECT_TRUE(stepUntil([this] { return guest->plays() && guest->phone->game()->id == "windmill"; }));
    EXPECT_FALSE(guest->phone->page->messageButton());
    // The message that was taken away must not end the new game later on.
    step(50);
    EXPECT_TRUE(guest->plays());
}

// In the same moment as the player leaves, or while he reads of it.
TEST_F(Hub, ForgetsALostLineWithItsGame) {
    // Leaves after 8, 11, 14, 17, 20 and 23 frames, so that leaving and the break of the line meet
    // in different orders.
    for (int frames = 8; frames < 24; frames += 3) {
        SCOPED_TRACE(frames);
        EXPECT_EQ(enter("polar_station"), "");
        app.step(untilLineBreaks);
        step(frames);
        engine->askToLeave();
        EXPECT_TRUE(stepUntil([this] { return inHub(); }));
        EXPECT_FALSE(guest->phone->page->messageButton());
    }
    // A break that was still remembered would show its own message in place of this one.
    EXPECT_EQ(enter("city"), "This game is too new");
}

// Also when he is back on the page before he answers.
TEST_F(Hub, FollowsAnInvitation) {
    for (const bool leavesFirst : {false, true}) {
        EXPECT_EQ(enter("windmill"), "");
        step(20);
        backend.people.invite(records::InviteType::ROOM_INVITATION, "2", "market");
        step(40); // it grows
        if (leavesFirst) engine->askToLeave();
        // If he stays, this holds at once; if he leaves, it waits for the page of games. The
        // invitation has to outlast both.
        EXPECT_TRUE(stepUntil([&] { return inHub() == leavesFirst; }));
        step(5); // the phone is turned
        const auto invitation = stage::findComponent<app::NotificationDialog>();
        ASSERT_TRUE(invitation);
        tap(&invitation->m_join->rect());
        EXPECT_TRUE(stepUntil([&] { return guest->phone->page->view() == client::HubPage::View::waiting; }, 50));
        EXPECT_EQ(guest->phone->game()->id, "market") << "its cover shows what he waits for";
        // plays() alone could still mean the windmill, so the game's id is asked for as well.
        EXPECT_TRUE(stepUntil([this] { return guest->plays() && guest->phone->game()->id == "market"; }));
        EXPECT_EQ(backend.rooms.seat(), "market");
        leave();
    }
}

// Only a room tells the phone where he goes, and that he is there: a home has none yet, a game for one never.
TEST_F(Hub, CoversNoGameWithAnotherOne) {
    const auto client = app::PlayerHubManager::Instance();
    // Takes any way into another game and checks two stages: first the waiting page, which must
    // not show the windmill any more, then the game itself.
    const auto follow = [this](const auto& way) {
        way();
        EXPECT_TRUE(stepUntil([this] { return guest->phone->page->view() == client::HubPage::View::waiting; }, 50));
        EXPECT_NE(guest->phone->game()->id, "windmill");
        EXPECT_TRUE(stepUntil([this] { return guest->plays(); }));
    };
    EXPECT_EQ(enter("windmill"), "");
    follow([&] {
        records::InviteMsg invitation;
        invitation.inviteType = std::string(nameOf(records::InviteType::HOMESTEAD_INVITATION));
        invitation.inviterID = "2";
        client->OnAcceptInvite(invitation, {});
    });
    leave();
    // The next two follow each other without leave() between them, as entering again needs a game
    // that he is in.
    follow([&] { client->playerHubPlayGameMgr->PlaySinglePlayerGame(guest->phone->games.front().info()); });
    follow([] { app::PlayerHubManager::reEnterGame(); });
    leave();
}

// He has changed his mind.
TEST_F(Hub, LetsThePlayerGoWhileHeWaits) {
    for (const char* game : {"windmill", "kiosk"})
        for (int frames = 1; frames < 24; frames += 5) {
            SCOPED_TRACE(game);
            SCOPED_TRACE(frames);
            guest->play(game);
            ASSERT_TRUE(stepUntil([this] { return bool(guest->phone->game()); }));
            step(frames);
            guest->stopAll();
            leave();
        }
    // Ten starts were broken off by now, and nothing of them may stand in the way of a whole one.
    EXPECT_EQ(enter("market"), "");
}

// In groups, as long tests run side by side: together they take half of the time of all.
class HubAfterGames : public Hub, public testing::WithParamInterface<std::size_t> {
protected:
    // Each group takes every fourth game from its own number on: group 1 plays 1, 5, 9 and so on.
    // What enter() says is not looked at, as some games cannot be entered; leave() takes their
    // message away too.
    void playAll() {
        const auto& games = guest->phone->games;
        for (std::size_t i = GetParam(); i < games.size(); i += groupsOfGames) {
            enter(games[i].id);
            leave();
        }
    }
    std::vector<std::size_t> counts() {
        // Longer than any wait for the backend, and until pools have thrown out what they have too much of.
        for (int i = 0; i < 70; ++i) app.step(1);
        // One number for each kind of thing that a game could leave behind, in the order in which
        // the test's message names them.
        return {stage::findComponents<stage::Component>(true).size(), std::size_t(engine->liveBlocks()),
                stage::memoryUses().size(), stage::world().tasks(), backend.unanswered()};
    }
};

TEST_P(HubAfterGames, IsLeftAsItWasFound) {
    playAll();
    // Counted after a first round, as some things are loaded once and then kept on purpose. What
    // grows in the second round, with the same games, would grow with every visit.
    const auto before = counts();
    playAll();
    EXPECT_EQ(counts(), before) << "components, engine objects, pictures and meshes, routines, requests";
}

// The groups 0 to 3 together cover all games, and none is played in two of them.
INSTANTIATE_TEST_SUITE_P(Groups, HubAfterGames, testing::Range(std::size_t(0), groupsOfGames));

} // namespace
