// Games from the tap to the hub again, as backend, engine and host shell see them.
#include "app/play/play_flow_test.h"

namespace {

using testing::ElementsAre;

using PlayedGames = PlayFlowTest;

TEST_F(PlayedGames, ATeamGameFromTapToHub) {
    tapTeamGame("cave");
    wait(4);
    EXPECT_THAT(story(), ElementsAre("backend detail", "backend matchplay", "engine sAsyncPrepareGame",
                                     "backend assignment", "engine postLoadGame cave", "backend assignment",
                                     "backend matchready", "backend assignment", "engine postPlayGameInRoom cave",
                                     "shell MsgGameRunning", "backend playGameOnLoadFinish"));
    leave();
    wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

TEST_F(PlayedGames, ASquadGameFromTapToHub) {
    tapSquadGame("cave");
    wait(4);
    EXPECT_THAT(story(),
                ElementsAre("shell MsgGameStart", "backend playTeamGame", "backend roomInfo",
                            "engine sAsyncPrepareGame", "engine postLoadGame cave", "backend roomInfo",
                            "engine postPlayGameInRoom cave", "shell MsgGameRunning", "backend playGameOnLoadFinish"));
    leave();
    wait(1);
    EXPECT_THAT(story(), ElementsAre("engine quitCurrentGame", "backend leaveGameV1", "shell MsgGameStop"));
}

} // namespace
