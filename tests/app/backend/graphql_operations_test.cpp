/*
 * Pins down the exact text of the GraphQL operations that GraphQuery builds, grouped into play,
 * account and social ones. Each case pairs a built query with the expected key and text, and a
 * shared helper compares them character by character, so blanks, line breaks and field order
 * count. Selections that occur in several operations are put together from the string constants at
 * the top. The last two tests cover the rules beneath: how ids are written into a query and how
 * variables are filled in. Nothing is sent here.
 */
#include "app/backend/graph_query.h"
#include "support/app.h"

using namespace app;
using namespace records;

namespace {

// What the answers are asked for.
const std::string commonPlaces = "commonGamePlaces{description assetID } ";
// A piece that carries its own field name ends in a blank, so the next field can follow at once. A
// piece that starts with a brace is a bare selection and is put behind whichever field returns
// that type.
const std::string places = "gamePlaces{placeName assetID } ";
// These strings are built from one another in the order of their definition. One that is moved
// below its first user would still be unconstructed when it is read.
const std::string game = "{id name assetID version " + commonPlaces + places + "assetInfo{archiveVersion } }";
// Shared by the answers of playTeamGame and visitHomestead, which both describe a place that is
// being started.
const std::string running = "gamePlaceRuntime{gameID assetID " + commonPlaces + "} ";
// Used three times below: by visitHomestead and by both forms of pollJoinGame. A change here
// shifts all of them.
const std::string assigned = "roomInfo{roomID roomAddr roomPort roomToken numberIDStr } ";
// The common places sit inside placeInfo, but the plain places belong to the room itself, behind
// syncdVersion.
const std::string basicRoom = "{version roomID homesteadOwnerID gameName placeInfo{gameID placeName assetID " +
                              commonPlaces + "} roomAddr roomPort gameArchiveVersion roomToken syncdVersion " + places +
                              "}";
// The basic selection occurs twice, once for the current and once for the next room. In both it is
// wrapped in a field that is itself called basicRoom, hence the extra closing brace.
const std::string room =
    "{version gameID gameName gameVersion placeName assetID roomID gameArchiveVersion syncdVersion "
    "numberIDStr roomAddr roomPort roomToken homesteadInfo{ownerID } " +
    commonPlaces + places + "privacy{type hostUserID roomName } currentRoom{basicRoom" + basicRoom +
    " } nextRoom{basicRoom" + basicRoom + " } }";
// Here commonGamePlaces occurs on two levels. The outer one also asks for gameID and placeName, so
// it is written out, and only the inner one is the shared piece.
const std::string teamGame =
    "{gameID gameName assetID commonGamePlaces{gameID placeName assetID " + commonPlaces + "} }";
const std::string playing = "playingGame{gameID game{detail{name } } } ";
// Not interchangeable with the selection for friends below: that one starts with the name, asks
// for less and adds the friendship. Since whole texts are compared, the order of the fields
// matters as well.
const std::string user =
    "{userID numberID name birthday favoritesConfig gender hasAvatar avatarJSON imWorldChannelID inSquadIDs status " +
    playing +
    "iconURL avatarBodyURL profile followingCount followerCount questionnaireDone questionnaireAble "
    "homestead{prod{gameID } } }";
const std::string friends =
    "{name userID numberID iconURL status inSquadIDs " + playing + "homestead{prod{gameID } } friendship{status } }";
const std::string squadMember = "{userID numberID joinTimeUnix iconURL userName } ";
// Members and those who ask to join are described by the same fields, so the member selection
// appears twice. Its trailing blank separates the two.
const std::string squad = "{squadID squadType leaderUserID members" + squadMember + "requestJoinUsers" + squadMember +
                          "squadName playingGame{gameName iconID iconURL timestamp gameID assetID assetHash roomID } }";
// Ends in a blank for the same reason: teamInfo puts it behind both members and pendingMembers.
const std::string teamMember = "{userID iconURL userName state joinUnixTimestamp } ";
// The answer both to listing the limited avatars and to opening outfit boxes.
const std::string clothes = "{AvailableList{ID Type TimeLimitUnix TimeSec } }";

} // namespace

