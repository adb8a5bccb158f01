/*
 * Tests the requests of PlayerHubRequest one by one: leaving, asking for friendship and joining.
 * Each test sends a request, answers it by hand or lets steps pass, and collects in a string what
 * the callbacks report. The string shows both the outcome and that each callback ran no more often
 * than it should.
 */
#include "app/play/player_hub_request.h"
#include "stage/scene/scene_object.h"
#include "support/backend.h"
#include <gmock/gmock.h>

namespace {

using namespace app;

class PlayerHubRequestTest : public BackendTest {
protected:
    PlayerHubRequestTest() {
        // The request component and GraphQuery, which does the sending, sit on one object. The
        // address must be set before the first request.
        const auto object = stage::newObject("hub");
        object->add<GraphQuery>();
        requester = object->add<PlayerHubRequest>();
        GraphQuery::setApiSvr("https://api.example.com/graph");
    }
    stage::Ref<PlayerHubRequest> requester;
};

TEST_F(PlayerHubRequestTest, LeavingIsAnsweredOnceWithinFiveSeconds) {
    std::string heard;
    const auto leave = [&] {
        PlayerHubRequest::LeaveGame([&](const auto* reply) { heard += reply ? "left " : "no answer "; }, "[]");
    };
    leave();
    answer(R"({"data":{"leaveGameV1":{"code":0}}})");
    // Goes past the time limit after an answer, so a limit still running would add a second
    // report.
    step(300);
    EXPECT_EQ(heard, "left ");
    leave();
    // The limit falls between 240 and 260 steps. The answer that comes after it must not be heard,
    // as the caller has already been told there is none.
    step(240);
    EXPECT_EQ(heard, "left ");
    step(20);
    answer(R"({"data":{"leaveGameV1":{"code":0}}})");
    EXPECT_EQ(heard, "left no answer ");
}

TEST_F(PlayerHubRequestTest, AFriendRequestTellsWhatBecameOfIt) {
    std::string heard;
    const auto ask = [&] {
        requester->SendFriendRequestInGame(
            "7", [&](const auto* reply) { heard += reply->data ? "sent " : reply->mirelWebRequest.error() + " "; },
            "[]");
    };
    ask();
    answer(R"({"data":{"sendFriendRequest":{"ok":true}}})");
    ask();
    answer("", 500);
    EXPECT_THAT(heard, testing::Eq("sent HTTP status 500 "));
    ask();
    // Cuts the tie between request and callback, so the answer below goes unheard.
    requester->stopAll(); // the player logs out
    answer(R"({"data":{"sendFriendRequest":{"ok":true}}})");
    EXPECT_THAT(heard, testing::Eq("sent HTTP status 500 "));
}

TEST_F(PlayerHubRequestTest, JoiningIsTriedThreeTimes) {
    using enum GraphQuery::MessageType;
    GraphQuery::RegisterMessage(eJoinGame, GraphQuery::CreateJoinGameMutation({}, "[]"),
                                {[this](auto... reply) { requester->OnJoinGameCallback(reply...); }, {}});
    std::string heard;
    requester->onJoinGame = [&](const auto& joined) { heard += joined && joined->data ? "joined " : "failed "; };
    requester->run(requester->BeginRequest());
    // Sixty steps are enough for the next try to go out. Until the third refusal the caller hears
    // nothing, then "failed" once.
    for (std::size_t attempt = 1; attempt <= 3; ++attempt) {
        EXPECT_EQ(requests.size(), attempt);
        EXPECT_EQ(heard, "");
        answer(R"({"errors":[{"message":"no"}]})");
        step(60);
    }
    EXPECT_EQ(heard, "failed ");
    EXPECT_EQ(requests.size(), 3u);
}

// Only code 0 counts as left. Another code, a reply without data and text that is not JSON each
// report no, so a listener gets a result in all four cases.
TEST_F(PlayerHubRequestTest, ALeaveOnlyCountsWhenTheBackendAgrees) {
    std::string heard;
    requester->leaveGameResult.add([&](bool left) { heard += left ? "yes " : "no "; });
    for (const char* reply :
         {R"({"data":{"leaveGameV1":{"code":0}}})", R"({"data":{"leaveGameV1":{"code":5}}})", "{}", "no json"})
        requester->OnLeaveGameCallback(GraphQuery::Status::Complete, reply);
    EXPECT_EQ(heard, "yes no no no ");
}

} // namespace
