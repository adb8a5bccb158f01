// On the way to another player's homestead: which game it is, and what that game is like. The game that the player
// comes from is over.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

// Asks the backend up to three times.
class AskingState : public PlayGameStateBehaviour {
protected:
    explicit AskingState(ePlayGameStateEnum state);

    void query();
    virtual void ask() = 0;
    void askAgain();
    void fail();

private:
    void left(const PlayEvent&) override { tryTimes = 0; }

    static constexpr int MAX_TIMES = 3;
    int tryTimes = 0;
};

class UserInfoState : public AskingState {
public:
    UserInfoState() : AskingState(ePlayGameStateEnum::kUserInfoState) {}

private:
    void entered(const PlayEvent& event) override;
    void ask() override;

    OptText hostID;
};

class GameInfoState : public AskingState {
public:
    GameInfoState() : AskingState(ePlayGameStateEnum::kGameInfoState) {}

private:
    void entered(const PlayEvent& event) override;
    void ask() override;

    OptText gameID, hostID;
};

} // namespace app
