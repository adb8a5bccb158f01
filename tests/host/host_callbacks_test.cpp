/*
 * Calls the engine's callback table directly and checks what the host does in answer: to the
 * running state, the screen, lights, vibration, permissions, focus and the end of the app. The
 * fixture starts the host but adds no game scene, so pausing has nothing to act on here. Log lines
 * serve as evidence of order, because handlers write them at the moment they are told.
 */
#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "foundation/event_bus.h"
#include "host/host_callbacks.h"
#include "host/start.h"
#include "settings/build.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"
#include "stage/graphics/texture.h"
#include "support/log_test.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

namespace {

using settings::runtimeValue;
using settings::setting;
using testing::ElementsAre;

class HostCallbacks : public LogTest {
protected:
    HostCallbacks() {
        // The version has to match before the host starts, since a different one is logged as a
        // warning. What the start itself logs is then dropped, so that tests can compare all the
        // lines.
        platform.facts.appVersion = settings::Build::VERSION_STRING;
        host::startHost(app);
        lines.clear();
    }

    TestEngine engine;
    const standin::ssMirelApiCallbacks& call = engine->callbacks().ssMirelApi;
    void* const api = nullptr; // the caller is of no matter here
};

// The handler still sees isPausing as True, so the running state is announced before the two flags
// are cleared. Handlers that read the flags depend on this order.
TEST_F(HostCallbacks, AGameStartsUnpausedAndInOrder) {
    runtimeValue().isPausing = runtimeValue().isSeparating = true;
    runtimeValue().OnRunningStateChanged.add(
        [](bool running) { stage::log("running {0}, pausing {1}", running, runtimeValue().isPausing); });
    call.startGame(api);
    EXPECT_FALSE(runtimeValue().isPausing || runtimeValue().isSeparating);
    EXPECT_THAT(lines, ElementsAre("3 running True, pausing True"));
}

// Changes one thing after another that a game can leave behind, then expects a single stopGame to
// put them back. The pause flag is the exception: it stays set, and the next startGame clears it.
TEST_F(HostCallbacks, AGameStopsInOrderAndLeavesNothingOn) {
    setting().saveDefaltSyncSetting();
    host::HostCallbacks::setTargetFrameRate(30);
    EXPECT_EQ(host::HostCallbacks::getTargetFrameRate(), 30);
    call.playConstant(api, 1, 0.5f, 60);
    stage::setLightingMask(3, 0);
    stage::environment().shadowDistance = 7;
    // A hidden, locked pointer with an image of its own would make the app hard to use after the
    // game, so all three are expected to be undone.
    platform.screen.pointerImage = {.image = stage::Texture::white(), .hotSpot = {}, .shown = false, .locked = true};
    runtimeValue().isPausing = true;
    runtimeValue().OnRunningStateChanged.add([](bool running) { stage::log("running {0}", running); });
    call.stopGame(api);
    EXPECT_TRUE(runtimeValue().isPausing);
    EXPECT_EQ(platform.screen.targetFrameRate, -1);
    EXPECT_EQ(platform.services.haptic->amplitude, 0);
    // The mask had been set to 0 for the first argument, 3; lights are expected to count there
    // again.
    EXPECT_TRUE(stage::lightsUp(3, 5));
    EXPECT_FALSE(stage::environment().shadowDistance);
    EXPECT_FALSE(platform.screen.pointerImage.image);
    EXPECT_TRUE(platform.screen.pointerImage.shown);
    EXPECT_FALSE(platform.screen.pointerImage.locked);
    EXPECT_THAT(lines, ElementsAre("3 running False"));
}

TEST_F(HostCallbacks, TheEngineSaysWhetherAGameRuns) {
    using namespace engine::SandboxDLL;
    // Without it, the events of the play would wait, and the game with them.
    setPlayGameCallback([](int, int, const char*) {});
    const auto runs = [] {
        // The events of the play arrive over several updates, so eight are run before the state is
        // read.
        for (int step = 0; step < 8; ++step) updateSandboxes();
        return runtimeValue().isRunning();
    };
    postPlayGameInRoom("7", "", "", {}, {}, "1", "host", 80, "token", false);
    EXPECT_TRUE(runs());
    engine::ssMirelApi::_instance().quitCurrentGame();
    EXPECT_FALSE(runs());
}

// The fixture has no scene, and both flags must stay false rather than wait for a scene to come.
TEST_F(HostCallbacks, WithoutAGameSceneNothingPauses) {
    call.pauseGame(api);
    call.separateGame(api);
    EXPECT_FALSE(runtimeValue().isPausing || runtimeValue().isSeparating);
}

TEST_F(HostCallbacks, VibrationIsShortOrLasts) {
    call.playEmphasis(api, 0.75f, 0.5f);
    ASSERT_TRUE(platform.services.haptic);
    // An emphasis is a single beat, told by its duration of 0. A constant vibration carries the
    // duration it was given, here 2.
    EXPECT_EQ(platform.services.haptic->duration, 0);
    call.playConstant(api, 0.25f, 0.5f, 2);
    EXPECT_EQ(platform.services.haptic->amplitude, 0.25f);
    EXPECT_EQ(platform.services.haptic->frequency, 0.5f);
    EXPECT_EQ(platform.services.haptic->duration, 2);
}

TEST_F(HostCallbacks, MicrophoneIsAskedFor) {
    EXPECT_EQ(call.hasMicrophonePermission(api), 0);
    call.requireMicrophonePermission(api);
    ASSERT_EQ(platform.services.requestedPermissions.size(), 1u);
    // Plays the part of the user who grants just what was asked for; the answer then turns from 0
    // to 1.
    platform.services.permissions.insert(platform.services.requestedPermissions[0]);
    EXPECT_EQ(call.hasMicrophonePermission(api), 1);
}

TEST_F(HostCallbacks, TeleportImageGoes) {
    using namespace foundation::EventUtil;
    int heard = 0;
    // Counts an event only if it brings no arguments, so one with arguments would leave the count
    // at 0.
    Register(EventType::kRemoveTeleportImage, [&](Arguments arguments) { heard += arguments.empty(); });
    call.removeTeleportImage(api);
    EXPECT_EQ(heard, 1);
}

TEST_F(HostCallbacks, FocusIsThatOfTheApp) {
    EXPECT_TRUE(call.isFocused(api));
    app.setFocused(false);
    step();
    EXPECT_FALSE(call.isFocused(api));
}

// Only the flag true ends the app; with false the editor host may close while the app goes on.
TEST_F(HostCallbacks, TheAppEndsWithTheEditorHost) {
    call.ssIdeClosed(api, false);
    step();
    EXPECT_FALSE(app.ended());
    call.ssIdeClosed(api, true);
    step();
    EXPECT_TRUE(app.ended());
}

TEST_F(HostCallbacks, MessagesReachTheDispatcher) {
    // The 15 characters and the closing null fill the array exactly. The dispatcher's complaint in
    // the log shows that the bytes got there.
    const unsigned char noMessage[16] = "no message here";
    call.receiveFlatBuffer(api, noMessage, sizeof noMessage);
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_THAT(lines[0], testing::HasSubstr("ASYN"));
}

TEST_F(HostCallbacks, AnotherPackageVersionIsAWarning) {
    // A second start with equal versions stays silent, which shows that the later warning comes
    // from the changed version alone.
    host::startHost(app);
    EXPECT_FALSE(said("version not equal"));
    platform.facts.appVersion = "0.44.0.1";
    host::startHost(app);
    EXPECT_THAT(lines, testing::Contains("2 application version not equal:0.43.0.254482,Application.version:0.44.0.1"));
}

} // namespace
