// What the client asks of the backend when it plays, and what the backend answers.
#pragma once
#include "records/game_records.h"

namespace records {

// The answer of many requests, and the base of some.
struct CodeMessage {
    // The same value as the default of `code`, so an answer whose code was not filled in reads as
    // a success.
    static constexpr std::int32_t CODE_SUCCESS = 0;
    std::int32_t code = CODE_SUCCESS;
    OptText msg;
    DESCRIBE(CodeMessage, code, msg)
};

// Does not derive from CodeMessage, so it has no text to go with a failure.
struct OKReply {
    std::int32_t code = 0;
    DESCRIBE(OKReply, code)
};

// A room as the backend assigns it.
struct TeamRoomInfo {
    OptText roomID, roomAddr;
    std::int32_t roomPort = 0;
    OptText roomToken, numberIDStr;

    // Asks for a room id and an address, which is what it takes to connect. The token may be
    // absent, and the port may be 0.
    bool valid() const;
    DESCRIBE(TeamRoomInfo, roomID, roomAddr, roomPort, roomToken, numberIDStr)
};

struct RoomInfoInput {
    OptText roomID, version, businessToken;

    std::string ToString() const; // for logs
    DESCRIBE(RoomInfoInput, roomID, version, businessToken)
};

// Who may enter a room.
ENUMERATION(PrivacyType, NONE, PASSWORD, ONLY_FRIEND, ONLY_INVITE)

struct PrivacyInfoWithEnum {
    // The constructor from PrivacyInfo finds the enumerator by its name: the text "PASSWORD" gives
    // PrivacyType::PASSWORD. Renaming an enumerator therefore changes which texts are accepted.
    PrivacyType privacyType = PrivacyType::NONE;
    OptText roomName, password;

