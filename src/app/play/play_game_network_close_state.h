// The connection to the game's server is lost: the player joins again or leaves.
#pragma once
#include "app/play/play_game_state.h"

namespace app {

class PlayGameNetworkCloseState : public PlayGameStateBehaviour {
public:
    PlayGameNetworkCloseState();

    // The player goes on in this room.
    void OnRoomInfo(const records::RoomInfo& info);

private:
    void entered(const PlayEvent& event) override;
    void left(const PlayEvent& event) override;
    void confirm();

    host::eNetworkCloseReason m_reason{};
};

} // namespace app
