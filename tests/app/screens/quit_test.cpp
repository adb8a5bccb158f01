/*
 * Checks how the game's quit menu lays out its players: on pages with dots below, snapping to a
 * page after a drag, and in a single row. The menu is pushed on the dialog stack, given players,
 * and measured after a step.
 */
#include "app/screens/dialog_stack.h"
#include "app/screens/game_network_close.h"
#include "app/screens/game_quit_menu.h"
#include "app/screens/player_lists.h"
#include "app/screens/quit_dialogs.h"
#include "host/global_gameobject.h"
#include "host/setting.h"
#include "screens_test.h"
#include "stage/scene/copy.h"
#include "support/host_shell.h"

using namespace app;
using host::eNetworkCloseReason;
using host::GlobalGameobject;
using stage::Ref;

namespace {

// Only the first field differs between the players; the others are empty.
std::vector<GameQuitMenu::PlayerInfo> players(int count) {
    std::vector<GameQuitMenu::PlayerInfo> all;
    for (int i = 0; i < count; ++i) all.push_back({stage::format("{0}", i), "", "", ""});
    return all;
}

} // namespace

TEST_F(ScreensTest, PlayersOfAGameStandOnPages) {
    const auto menu = DialogStack::Instance().Push<GameQuitMenu>(DialogViewConst::GameQuitMenu);
    const auto list = menu->m_extendPlayerListModule->component<ExtendPlayerListModule>();
    struct Case {
        int players, pages, dots;
        float width;
    };
    // A page holds 18 players and is 744 wide: 19 need two pages (1488), 50 need three (18 + 18 +
    // 14, 2232). Going back to 18 in between shows that surplus pages and dots are removed again.
    for (const Case& c : {Case{18, 1, 0, 744}, {19, 2, 2, 1488}, {18, 1, 0, 744}, {50, 3, 3, 2232}}) {
        menu->SetCurrentPlayers(players(c.players));
        step();
        EXPECT_EQ(list->m_content->childCount(), c.pages);
        EXPECT_EQ(list->m_content->componentsBelow<PlayerAvatarItem>().size(), std::size_t(c.players));
        // A hidden indicator counts as no dots, whatever children it still has.
        EXPECT_EQ(list->m_scrollIndicator->active() ? list->m_scrollIndicator->childCount() : 0, c.dots);
        EXPECT_EQ(list->m_content->component<stage::RectTransform>()->size().x, c.width);
        EXPECT_EQ(list->m_title->text(), stage::format("Players ({0})", c.players));
    }
    // With three pages the content may rest at 0, -744 and -1488, and the nearest wins: -1100 is
    // 1.48 pages along and goes to page 1, -1200 is 1.61 and goes to page 2. Dragged past the
    // start, 500 returns to 0.
    for (const auto& [let, snapped] :
         {std::pair(-1100.f, -744.f), {-1200.f, -1488.f}, {-400.f, -744.f}, {-300.f, 0.f}, {500.f, 0.f}}) {
        list->m_content->setLocalPosition({let, 0, 0});
        list->OnScrollPointerUp();
        EXPECT_EQ(list->m_content->localPosition().x, snapped) << let;
    }

    const auto row = addPlayerRow(menu, menu->object(), 600);
    // The row has to get its width from the players even while the list with the pages is switched
    // off.
    list->object()->setActive(false);
    menu->SetCurrentPlayers(players(5));
    list->object()->setActive(false);
    step();
    EXPECT_EQ(row->m_content->component<stage::RectTransform>()->size().x, 588);
}
