// Events that the hub's screens share, and the way of the back key.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

// What a dialog does on the back key; it answers whether it has closed.
class BackAction {
public:
    virtual bool OnBackEvent() = 0;

protected:
    ~BackAction() = default;
};

class PlayerHubUiManager : public foundation::BehaviourSingleton<PlayerHubUiManager> {
public:
    stage::Event<> quitGameMenuEvent;
    stage::Event<> NetWorkCloseEvent;
    stage::Event<> QuitGameEvent;
    stage::Event<> onWebBackEvent;

    // Of the open dialogs, the top one last.
    std::vector<stage::Ref<BackAction>> dialogBackActions;
    bool toDialog(); // the back key is for the top one; false when none is open

    static bool OnBackClick(); // it is for the engine
};

} // namespace app
