/*
 * Opens the dialog that offers a newer version of a game, presses its buttons, and looks at which
 * dialogs remain and which event reaches the play flow. A recorded flow takes both of the hub's
 * places for it, so no game has to run.
 */
#include "app/play/player_hub_manager.h"
#include "app/play/recorded_flow.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/screens_test.h"
#include "app/social/update_remind_dialog.h"

using namespace app;

TEST_F(ScreensTest, ANewerVersionOfAGameIsLoadedWhenThePlayerWants) {
    RecordedFlow flow;
    const auto hub = PlayerHubManager::Instance();
    hub->playGameSM = &flow;
    hub->playerHubPlayGameMgr = &flow;
    const auto settings = DialogStack::Instance().Push(DialogViewConst::SettingDialog);
    // Puts the quit menu under the dialog, as the dialog closes both, and hands it version 7 as
    // the latest.
    const auto remind = [] {
        const auto menu = DialogStack::Instance().Push(DialogViewConst::GameQuitMenu);
        const auto dialog = DialogStack::Instance().Push<UpdateRemindDialog>(DialogViewConst::UpdateRemindDialog);
        records::GameInfo latest;
        latest.version = "7";
        UpdateRemindDialog::instance()->setLatestGameInfo(latest);
        return std::pair(menu, dialog);
    };

    auto [menu, dialog] = remind();
    click(dialog->m_cancel);
    EXPECT_FALSE(menu || dialog || flow.event);
    DialogStack::Instance().Push<UpdateRemindDialog>(DialogViewConst::UpdateRemindDialog)->OnCancelButtonClicked();
    EXPECT_TRUE(settings) << "the menu had closed before";

    // Outside a private room the update reloads the game, and the event has to carry the version 7
    // given above.
    click(remind().second->m_update);
    const auto reload = std::dynamic_pointer_cast<records::ReloadGameEvent>(flow.event);
    ASSERT_TRUE(reload);
    EXPECT_EQ(reload->gameInfo->version, "7");

    // In a private room the same button leaves the game instead, and the stack in the event names
    // the update as the reason.
    hub->isPrivateRoom = true;
    click(remind().second->m_update);
    EXPECT_TRUE(std::dynamic_pointer_cast<records::LeaveGameEvent>(flow.event));
    EXPECT_EQ(flow.event->uiStack, R"([{"button":"game_update"}])");
}
