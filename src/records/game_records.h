// Games, rooms, players and requests to play, as host shell, engine and backend describe them. Names and order of the
// fields are those of the JSON and of the backend's queries.
#pragma once
#include "stage/core/describe.h"

namespace records {

using stage::OptText;

// Absent and empty differ here too.
template <class T> using OptList = std::optional<std::vector<T>>;

// Declared ahead because TeamGameInfo and BasicRoom take these two by reference before they are
// defined.
struct GameInfo;
struct RoomInfo;

struct CommonGamePlace {
    OptText description, assetID;
    DESCRIBE(CommonGamePlace, description, assetID)
};

struct GamePlace {
    OptText placeName, assetID;
    DESCRIBE(GamePlace, placeName, assetID)
};

// The form in which BasicRoom keeps the ids of its game. RoomInfo has the same fields flat.
struct PlaceInfo {
    OptText gameID, placeName, assetID;
    OptList<CommonGamePlace> commonGamePlaces;

    bool valid() const;
    std::string ToString() const;
    DESCRIBE(PlaceInfo, gameID, placeName, assetID, commonGamePlaces)
};

// The game of a room, of a play that runs, and of a team.
struct RoomGameInfo {
    OptText gameID, gameName, iconURL, assetID;
    OptList<CommonGamePlace> commonGamePlaces;
    std::int32_t gameArchiveVersion = 0;
    DESCRIBE(RoomGameInfo, gameID, gameName, iconURL, assetID, commonGamePlaces, gameArchiveVersion)
};

// Ids and common places without a name. GameInfo has a constructor that starts from this and
// leaves its own name unset.
struct GamePlaceRuntime {
    OptText gameID, assetID;
    OptList<CommonGamePlace> commonGamePlaces;
    DESCRIBE(GamePlaceRuntime, gameID, assetID, commonGamePlaces)
};

// The places here are PlaceInfo records, while those of GameInfo are CommonGamePlace, so one list
// cannot be assigned to the other.
struct TeamGameInfo {
    OptText gameID, gameName, assetID;
    OptList<PlaceInfo> commonGamePlaces;

    TeamGameInfo() = default;
    explicit TeamGameInfo(const GameInfo& game); // without places
    bool valid() const;
    bool Equals(const TeamGameInfo& other) const { return gameID == other.gameID && assetID == other.assetID; }
    // Defined in the source file, because GameInfo is merely declared at this point and its fields
    // cannot be read yet.
    bool Equals(const GameInfo& game) const;
    DESCRIBE(TeamGameInfo, gameID, gameName, assetID, commonGamePlaces)
};

// Holds the ids of the game inside placeInfo, so a reader must test that before asking for gameID
// or assetID.
struct BasicRoom {
    OptText version, roomID, homesteadOwnerID, gameName;
    std::optional<PlaceInfo> placeInfo;
    OptText roomAddr;
    std::int32_t roomPort = 0, gameArchiveVersion = 0;
    OptText roomToken, syncdVersion;
    OptList<GamePlace> gamePlaces;

    BasicRoom() = default;
    explicit BasicRoom(const RoomInfo& room);
    // Wants a room id and a valid placeInfo. Address, port and token are not looked at, so a valid
    // room may still have nowhere to connect to.
    bool valid() const;
    std::string ToString() const;
    DESCRIBE(BasicRoom, version, roomID, homesteadOwnerID, gameName, placeInfo, roomAddr, roomPort, gameArchiveVersion,
             roomToken, syncdVersion, gamePlaces)
};

// The room as the play-game flow keeps it.
struct PlayerHubRoomInfo : BasicRoom {
    // Comes from RoomInfo::gameVersion, while the inherited `version` comes from
    // RoomInfo::version. The two are not interchangeable.
    OptText gameVersion;

