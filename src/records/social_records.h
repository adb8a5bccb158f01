// Players and what binds them: accounts, friends, squads, teams and invitations.
#pragma once
#include "records/play_records.h"

namespace records {

// The own account.
struct MyAccountInfo {
    OptText email, phone;
    // The profile in the form that other players have too. It may be absent while email, phone and
    // goldCash are set.
    std::optional<DisplayUserInfo> userInfo;
    std::int32_t goldCash = 0;
    DESCRIBE(MyAccountInfo, email, phone, userInfo, goldCash)
};

ENUMERATION(UserLanguageMode, AUTO_SET, USER_SET)

struct UserLanguageInput {
    // Mode and language are separate fields, and nothing here stops USER_SET from going out
    // without a language.
    UserLanguageMode mode = UserLanguageMode::AUTO_SET;
    OptText lang;
    DESCRIBE(UserLanguageInput, mode, lang)
};

struct UserLanguageReply {
    bool pass = false;
    DESCRIBE(UserLanguageReply, pass)
};

// What a page of the hub chose.
struct LanguageData {
    OptText language;
    DESCRIBE(LanguageData, language)
};

struct UserLinkAccountItem {
    OptText platform, account;
    DESCRIBE(UserLinkAccountItem, platform, account)
};

// The list may be absent or empty, and these are different things to send.
struct UserLinkAccountInput {
    OptList<UserLinkAccountItem> list;
    DESCRIBE(UserLinkAccountInput, list)
};

struct UserLinkAccountReply {
    bool pass = false;
    DESCRIBE(UserLinkAccountReply, pass)
};

// Whether a text may be shown to others, and with what it would be replaced.
struct TextScanReply {
    bool pass = false;
    // Optional whatever `pass` says, so a text that did not pass may come without a replacement.
    OptText replaced;
    DESCRIBE(TextScanReply, pass, replaced)
};

// News of the app's versions.
ENUMERATION(OperationSystem, ANDROID, IOS, WINDOWS)

struct VersionNoticeInput {
    OptText version, language;
    // An enumerator in the request, whereas VersionNoticeBase::os in the answer is text. Comparing
    // the two needs a conversion.
    OperationSystem os = OperationSystem::ANDROID;
    DESCRIBE(VersionNoticeInput, version, language, os)
};

struct VersionNoticeBase {
    OptText title, os, detail, language;
    DESCRIBE(VersionNoticeBase, title, os, detail, language)
};

// One version can have several notices, and every notice names its own language and system, so a
// reader has to pick the one that fits.
struct VersionNoticePayload {
    OptText id, version;
    OptList<VersionNoticeBase> noticeList;
    DESCRIBE(VersionNoticePayload, id, version, noticeList)
};

// Friends.
struct Friendship {
    OptText status;
    DESCRIBE(Friendship, status)
};

// Overlaps with DisplayUserInfo, down to the types of playingGame and homestead, but shares no
// base with it. A change to a common field has to be made in both.
struct RelationUserInfo {
    OptText name, userID, numberID, iconURL, status;
    OptList<OptText> inSquadIDs;
    std::optional<UserPlayingGame> playingGame;
    std::optional<HomesteadDetailInfo> homestead;
    std::optional<Friendship> friendship;
    DESCRIBE(RelationUserInfo, name, userID, numberID, iconURL, status, inSquadIDs, playingGame, homestead, friendship)
};

// Wraps the user in an optional, so an entry of the list may be there without a user in it.
struct UserListRecommendItem {
    std::optional<RelationUserInfo> user;
    DESCRIBE(UserListRecommendItem, user)
};

struct UserListRecommendReply {
    OptList<UserListRecommendItem> list;
    DESCRIBE(UserListRecommendReply, list)
};

struct SendFriendRequestReply {
    bool ok = false;
    DESCRIBE(SendFriendRequestReply, ok)
};

struct InviteToMyHomesteadRequestReply {
    bool ok = false;
    DESCRIBE(InviteToMyHomesteadRequestReply, ok)
};

// Squads: players who meet before they choose a game.
ENUMERATION(SquadTypes, GAMEREADY)

struct SquadMemberItem {
    OptText userID, numberID;
    std::int64_t joinTimeUnix = 0;
    OptText iconURL, userName;
    DESCRIBE(SquadMemberItem, userID, numberID, joinTimeUnix, iconURL, userName)
};

// Names the game and the room it runs in, with the ids flat. Equals asks for both: the same game
// in another room is not a match.
struct SquadPlayingGame {
    OptText gameName, iconID, iconURL;
    std::int64_t timestamp = 0;
    OptText gameID, assetID, assetHash, roomID;

