/*
 * Checks when the ticker asks for room and squad, and what it tells its listeners. The fixture's
 * handlers write every room, error and squad into heard, in the order in which they come. A test
 * turns the ticking on, lets frames pass with step() or at(), looks at the requests that went out,
 * and settles them with answer() or fail(). What an answer brought, such as a room ID or a
 * version, has to turn up in the next request.
 */
#include "app/backend/graph_query.h"
#include "app/backend/login_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/room_info_ticker.h"
#include "support/backend.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>

using namespace app;
using testing::HasSubstr;

class RoomInfoTickerTest : public BackendTest {
protected:
    RoomInfoTickerTest() {
        stage::newObject("GraphQuery")->add<GraphQuery>();
        ticker->onRoomInfoHandler.add([&](const records::RoomInfo& room) { heard += *room.roomID + ";"; });
        ticker->onRoomInfoErrorHandler.add(
            [&](const GraphQLError& error) { heard += "error " + *error.message + ";"; });
        // A null squad is news too, namely that there is none. It gets a text of its own, so that
        // it differs from hearing nothing.
        ticker->onSquadInfoHandler.add(
            [&](const records::SquadInfo* squad) { heard += squad ? *squad->squadName + ";" : "no squad;"; });
        PlayerHubManager::Instance()->m_roomInfoTicker->BeginRequest();
        at(100);
    }

    // A frame at this second.
    void at(double second) {
        platform.clock.setRealTime(second);
        step();
    }

    std::string heard;
    // Initialised before the body of the constructor runs, which adds its handlers through it.
    const stage::Ref<RoomInfoTicker> ticker = PlayerHubManager::Instance()->m_roomInfoTicker;
};

constexpr auto room = R"({"data":{"roomInfo":{"roomID":"r1","version":"7","roomToken":"sesame"}}})";

TEST_F(RoomInfoTickerTest, AsksForTheRoomOnceASecond) {
    EXPECT_TRUE(requests.empty());
    ticker->roomInfoInput.businessToken = "b1";
    ticker->setTicking(true);
    step();
    ASSERT_EQ(requests.size(), 1) << "the first one at once";
    EXPECT_THAT(body(), HasSubstr(R"(businessToken: \"b1\")"));

    // By the clock the next request is long due, but an open one holds it back until it is
    // answered, even if only with an error.
    at(103);
    EXPECT_EQ(requests.size(), 1) << "the first has no answer yet";
    answer(R"({"errors":[{"message":"full"}]})");
    step();
    ASSERT_EQ(requests.size(), 2);
    const LogRecorder log;
    answer(room);
    EXPECT_EQ(heard, "error full;r1;");
    EXPECT_THAT(log.lines, testing::Contains(HasSubstr("tick room success")));
    // The answer carries the room's token, which must not get into the log.
    EXPECT_THAT(log.lines, testing::Not(testing::Contains(HasSubstr("sesame"))));

    // The second request went out at about 103, so at 104 its second is not yet over, and at 104.1
    // it is.
    at(104);
    EXPECT_EQ(requests.size(), 2);
    at(104.1);
    ASSERT_EQ(requests.size(), 3);
    EXPECT_THAT(body(), HasSubstr(R"(roomID: \"r1\" version: \"7\")"));
}

TEST_F(RoomInfoTickerTest, AnAnswerIsForThePlayThatAsked) {
    ticker->roomInfoInput.businessToken = "b1";
    ticker->setTicking(true);
    step();
    ticker->setTicking(false);
    ticker->setTicking(true);
    // This answers the request from before the restart, so heard stays empty.
    answer(room);
    step();
    EXPECT_EQ(heard, "");
    ASSERT_EQ(requests.size(), 2) << "the next play asks at once";
    answer(room);
    ticker->setTicking(false);
    // Stopping forgets the room ID that the answer brought, but keeps the token that was set from
    // outside.
    EXPECT_FALSE(ticker->roomInfoInput.roomID);
    EXPECT_EQ(ticker->roomInfoInput.businessToken, "b1");
    EXPECT_EQ(heard, "r1;");
}

TEST_F(RoomInfoTickerTest, TellsOfTheSquad) {
    ticker->setTickingSquadInfo(true);
    step();
    answer(
        R"({"data":{"squadInfoVersion":{"list":[{"squadID":"s1","version":"3","latestInfo":{"squadName":"Owls"}}]}}})");
    // The frames of one second, rounded down, and two more, so that the next request is surely
    // due.
    step(int(1 / frame) + 2);
    ASSERT_EQ(requests.size(), 2);
    EXPECT_THAT(body(), HasSubstr(R"(infoIfNotVersion:\"3\")"));
    fail();
    step(int(1 / frame) + 2);
    answer(R"({"data":{"squadInfoVersion":{"list":[]}}})");
    EXPECT_EQ(heard, "Owls;no squad;") << "a failure says nothing of the squad";
    step(int(1 / frame) + 2);
    EXPECT_THAT(body(), HasSubstr(R"(infoIfNotVersion:\"\")")) << "the same squad may have him again";
}
