// Everything that a game needs is on its way: has the engine play it as soon as it is loaded.
#pragma once
#include "app/play/in_game_state.h"

namespace app {

class WaitForSandboxState : public InGameState {
public:
    WaitForSandboxState();
    void leave() override;

private:
    void entered(const PlayEvent& event) override;

    void BeginPostPlayGame();
    void OnQuitGame();
    void OnCancel(const std::shared_ptr<records::CancelEvent>& event);
    void giveUp();

    bool hasPosted = false;
    bool isLANReconnect = false;
};

} // namespace app
