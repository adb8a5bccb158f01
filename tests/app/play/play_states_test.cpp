#include "app/play/play_test.h"

using namespace app;
using namespace records;
using enum ePlayGameStateEnum;

namespace {

constexpr auto accepted = R"({"businessToken":"b1","gamePlaceRuntime":{"gameID":"g1","assetID":"a1"}})";
constexpr auto room = R"({"roomID":"r1","gameID":"g1","assetID":"a1","roomToken":"t1"})";

class PlayStates : public PlayTest {
protected:
    void playTeamGame(const char* id = "g1") {
        const auto play = event<PlayTeamGameEvent>();
        play->gameInfo = game(id);
        machine().receiveEvent(play);
    }
};

TEST_F(PlayStates, FromATeamGameBackToTheHub) {
    playTeamGame();
    EXPECT_EQ(state(), kPlayTeamGameState);
    answer("playTeamGame", accepted);
    EXPECT_EQ(state(), kTickRoomInfoState);
    step();
    answer("roomInfo", room);
    EXPECT_EQ(state(), kWaitForSandboxState);
    step(20);
    EXPECT_EQ(state(), kRunningState);
    EXPECT_EQ(seen, "start;");
}

} // namespace
