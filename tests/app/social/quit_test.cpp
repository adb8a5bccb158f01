/*
 * Checks the player lists of the game menu and the dialogs that ask before a game or the app is
 * quit. The lists are filled through SetCurrentPlayers and OnSquadInfoReceived, and their pages,
 * rows and widths are read once a frame has passed. TouchedMenu adds an event system and sends
 * touches through the platform's input, so that scrolling, masks and covering objects count; the
 * other tests use click() or call a handler directly. The quit tests try refusal before consent
 * and look at what is still open, counted or sent.
 */
#include "app/backend/graph_query.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/screens_test.h"
#include "app/social/game_quit_menu.h"
#include "app/social/player_lists.h"
#include "app/social/quit_dialogs.h"
#include "app/social/squad_invitations.h"
#include "settings/setting.h"
#include "stage/net/http.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_module.h"
#include "stage/ui/mask.h"

using namespace app;
using app::GlobalGameobject;
using enum GameQuitMenu::DisplayMode;

namespace {

// The ids are the numbers from 0 to count - 1, so they are distinct, and a shorter list is the
// beginning of a longer one. That lets a test see whether items are reused or removed.
std::vector<GameQuitMenu::PlayerInfo> players(int count) {
    std::vector<GameQuitMenu::PlayerInfo> all;
    for (int i = 0; i < count; ++i) all.push_back({stage::format("{0}", i), "", "", ""});
    return all;
}

class TouchedMenu : public ScreensTest {
protected:
    TouchedMenu() {
        platform.screen.resize({1560, 720});
        const auto events = stage::newObject("events");
        system = events->add<stage::EventSystem>();
        events->add<stage::InputModule>();
        menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    }
    // The finger passes 0, 30, 60 and 100 percent of the way and is lifted where it last was: from
    // 900 to 350 it touches 900, 735, 570, 350 and 350 again. Each phase gets its own frame,
    // because the event system must see them one by one. With equal ends it is a tap.
    void swipe(stage::Vector2 from, stage::Vector2 to) {
        using enum stage::TouchPhase;
        for (const auto& [way, phase] :
             {std::pair(0.f, began), {0.3f, moved}, {0.6f, moved}, {1.f, moved}, {1.f, ended}}) {
            platform.input.touch({.position = from + way * (to - from), .phase = phase});
            step();
            system->step();
        }
        wait(0.5);
    }

    stage::Ref<stage::EventSystem> system;
    stage::Ref<GameQuitMenu> menu;
};

} // namespace

TEST_F(ScreensTest, PlayersOfAGameStandOnPages) {
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    const auto list = menu->m_extendPlayerListModule->component<ExtendPlayerListModule>();
    struct Case {
        int players, pages, dots;
        float width;
    };
    // A page holds 18 players and is 744 wide: 19 players need 2 pages and 1488, 50 need 3 and
    // 2232. A single page shows no dots. Going back from 19 to 18 checks that the surplus page and
    // its dots are taken away.
    for (const Case& c : {Case{18, 1, 0, 744}, {19, 2, 2, 1488}, {18, 1, 0, 744}, {50, 3, 3, 2232}}) {
        menu->SetCurrentPlayers(players(c.players));
        step();
        EXPECT_EQ(list->m_content->childCount(), c.pages);
        EXPECT_EQ(list->m_content->componentsBelow<PlayerAvatarItem>().size(), std::size_t(c.players));
        EXPECT_EQ(list->m_scrollIndicator->active() ? list->m_scrollIndicator->childCount() : 0, c.dots);
        EXPECT_EQ(list->m_content->component<stage::RectTransform>()->size().x, c.width);
        EXPECT_EQ(list->m_title->text(), stage::format("Players ({0})", c.players));
    }
    auto others = players(50);
    // One player is exchanged and another is listed twice. The 51 entries must give 50 items: the
    // duplicate gets none, and the item of the player who left does not remain.
    others[7].pid = "newcomer";
    others.push_back(others[3]); // by mistake
    menu->SetCurrentPlayers(others);
    step();
    EXPECT_EQ(list->m_content->componentsBelow<PlayerAvatarItem>().size(), 50u);
    EXPECT_EQ(menu->object()->componentsBelow<PlayerAvatarItem>(true).size(), 51u) << "and the one that is copied";
    // On release the content goes to the nearest page and stays within the list: -1100 is 1.48
    // pages and goes to 1, -1200 is 1.61 and goes to 2, -400 is 0.54 and goes to 1, and 500 lies
    // before the first page and goes to 0.
    for (const auto& [let, snapped] :
         {std::pair(-1100.f, -744.f), {-1200.f, -1488.f}, {-400.f, -744.f}, {-300.f, 0.f}, {500.f, 0.f}}) {
        list->m_content->setLocalPosition({let, 0, 0});
        list->OnScrollPointerUp();
        EXPECT_EQ(list->m_content->localPosition().x, snapped) << let;
    }

    // The added row is filled by the same SetCurrentPlayers call as the paged list, so a single
    // update has to reach both.
    const auto row = addPlayerRow(menu, menu->m_avatarItemDepot, 600);
    row->object()->setParent(menu->object(), stage::Keep::localPlacement);
    list->object()->setActive(false);
    menu->SetCurrentPlayers(players(5));
    list->object()->setActive(false);
    step();
    // Each player takes 124, less 32 for the whole row: 5 * 124 - 32 = 588, and for three players
    // 3 * 124 - 32 = 340.
    EXPECT_EQ(row->m_content->component<stage::RectTransform>()->size().x, 588);
    menu->SetCurrentPlayers(players(3));
    step();
    EXPECT_EQ(row->m_content->component<stage::RectTransform>()->size().x, 340);
    EXPECT_EQ(row->m_title->text(), "Players (3)");
}