    PlayerHubRoomInfo() = default;
    explicit PlayerHubRoomInfo(const RoomInfo& room);
    DESCRIBE(PlayerHubRoomInfo, base(BasicRoom), gameVersion)
};

struct RoomHomesteadInfo {
    OptText ownerID;
    DESCRIBE(RoomHomesteadInfo, ownerID)
};

struct RoomPrivacyInfo {
    OptText type, hostUserID, roomName;
    DESCRIBE(RoomPrivacyInfo, type, hostUserID, roomName)
};

// The wrapper and its content can be absent independently. RoomInfo::getBasicRoom tests the
// wrapper and passes the content on as it is.
struct CurrentRoom {
    std::optional<BasicRoom> basicRoom;
    DESCRIBE(CurrentRoom, basicRoom)
};

struct NextRoom {
    std::optional<BasicRoom> basicRoom;
    DESCRIBE(NextRoom, basicRoom)
};

// Keeps the ids of its game flat, and may carry a further room in currentRoom or nextRoom. Those
// hold a BasicRoom, so the nesting ends there.
struct RoomInfo {
    OptText version, gameID, gameName, gameVersion, placeName, assetID, roomID;
    std::int32_t gameArchiveVersion = 0;
    OptText syncdVersion, numberIDStr, roomAddr;
    std::int32_t roomPort = 0;
    OptText roomToken;
    // BasicRoom keeps just the owner id out of this, as homesteadOwnerID.
    std::optional<RoomHomesteadInfo> homesteadInfo;
    OptList<CommonGamePlace> commonGamePlaces;
    OptList<GamePlace> gamePlaces;
    std::optional<RoomPrivacyInfo> privacy;
    std::optional<CurrentRoom> currentRoom;
    std::optional<NextRoom> nextRoom;

    RoomInfo() = default;
    RoomInfo(const OptText& roomID, const RoomGameInfo& game);
    // Needs gameID, assetID and roomID. TeamRoomInfo::valid has a different rule and asks for the
    // address.
    bool valid() const;
    // The next room before the current one before this one. A next room without content is an answer: none.
    std::optional<BasicRoom> getBasicRoom() const;
    DESCRIBE(RoomInfo, version, gameID, gameName, gameVersion, placeName, assetID, roomID, gameArchiveVersion,
             syncdVersion, numberIDStr, roomAddr, roomPort, roomToken, homesteadInfo, commonGamePlaces, gamePlaces,
             privacy, currentRoom, nextRoom)
};

struct Asset {
    std::int32_t archiveVersion = 0;
    DESCRIBE(Asset, archiveVersion)
};

// The common form of a game, whichever record it came from. Its identity is id and assetID
// together, so the same game with another asset counts as a different one.
struct GameInfo {
    OptText id, name, assetID, version;
    // As the host shell gives it. Whether the game can be played is decided by the one in `assetInfo`.
    std::int32_t archiveVersion = 0;
    OptList<CommonGamePlace> commonGamePlaces;
    OptList<GamePlace> gamePlaces;
    // Neither the constructors nor Copy fill this in. Copying a room into a record that has it
    // keeps it, even if the id changes.
    std::optional<Asset> assetInfo;

    GameInfo() = default;
    // Runs Copy on a fresh record, so what the room does not provide keeps its default, such as an
    // archiveVersion of 0.
    explicit GameInfo(const PlayerHubRoomInfo& room) { Copy(room); }
    explicit GameInfo(const RoomInfo& room) { Copy(room); }
    explicit GameInfo(const GamePlaceRuntime& place, const OptList<GamePlace>& gamePlaces = {},
                      const OptText& version = {});
    // None for no game.
    static std::optional<GameInfo> create(const std::optional<RoomGameInfo>& game);
    // Takes over what the room knows of its game and leaves the rest as it is.
    void Copy(const PlayerHubRoomInfo& room);
    void Copy(const RoomInfo& room);

