/*
 * Passes the back key on, either to the last dialog in the list or as an event for the engine's
 * Lua side.
 */
#include "app/screens/player_hub_ui_manager.h"
#include "bridge/sandbox_dll.h"

namespace app {

// True means that a dialog got the key, whatever that dialog answered.
bool PlayerHubUiManager::toDialog() {
    if (dialogBackActions.empty()) return false;
    const stage::Ref<BackAction> top = dialogBackActions.back(); // it leaves the list
    top->OnBackEvent();
    return true;
}

bool PlayerHubUiManager::OnBackClick() {
    engine::SandboxDLL::triggerBackButtonLuaEvent();
    return true;
}

} // namespace app
