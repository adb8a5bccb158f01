// Shows the hub's page again when a game ends, and when the player accepts an invitation.
#pragma once
#include "app/play/play_game.h"
#include "stage/scene/script.h"

namespace app {

class WebPlayGame : public stage::Script, public ISandboxPlayGameListener {
public:
    static void OnLeaveGame();
    void OnAcceptGameInvitation(const records::InviteMsg& invitation, const stage::OptText& uiStack) override;
    void PlaySinglePlayerGame(const records::GameInfo&) override {}
    void receiveEvent(const PlayEvent&) override {}
    void RegisterObserver(IPlayGameObserver*) override; // not supported

    void onStart() override;
};

} // namespace app