TEST_F(TouchedMenu, AFingerTurnsThePagesOfPlayers) {
    menu->SetCurrentPlayers(players(40));
    wait(0.1);
    const auto list = menu->m_extendPlayerListModule->component<ExtendPlayerListModule>();
    // Gives the page as a number, since the content moves left by one pageWidth for each page. A
    // swipe that stopped between two pages would give a fraction and fail.
    const auto pageAfter = [&](float from, float to) {
        swipe({from, 400}, {to, 400});
        return -list->m_content->localPosition().x / ExtendPlayerListModule::pageWidth;
    };
    // 100 units are too short to turn a page, while the 550 below turn exactly one. 40 players
    // fill 3 pages, so page 2 is the last.
    EXPECT_EQ(pageAfter(900, 800), 0);
    EXPECT_EQ(pageAfter(900, 350), 1);
    EXPECT_EQ(pageAfter(900, 350), 2);
    EXPECT_EQ(pageAfter(900, 350), 2) << "the last one";
    EXPECT_EQ(list->m_scrollIndicator->child(2)->component<stage::Image>()->color(),
              ExtendPlayerListModule::indicatorOn);
    EXPECT_EQ(pageAfter(350, 900), 1);
}

TEST_F(TouchedMenu, CanBeTouchedWhereverItShowsSomething) {
    auto all = players(12);
    for (auto& player : all) player.name = "Maximiliane von Hohenfels";
    menu->SetCurrentPlayers(all);
    records::SquadInfo squad;
    squad.members.emplace();
    for (const auto& player : all) squad.members->push_back({player.pid, "", 0, "", player.name});
    menu->OnSquadInfoReceived(squad);
    stage::Ref<stage::Button> tapped;
    // Hidden buttons are included because the modes tried below show different ones. The button is
    // captured by value, as the loop variable is gone when the click comes.
    for (const auto& button : menu->object()->componentsBelow<stage::Button>(true))
        button->clicked.add([&tapped, button] { tapped = button; });
    // Brings the twelfth player of a row into view and returns his button. Any item of the pool
    // will do to find the row; the scroll goes back to the start first, since an earlier round may
    // have moved it.
    const auto lastInRow = [&](const GameQuitMenu::Pool& pool) {
        const auto& row = pool.begin()->second->object()->parent();
        row->parent()->component<stage::ScrollView>()->setPosition(stage::Axis::horizontal, 0);
        const auto placeOf = [&](int number) { return row->child(number)->position().xy(); };
        const auto& name = *row->child(0)->component<PlayerAvatarItem>()->m_name;
        // The left end of the name lies half its preferred width from the middle. The mask must
        // admit that point, or a long first name would lose its beginning.
        const auto start = name.object()->localToWorld().point({-name.preferredWidth() / 2, 0, 0});
        EXPECT_TRUE(name.object()->componentAbove<stage::RectMask>()->admits(start.xy(), nullptr)) << "it is cut off";
        // Each swipe moves the row by four players. The places are read anew for the second one,
        // after the first has moved them.
        swipe(placeOf(4), placeOf(0));
        swipe(placeOf(8), placeOf(4));
        return row->child(11)->component<PlayerAvatarItem>()->m_button;
    };
    for (const stage::Int2 screen : {stage::Int2{1560, 720}, {720, 1560}, {800, 900}})
        for (const auto mode : {eNoTeamInvited, eTeamList, ePrivateRoom}) {
            SCOPED_TRACE(stage::format("{0} {1}", screen.x, mode));
            platform.screen.resize(screen);
            menu->SwitchDisplayMode(mode);
            wait(0.1);
            // Collecting the buttons already swipes the rows, so it has to be finished before the
            // taps, which need the final positions.
            std::vector buttons{menu->m_settingButton, lastInRow(menu->m_currentPlayersPool)};
            if (mode == eTeamList) buttons.push_back(lastInRow(menu->m_squadMembersPool));
            if (mode == eNoTeamInvited) buttons.push_back(menu->m_InvitationModule->m_viewAllInvitations);
            for (const auto& button : buttons) {
                // Opposite corners, 0 and 2, give the middle of the button. The tap goes to that
                // point on the screen, so anything lying over the button would receive it instead.
                const auto corners = button->object()->component<stage::RectTransform>()->worldCorners();
                const stage::Vector2 middle = (corners[0] + corners[2]).xy() / 2;
                swipe(middle, middle);
                EXPECT_EQ(tapped, button);
                // A tap may have opened one of these dialogs, which would then cover the next
                // button.
                DialogStack::Instance().TryPop(DialogViewConst::SettingDialog);
                DialogStack::Instance().TryPop(DialogViewConst::SquadInvitationDialog);
            }
        }
}

