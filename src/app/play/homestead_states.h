// On the way to another player's homestead: which game it is, and what that game is like. The game that the player
// comes from is over.
#pragma once
#include "app/play/entering_state.h"

namespace app {

// Asks the backend up to three times.
class AskingState : public EnteringState {
protected:
    // Between two tries some seconds pass; the last failure may lead to the home page.
    AskingState(ePlayGameStateEnum state, double pause, bool backToHome);

    void query();
    virtual void ask() = 0;
    void askAgain();
    void fail();

private:
    void left(const PlayEvent& event) override;

    const double pause;
    const bool backToHome;
    static constexpr int MAX_TIMES = 3;
    int tryTimes = 0;
};

class UserInfoState : public AskingState {
public:
    UserInfoState() : AskingState(ePlayGameStateEnum::kUserInfoState, 3, true) {}

private:
    void entered(const PlayEvent& event) override;
    void ask() override;

    OptText hostID;
};

class GameInfoState : public AskingState {
public:
    GameInfoState() : AskingState(ePlayGameStateEnum::kGameInfoState, 3, true) {}

private:
    void entered(const PlayEvent& event) override;
    void ask() override;

    OptText gameID, hostID;
};

} // namespace app
