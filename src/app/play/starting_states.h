// States that begin one kind of play each, and lead on at once.
#pragma once
#include "app/play/homestead_states.h"

namespace app {

// The player has accepted an invitation to a room. Entered without one, it waits until the backend agrees to his
// joining the machine's room.
class PlayInvitationGameState : public EnteringState {
public:
    PlayInvitationGameState() : EnteringState(ePlayGameStateEnum::kPlayInvitationGameState) {}
    void OnAcceptInviteCallback(const GraphQLResult<records::CodeMessage>* reply);

private:
    void entered(const PlayEvent& event) override;
};

// A game for one.
class PlaySinglePlayerGameState : public PlayGameStateBehaviour {
public:
    PlaySinglePlayerGameState() : PlayGameStateBehaviour(ePlayGameStateEnum::kSinglePlayerGameState) {}

private:
    void entered(const PlayEvent& event) override;
};

// A map from the player's own files.
class PlaySmapLocalState : public PlayGameStateBehaviour {
public:
    PlaySmapLocalState() : PlayGameStateBehaviour(ePlayGameStateEnum::kSmapLocalState) {}

private:
    void entered(const PlayEvent& event) override;
};

// The same with a game server that is given by its address.
class PlayerHUBClientLocalServer : public PlayGameStateBehaviour {
public:
    PlayerHUBClientLocalServer() : PlayGameStateBehaviour(ePlayGameStateEnum::kPlayerHUBClientConnectLocalServer) {}

private:
    void entered(const PlayEvent& event) override;
};

// A room whose game must be looked up first.
class PlayGameWithRoomInfoState : public AskingState {
public:
    PlayGameWithRoomInfoState() : AskingState(ePlayGameStateEnum::kPlayGameWithRoomState, 1, false) {}

private:
    void entered(const PlayEvent& event) override;
    void Teleport(const records::TeleportEvent& event) const;
    void ask() override;
    void OnGameInfo(records::GameInfo game) const;

    records::PlayerHubRoomInfo room;
    OptText password;
};

// The engine connects to a game in the local network.
class LANConnectState : public PlayGameStateBehaviour {
public:
    LANConnectState() : PlayGameStateBehaviour(ePlayGameStateEnum::kLANConnectState) {}

private:
    void entered(const PlayEvent& event) override;
};

} // namespace app
