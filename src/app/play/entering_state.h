// Base of the states on the way into a game. Whoever changes his mind goes back to idle, or on to what he wants
// instead.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class EnteringState : public PlayGameStateBehaviour {
public:
    void leave() override { closePlay(); }

protected:
    explicit EnteringState(ePlayGameStateEnum state);

    void fail(const GraphQLError* error); // tells the player why, and leaves
    void left(const PlayEvent& event) override { giveSeatBack(event); }
    // Asks for one when he has left his last game: a request to leave names none, and a late one would take this seat.
    void takeSeat(std::function<void()> ask);

private:
    void OnCancel(const std::shared_ptr<records::CancelEvent>& event);
};

} // namespace app
