// What the client asks of the backend: for every operation its query text and whoever fills it in.
#pragma once
#include "records/social_records.h"
#include <map>

namespace app {

using stage::OptText;

// A request. `$name$` and `$name^` in the text stand for a variable, `$name[]$` for a list.
struct QueryData {
    // Taken from GraphQuery's state when the request is built; a later change there does not reach
    // requests that exist already.
    std::string m_url;
    // Still with its placeholders; text() gives the filled version. It must not begin with a
    // placeholder or set two side by side.
    std::string m_detail;
    // Without variables the text goes out as it stands, whatever it holds.
    std::optional<std::map<std::string, std::string>> m_variables;
    // Keys carry their brackets, as in "numberIDs[]", and the elements are finished literals.
    // Looked at only if m_variables is set.
    std::optional<std::map<std::string, std::vector<std::string>>> m_array;
    // Some builders leave it empty; whoever reads the answer then has to know the operation's
    // name.
    OptText key;     // of the answer in the reply's data
    OptText uiStack; // the pages and buttons that led here

    // Works on the stored parts without changing them, so it can be called repeatedly. Each call
    // logs the lists it writes.
    std::string text() const; // a missing variable is a key-missing error
};

// Builders without state of their own: each returns a finished request and sends nothing. A
// missing text is not an error but goes out as an empty one, except for the push token, without
// which its arguments are dropped. The uiStack is only carried along and does not enter the query
// text.
struct GraphQLOperations {
    // Members of QuitHubReason, VivoxChannelType and XBehaviour enter a query under their own
    // names, unquoted, so renaming one changes what the backend receives.
    MEMBER_ENUMERATION(FriendshipState, STRANGER, FOLLOWING, FOLLOWER, FRIEND)
    MEMBER_ENUMERATION(FriendStatus, ONLINE, OFFLINE, PLAYING)
    MEMBER_ENUMERATION(QuitHubReason, QUIT_BUTTON, HUB_CRASH, HUB_KILL, UNKNOWN)
    MEMBER_ENUMERATION(VivoxChannelType, ECHO, POSITIONAL, NON_POSITIONAL)
    MEMBER_ENUMERATION(XBehaviour, ChangeAvatarPageBeginByClick, ChangeAvatarPageBeginBySwap,
                       ChangeAvatarPageEndByClick, ChangeAvatarPageEndBySwap)
    using InviteType = records::InviteType;

    // For queries that their users write themselves.
    using Variables = std::map<std::string, std::string>;
    // Values must be complete GraphQL, quotes included: `"g1"` for a text, 3 for a number. Pass no
    // variables if the text itself may hold `$` or `^`, and an empty map if m_array is to be set
    // afterwards.
    static QueryData CreateQuery(std::string text, std::optional<Variables> variables, OptText key = {},
                                 OptText uiStack = {});

    // Play
    static QueryData CreateGameQuery(const OptText& gameID);
    static QueryData CreatePlayTeamGame(const records::PlayTeamGameInput& input, const OptText& uiStack);
    static QueryData CreatePlayTeamGame(const records::SquadPlayGameInput& input, const OptText& uiStack);
    static QueryData createVisitHomeStead(const records::HomeSteadQueryInput& input);
    static QueryData CreatePollPlayGame(const OptText& businessToken, int version, const OptText& uiStack);
    static QueryData CreateJoinGameMutation(const records::JoinGameV1Input& input, const OptText& uiStack);
    static QueryData CreatePollJoinGame(const OptText& businessToken, int version);
    // With the room and the game in the same answer, as "roomInfo" and "game".
    static QueryData CreatePollJoinGameRoomInfo(const OptText& businessToken, int version,
                                                const records::RoomInfoInput& input, const OptText& gameID);
    static QueryData CreateRoomInfoQuery(const records::RoomInfoInput& input);
    static QueryData CreateLeaveGameQuery(const OptText& uiStack); // answered under "leaveGameV1"
    static QueryData CreatePlaySingleGame(const records::PlaySingleGameInput& input, const OptText& uiStack);
    static QueryData CreateJoinSingleGame(const records::JoinSingleGameInput& input);
    static QueryData CreateQuitSingleGame(const records::QuitSingleGameInput& input);
    // The record's type picks the operation among the CreateQuery overloads, here
    // playGameOnLoadFinish.
    static QueryData CreateQuery(const records::PlayGameOnLoadFinishInput& input, const OptText& uiStack);
    static QueryData CreateConvertPrivacyRoom(const records::ConvertPrivacyRoomInput& input);
    static QueryData CreatePrivacyRoomSetName(const records::PrivacyRoomSetNameInput& input);
    // skip and limit go out as given, so keeping them in range is up to the caller.
    static QueryData CreateUserListInGame(const OptText& gameID, const OptText& roomID, int skip, int limit);

