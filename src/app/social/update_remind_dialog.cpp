/*
 * Offers a player in a game the choice to load its newer version or to go on. Both buttons and the
 * back key first close this dialog and the game's menu; updating then either leaves a private room
 * or hands the new game info to the hub's state machine as a reload event. The info has to be
 * given through setLatestGameInfo before the player presses Update.
 */
#include "app/social/update_remind_dialog.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/shell/ui_track.h"
#include "stage/scene/scenes.h"

namespace app {

stage::Ref<UpdateRemindDialog> UpdateRemindDialog::instance() { return stage::findComponent<UpdateRemindDialog>(); }

// Uses both buttons, so they must be set before the dialog wakes.
void UpdateRemindDialog::onWake() {
    m_update->clicked.add({this, &UpdateRemindDialog::OnUpdateButtonClicked});
    m_cancel->clicked.add([] { OnCancelButtonClicked(); });
}

// Going back counts as choosing later, and true is returned in each case.
bool UpdateRemindDialog::OnBackEvent() {
    OnCancelButtonClicked();
    return true;
}

// Closes it and the game's menu, whatever else is open.
void UpdateRemindDialog::OnCancelButtonClicked() {
    DialogStack::Instance().TryPop(DialogViewConst::UpdateRemindDialog);
    DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu);
}

void UpdateRemindDialog::OnUpdateButtonClicked() {
    OnCancelButtonClicked();
    const auto hub = PlayerHubManager::Instance();
    // A private room is left instead of reloaded, and no event is sent.
    if (hub->isPrivateRoom) return hub->OnLeaveGame(UiAction::CreateButtonStack("game_update"));
    // With no state machine to take the event, the press only closes the dialogs.
    if (!hub->playGameSM) return;
    const auto reload = std::make_shared<records::ReloadGameEvent>();
    reload->gameInfo = latestGameInfo;
    hub->playGameSM->receiveEvent(reload);
}

void addUpdateRemindDialog() {
    look::addScreen(DialogViewConst::UpdateRemindDialog.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto dialog = root->template add<UpdateRemindDialog>();
        localize(look::message(card), "key_game_update");
        const auto row = look::buttonRow(card);
        dialog->m_cancel = look::button("Later", row, look::Emphasis::low);
        dialog->m_update = look::button("Update", row, look::Emphasis::high);
        localize(look::labelOf(dialog->m_cancel), "key_game_update_later");
        localize(look::labelOf(dialog->m_update), "key_game_update_now");
    });
}

} // namespace app
