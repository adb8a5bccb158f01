// The demo's backend, asked as the client asks.
#include "app/backend/graph_query.h"
#include "app/backend/http_request_mgr.h"
#include "client/demo/backend.h"
#include "stage/scene/scene_object.h"
#include "support/app.h"
#include <gmock/gmock.h>

namespace {

using app::GraphQuery;
using namespace records;
using stage::Json;

// Plays the backend inside the app and offers both ways of asking it: typed graph queries through
// ask, and REST requests whose body lands in said.
class BackendOfTheDemo : public AppTest {
protected:
    BackendOfTheDemo() {
        const auto object = stage::newObject("client");
        object->add<GraphQuery>();
        rest = object->add<app::HttpRequestMgr>();
        GraphQuery::setApiSvr("http://localhost:8080/graphql");
        app::HttpRequestMgr::SetApiSvr("http://localhost:8080/graphql");
        // Three rooms for three cases: one with free seats, one that is empty and one that is
        // full.
        backend.rooms.games = {{.id = "hill", .title = "Hill", .players = 2, .seats = 8},
                               {.id = "cave", .title = "Cave", .players = 0, .seats = 8},
                               {.id = "boat", .title = "Boat", .players = 3, .seats = 3}};
    }

    // What comes within two frames: none is a request without an answer.
    template <class T> std::optional<app::GraphQLResult<T>> ask(const app::QueryData& data) {
        // The callback writes to this local, so the answer must come within the two frames. A
        // request that is to take longer is sent directly with a variable of the test, as late is
        // below.
        std::optional<app::GraphQLResult<T>> result;
        GraphQuery::SendRequest<T>(data, [&](const auto* answer) { result = *answer; });
        EXPECT_FALSE(result) << "in the frame of the request";
        step(2);
        return result;
    }
    auto keepBody() {
        // An error leaves an empty value in said, so nothing of an earlier answer is taken for the
        // new one.
        return
            [this](const stage::OptText& error, const std::string& body) { said = error ? Json() : Json::parse(body); };
    }

    client::Backend& backend = client::playBackend(app);
    stage::Ref<app::HttpRequestMgr> rest;
    Json said;
};

PlayTeamGameInput wish(const char* game) {
    PlayTeamGameInput input;
    input.gameID = game;
    input.privacy = PrivacyInfoWithEnum();
    return input;
}

TEST_F(BackendOfTheDemo, GivesASeatInTheRoomOfAGame) {
    // The game is asked for first, because its answer carries the token that the room query needs.
    // Joining then gives another token, which the poll needs in turn.
    const auto begun = ask<CommonPayload>(GraphQuery::CreatePlayTeamGame(wish("hill"), "[]"));
    EXPECT_EQ(begun->data->gamePlaceRuntime->assetID, "hill-map");
    EXPECT_EQ(backend.rooms.seat(), "hill");
    const RoomInfoInput input{{}, "0", begun->data->businessToken};
    const auto room = ask<RoomInfo>(GraphQuery::CreateRoomInfoQuery(input));
    EXPECT_TRUE(room->data->valid());

    const auto joined = ask<JoinGamePayload>(
        GraphQuery::CreateJoinGameMutation({"hill", "", room->data->roomID, "", "", true, ""}, ""));
    const auto polled = ask<PollJoinGame>(
        GraphQuery::CreatePollJoinGameRoomInfo(joined->data->businessToken, 0, {room->data->roomID, "0", ""}, "hill"));
    EXPECT_EQ(polled->data->roomInfo->roomID, room->data->roomID);
    EXPECT_EQ(polled->Get<RoomInfo>("roomInfo").gameName, "Hill");
    EXPECT_EQ(polled->Get<GameInfo>("game").assetInfo->archiveVersion, 94);

    // Leaving gives the seat back, so the refusal that follows is due to the full room and not to
    // a seat still held.
    ask<CodeMessage>(GraphQuery::CreateLeaveGameQuery(""));
    EXPECT_EQ(backend.rooms.seat(), "");
    // The boat has 3 players on 3 seats.
    EXPECT_EQ(ask<CommonPayload>(GraphQuery::CreatePlayTeamGame(wish("boat"), ""))->error()->extensions->errcode,
              client::Refusal::full);
}

TEST_F(BackendOfTheDemo, OpensARoomThatNobodyPlaysIn) {
    rest->CreateMatchPlayRequest("cave", "1", "1", keepBody());
    step(2);
    const auto ticket = said["data"]["match_ticket_id"].as<std::string>();
    const auto state = [&] {
        rest->CreateMatchAssignmentRequest(ticket, keepBody());
        step(2);
        return said["data"]["match_state"].as<std::string>();
    };
    // The first question finds the match still being made, the second finds it waiting. The third
    // shows that asking alone leads no further: the player has to say that they are ready.
    EXPECT_EQ(state(), "MATCHSTATE_MATCHING");
    EXPECT_EQ(state(), "MATCHSTATE_WAITING_READY");
    EXPECT_EQ(state(), "MATCHSTATE_WAITING_READY");
    // The assignment id comes from the last state answer, which is still in said because this
    // request has no callback to replace it.
    rest->CreatePlayerReadyRequest(said["data"]["assignment_detail_info"]["assign_id"].as<std::string>(), {});
    step(2);
    EXPECT_EQ(state(), "MATCHSTATE_ASSIGN_SANDBOX");
    EXPECT_EQ(said["data"]["connect_ticket"]["room_id"], "cave-room");

    rest->CreateGameDetailRequest("moon", keepBody());
    step(2);
    // An unknown game still gets an answer with a body, and a code other than 0 tells the refusal.
    EXPECT_NE(said["code"], 0);
}

TEST_F(BackendOfTheDemo, TreatsRequestsAsItIsTold) {
    // The local name hides the member of the fixture, hence the this-> inside.
    const auto ask = [this] { return this->ask<GameInfo>(GraphQuery::CreateGameQuery("hill")); };
    // The treatments queue up, and each request for a game uses up one: a refusal, a broken
    // connection, a delay of ten frames, and no answer at all.
    backend.treat("game", {.error = 7, .retryable = true});
    backend.treat("game", {.cutOff = true});
    backend.treat("game", {.delay = 10 * frame});
    backend.treat("game", {.lost = true});
    EXPECT_EQ(ask()->error()->extensions->ToString(), "errcode : 7, retryable : True, trace_id : ");
    EXPECT_TRUE(ask()->mirelWebRequest.networkError());
    std::optional<app::GraphQLResult<GameInfo>> late;
    GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery("hill"), [&](const auto* answer) { late = *answer; });
    // Nine frames are short of the delay of ten, and two more pass it.
    step(9);
    EXPECT_FALSE(late);
    step(2);
    EXPECT_TRUE(late);
    // The lost request gets no answer and is counted as unanswered; the queue is then used up, and
    // the next request is answered normally.
    EXPECT_FALSE(ask());
    EXPECT_EQ(backend.unanswered(), 1u);
    EXPECT_TRUE(ask());
    // Lost and broken requests are listed too, which makes five.
    EXPECT_THAT(backend.requests, testing::ElementsAre("game", "game", "game", "game", "game"));
}

} // namespace
