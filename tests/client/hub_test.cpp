// From the page of games to a running game and back: the client, the phone around it and the backend together.
#include "app/screens/quit_dialogs.h"
#include "app/social/game_quit_menu.h"
#include "client/demo/backend.h"
#include "client/demo/guest.h"
#include "client/start_rooms.h"
#include "client/start_scene.h"
#include "host_api/ss_mirel_api.h"
#include "stage/graphics/frame_stats.h"
#include "stage/scene/scenes.h"
#include "stage/scene/world.h"
#include "support/app.h"
#include "support/temporary_folder.h"
#include "support/test_engine.h"

namespace {

using client::HubPage;

class Hub : public AppTest {
protected:
    Hub() {
        platform.facts.appVersion = host_api::ssMirelApi::VERSION_STRING;
        platform.facts.persistentFolder = folder / "storage";
        platform.facts.packageFolder = folder / "package";
        platform.screen.resize({320, 180});
        client::startRooms(app);
        guest = stage::newObject("Guest")->add<client::Guest>();
        guest->object()->staysLoaded = true;
        guest->phone = client::playHostShell();
        client::addStartScene();
        stage::loadScene(client::startScene);
    }

    bool stepUntil(const std::function<bool()>& over, int frames = 500) {
        while (!over() && frames-- > 0) step();
        return frames >= 0;
    }
    bool inHub() const { return guest->phone->page->view() == HubPage::View::games && !guest->phone->game(); }
    bool stopped() const { return guest->plays() || guest->phone->page->messageButton(); }
    // Answers the message that the player gets; empty when the game runs.
    std::string enter(const std::string& game) {
        guest->play(game);
        if (!stepUntil([this] { return stopped(); })) return "nothing";
        return guest->plays() ? "" : guest->phone->page->message();
    }
    void leave() {
        guest->leave();
        EXPECT_TRUE(stepUntil([this] { return inHub() && !guest->phone->page->messageButton(); }));
    }

    void tap(const stage::Ref<stage::RectTransform>& place) {
        const auto corners = place->worldCorners();
        stage::Touch finger{.position = ((corners[0] + corners[2]) / 2).xy()};
        platform.input.touch(finger);
        step(2);
        finger.phase = stage::TouchPhase::ended;
        platform.input.touch(finger);
        step(2);
    }

    const TemporaryFolder folder;
    const TestEngine engine{TestEngine::notStarted};
    client::Backend& backend = client::playBackend(app);
    stage::Ref<client::Guest> guest;
};

TEST_F(Hub, LeadsToAGameAndBack) {
    // One is played with everybody, the other with the player's squad: that is another way through client and backend.
    for (const char* game : {"windmill", "kiosk"}) {
        EXPECT_EQ(enter(game), "");
        EXPECT_EQ(backend.rooms.seat(), game);
        EXPECT_GT(platform.screen.size().x, platform.screen.size().y);
        leave();
        EXPECT_EQ(backend.rooms.seat(), "");
        step(); // turns the phone
        EXPECT_LT(platform.screen.size().x, platform.screen.size().y);
    }
}

TEST_F(Hub, IsReachedThroughTheMenuOfAGameToo) {
    ASSERT_EQ(enter("kiosk"), "");
    step(2);
    const auto menuButton = ui::UIMenu::instance()->menuButton;
    ASSERT_TRUE(menuButton->object()->active());
    tap(&menuButton->rect());
    auto menu = stage::findComponent<app::GameQuitMenu>();
    ASSERT_TRUE(menu);
    EXPECT_EQ(menu->m_gameTitle->text(), "Beach Kiosk");

    engine->forgetCalls();
    tap(&menu->m_closeButton->rect());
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
    EXPECT_FALSE(menuButton->object()->active());
}

TEST_F(Hub, KnowsWhoseRoomAGameIsPlayedIn) {
    using Mode = app::GameQuitMenu::DisplayMode;
    for (const auto& [game, mode] :
         {std::pair("regatta", Mode::ePrivateRoom), {"kiosk", Mode::eTeamList}, {"windmill", Mode::eNoTeam}}) {
        ASSERT_EQ(enter(game), "");
        ui::UIMenu::instance()->triggerMenu();
        const auto menu = app::GameQuitMenu::instance();
        EXPECT_TRUE(
            stepUntil([&] { return menu->displayMode() == mode && menu->m_currentPlayersPool.size() > 1; }, 100));
        EXPECT_EQ(menu->privateRoomSettingButton->object()->active(), mode == Mode::ePrivateRoom) << "he is the host";
        EXPECT_EQ(menu->m_squadMembersPool.size(), mode == Mode::eTeamList ? 4u : 0u);
        leave();
        EXPECT_FALSE(menu);
    }
}

TEST_F(Hub, SaysWhatGoesWrong) {
    for (const auto& [game, message] : {std::pair{"night_train", "Night Train is full"},
                                        {"castle", "Crooked Castle did not start"},
                                        {"city", "This game is too new"}}) {
        EXPECT_EQ(enter(game), message);
        leave();
    }
    EXPECT_EQ(enter("polar_station"), "");
    EXPECT_TRUE(stepUntil([this] { return bool(guest->phone->page->messageButton()); }));
    EXPECT_EQ(guest->phone->page->message(), "The line is lost");
    leave();
    EXPECT_EQ(enter("windmill"), "") << "the next game plays";
}

// In the same moment as the player leaves, or while he reads of it.
TEST_F(Hub, ForgetsALostLineWithItsGame) {
    for (int frames = 8; frames < 24; frames += 3) {
        SCOPED_TRACE(frames);
        EXPECT_EQ(enter("polar_station"), "");
        step(frames);
        engine->askToLeave();
        EXPECT_TRUE(stepUntil([this] { return inHub(); }));
        EXPECT_FALSE(guest->phone->page->messageButton());
    }
    EXPECT_EQ(enter("city"), "This game is too new");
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
    EXPECT_EQ(enter("market"), "");
}

TEST_F(Hub, IsLeftAsItWasFound) {
    const auto counts = [&] {
        // Longer than any wait for the backend, and until pools have thrown out what they have too much of.
        for (int i = 0; i < 70; ++i) app.step(1);
        return std::vector<std::size_t>{stage::findComponents<stage::Component>(true).size(),
                                        std::size_t(engine->liveBlocks()), stage::memoryUses().size(),
                                        stage::world().tasks(), backend.unanswered()};
    };
    const auto playAll = [&] {
        for (const auto& game : guest->phone->games) {
            enter(game.id);
            leave();
        }
        return counts();
    };
    const auto before = playAll();
    EXPECT_EQ(playAll(), before) << "components, engine objects, pictures and meshes, routines, requests";
}

} // namespace
