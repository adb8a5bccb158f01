// Waits until the backend has a room for the player, while the engine gets the game ready.
#pragma once
#include "app/play/entering_state.h"

namespace app {

class TickRoomInfoState : public EnteringState {
public:
    TickRoomInfoState();

private:
    void entered(const PlayEvent& event) override;
    void prepare(const std::optional<records::GameInfo>& game, bool landscape) const;
    void left(const PlayEvent& event) override;

    void OnRoomInfo(const records::RoomInfo& info);
    void OnRoomInfoError(const GraphQLError& error);
};

} // namespace app
