// Events that the hub's screens share, and the way of the back key.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

class PlayerHubUiManager : public foundation::BehaviourSingleton<PlayerHubUiManager> {
public:
    stage::Event<> quitGameMenuEvent;
    stage::Event<> NetWorkCloseEvent;
    stage::Event<> QuitGameEvent;
    stage::Event<> onWebBackEvent;

    // Open dialogs; each answers whether it closed.
    using BackAction = std::function<bool()>;
    std::vector<BackAction> dialogBackActions;

    // The running game has the back key.
    static bool OnBackClick();
};

} // namespace app
