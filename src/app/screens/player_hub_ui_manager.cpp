#include "app/screens/player_hub_ui_manager.h"
#include "bridge/sandbox_dll.h"

namespace app {

bool PlayerHubUiManager::OnBackClick() {
    engine::SandboxDLL::triggerBackButtonLuaEvent();
    return true;
}

} // namespace app