class GraphQLOperationsTest : public AppTest {
protected:
    // One built query with what it must turn into.
    struct Case {
        QueryData data;
        // Where it is set, the key is the name of an operation in the query. No value means that
        // the builder must leave the key unset; an empty text would not be equal to that.
        OptText key;
        std::string text;
    };
    // Uses EXPECT rather than ASSERT, so one wrong query does not hide the ones behind it.
    static void expect(const std::vector<Case>& cases) {
        for (const Case& given : cases) {
            EXPECT_EQ(given.data.text(), given.text);
            // Prints the query text because a differing key alone would not say which case it
            // belongs to.
            EXPECT_EQ(given.data.key, given.key) << given.text;
        }
    }
};

// A builder may put several operations into one query: CreatePollJoinGameRoomInfo asks for the
// poll, the room and the game at once, yet its key stays pollJoinGame. Some builders, such as
// those for leaving a game or for the main city, set no key at all.
TEST_F(GraphQLOperationsTest, PlayIsAskedForAsTheBackendExpects) {
    // The privacy type is given as the text PASSWORD and converted to an enum, so it is written
    // without quotes. The record takes the password before the room name, while the query names
    // the room first.
    const PlayTeamGameInput team{"g1", "0.43", true, false, PrivacyInfoWithEnum(PrivacyInfo{"PASSWORD", "x", "den"})};
    // Input records are written field by field, each as a name, a colon, the value and a blank.
    // Texts are quoted; numbers, booleans and enum names are bare, as in loadTimeMs: 90 and
    // playMode: MULTI_PLAYER. A field that is given as {} is not left out but written as an empty
    // text, which is how inviteID: "" and password: "" come about.
    expect({
        {GraphQuery::CreateGameQuery("g1"), "game", "query {game(id:\"g1\")" + game + "}"},
        {GraphQuery::CreatePlayTeamGame(team, {}), "playTeamGame",
         "mutation {playTeamGame(input:{gameID: \"g1\" clientVersion: \"0.43\" isAsync: true optimized: false privacy: "
         "{privacyType: PASSWORD roomName: \"den\" password: \"x\" }}){businessToken " +
             running + places + "gameVersion code msg }}"},
        {GraphQuery::createVisitHomeStead({"u1", "g1", {}}), "visitHomestead",
         "mutation {visitHomestead(input:{homesteadOwnerID: \"u1\" gameID: \"g1\" inviteID: \"\" }){" + assigned +
             running + "businessToken }}"},
        {GraphQuery::CreatePollPlayGame("t", 3, {}), "pollPlayGame",
         "query {pollPlayGame(businessToken:\"t\" version:3){version roomID code msg }}"},
        {GraphQuery::CreateJoinGameMutation({"g1", "a1", "r1", "k", "0.43", true, "x"}, {}), "joinGameV2",
         "mutation {joinGameV2(input:{gameID: \"g1\" assetID: \"a1\" roomID: \"r1\" gameToken: \"k\" version: \"0.43\" "
         "isAsync: true password: \"x\" }) {businessToken }}"},
        {GraphQuery::CreatePollJoinGame("t", 3), "pollJoinGame",
         "query {pollJoinGame(businessToken:\"t\" version:3) {version " + assigned + "}}"},
        {GraphQuery::CreatePollJoinGameRoomInfo("t", 3, {"r1", "0", "t"}, "g1"), "pollJoinGame",
         "query {pollJoinGame(businessToken:\"t\" version:3){version " + assigned +
             "}roomInfo(input:{roomID: \"r1\" version: \"0\" businessToken: \"t\" })" + room + "game(id:\"g1\")" +
             game + "}"},
        {GraphQuery::CreateRoomInfoQuery({"r1", "0", "t"}), "roomInfo",
         "query {roomInfo(input:{roomID: \"r1\" version: \"0\" businessToken: \"t\" })" + room + "}"},
        {GraphQuery::CreateLeaveGameQuery({}),
         {},
         "mutation {\nleaveGameV1(input:{gameToken: \"\"}) {\n code\n msg\n}\n}\n"},
        {GraphQuery::CreatePlaySingleGame({"g1", "0.43"}, {}), "playSingleGame",
         "mutation {playSingleGame(input:{gameID: \"g1\" clientVersion: \"0.43\" }){code msg }}"},
        {GraphQuery::CreateJoinSingleGame({"g1", "0.43"}), "joinSingleGame",
         "mutation {joinSingleGame(input:{gameID: \"g1\" clientVersion: \"0.43\" }){code msg }}"},
        {GraphQuery::CreateQuitSingleGame({"g1", "0.43"}), "quitSingleGame",
         "mutation {quitSingleGame(input:{gameID: \"g1\" clientVersion: \"0.43\" }){code msg }}"},
        {GraphQuery::CreateQuery({"g1", "7", "r1", PlayGameOnLoadFinishInput::PlayMode::MULTI_PLAYER, 90}, {}),
         "playGameOnLoadFinish",
         "mutation {playGameOnLoadFinish(input:{gameID: \"g1\" gameVersion: \"7\" roomID: \"r1\" playMode: "
         "MULTI_PLAYER loadTimeMs: 90 }){pass }}"},
        {GraphQuery::CreateConvertPrivacyRoom({"r1", PrivacyType::ONLY_FRIEND, {}}), "convertPrivacyRoom",
         "mutation{convertPrivacyRoom(input:{roomID: \"r1\" toType: ONLY_FRIEND password: \"\" }){code }}"},
        {GraphQuery::CreatePrivacyRoomSetName({"r1", "den"}), "privacyRoomSetName",
         "mutation{privacyRoomSetName(input:{roomID: \"r1\" newName: \"den\" }){code }}"},
        {GraphQuery::CreateUserListInGame("g1", "r1", 0, 20),
         {},
         "query userListInGame{userListInGame(gameID:\"g1\",roomID:\"r1\",skipLen:0,limitLen:20){userID numberID name "
         "birthday gender iconURL }}"},
        {GraphQuery::CreateMainCityQuery("0.43"),
         {},
         "mutation mainCity{mainCity(input:{clientVersion:\"0.43\"}){gameInfo" + teamGame + "}}"},
        {GraphQuery::CreatePlayMainCityQuery({"g1", "a1", "0.43"}),
         {},
         "mutation playMainCity{playMainCity(input:{gameID: \"g1\" assetID: \"a1\" clientVersion: \"0.43\" "
         "}){roomID}}"},
        {GraphQuery::CreateJoinMainCityQuery({"g1", "a1", "r1", "0.43"}),
         {},
         "mutation {\njoinMainCity(input:{gameID: \"g1\" assetID: \"a1\" roomID: \"r1\" version: \"0.43\" }) "
         "{roomInfo{roomID roomAddr roomPort roomToken}}}\n"},
    });
}

