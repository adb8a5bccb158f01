// From one game into another, behind a picture of the first.
#include "app/play/play_flow_test.h"

namespace {

using namespace ::app;
using enum ePlayGameStateEnum;

class TeleportImage : public PlayFlowTest {
protected:
    void teleport(const char* game) {
        // Comes before the teleport, so the picture already covers the first game when the change
        // begins.
        showTeleportImage();
        const std::string token =
            backend.rooms
                .answer("playTeamGame",
                        stage::Json::object({{"input", stage::Json::object({{"gameID", game}})}}))["businessToken"]
                .as<std::string>();
        hub().triggerQuickTeleport(game, stage::format("{0}-map", game), {}, {}, token);
    }
};

TEST_F(TeleportImage, IsThereUntilTheOtherGameRuns) {
    tapTeamGame("hill");
    wait(2);
    teleport("cave");
    // The id is compared as well, because "hill" is still running when the loop begins, and the
    // state alone would end it after one frame.
    for (bool arrived = false; !arrived; arrived = state() == kRunningState && machine().gameInfo()->id == "cave") {
        EXPECT_TRUE(teleportImage()->active()) << nameOf(state());
        wait(0.05);
    }
    EXPECT_FALSE(teleportImage()->active());
}

TEST_F(TeleportImage, GoesWhenTheOtherGameDoesNotCome) {
    for (const int failure : {1, 3, 12}) { // download, load, preload
        tapTeamGame("hill");
        wait(2);
        // Set while "hill" is already running, so the failure strikes the preparation of "cave".
        engine->answer("sAsyncPrepareGame", {{failure}});
        teleport("cave");
        wait(0.1);
        EXPECT_TRUE(teleportImage()->active());
        wait(2);
        leave(); // he has read why
        wait(6);
        EXPECT_EQ(state(), kIdleState);
        EXPECT_FALSE(teleportImage()->active()) << failure;
    }
    // This teleport is refused without any change of state, and the picture that was shown for it
    // has to go all the same.
    play<records::PlaySinglePlayerGameEvent>("hill");
    wait(2);
    teleport("cave");
    EXPECT_EQ(state(), kRunningState) << "a game for one is not left";
    EXPECT_FALSE(teleportImage()->active());
}

TEST_F(TeleportImage, IsTheLastOneThatCouldBeShown) {
    const auto picture = teleportImage()->componentBelow<stage::RawImage>(true);
    for (int i = 0; i < 2; ++i) {
        const auto former = picture->texture();
        showTeleportImage();
        // In the second round this is the texture of the first picture. It must be destroyed when
        // the new one is shown, or each teleport would leave one behind.
        EXPECT_FALSE(former);
        EXPECT_EQ(picture->texture()->width(), 32);
        EXPECT_FALSE(render_host::PlatformTextureContainer::Instance().findTexture(-1));
    }
    // No texture is registered under -1 any more, as checked above, so this picture cannot be
    // shown, and the old one must not stay in its place.
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kChangeTeleportImage, {1, -1});
    EXPECT_FALSE(teleportImage()->active());
}

} // namespace