    bool valid() const;
    // Two records that both lack their ids are equal. Ask valid() first where that matters.
    bool Equals(const GameInfo& other) const { return id == other.id && assetID == other.assetID; }
    // Turns the question round, so that the rule for comparing with a team's game is written once,
    // in TeamGameInfo.
    bool Equals(const TeamGameInfo& other) const { return other.Equals(*this); }
    // The asset of the first common place. None when there are no places or when the first one has
    // no asset id.
    OptText commonAssetID() const;
    DESCRIBE(GameInfo, id, name, assetID, version, obsolete(archiveVersion), commonGamePlaces, gamePlaces, assetInfo)
};

struct HomesteadItem {
    OptText gameID;
    DESCRIBE(HomesteadItem, gameID)
};

struct HomesteadDetailInfo {
    std::optional<HomesteadItem> prod;
    DESCRIBE(HomesteadDetailInfo, prod)
};

struct UserPlayingGameDetail {
    OptText name;
    DESCRIBE(UserPlayingGameDetail, name)
};

struct UserPlayingGameInfo {
    std::optional<UserPlayingGameDetail> detail;
    DESCRIBE(UserPlayingGameInfo, detail)
};

// The name of the game lies three steps down, at game->detail->name, and each step can be absent
// by itself.
struct UserPlayingGame {
    OptText gameID;
    std::optional<UserPlayingGameInfo> game;
    DESCRIBE(UserPlayingGame, gameID, game)
};

// Texts and nested records can be absent, but the numbers and flags cannot: a followerCount of 0
// may mean none or not told.
struct DisplayUserInfo {
    OptText userID, numberID, name, birthday;
    std::int32_t favoritesConfig = 0, gender = 0;
    bool hasAvatar = false;
    OptText avatarJSON;
    std::int64_t imWorldChannelID = 0;
    // Both the list and any single id in it may be absent, so two tests are needed before an id is
    // read.
    OptList<OptText> inSquadIDs;
    OptText status;
    std::optional<UserPlayingGame> playingGame;
    OptText iconURL, avatarBodyURL, profile;
    std::int32_t followingCount = 0, followerCount = 0;
    bool questionnaireDone = false, questionnaireAble = false;
    std::optional<HomesteadDetailInfo> homestead;
    DESCRIBE(DisplayUserInfo, userID, numberID, name, birthday, favoritesConfig, gender, hasAvatar, avatarJSON,
             imWorldChannelID, inSquadIDs, status, playingGame, iconURL, avatarBodyURL, profile, followingCount,
             followerCount, questionnaireDone, questionnaireAble, homestead)
};

struct SvrInfo {
    std::int64_t unixTimestamp = 0; // seconds
    OptText imEnvID;
    DESCRIBE(SvrInfo, unixTimestamp, imEnvID)
};

// Token, user and server info are independent of each other, and a reader has to test each one it
// uses.
struct LoginReply {
    OptText token;
    std::optional<DisplayUserInfo> userInfo;
    bool firstLogin = false;
    std::optional<SvrInfo> svrInfo;
    DESCRIBE(LoginReply, token, userInfo, firstLogin, svrInfo)
};

struct PrivacyInfo {
    // Text here and an enumerator in PrivacyInfoWithEnum, which parses it. The default spells
    // PrivacyType::NONE, so a fresh record converts without an error.
    OptText privacyType = "NONE";
    OptText password = "";
    OptText roomName = "";
    DESCRIBE(PrivacyInfo, privacyType, password, roomName)
};

// What drives the play-game flow. The flow tells its events apart by class.
struct EventData {
    // The pages and buttons that led here, as JSON text.
    OptText uiStack;

    // Makes the events polymorphic, so that their class can be asked at run time and they can be
    // deleted through a pointer to the base. It also means that the derived events are no
    // aggregates: their fields are set after construction or by a constructor.
    virtual ~EventData() = default;
    DESCRIBE(EventData, uiStack)
};

struct PlayTeamGameEvent : EventData {
    std::optional<GameInfo> gameInfo;
    std::optional<PrivacyInfo> privacyInfo;
    DESCRIBE(PlayTeamGameEvent, base(EventData), gameInfo, privacyInfo)
};

// Has the fields of PlayTeamGameEvent and a squad, but does not derive from it, so a test for the
// one class does not match the other.
struct SquadPlayGameEvent : EventData {
    OptText squadID;
    std::optional<GameInfo> gameInfo;
    std::optional<PrivacyInfo> privacyInfo;
    DESCRIBE(SquadPlayGameEvent, base(EventData), squadID, gameInfo, privacyInfo)
};

struct PlayHomesteadEvent : EventData {
    OptText homesteadOwnerID;
    std::optional<GameInfo> gameInfo;
    OptText inviteID;
    DESCRIBE(PlayHomesteadEvent, base(EventData), homesteadOwnerID, gameInfo, inviteID)
};

struct PlayGameWithRoomInfoEvent : EventData {
    std::optional<RoomInfo> roomInfo;
    // Stands beside the room because RoomInfo::privacy has no field for a password.
    OptText password;
    DESCRIBE(PlayGameWithRoomInfoEvent, base(EventData), roomInfo, password)
};

struct SquadTickRoomInfoEvent : EventData {
    std::optional<GameInfo> gameInfo;
    OptText businessToken;
    DESCRIBE(SquadTickRoomInfoEvent, base(EventData), gameInfo, businessToken)
};

} // namespace records