// Optional arguments of an operation, unlike fields of an input record, vanish when they are not
// given. Logging out without a token gives a bare logout with no parentheses, and the login adds
// its two firebase arguments behind mode:HUB only when it gets them.
TEST_F(GraphQLOperationsTest, TheAccountIsAskedForAsTheBackendExpects) {
    // Free text is escaped before it goes between quotes: the nickname A"){x} arrives as
    // "A\"){x}", so its quote cannot end the argument. The dollar in "p$" is kept as it is and not
    // taken for the start of a variable. Records in a list follow one another without commas,
    // which GraphQL treats like blanks. The box type is passed as text but written bare, so a
    // caller has to give the name of an enum value.
    expect({
        {GraphQuery::CreateQueryMyself(), {}, "query {queryMyself{email phone userInfo" + user + " goldCash } }"},
        {GraphQuery::CreateQuery(UserLanguageInput{UserLanguageMode::USER_SET, "en"}, {}), "setUserLanguage",
         "mutation {setUserLanguage(input:{mode: USER_SET lang: \"en\" }){pass }}"},
        {GraphQuery::CreateQuery(UserLinkAccountInput{{{{"a", "1"}, {"b", "2"}}}}), "setUserLinkAccount",
         "mutation {setUserLinkAccount(input:{list: [{platform: \"a\" account: \"1\" }{platform: \"b\" account: \"2\" "
         "}]}){pass }}"},
        {GraphQuery::CreateLogout({}, {}), {}, "mutation {logout}"},
        {GraphQuery::CreateLogout("p$", {}), {}, "mutation {logout(firebaseToken:\"p$\")}"},
        {GraphQuery::CreateLoginBySDK("a", "1", "k", {}, {}),
         {},
         "mutation {loginByTamsorSDK(appid:\"a\" appuid:\"1\" apptoken:\"k\" mode:HUB) {token userInfo" + user +
             " firstLogin svrInfo{unixTimestamp imEnvID } }}"},
        {GraphQuery::CreateLoginBySDK("a", "1", "k", "p", "i"),
         {},
         "mutation {loginByTamsorSDK(appid:\"a\" appuid:\"1\" apptoken:\"k\" mode:HUB firebaseToken:\"p\" "
         "firebaseProjectID:\"i\") {token userInfo" +
             user + " firstLogin svrInfo{unixTimestamp imEnvID } }}"},
        {GraphQuery::CreateSetUserNickname("A\"){x}"), {}, "mutation {setUserNickname(nickname:\"A\\\"){x}\"){code}}"},
        {GraphQuery::CreateRandomNickname(), {}, "query {userNicknameRandom}"},
        {GraphQuery::CreateVersionNotice({"0.43", "en", OperationSystem::ANDROID}), "versionNotice",
         "query {versionNotice(input:{version: \"0.43\" language: \"en\" os: ANDROID }){id version noticeList{title os "
         "detail language } }}"},
        {GraphQuery::CreateTextScan("\"hey\""), "textScan", "query {textScan(text:\"\\\"hey\\\"\"){pass replaced }}"},
        {GraphQuery::CreateQuitPlayerHub(GraphQuery::QuitHubReason::HUB_KILL, {}), "quitPlayerHub",
         "mutation {quitPlayerHub(reason:HUB_KILL)}"},
        {GraphQuery::CreateTrackClientXBehaviour(GraphQuery::XBehaviour::ChangeAvatarPageBeginBySwap),
         {},
         "mutation {trackClientXBehaviour(xBehaviour:ChangeAvatarPageBeginBySwap)}"},
        {GraphQuery::createOpenTimedAvatarRewardBox("DAILY"), "openTimedAvatarRewardBox",
         "mutation {openTimedAvatarRewardBox(boxType:DAILY){nextOpenTimeUnix nowServerTime getAvatars{ID Type "
         "TimeLimitUnix TimeSec } signInBox{dayNum } }}"},
        {GraphQuery::createGetNewOutfitChests(), "playerNewOutfitBoxNum",
         "query {playerNewOutfitBoxNum{outfitBoxNum suitBoxNum }}"},
        {GraphQuery::createUserLimitAvatarList(), "queryUserLimitAvatarList",
         "query {queryUserLimitAvatarList" + clothes + "}"},
        {GraphQuery::createOpenPlayerNewOutfitBoxNum(1, 2), "openPlayerNewOutfitBoxNum",
         "mutation {openPlayerNewOutfitBoxNum(outfitBoxNum:1,suitBoxNum:2)" + clothes + "}"},
        {GraphQuery::CreateBuyUserAvatar("c1", 2), "buyUserAvatar",
         "mutation {buyUserAvatar(avatarID:\"c1\",avatarType:2){goldCash newItem{ID Type TimeLimitUnix TimeSec } }}"},
    });
}

