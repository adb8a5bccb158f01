#include "app/backend/graph_query.h"
#include "app/backend/graphql_helper.h"
#include "support/app.h"

using namespace app;
using namespace records;

class GraphQLOperationsTest : public AppTest {};

TEST_F(GraphQLOperationsTest, QueriesReadAsTheBackendExpectsThem) {
    const std::string game = "{id name assetID version commonGamePlaces{description assetID } gamePlaces{placeName "
                             "assetID } assetInfo{archiveVersion } }";
    const std::string assigned = "roomInfo{roomID roomAddr roomPort roomToken numberIDStr } ";
    const std::string basicRoom =
        "{version roomID homesteadOwnerID gameName placeInfo{gameID placeName assetID commonGamePlaces{description "
        "assetID } } roomAddr roomPort gameArchiveVersion roomToken syncdVersion gamePlaces{placeName assetID } }";
    const std::string room =
        "{version gameID gameName gameVersion placeName assetID roomID gameArchiveVersion syncdVersion numberIDStr "
        "roomAddr roomPort roomToken homesteadInfo{ownerID } commonGamePlaces{description assetID } "
        "gamePlaces{placeName assetID } privacy{type hostUserID roomName } currentRoom{basicRoom" +
        basicRoom + " } nextRoom{basicRoom" + basicRoom + " } }";
    const std::string user =
        "{userID numberID name birthday favoritesConfig gender hasAvatar avatarJSON imWorldChannelID inSquadIDs status "
        "playingGame{gameID game{detail{name } } } iconURL avatarBodyURL profile followingCount followerCount "
        "questionnaireDone questionnaireAble homestead{prod{gameID } } }";

    PlayTeamGameInput team{"g1", "0.43", true, false, PrivacyInfoWithEnum(PrivacyInfo{"PASSWORD", "x", "den"})};
    const std::pair<QueryData, std::string> cases[] = {
        {GraphQuery::CreateGameQuery("g1"), "query {game(id:\"g1\")" + game + "}"},
        {GraphQuery::CreatePlayTeamGame(team, "[]"),
         "mutation {playTeamGame(input:{gameID: \"g1\" clientVersion: \"0.43\" isAsync: true optimized: false privacy: "
         "{privacyType: PASSWORD roomName: \"den\" password: \"x\" }}){businessToken gamePlaceRuntime{gameID assetID "
         "commonGamePlaces{description assetID } } gamePlaces{placeName assetID } gameVersion code msg }}"},
        {GraphQuery::CreatePollPlayGame("t", 3, {}),
         "query {pollPlayGame(businessToken:\"t\" version:3){version roomID code msg }}"},
        {GraphQuery::CreatePollJoinGameRoomInfo("t", 3, {"r1", "0", "t"}, "g1"),
         "query {pollJoinGame(businessToken:\"t\" version:3){version " + assigned +
             "}roomInfo(input:{roomID: \"r1\" version: \"0\" businessToken: \"t\" })" + room + "game(id:\"g1\")" +
             game + "}"},
        {GraphQuery::CreateLeaveGameQuery({}),
         "mutation {\nleaveGameV1(input:{gameToken: \"\"}) {\n code\n msg\n}\n}\n"},
        {GraphQuery::CreateMainCityQuery("0.43"),
         "mutation mainCity{mainCity(input:{clientVersion:\"0.43\"}){gameInfo{gameID gameName assetID "
         "commonGamePlaces{gameID placeName assetID commonGamePlaces{description assetID } } }}}"},
        {GraphQuery::CreateConvertPrivacyRoom({"r1", PrivacyType::ONLY_FRIEND, {}}),
         "mutation{convertPrivacyRoom(input:{roomID: \"r1\" toType: ONLY_FRIEND password: \"\" }){code }}"},
        {GraphQuery::CreateQueryMyself(), "query {queryMyself{email phone userInfo" + user + " goldCash } }"},
        {GraphQuery::CreateLogout({}, {}), "mutation {logout}"},
        {GraphQuery::CreateLogout("p", {}), "mutation {logout(firebaseToken:\"p\")}"},
        {GraphQuery::CreateLoginBySDK("a", "1", "k", {}, {}),
         "mutation {loginByTamsorSDK(appid:\"a\" appuid:\"1\" apptoken:\"k\" mode:HUB) {token userInfo" + user +
             " firstLogin svrInfo{unixTimestamp imEnvID } }}"},
        {GraphQuery::CreateSetUserNickname("A\"){x}"), "mutation {setUserNickname(nickname:\"A\\\"){x}\"){code}}"},
        {GraphQuery::CreateSquadInfoVersionQuery(SquadTypes::GAMEREADY, "7"),
         "query {squadInfoVersion(squadType:GAMEREADY infoIfNotVersion:\"7\")" +
             GraphQLHelper::ToGraphQL<SquadInfoVersionReply>() + "}"},
        {GraphQuery::CreateSquadPlayGame({"s1", "g1"}, {}),
         "mutation {squadPlayGame(squadID: \"s1\" gameID: \"g1\" ){ok }}"},
        {GraphQuery::CreateQuery(UserLinkAccountInput{{{{"a", "1"}, {"b", "2"}}}}),
         "mutation {setUserLinkAccount(input:{list: [{platform: \"a\" account: \"1\" }{platform: \"b\" account: \"2\" "
         "}]}){pass }}"},
    };
    for (const auto& [data, text] : cases) EXPECT_EQ(data.text(), text);
}

TEST_F(GraphQLOperationsTest, AnIdStaysOneValue) {
    const auto invited = [](const std::vector<std::string>& ids) {
        const std::string text = GraphQuery::CreateInviteMembers({}, "g1", InviteType::TEAM_INVITATION, ids).text();
        const auto begin = text.find("List:") + 5;
        return text.substr(begin, text.rfind("}){") - begin);
    };
    EXPECT_EQ(invited({"12", "\"u1\"", "u2"}), "[12,\"u1\",\"u2\"]");
    EXPECT_EQ(invited({"1\"}){x} #"}), "[\"1\\\"}){x} #\"]") << "a quote and a brace arrive as one text";
    EXPECT_EQ(invited({"\"a\",\"b\""}), R"(["\"a\",\"b\""])");
    EXPECT_EQ(invited({}), "[]");

    EXPECT_NE(GraphQuery::CreateSendFriendRequest("1) {x", {}).text().find("(targetUserID:\"1) {x\")"),
              std::string::npos);
    EXPECT_NE(GraphQuery::CreateInviteToMyHomesteadRequest({"\"u1\"", "u2"}).text().find("[\"u1\"]"),
              std::string::npos);
}

TEST_F(GraphQLOperationsTest, OnlyVariablesAreFilledIn) {
    EXPECT_EQ(GraphQuery::CreateQuery("a $b$ c", {}).text(), "a $b$ c") << "without variables it goes as it stands";
    EXPECT_EQ(GraphQuery::CreateQuery("a $b^ c", {{{"b", "$c$"}}}).text(), "a $c$ c");
    EXPECT_THROW(GraphQuery::CreateQuery("a $b$ c", {{{"x", "1"}}}).text(), stage::KeyMissing);
}
