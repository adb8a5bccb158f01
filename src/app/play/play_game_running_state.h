// A game runs. Where the player goes from here is decided when the engine has left it.
#pragma once
#include "app/play/in_game_state.h"

namespace app {

class PlayGameRunningState : public InGameState {
public:
    PlayGameRunningState();
    void onWake() override;

private:
    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    bool isWanted() const override { return InGameState::isWanted() && gameRunning; }

    void OnQuickTeleportEvent(const std::shared_ptr<records::QuickTeleportEvent>& event);

    void OnQuitGame(const PlayEvent& event);
    void moveOn();
    template <class Event> void playAgain(const std::optional<records::GameInfo>& game, const OptText& stack) const;

    // The backend hears how long the game took to load.
    void OnRunningStateChanged(bool running);
    void report();
    void ReportGameLoadFinished();

    bool gameRunning = false; // the engine has not left it
};

} // namespace app