// Most of these take ids of players, squads or invitations. A player's id of digits alone is
// written as a number and any other one as a quoted text, which is why the same kind of argument
// looks different from case to case: 12 for following, "u1" for unfollowing.
TEST_F(GraphQLOperationsTest, OthersAreAskedForAsTheBackendExpects) {
    using Channel = GraphQuery::VivoxChannelType;
    // Digits are not bare everywhere: the versions "7" and "3" of squads and teams are texts and
    // keep their quotes. The empty first argument of CreateInviteMembers leaves no trace in the
    // query. An id that already comes in quotes, as for the homestead, gets no second pair. The
    // version query for squads repeats the full squad selection inside latestInfo.
    expect({
        {GraphQuery::CreateQueryUserInfo("u1"),
         {},
         "query queryUserInfo{queryUserInfo(queryUserID:\"u1\"){userID numberID name iconURL "
         "homestead{prod{gameID}}}}"},
        {GraphQuery::CreateUserIDsByNumberIDs({"1", "2"}), {}, "query {userIDsByNumberIDs(numberIDs:[1,2])}"},
        {GraphQuery::CreateIMFriendsQuery(GraphQuery::FriendshipState::FRIEND, 0, 20), "queryIMFriends",
         "query {queryIMFriends(typ:FRIEND skipLen:0 limitLen:20)" + friends + "}"},
        {GraphQuery::CreateUserListRecommendQuery(), "userListRecommend",
         "query {userListRecommend{list{user" + friends + " } }}"},
        {GraphQuery::CreateSendFriendRequest("12", {}), {}, "mutation{sendFriendRequest(targetUserID:12){ok }}"},
        {GraphQuery::CreateFollowUser("12", {}), "followUser", "mutation {followUser(targetUserID:12)}"},
        {GraphQuery::CreateUnfollowUser("u1", {}), "unfollowUser", "mutation {unfollowUser(targetUserID:\"u1\")}"},
        {GraphQuery::CreateSquadInfoQuery(SquadTypes::GAMEREADY), "squadInfo",
         "query {squadInfo(squadType:GAMEREADY){list" + squad + " }}"},
        {GraphQuery::CreateSquadInfoVersionQuery(SquadTypes::GAMEREADY, "7"), "squadInfoVersion",
         "query {squadInfoVersion(squadType:GAMEREADY infoIfNotVersion:\"7\"){list{squadID squadType version "
         "latestInfo" +
             squad + " } }}"},
        {GraphQuery::CreateSquadAcceptInviteMutation("s1", {}), "squadAcceptInvite",
         "mutation squadAcceptInvite{squadAcceptInvite(squadID:\"s1\")" + squad + "}"},
        {GraphQuery::CreateSquadRejectInviteMutation("s1", {}), "squadRejectInvite",
         "mutation squadRejectInvite{squadRejectInvite(squadID:\"s1\")}"},
        {GraphQuery::CreateSquadPlayGame({"s1", "g1"}, {}), "squadPlayGame",
         "mutation {squadPlayGame(squadID: \"s1\" gameID: \"g1\" ){ok }}"},
        {GraphQuery::CreateTeamInfoQuery("t1", "3"),
         {},
         "query {teamInfo(teamID:\"t1\",version:\"3\"){version teamID state leaderID members" + teamMember +
             "pendingMembers" + teamMember + "gameInfo" + teamGame + " }}"},
        {GraphQuery::CreateIsOnline(), {}, "query { isOnline }"},
        {GraphQuery::CreateInviteMembers({}, "g1", InviteType::ROOM_INVITATION, {"1", "2"}),
         {},
         "mutation inviteMembers{inviteMembers(input:{gameID:\"g1\" inviteType:ROOM_INVITATION "
         "userIDList:[1,2]}){userIDList}}"},
        {GraphQuery::CreateInviteStatusMsg(), "inviteStatusMsg",
         "query {inviteStatusMsg{inviteType roomID inviteID teamID userID inviterID inviterName inviteeID inviteeName "
         "timestamp roomGameInfo{gameID gameName iconURL assetID " +
             commonPlaces + "gameArchiveVersion } }}"},
        {GraphQuery::CreateAcceptInvite("i1", {}), "acceptInvite",
         "mutation {acceptInvite(input:{inviteID:\"i1\"}){code msg}}"},
        {GraphQuery::CreateRejectInvite("i1", {}), "rejectInvite",
         "mutation {rejectInvite(input:{inviteID:\"i1\"}){code msg}}"},
        {GraphQuery::CreateAcceptTeamInvite("i1"),
         {},
         "mutation {acceptTeamInvite(input:{inviteID:\"i1\"}){code msg}}"},
        {GraphQuery::CreateRejectTeamInvite("i1"),
         {},
         "mutation {rejectTeamInvite(input:{inviteID:\"i1\"}){code msg}}"},
        {GraphQuery::CreateInviteToMyHomesteadRequest({"\"u1\"", "u2"}), "inviteToMyHomestead",
         "mutation inviteToMyHomestead{inviteToMyHomestead(input:{targetUserIDs:[\"u1\"]}){ok}}"},
        {GraphQuery::CreateVivoxLoginToken(), {}, "query {vivoxLoginToken}"},
        {GraphQuery::CreateVivoxTeamChannel(Channel::POSITIONAL, "s1"),
         {},
         "query {vivoxSquadChannelJoinToken(audioSourceType:POSITIONAL,squadID:\"s1\")}"},
        {GraphQuery::CreateVivoxMatchChannel(Channel::NON_POSITIONAL),
         {},
         "query {vivoxGameChannelJoinToken(audioSourceType:NON_POSITIONAL)}"},
    });
}