    // Compares directly, since RoomInfo has its gameID flat. Absent ids on both sides count as
    // equal, and the asset is not compared.
    bool Equals(const RoomInfo& room) const { return roomID == room.roomID && gameID == room.gameID; }
    // Here the gameID is nested, so the room must have a placeInfo to match at all.
    bool Equals(const BasicRoom& room) const;
    DESCRIBE(SquadPlayingGame, gameName, iconID, iconURL, timestamp, gameID, assetID, assetHash, roomID)
};

struct SquadInfo {
    // The type is plain text and not a SquadTypes, so a squad of a type without an enumerator can
    // still be read.
    OptText squadID, squadType, leaderUserID;
    // Both lists hold the same kind of record, so an entry does not tell by itself whether the
    // player is in the squad or asks to join.
    OptList<SquadMemberItem> members, requestJoinUsers;
    OptText squadName;
    std::optional<SquadPlayingGame> playingGame;
    DESCRIBE(SquadInfo, squadID, squadType, leaderUserID, members, requestJoinUsers, squadName, playingGame)
};

struct SquadInfoReply {
    OptList<SquadInfo> list;
    DESCRIBE(SquadInfoReply, list)
};

struct SquadInfoVersionItem {
    OptText squadID, squadType, version;
    // May be absent while the id and version are there, so an entry can tell of a version without
    // bringing the squad's content.
    std::optional<SquadInfo> latestInfo;
    DESCRIBE(SquadInfoVersionItem, squadID, squadType, version, latestInfo)
};

struct SquadInfoVersionReply {
    OptList<SquadInfoVersionItem> list;
    DESCRIBE(SquadInfoVersionReply, list)
};

struct MyInviteInfoItem {
    // Carries the leader's icon and name with it. SquadInfo has just leaderUserID, and there they
    // have to be found among the members.
    OptText squadID, squadType, leaderUserID, leaderIconURL, leaderUserName;
    std::int32_t joinTimeUnix = 0;
    OptList<SquadMemberItem> members;
    DESCRIBE(MyInviteInfoItem, squadID, squadType, leaderUserID, leaderIconURL, leaderUserName, joinTimeUnix, members)
};

struct SquadMyInviteInfoReply {
    OptList<MyInviteInfoItem> list;
    DESCRIBE(SquadMyInviteInfoReply, list)
};

struct SquadPlayGame {
    OptText squadID, gameID;
    DESCRIBE(SquadPlayGame, squadID, gameID)
};

// Tells whether the request was taken and nothing more: there is no room and no reason for a
// failure.
struct SquadPlayGameReply {
    bool ok = false;
    DESCRIBE(SquadPlayGameReply, ok)
};

// Teams: players of one game.
struct TeamMember {
    OptText userID, iconURL, userName;
    std::int32_t state = 0;
    // Text here, while SquadMemberItem::joinTimeUnix is a number, so the two cannot be compared or
    // sorted together without parsing.
    OptText joinUnixTimestamp;
    DESCRIBE(TeamMember, userID, iconURL, userName, state, joinUnixTimestamp)
};

// The game is a TeamGameInfo, which compares with a GameInfo through Equals in either direction.
// The room is not part of this record; PlayGameInfo has it.
struct TeamInfo {
    OptText version, teamID;
    std::int32_t state = 0;
    OptText leaderID;
    OptList<TeamMember> members, pendingMembers;
    std::optional<TeamGameInfo> gameInfo;
    DESCRIBE(TeamInfo, version, teamID, state, leaderID, members, pendingMembers, gameInfo)
};

// The game that the player's team is in, with its room.
struct PlayGameInfo {
    // Game and room are absent or present independently, so a team may have a game and no room for
    // it.
    std::optional<TeamGameInfo> gameInfo;
    std::optional<TeamRoomInfo> roomInfo;
    DESCRIBE(PlayGameInfo, gameInfo, roomInfo)
};

struct TeamInfoQL {
    // A PlayGameInfo despite the name of the field, not a TeamInfo. Reaching the game takes two
    // tests, teamInfo and then its gameInfo.
    std::optional<PlayGameInfo> teamInfo;
    DESCRIBE(TeamInfoQL, teamInfo)
};

// Invitations.
ENUMERATION(InviteType, TEAM_INVITATION, ROOM_INVITATION, SQUAD_ROOM_INVITATION, HOMESTEAD_INVITATION)

struct InviteMsg {
    // inviteType and timestamp are kept as the text that arrived, so reading a message does not
    // fail on a kind that is unknown. The failure comes when getInviteType is called, which parses
    // anew every time.
    OptText inviteType, roomID, inviteID, teamID, userID, inviterID, inviterName, inviteeID, inviteeName, timestamp;
    // Together with roomID this is what the constructor of RoomInfo takes, so an invitation can be
    // turned into a room. It has to be present for that.
    std::optional<RoomGameInfo> roomGameInfo;

    InviteType getInviteType() const; // an unknown one is an argument error
    DESCRIBE(InviteMsg, inviteType, roomID, inviteID, teamID, userID, inviterID, inviterName, inviteeID, inviteeName,
             timestamp, roomGameInfo)
};

struct TeamInviteMsg {};

// Clothes of the avatar, and the boxes that they come in.
struct UserAvatarItem {
    // The capitals in these names belong to the JSON. Changing them to the style of the other
    // records would break the match.
    OptText ID;
    std::int32_t Type = 0, TimeLimitUnix = 0, TimeSec = 0;
    DESCRIBE(UserAvatarItem, ID, Type, TimeLimitUnix, TimeSec)
};

struct UserAvatarBox {
    OptList<UserAvatarItem> AvailableList;
    DESCRIBE(UserAvatarBox, AvailableList)
};

// The new item can be absent. goldCash cannot, so a balance of 0 and one that was not told look
// alike.
struct BuyUserAvatarResult {
    std::int32_t goldCash = 0;
    std::optional<UserAvatarItem> newItem;
    DESCRIBE(BuyUserAvatarResult, goldCash, newItem)
};

struct GetNewOutfitChestsReply {
    std::int32_t outfitBoxNum = 0, suitBoxNum = 0;
    DESCRIBE(GetNewOutfitChestsReply, outfitBoxNum, suitBoxNum)
};

struct SignInBox {
    std::int32_t dayNum = 0;
    DESCRIBE(SignInBox, dayNum)
};

// The avatars and the sign-in box are both optional, so test them one by one. The items are of the
// same type as those in UserAvatarBox.
struct OpenTimedAvatarRewardBoxReply {
    std::int32_t nextOpenTimeUnix = 0, nowServerTime = 0;
    OptList<UserAvatarItem> getAvatars;
    std::optional<SignInBox> signInBox;
    DESCRIBE(OpenTimedAvatarRewardBoxReply, nextOpenTimeUnix, nowServerTime, getAvatars, signInBox)
};

} // namespace records
