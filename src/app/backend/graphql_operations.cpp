/*
 * Builds the GraphQL requests for the backend, each as a text with named placeholders plus the
 * values that fill them. A builder turns its arguments into GraphQL literals and hands text and
 * values to CreateQuery, which adds the endpoint; operations that take one record as "input" and
 * answer under their own name go through ask. The final text comes into being only in
 * QueryData::text(), which splits the text first and puts the values in afterwards. Lists travel
 * apart in m_array, which a builder sets after CreateQuery, and they need a variables map beside
 * them, even an empty one.
 */
#include "app/backend/graphql_operations.h"
#include "app/backend/graph_query.h"
#include "app/backend/graphql_helper.h"
#include "stage/core/log.h"

namespace app {

using namespace records;

namespace {

// Which fields of its answer a query asks for.
template <class T> std::string fields() { return GraphQLHelper::ToGraphQL<T>(); }
// A missing text and an empty one both become `""`, so the backend cannot tell them apart.
std::string literal(const OptText& text) { return GraphQLHelper::quoted(text.value_or("")); }
// For texts whose quotes stand in the query.
std::string escaped(const OptText& text) {
    // Cuts off the two outer quotes and keeps the escaping between them: `"Ann"` has 5 characters,
    // so substr(1, 3) leaves `Ann`. A missing text is `""` and leaves nothing, and the length
    // cannot drop below zero because both quotes are there even then.
    const std::string whole = literal(text);
    return whole.substr(1, whole.size() - 2);
}
// Differs from literal in that a number stays bare: `12` goes out as 12, where literal would make
// it `"12"`.
std::string idLiteral(const std::string& id) { return GraphQLHelper::idLiteral(id); }

using Variables = GraphQLOperations::Variables;
// The record is written with its braces, so the text around it needs only `input:$input$`.
template <class T> Variables input(const T& record) { return {{"input", GraphQLHelper::ToGraphQL(record)}}; }
// For values that are GraphQL already; nothing is quoted here. A std::string picks this overload
// over the template, because the plain function wins when both match equally well. A bare string
// literal would go to the template and be taken for a record.
Variables input(std::string text) { return {{"input", std::move(text)}}; }

// Two arguments without braces, such as `businessToken:"t1" version:3`. They belong right between
// an operation's parentheses, not after `input:`.
std::string poll(const OptText& businessToken, int version) {
    return stage::format("businessToken:{0} version:{1}", literal(businessToken), version);
}

// Keeps order and duplicates. An empty id becomes `""`, so no element is blank, which the comma
// logic in QueryData::text() counts on.
std::vector<std::string> idLiterals(const std::vector<std::string>& ids) {
    std::vector<std::string> literals;
    for (const std::string& id : ids) literals.push_back(idLiteral(id));
    return literals;
}

// An operation with one record as its input, answered under its own name.
template <class Reply, class Input>
QueryData ask(const std::string& head, const std::string& operation, const Input& data, const OptText& uiStack = {}) {
    // The head opens the brace that the last "}" closes, so it has to end in `{`. With
    // "playTeamGame" this gives `mutation {playTeamGame(input:$input$){...}}`. The operation's
    // name serves as key too, so it must be spelled as the backend answers it.
    return GraphQLOperations::CreateQuery(head + operation + "(input:$input$)" + fields<Reply>() + "}", input(data),
                                          operation, uiStack);
}

// Serves both the variables and the lists. The result refers into the request's own map and lives
// no longer than that. An absent map and an absent name end in the same error.
template <class Map> const auto& valueOf(const std::optional<Map>& values, const std::string& name) {
    if (values)
        if (const auto found = values->find(name); found != values->end()) return found->second;
    throw stage::KeyMissing("the query has no value for " + name);
}

} // namespace

// Splitting at both signs yields text, name, text, name and so on, and isName tells whose turn it
// is. `query {game(id:$input$)$payload$}` falls into `query {game(id:`, `input`, `)`, `payload`
// and `}`; the second and fourth are looked up, the others copied.
std::string QueryData::text() const {
    if (!m_variables) return m_detail;
    std::string text;
    bool isName = false;
    // Texts and names take turns; both signs end either.
    for (const std::string_view half : stage::split(m_detail, '$'))
        for (const std::string_view piece : stage::split(half, '^')) {
            // An empty piece, as after a sign at the very end, takes no turn. So a text must not
            // begin with a placeholder, and two placeholders need at least one character between
            // them, or names and texts would change places.
            if (piece.empty()) continue;
            const std::string name(piece);
            if (!isName) {
                text += name;
            } else if (name.find("[]") == std::string::npos) {
                // The value goes in as it is and is not split again, so a `$` or `^` inside a
                // nickname or token stays plain text. Quoting is up to whoever filled the map.
                text += valueOf(m_variables, name);
            } else {
                std::string list;
                // The name is looked up with its brackets, as in "userIDList[]", and among the
                // lists only.
                for (const std::string& element : valueOf(m_array, name)) list += (list.empty() ? "" : ",") + element;
                stage::log("This is solution [{0}]", list);
                // The brackets of the list come from here, so the query text must not write its
                // own. The elements 12 and `"u7"` become `[12,"u7"]`, and an empty list becomes
                // `[]`.
                text += '[' + list + ']';
            }
            // Reached only for pieces that were used, which keeps the turns in step with the
            // signs.
            isName = !isName;
        }
    return text;
}

QueryData GraphQLOperations::CreateQuery(std::string text, std::optional<Variables> variables, OptText key,
                                         OptText uiStack) {
    // Filled by position, so the order has to match the fields of QueryData. key and uiStack have
    // the same type, and swapping them would still compile. The bare `{}` is m_array, which
    // builders with a list set afterwards.
    return {GraphQuery::state().s_graphqlApiUrl,
            std::move(text),
            std::move(variables),
            {},
            std::move(key),
            std::move(uiStack)};
}

// Play

QueryData GraphQLOperations::CreateGameQuery(const OptText& gameID) {
    // The selection is a variable here as well: `$payload$` is replaced by the braces and field
    // names of GameInfo.
    return CreateQuery("query {game(id:$input$)$payload$}",
                       Variables{{"input", literal(gameID)}, {"payload", fields<GameInfo>()}}, "game");
}
QueryData GraphQLOperations::CreatePlayTeamGame(const PlayTeamGameInput& data, const OptText& uiStack) {
    return ask<CommonPayload>("mutation {", "playTeamGame", data, uiStack);
}
// Sends the same mutation and asks for the same answer as the overload above; the two requests
// differ only in the fields of the input record.
QueryData GraphQLOperations::CreatePlayTeamGame(const SquadPlayGameInput& data, const OptText& uiStack) {
    return ask<CommonPayload>("mutation {", "playTeamGame", data, uiStack);
}
QueryData GraphQLOperations::createVisitHomeStead(const HomeSteadQueryInput& data) {
    return ask<HomeSteadInfo>("mutation {", "visitHomestead", data);
}
QueryData GraphQLOperations::CreatePollPlayGame(const OptText& businessToken, int version, const OptText& uiStack) {
    // `$input$` stands for the whole argument list here, without an `input:` before it, because
    // poll writes the argument names itself.
    return CreateQuery("query {pollPlayGame($input$)" + fields<PollPlayGamePayload>() + "}",
                       input(poll(businessToken, version)), "pollPlayGame", uiStack);
}
QueryData GraphQLOperations::CreateJoinGameMutation(const JoinGameV1Input& data, const OptText& uiStack) {
    // The operation is joinGameV2 although the record is named V1. The key follows the operation,
    // since the answer stands under that name.
    return CreateQuery("mutation {joinGameV2(input:$input$) " + fields<JoinGamePayload>() + "}", input(data),
                       "joinGameV2", uiStack);
}
QueryData GraphQLOperations::CreatePollJoinGame(const OptText& businessToken, int version) {
    return CreateQuery("query {pollJoinGame($input$) " + fields<PollJoinGame>() + "}",
                       input(poll(businessToken, version)), "pollJoinGame");
}
QueryData GraphQLOperations::CreatePollJoinGameRoomInfo(const OptText& businessToken, int version,
                                                        const RoomInfoInput& room, const OptText& gameID) {
    // Three operations share one query, and the key names only the first. Their values are written
    // straight into the text, so no variables may be passed: with a map, text() would take a `$`
    // or `^` in the token or the game's id for a placeholder.
    return CreateQuery("query {pollJoinGame(" + poll(businessToken, version) + ")" + fields<PollJoinGame>() +
                           "roomInfo(input:" + GraphQLHelper::ToGraphQL(room) + ")" + fields<RoomInfo>() +
                           "game(id:" + literal(gameID) + ")" + fields<GameInfo>() + "}",
                       {}, "pollJoinGame");
}
QueryData GraphQLOperations::CreateRoomInfoQuery(const RoomInfoInput& data) {
    return ask<RoomInfo>("query {", "roomInfo", data);
}
QueryData GraphQLOperations::CreateLeaveGameQuery(const OptText& uiStack) {
    // The text has no placeholders, so it comes out of text() unchanged even with the empty map.
    return CreateQuery("mutation {\nleaveGameV1(input:{gameToken: \"\"}) {\n code\n msg\n}\n}\n", Variables(), {},
                       uiStack);
}
QueryData GraphQLOperations::CreatePlaySingleGame(const PlaySingleGameInput& data, const OptText& uiStack) {
    return ask<CodeMessage>("mutation {", "playSingleGame", data, uiStack);
}
QueryData GraphQLOperations::CreateJoinSingleGame(const JoinSingleGameInput& data) {
    return ask<CodeMessage>("mutation {", "joinSingleGame", data);
}
QueryData GraphQLOperations::CreateQuitSingleGame(const QuitSingleGameInput& data) {
    return ask<CodeMessage>("mutation {", "quitSingleGame", data);
}
QueryData GraphQLOperations::CreateQuery(const PlayGameOnLoadFinishInput& data, const OptText& uiStack) {
    return ask<PlayGameOnLoadFinishReply>("mutation {", "playGameOnLoadFinish", data, uiStack);
}
QueryData GraphQLOperations::CreateConvertPrivacyRoom(const ConvertPrivacyRoomInput& data) {
    return ask<ConvertPrivacyRoomPayload>("mutation{", "convertPrivacyRoom", data);
}
QueryData GraphQLOperations::CreatePrivacyRoomSetName(const PrivacyRoomSetNameInput& data) {
    return ask<PrivacyRoomSetNamePayload>("mutation{", "privacyRoomSetName", data);
}
QueryData GraphQLOperations::CreateUserListInGame(const OptText& gameID, const OptText& roomID, int skip, int limit) {
    // `$` opens and `^` closes each name here, which text() treats like a pair of `$`. With g1,
    // r1, 0 and 20 the arguments become `gameID:"g1",roomID:"r1",skipLen:0,limitLen:20`.
    return CreateQuery("query userListInGame{userListInGame(gameID:$gameID^,roomID:$roomID^,skipLen:$skipLen^,"
                       "limitLen:$limitLen^){userID numberID name birthday gender iconURL }}",
                       Variables{{"gameID", literal(gameID)},
                                 {"roomID", literal(roomID)},
                                 {"skipLen", std::to_string(skip)},
                                 {"limitLen", std::to_string(limit)}});
}

// The lobby world

QueryData GraphQLOperations::CreateMainCityQuery(const OptText& clientVersion) {
    // In `gameInfo$gameInfo$` the first word is the field asked for and stays; the second is the
    // variable and gives way to the selection `{...}`. The input record is put together by hand,
    // with its own braces.
    return CreateQuery(
        "mutation mainCity{mainCity(input:$input$){gameInfo$gameInfo$}}",
        Variables{{"input", "{clientVersion:" + literal(clientVersion) + "}"}, {"gameInfo", fields<TeamGameInfo>()}});
}
QueryData GraphQLOperations::CreatePlayMainCityQuery(const PlayMainCityInput& data) {
    return CreateQuery("mutation playMainCity{playMainCity(input:$input$){roomID}}", input(data));
}
QueryData GraphQLOperations::CreateJoinMainCityQuery(const JoinMainCityInput& data) {
    return CreateQuery("mutation {\njoinMainCity(input:$input$) {roomInfo{roomID roomAddr roomPort roomToken}}}\n",
                       input(data));
}

// Login and account

QueryData GraphQLOperations::CreateQueryMyself() {
    return CreateQuery("query {queryMyself" + fields<MyAccountInfo>() + " }", {});
}
QueryData GraphQLOperations::CreateQuery(const UserLanguageInput& data, const OptText& uiStack) {
    return ask<UserLanguageReply>("mutation {", "setUserLanguage", data, uiStack);
}
QueryData GraphQLOperations::CreateQuery(const UserLinkAccountInput& data) {
    return ask<UserLinkAccountReply>("mutation {", "setUserLinkAccount", data);
}
QueryData GraphQLOperations::CreateLogout(const OptText& pushToken, const OptText& uiStack) {
    // Without a token the parentheses go too, because GraphQL does not allow an empty argument
    // list.
    const std::string token = stage::hasText(pushToken) ? "(firebaseToken:" + literal(pushToken) + ")" : "";
    // The token is already part of the text, so there must be no variables, or signs in it would
    // be read as placeholders.
    return CreateQuery("mutation {logout" + token + "}", {}, {}, uiStack);
}
QueryData GraphQLOperations::CreateLoginBySDK(const OptText& appId, const OptText& appUserId, const OptText& appToken,
                                              const OptText& pushToken, const OptText& pushProjectId) {
    // HUB stays unquoted, the way GraphQL writes enum values, while the three texts are quoted.
    std::string data = stage::format("appid:{0} appuid:{1} apptoken:{2} mode:HUB", literal(appId), literal(appUserId),
                                     literal(appToken));
    // The project's id is sent only together with a push token. The leading space keeps the
    // addition apart from `mode:HUB`; GraphQL needs no comma between arguments.
    if (stage::hasText(pushToken))
        data += stage::format(" firebaseToken:{0} firebaseProjectID:{1}", literal(pushToken), literal(pushProjectId));
    // All arguments go in as one variable, so signs inside the tokens are not split.
    return CreateQuery("mutation {loginByTamsorSDK($input$) " + fields<LoginReply>() + "}", input(data));
}
QueryData GraphQLOperations::CreateSetUserNickname(const OptText& nickname) {
    // The quotes stand in the text, so the value comes without its own: Ann gives
    // `nickname:"Ann"`. Using literal here would double them.
    return CreateQuery("mutation {setUserNickname(nickname:\"$input$\"){code}}", input(escaped(nickname)));
}
QueryData GraphQLOperations::CreateRandomNickname() { return CreateQuery("query {userNicknameRandom}", {}); }
QueryData GraphQLOperations::CreateVersionNotice(const VersionNoticeInput& data) {
    return ask<VersionNoticePayload>("query {", "versionNotice", data);
}
QueryData GraphQLOperations::CreateTextScan(const OptText& text) {
    return CreateQuery("query {textScan(text:\"$input$\")" + fields<TextScanReply>() + "}", input(escaped(text)),
                       "textScan");
}
QueryData GraphQLOperations::CreateQuitPlayerHub(QuitHubReason reason, const OptText& uiStack) {
    // The reason goes out as a bare name, since a quoted one would be a string to GraphQL and not
    // an enum value.
    return CreateQuery("mutation {quitPlayerHub(reason:$reason^)}", Variables{{"reason", std::string(nameOf(reason))}},
                       "quitPlayerHub", uiStack);
}
QueryData GraphQLOperations::CreateTrackClientXBehaviour(XBehaviour behaviour) {
    return CreateQuery("mutation {trackClientXBehaviour(xBehaviour:$xBehaviour^)}",
                       Variables{{"xBehaviour", std::string(nameOf(behaviour))}});
}

// Players

QueryData GraphQLOperations::CreateQueryUserInfo(const OptText& userID) {
    return CreateQuery("query queryUserInfo{queryUserInfo(queryUserID:$queryUserID^)"
                       "{userID numberID name iconURL homestead{prod{gameID}}}}",
                       Variables{{"queryUserID", literal(userID)}});
}
QueryData GraphQLOperations::CreateUserIDsByNumberIDs(const std::vector<std::string>& numberIDs) {
    // The empty map is needed: without variables text() returns the query untouched, with
    // `$numberIDs[]$` still in it.
    QueryData data = CreateQuery("query {userIDsByNumberIDs(numberIDs:$numberIDs[]$)}", Variables());
    // The key repeats the placeholder with its brackets. The ids 12 and 34 end up as
    // `numberIDs:[12,34]`.
    data.m_array = {{"numberIDs[]", idLiterals(numberIDs)}};
    return data;
}
QueryData GraphQLOperations::CreateIMFriendsQuery(FriendshipState state, int skip, int limit) {
    return CreateQuery("query {queryIMFriends($input$)" + fields<RelationUserInfo>() + "}",
                       input(stage::format("typ:{0} skipLen:{1} limitLen:{2}", state, skip, limit)), "queryIMFriends");
}
QueryData GraphQLOperations::CreateUserListRecommendQuery() {
    return CreateQuery("query {userListRecommend" + fields<UserListRecommendReply>() + "}", Variables(),
                       "userListRecommend");
}
QueryData GraphQLOperations::CreateSendFriendRequest(const OptText& userID, const OptText& uiStack) {
    // A missing id is sent as `""`, not left out. The key stays empty here, unlike in follow.
    return CreateQuery("mutation{sendFriendRequest(targetUserID:$targetUserID$)" + fields<SendFriendRequestReply>() +
                           "}",
                       Variables{{"targetUserID", idLiteral(userID.value_or(""))}}, {}, uiStack);
}

namespace {

// Shared by following and unfollowing, which differ only in the operation's name; it appears in
// the text and as the key. No fields are asked for, so the answer is a plain value and not an
// object.
QueryData follow(const std::string& operation, const OptText& userID, const OptText& uiStack) {
    return GraphQLOperations::CreateQuery("mutation {" + operation + "(targetUserID:$targetUserID$)}",
                                          Variables{{"targetUserID", idLiteral(userID.value_or(""))}}, operation,
                                          uiStack);
}

} // namespace

QueryData GraphQLOperations::CreateFollowUser(const OptText& userID, const OptText& uiStack) {
    return follow("followUser", userID, uiStack);
}
QueryData GraphQLOperations::CreateUnfollowUser(const OptText& userID, const OptText& uiStack) {
    return follow("unfollowUser", userID, uiStack);
}

// Squads, teams and invitations

QueryData GraphQLOperations::CreateSquadInfoQuery(SquadTypes type) {
    return CreateQuery("query {squadInfo($input$)" + fields<SquadInfoReply>() + "}",
                       input(stage::format("squadType:{0}", type)), "squadInfo");
}
QueryData GraphQLOperations::CreateSquadInfoVersionQuery(SquadTypes type, const OptText& knownVersion) {
    // A missing known version goes out as `""`, so the argument is present either way.
    return CreateQuery("query {squadInfoVersion($input$)" + fields<SquadInfoVersionReply>() + "}",
                       input(stage::format("squadType:{0} infoIfNotVersion:{1}", type, literal(knownVersion))),
                       "squadInfoVersion");
}
QueryData GraphQLOperations::CreateSquadAcceptInviteMutation(const OptText& squadID, const OptText& uiStack) {
    return CreateQuery("mutation squadAcceptInvite{squadAcceptInvite(squadID:$squadID^)" + fields<SquadInfo>() + "}",
                       Variables{{"squadID", literal(squadID)}}, "squadAcceptInvite", uiStack);
}
QueryData GraphQLOperations::CreateSquadRejectInviteMutation(const OptText& squadID, const OptText& uiStack) {
    return CreateQuery("mutation squadRejectInvite{squadRejectInvite(squadID:$squadID^)}",
                       Variables{{"squadID", literal(squadID)}}, "squadRejectInvite", uiStack);
}
QueryData GraphQLOperations::CreateSquadPlayGame(const SquadPlayGame& data, const OptText& uiStack) {
    // The record's fields are themselves the arguments of the operation, so it is written without
    // braces; inside parentheses GraphQL takes only `name:value` pairs. The result is a
    // std::string and therefore passes through input unchanged.
    return CreateQuery("mutation {squadPlayGame($input$)" + fields<SquadPlayGameReply>() + "}",
                       input(GraphQLHelper::ToGraphQL(data, false)), "squadPlayGame", uiStack);
}
QueryData GraphQLOperations::CreateTeamInfoQuery(const OptText& teamID, const OptText& version) {
    return CreateQuery("query {teamInfo(teamID:$teamID^,version:$version^)" + fields<TeamInfo>() + "}",
                       Variables{{"teamID", literal(teamID)}, {"version", literal(version)}});
}
QueryData GraphQLOperations::CreateIsOnline() { return CreateQuery("query { isOnline }", {}); }
QueryData GraphQLOperations::CreateInviteMembers(const OptText& uiStack, const OptText& gameID, InviteType type,
                                                 const std::vector<std::string>& userIDs) {
    // Variables and a list are mixed: for g1 and the ids 7 and 8 the input ends in
    // `userIDList:[7,8]`. An empty list of users is sent as `[]`.
    QueryData data =
        CreateQuery("mutation inviteMembers{inviteMembers(input:{gameID:$gameID^ inviteType:$inviteType^ "
                    "userIDList:$userIDList[]$}){userIDList}}",
                    Variables{{"gameID", literal(gameID)}, {"inviteType", std::string(nameOf(type))}}, {}, uiStack);
    data.m_array = {{"userIDList[]", idLiterals(userIDs)}};
    return data;
}
QueryData GraphQLOperations::CreateInviteStatusMsg() {
    return CreateQuery("query {inviteStatusMsg" + fields<InviteMsg>() + "}", {}, "inviteStatusMsg");
}

namespace {

// Leaves key and uiStack empty, which is how the team invitations use it.
QueryData answerInvitation(const std::string& operation, const OptText& inviteID) {
    return GraphQLOperations::CreateQuery("mutation {" + operation + "(input:$input$){code msg}}",
                                          input("{inviteID:" + literal(inviteID) + "}"));
}
QueryData answerInvitation(const std::string& operation, const OptText& inviteID, const OptText& uiStack) {
    QueryData data = answerInvitation(operation, inviteID);
    // The base version knows no key, so it is added afterwards; the query text itself is the same.
    data.key = operation;
    data.uiStack = uiStack;
    return data;
}

} // namespace

QueryData GraphQLOperations::CreateAcceptInvite(const OptText& inviteID, const OptText& uiStack) {
    return answerInvitation("acceptInvite", inviteID, uiStack);
}
QueryData GraphQLOperations::CreateRejectInvite(const OptText& inviteID, const OptText& uiStack) {
    return answerInvitation("rejectInvite", inviteID, uiStack);
}
QueryData GraphQLOperations::CreateAcceptTeamInvite(const OptText& inviteID) {
    return answerInvitation("acceptTeamInvite", inviteID);
}
QueryData GraphQLOperations::CreateRejectTeamInvite(const OptText& inviteID) {
    return answerInvitation("rejectTeamInvite", inviteID);
}
QueryData GraphQLOperations::CreateInviteToMyHomesteadRequest(const std::vector<std::string>& userIDs) {
    // Has to come before front(), which is undefined on an empty vector.
    if (userIDs.empty()) throw stage::ArgumentError("nobody to invite");
    // The name has no `[]`, so it is looked up among the variables, and the brackets are written
    // in the text. With 7 and 8 passed, the query says `targetUserIDs:[7]`.
    return CreateQuery("mutation inviteToMyHomestead{inviteToMyHomestead(input:{targetUserIDs:[$targetUserIDs$]}){ok}}",
                       Variables{{"targetUserIDs", idLiteral(userIDs.front())}}, "inviteToMyHomestead");
}

// Voice channels

QueryData GraphQLOperations::CreateVivoxLoginToken() { return CreateQuery("query {vivoxLoginToken}", {}); }
QueryData GraphQLOperations::CreateVivoxTeamChannel(VivoxChannelType type, const OptText& squadID) {
    // The channel's type is a bare enum name, the squad's id a quoted text.
    return CreateQuery("query {vivoxSquadChannelJoinToken(audioSourceType:$audioSourceType^,squadID:$squadID^)}",
                       Variables{{"audioSourceType", std::string(nameOf(type))}, {"squadID", literal(squadID)}});
}
QueryData GraphQLOperations::CreateVivoxMatchChannel(VivoxChannelType type) {
    return CreateQuery("query {vivoxGameChannelJoinToken(audioSourceType:$audioSourceType^)}",
                       Variables{{"audioSourceType", std::string(nameOf(type))}});
}

// Avatar items

QueryData GraphQLOperations::createOpenTimedAvatarRewardBox(const std::string& boxType) {
    // The box type goes in without quotes or escaping, so it has to be a complete bare GraphQL
    // name.
    return CreateQuery("mutation {openTimedAvatarRewardBox(boxType:$boxType$)" +
                           fields<OpenTimedAvatarRewardBoxReply>() + "}",
                       Variables{{"boxType", boxType}}, "openTimedAvatarRewardBox");
}
QueryData GraphQLOperations::createGetNewOutfitChests() {
    return CreateQuery("query {playerNewOutfitBoxNum" + fields<GetNewOutfitChestsReply>() + "}", {},
                       "playerNewOutfitBoxNum");
}
QueryData GraphQLOperations::createUserLimitAvatarList() {
    return CreateQuery("query {queryUserLimitAvatarList" + fields<UserAvatarBox>() + "}", {},
                       "queryUserLimitAvatarList");
}
QueryData GraphQLOperations::createOpenPlayerNewOutfitBoxNum(int outfitBoxNum, int suitBoxNum) {
    return CreateQuery(
        "mutation {openPlayerNewOutfitBoxNum(outfitBoxNum:$outfitBoxNum$,suitBoxNum:$suitBoxNum$)" +
            fields<UserAvatarBox>() + "}",
        Variables{{"outfitBoxNum", std::to_string(outfitBoxNum)}, {"suitBoxNum", std::to_string(suitBoxNum)}},
        "openPlayerNewOutfitBoxNum");
}
QueryData GraphQLOperations::CreateBuyUserAvatar(const OptText& avatarID, int avatarType) {
    // Only the id stands between quotes in the text, hence escaped for it and a bare number for
    // the type.
    return CreateQuery("mutation {buyUserAvatar(avatarID:\"$avatarID$\",avatarType:$avatarType$)" +
                           fields<BuyUserAvatarResult>() + "}",
                       Variables{{"avatarID", escaped(avatarID)}, {"avatarType", std::to_string(avatarType)}},
                       "buyUserAvatar");
}

} // namespace app
