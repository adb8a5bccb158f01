// Base of the states in which the engine plays a game, or soon will. A wish to play something else waits until the
// engine has left the game; the first one counts, but of the squad's calls the last.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class InGameState : public PlayGameStateBehaviour {
protected:
    explicit InGameState(ePlayGameStateEnum state);

    void TryPendingEvent(const PlayEvent& wish);
    PlayEvent pendingEvent;
    void left(const PlayEvent& event) override;
    bool isWanted() const override { return !pendingEvent; }

    void begin(records::eSandboxSmapMode mode);
    bool isOnline() const { return smapMode == records::eSandboxSmapMode::kMultiPlayer; }
    records::eSandboxSmapMode smapMode{};

    // The backend hears how long a game for one was played.
    void ReportQuitSingleGame() const;

private:
    void OnLANConnectionFailed(const std::shared_ptr<host::SandboxEventLANConnectionFailed>& event);

    double gameStartTime = 0; // in seconds since the app's start
};

// A report that begins with who plays which game.
void reportSingleGame(const std::string& eventName, const OptText& gameID, std::vector<OptText> more = {});

} // namespace app