// Whatever an id contains, it has to remain a single element of the list, or a single argument,
// and must not change the query around it.
TEST_F(GraphQLOperationsTest, AnIdStaysOneValue) {
    // Digits stay a number, u2 gains quotes and "u1" keeps the ones it has. The third case also
    // begins and ends with a quote, but has more of them inside; it counts as plain text, so all
    // its quotes are escaped and it stays one element instead of becoming two. No ids give an
    // empty list, not an absent argument.
    const std::pair<std::vector<std::string>, std::string> cases[] = {
        {{"12", "\"u1\"", "u2"}, R"([12,"u1","u2"])"},
        {{"1\"}){x} #"}, R"(["1\"}){x} #"])"}, // a quote and a brace arrive as one text
        {{"\"a\",\"b\""}, R"(["\"a\",\"b\""])"},
        {{}, "[]"},
    };
    // The fixed text on both sides shows that the list is followed at once by the closing
    // parenthesis and brace.
    for (const auto& [ids, list] : cases)
        EXPECT_EQ(GraphQuery::CreateUserIDsByNumberIDs(ids).text(),
                  "query {userIDsByNumberIDs(numberIDs:" + list + ")}");
    // A single id follows the same rule. This one starts with a digit but is not made of digits
    // alone, so it is quoted and its parenthesis stays inside the text.
    EXPECT_EQ(GraphQuery::CreateSendFriendRequest("1) {x", {}).text(),
              "mutation{sendFriendRequest(targetUserID:\"1) {x\"){ok }}");
}

// Placeholders are looked up only when variables are given, so a query without them may contain
// dollars freely.
TEST_F(GraphQLOperationsTest, OnlyVariablesAreFilledIn) {
    EXPECT_EQ(GraphQuery::CreateQuery("a $b$ c", {}).text(), "a $b$ c") << "without variables it goes as it stands";
    // A placeholder starts with a dollar and may end with a caret as well as with a dollar. The
    // value $c$ is put in as it stands and not searched again; otherwise c would be looked up and
    // throw, as b does below.
    EXPECT_EQ(GraphQuery::CreateQuery("a $b^ c", {{{"b", "$c$"}}}).text(), "a $c$ c");
    // Variables are given, but b is not among them. That throws instead of leaving the placeholder
    // in the text.
    EXPECT_THROW(GraphQuery::CreateQuery("a $b$ c", {{{"x", "1"}}}).text(), stage::KeyMissing);
}