TEST_F(ScreensTest, AQuitButtonAsksEachTime) {
    const auto& canvas = GlobalGameobject::DialogCanvas()->object();
    const auto prefab = stage::loadAsset<stage::Template>(DialogViewConst::PopUpDialog.PrefabPath);
    const auto button = stage::newObject("Quit", canvas)->add<stage::Button>();
    const auto quit = canvas->add<UiQuitGame>();
    quit->m_quitButton = button;
    quit->m_popUpDialog = stage::copy(prefab->root.get(), canvas)->component<PopUpDialog>();
    int quits = 0;
    quit->m_quitGameEvent.add([&] { ++quits; });
    step();
    EXPECT_TRUE(button->object()->active());
    // After a refusal and also after a consent the button has to ask again, hence the two consents
    // in a row.
    for (const bool sure : {false, true, true}) {
        EXPECT_FALSE(canvas->componentBelow<PopUpDialog>());
        // The second click comes while the question is open and must not open another.
        click(button), click(button);
        const auto dialogs = canvas->componentsBelow<PopUpDialog>();
        ASSERT_EQ(dialogs.size(), 1u);
        EXPECT_EQ(dialogs[0]->m_message->text(), "Quit the game?");
        click(sure ? dialogs[0]->m_sure : dialogs[0]->m_cancel);
        // Gives the answered dialog time to go, because the next round begins by expecting none.
        wait(0.2);
    }
    EXPECT_EQ(quits, 2);
    settings::setting().IgnoreLogin = true;
    // This component is added after the setting has changed, and by the next frame the button must
    // be hidden.
    canvas->add<UiQuitGame>()->m_quitButton = button;
    step();
    EXPECT_FALSE(button->object()->active());
}

TEST_F(ScreensTest, TheAppIsLeftOnlyWhenThePlayerIsSure) {
    // Both ways of saying no are tried, the button and the background beside the dialog.
    for (const bool beside : {false, true}) {
        const auto dialog = DialogStack::Show(DialogViewConst::QuitGameDialogBg)->component<QuitAppDialog>();
        step();
        click(beside ? dialog->m_bgImageObj : dialog->m_no);
        EXPECT_FALSE(dialog);
    }
    std::string told;
    // Keeps the request but never answers it, so the app must be able to end without waiting for a
    // reply.
    platform.network = [&](const stage::HttpRequest& request, const auto&) { told = stage::asText(request.body); };
    stage::newObject("GraphQuery")->add<GraphQuery>();
    const auto dialog = DialogStack::Show(DialogViewConst::QuitGameDialogBg)->component<QuitAppDialog>();
    step();
    EXPECT_FALSE(app.ended());
    click(dialog->m_yes);
    step();
    EXPECT_TRUE(app.ended());
    EXPECT_THAT(told, testing::HasSubstr("QUIT_BUTTON"));
}