    PrivacyInfoWithEnum() = default;
    explicit PrivacyInfoWithEnum(const PrivacyInfo& privacy); // an unknown type is an argument error
    DESCRIBE(PrivacyInfoWithEnum, privacyType, roomName, password)
};

// Nothing here ties the password to toType, so PASSWORD without a password can be expressed and
// the caller has to keep the two in step.
struct ConvertPrivacyRoomInput {
    OptText roomID;
    PrivacyType toType = PrivacyType::NONE;
    OptText password;
    DESCRIBE(ConvertPrivacyRoomInput, roomID, toType, password)
};

struct ConvertPrivacyRoomPayload {
    // Compares with CodeMessage::CODE_SUCCESS by value alone, as this type does not derive from
    // CodeMessage.
    std::int32_t code = 0;
    DESCRIBE(ConvertPrivacyRoomPayload, code)
};

struct PrivacyRoomSetNameInput {
    OptText roomID, newName;
    DESCRIBE(PrivacyRoomSetNameInput, roomID, newName)
};

struct PrivacyRoomSetNamePayload {
    std::int32_t code = 0;
    DESCRIBE(PrivacyRoomSetNamePayload, code)
};

// Team and squad games.
struct PlayTeamGameInput {
    OptText gameID, clientVersion;
    bool isAsync = false, optimized = false;
    // Holds the enumerator form, so the PrivacyInfo of an event has to be converted first, and
    // that can fail on an unknown type.
    std::optional<PrivacyInfoWithEnum> privacy;
    DESCRIBE(PlayTeamGameInput, gameID, clientVersion, isAsync, optimized, privacy)
};

// A squad's request is a team's request plus the squad, so a field added to the base is added to
// both.
struct SquadPlayGameInput : PlayTeamGameInput {
    OptText squadID;
    DESCRIBE(SquadPlayGameInput, base(PlayTeamGameInput), squadID)
};

// gamePlaceRuntime, gamePlaces and gameVersion are what the constructor of GameInfo takes, in that
// order. The first is optional here and required there, so test it before building the game.
struct CommonPayload : CodeMessage {
    OptText businessToken;
    std::optional<GamePlaceRuntime> gamePlaceRuntime;
    OptList<GamePlace> gamePlaces;
    OptText gameVersion;
    DESCRIBE(CommonPayload, base(CodeMessage), businessToken, gamePlaceRuntime, gamePlaces, gameVersion)
};

// Has code and msg as fields of its own. With CodeMessage as a base they would come before version
// and roomID in the description.
struct PollPlayGamePayload {
    std::int32_t version = 0;
    OptText roomID;
    std::int32_t code = 0;
    OptText msg;
    DESCRIBE(PollPlayGamePayload, version, roomID, code, msg)
};

// Joining a room.
struct JoinGameV1Input {
    OptText gameID, assetID, roomID, gameToken, version;
    bool isAsync = false;
    OptText password;
    DESCRIBE(JoinGameV1Input, gameID, assetID, roomID, gameToken, version, isAsync, password)
};

// Holds a token but no room; PollJoinGame is the record that has one.
struct JoinGamePayload {
    OptText businessToken;
    DESCRIBE(JoinGamePayload, businessToken)
};

struct PollJoinGame {
    std::int32_t version = 0;
    // May be absent, and a room that is present may still lack its address, so test both the
    // optional and valid().
    std::optional<TeamRoomInfo> roomInfo;
    DESCRIBE(PollJoinGame, version, roomInfo)
};

// Homesteads.
struct HomeSteadQueryInput {
    OptText homesteadOwnerID, gameID, inviteID;
    DESCRIBE(HomeSteadQueryInput, homesteadOwnerID, gameID, inviteID)
};

// Room, game and token are optional one by one. The game comes without a name, as GamePlaceRuntime
// has none.
struct HomeSteadInfo {
    std::optional<TeamRoomInfo> roomInfo;
    std::optional<GamePlaceRuntime> gamePlaceRuntime;
    OptText businessToken;
    DESCRIBE(HomeSteadInfo, roomInfo, gamePlaceRuntime, businessToken)
};

// Games for one.
struct PlaySingleGameInput {
    OptText gameID, clientVersion;
    DESCRIBE(PlaySingleGameInput, gameID, clientVersion)
};

// Same fields as PlaySingleGameInput and QuitSingleGameInput, yet a type apart, so that one
// request cannot be passed for another by mistake.
struct JoinSingleGameInput {
    OptText gameID, clientVersion;
    DESCRIBE(JoinSingleGameInput, gameID, clientVersion)
};

struct QuitSingleGameInput {
    OptText gameID, clientVersion;
    DESCRIBE(QuitSingleGameInput, gameID, clientVersion)
};

// The lobby world.
struct PlayMainCityInput {
    OptText gameID, assetID, clientVersion;
    DESCRIBE(PlayMainCityInput, gameID, assetID, clientVersion)
};

// Gives the room id, which JoinMainCityInput has a field for beside the game and the asset.
struct PlayMainCityPayload {
    OptText roomID;
    DESCRIBE(PlayMainCityPayload, roomID)
};

struct JoinMainCityInput {
    // Here the field is called `version` and in PlayMainCityInput clientVersion. The names are
    // part of the queries, so they cannot be made alike on this side alone.
    OptText gameID, assetID, roomID, version;
    DESCRIBE(JoinMainCityInput, gameID, assetID, roomID, version)
};

// How long a game took to load.
struct PlayGameOnLoadFinishInput {
    MEMBER_ENUMERATION(PlayMode, SINGLE_PLAYER, MULTI_PLAYER)
    OptText gameID, gameVersion, roomID;
    // The default is single player, so a play in a room has to set this along with roomID.
    PlayMode playMode = PlayMode::SINGLE_PLAYER;
    // Milliseconds in 32 bits reach 2147483647, which is a little under 25 days.
    std::int32_t loadTimeMs = 0;
    DESCRIBE(PlayGameOnLoadFinishInput, gameID, gameVersion, roomID, playMode, loadTimeMs)
};

struct PlayGameOnLoadFinishReply {
    // False until the answer is filled in, so an empty reply reads as a refusal.
    bool pass = false;
    DESCRIBE(PlayGameOnLoadFinishReply, pass)
};

// An error of the engine's play events.
struct EngineError {
    OptText msg;
    DESCRIBE(EngineError, msg)
};

} // namespace records
