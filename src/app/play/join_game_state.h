// Joins a certain room: of an invitation, of a list, or the one that the player has lost.
#pragma once
#include "app/play/entering_state.h"

namespace app {

class JoinGameState : public EnteringState {
public:
    JoinGameState();

    static constexpr int MAX_TRY_TIMES = 3;
    static constexpr double TIMEOUT = 360; // seconds in which the room must be ready

private:
    void entered(const PlayEvent& event) override;
    void readRequest(const PlayEvent& event);

    void joinGame();
    void JoinGameCallback(const GraphQLResult<records::JoinGamePayload>* result);

    void PollJoinGameRequest();
    void OnPollJoinGameRoomInfoCallback(const GraphQLResult<records::PollJoinGame>* result);
    stage::Routine<> limitPolling();
    void play(const records::RoomInfo& info, records::GameInfo game);

    std::optional<records::PlayerHubRoomInfo> roomInfo;
    OptText password, businessToken;
    records::JoinGameV1Input joinGameInput;
    int retryTimes = 0;
};

} // namespace app
