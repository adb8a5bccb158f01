// Base of the states that bring the player into a room. Whoever changes his mind on the way leaves as soon as the
// engine has ended the preparation; at once when there is none.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class EnteringState : public PlayGameStateBehaviour {
protected:
    explicit EnteringState(ePlayGameStateEnum state);

    // Back to idle, with an invitation that leads on from there.
    void leave(const PlayEvent& invitation = nullptr);
    virtual void givenUp() {} // once, before anything else

    void fail(const GraphQLError* error); // tells the player why, and leaves

    void left(const PlayEvent&) override { pendingEvent = nullptr; }

private:
    void OnCancel(const std::shared_ptr<records::CancelEvent>& event);
    void OnQuitGame(const std::shared_ptr<host::SandboxEventQuitGame>&);

    PlayEvent pendingEvent; // the invitation
};

} // namespace app
