// What drives the play-game flow, beside the requests of the host shell (game_records.h) and the engine's own events.
// The flow tells these apart by class.
#pragma once
#include "records/social_records.h"

namespace records {

// How the current game is played. 0 before any was.
ENUMERATION(eSandboxSmapMode, kMultiPlayer = 1, kSinglePlayer, kSmapLocal, kLANConnection,
            kPlayerHUBClientConnectLocalServer)

// Requests to play.
struct PlayInvitationGameEvent : EventData {
    std::optional<InviteMsg> inviteList; // the accepted one
};
struct PlaySinglePlayerGameEvent : EventData {
    std::optional<GameInfo> gameInfo;
};
struct PlaySmapLocalEvent : EventData {
    std::optional<GameInfo> gameInfo;
    OptText scenePath, commonScenePath;
};
// Carries paths and an address instead of a GameInfo, so nothing in it names the game by id.
struct PlayerHubLocalGameLocalServer : EventData {
    OptText assetPath, commonAssetPath, roomAddr;
    std::int32_t roomPort = 0;
};
struct SquadJoinGameEvent : EventData {
    std::optional<RoomInfo> roomInfo;
};
// Has no fields of its own; the class is the message. Several events below work the same way.
struct CheckLastPlayGameEvent : EventData {};

// From one state of the flow to the next.
struct PrepareGameEvent : EventData {
    // Takes the larger arguments by value and moves them in, so a caller that hands over a
    // temporary pays for no copy.
    PrepareGameEvent(std::optional<GameInfo> game, bool landscape, bool singlePlayer, OptText stack)
        : gameInfo(std::move(game))
        , landscape(landscape)
        , singlePlayer(singlePlayer) {
        // Set in the body because uiStack belongs to the base, which an initializer list cannot
        // reach member by member.
        uiStack = std::move(stack);
    }

    std::optional<GameInfo> gameInfo;
    // Without defaults, since the one constructor sets both. A further constructor would have to
    // do so too.
    bool landscape, singlePlayer;
};
struct JoinGameEventData : EventData {
    std::optional<PlayerHubRoomInfo> roomInfo;
    OptText password;
};
struct TickRoomInfoEvent : EventData {
    OptText businessToken;
};
struct WaitForSandboxEvent : EventData {
    // For play in a room; isLANReconnect keeps its default of false.
    WaitForSandboxEvent(std::optional<PlayerHubRoomInfo> room, eSandboxSmapMode mode)
        : roomInfo(std::move(room))
        , smapMode(mode) {}
    // For a LAN connection without a room record; roomInfo stays absent, so a handler must test
    // it. The first argument alone decides between the two constructors.
    WaitForSandboxEvent(bool isLANReconnect, eSandboxSmapMode mode) : smapMode(mode), isLANReconnect(isLANReconnect) {}

    std::optional<PlayerHubRoomInfo> roomInfo;
    // Has no default, so every constructor has to set it.
    eSandboxSmapMode smapMode;
    bool isLANReconnect = false;
};
struct RunningEvent : EventData {
    // The braces give 0, which is not an enumerator, as the modes start at 1. An event whose mode
    // was not set can thus be told from a multiplayer one.
    eSandboxSmapMode smapMode{};
};

// While a game runs.
struct TeleportEvent : EventData {
    bool isToHomestead = false;
    // Room and game are both optional, and nothing here ties them to isToHomestead.
    std::optional<PlayerHubRoomInfo> roomInfo;
    std::optional<GameInfo> gameInfo;
    OptText businessToken;
};
// Has the fields of TeleportEvent without the homestead flag, and is a class apart so that the
// flow can treat it differently.
struct QuickTeleportEvent : EventData {
    std::optional<GameInfo> gameInfo;
    std::optional<PlayerHubRoomInfo> roomInfo;
    OptText businessToken;
};
struct TeleportToHomeEvent : EventData {
    OptText hostID, gameID;
    std::optional<GameInfo> gameInfo;
};
struct ReEnterGameEvent : EventData {
    std::optional<GameInfo> gameInfo;
};
// Same content as ReEnterGameEvent; the class is the sole difference, so merging the two would
// lose it.
struct ReloadGameEvent : EventData {
    std::optional<GameInfo> gameInfo;
};
struct ReconnectGameEvent : EventData {};
struct LeaveGameEvent : EventData {};
struct LogoutEvent : EventData {};

// Ways out.
struct CancelEvent : EventData {
    // False unless the sender sets it, so a plain CancelEvent does not count as given up by the
    // user.
    bool userGiveUp = false;
};
struct ClosePlayEvent : EventData {};
struct CloseNativePlayEvent : EventData {
    // Both flags are off by default, so a sender has to ask for either one explicitly.
    bool backToHome = false, closeInvitation = false;
};

// Nothing raises these.
struct PrepareGameResult : EventData {};
struct RoomInfoEventData : EventData {
    std::optional<RoomInfo> roomInfo;
};
struct TeamInfoStateData : EventData {
    std::optional<GameInfo> gameInfo;
    bool isInvited = false;
    OptText squadID;
};
struct SinglePlayerRunningEvent : EventData {
    std::optional<GameInfo> gameInfo;
};
struct MultiPlayerRunningEvent : EventData {
    std::optional<RoomInfo> roomInfo;
};
struct CloseTeamInvitationEvent : EventData {};
struct TriggerRoomInfoTickerEvent : EventData {};

} // namespace records