    // The lobby world
    static QueryData CreateMainCityQuery(const OptText& clientVersion);
    static QueryData CreatePlayMainCityQuery(const records::PlayMainCityInput& input);
    static QueryData CreateJoinMainCityQuery(const records::JoinMainCityInput& input);

    // Login and account
    static QueryData CreateQueryMyself(); // answered under "queryMyself"
    // Sends setUserLanguage.
    static QueryData CreateQuery(const records::UserLanguageInput& input, const OptText& uiStack);
    // Sends setUserLinkAccount, without key details from the caller: the operation's name is the
    // key.
    static QueryData CreateQuery(const records::UserLinkAccountInput& input);
    static QueryData CreateLogout(const OptText& pushToken, const OptText& uiStack);
    // pushProjectId counts only if pushToken has text; otherwise neither is sent.
    static QueryData CreateLoginBySDK(const OptText& appId, const OptText& appUserId, const OptText& appToken,
                                      const OptText& pushToken, const OptText& pushProjectId);
    // The nickname may hold quotes; it is escaped on the way into the query.
    static QueryData CreateSetUserNickname(const OptText& nickname);
    static QueryData CreateRandomNickname();
    static QueryData CreateVersionNotice(const records::VersionNoticeInput& input);
    static QueryData CreateTextScan(const OptText& text);
    static QueryData CreateQuitPlayerHub(QuitHubReason reason, const OptText& uiStack);
    static QueryData CreateTrackClientXBehaviour(XBehaviour behaviour);

    // Players
    static QueryData CreateQueryUserInfo(const OptText& userID);
    // Order and duplicates are kept. Numbers stay bare, other ids are quoted.
    static QueryData CreateUserIDsByNumberIDs(const std::vector<std::string>& numberIDs);
    static QueryData CreateIMFriendsQuery(FriendshipState state, int skip, int limit);
    static QueryData CreateUserListRecommendQuery();
    static QueryData CreateSendFriendRequest(const OptText& userID, const OptText& uiStack);
    static QueryData CreateFollowUser(const OptText& userID, const OptText& uiStack);
    static QueryData CreateUnfollowUser(const OptText& userID, const OptText& uiStack);

    // Squads, teams and invitations
    static QueryData CreateSquadInfoQuery(records::SquadTypes type);
    static QueryData CreateSquadInfoVersionQuery(records::SquadTypes type, const OptText& knownVersion);
    static QueryData CreateSquadAcceptInviteMutation(const OptText& squadID, const OptText& uiStack);
    static QueryData CreateSquadRejectInviteMutation(const OptText& squadID, const OptText& uiStack);
    static QueryData CreateSquadPlayGame(const records::SquadPlayGame& input, const OptText& uiStack);
    static QueryData CreateTeamInfoQuery(const OptText& teamID, const OptText& version); // answered under "teamInfo"
    static QueryData CreateIsOnline();
    // uiStack comes first here, while the other builders take it last. It has the same type as
    // gameID, so swapped arguments would compile.
    static QueryData CreateInviteMembers(const OptText& uiStack, const OptText& gameID, InviteType type,
                                         const std::vector<std::string>& userIDs);
    static QueryData CreateInviteStatusMsg();
    static QueryData CreateAcceptInvite(const OptText& inviteID, const OptText& uiStack);
    static QueryData CreateRejectInvite(const OptText& inviteID, const OptText& uiStack);
    // Takes no uiStack and sets no key, unlike CreateAcceptInvite.
    static QueryData CreateAcceptTeamInvite(const OptText& inviteID);
    static QueryData CreateRejectTeamInvite(const OptText& inviteID);
    // Only the first of them.
    static QueryData CreateInviteToMyHomesteadRequest(const std::vector<std::string>& userIDs);

    // Voice channels
    static QueryData CreateVivoxLoginToken();
    static QueryData CreateVivoxTeamChannel(VivoxChannelType type, const OptText& squadID);
    static QueryData CreateVivoxMatchChannel(VivoxChannelType type);

    // Avatar items
    static QueryData createOpenTimedAvatarRewardBox(const std::string& boxType); // a name of the backend's
    static QueryData createGetNewOutfitChests();
    static QueryData createUserLimitAvatarList();
    static QueryData createOpenPlayerNewOutfitBoxNum(int outfitBoxNum, int suitBoxNum);
    // The avatar's id is sent as a quoted text even if it is a number, unlike the user ids of
    // CreateFollowUser.
    static QueryData CreateBuyUserAvatar(const OptText& avatarID, int avatarType);
};

} // namespace app
