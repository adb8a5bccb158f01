// Events that the hub's screens share, and the way of the back key.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/event.h"

namespace app {

// What a dialog does on the back key; it answers whether that was all.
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

    // Of the open dialogs. Nobody asks them: the back key goes to the engine, whatever is open.
    std::vector<stage::Ref<BackAction>> dialogBackActions;

    static bool OnBackClick();
};

} // namespace app
