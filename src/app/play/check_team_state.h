// The backend still holds a room for the player: asks whether to play on there.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class CheckTeamState : public PlayGameStateBehaviour {
public:
    CheckTeamState();

    // Answers of the host shell's dialog.
    void onDialogSure(const OptText& message);
    void onDialogCancel(const OptText& message);

private:
    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    void showDialog();
    void rejoin() const;

    std::optional<records::RoomInfo> lastRoomInfo;

    DESCRIBE(CheckTeamState, operation(onDialogSure), operation(onDialogCancel))
};

} // namespace app
