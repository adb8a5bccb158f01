/*
 * Checks the frame counter, the history of rates kept during a game, and the texts that the engine
 * puts on the screen. The rates are driven by a clock set by hand. The history depends on the
 * host: its handler for a started game switches the model on, and the one for quitting switches it
 * off.
 */
#include "bindings/host_api/classes.h"
#include "diagnostics/monitor/display_debug_text.h"
#include "diagnostics/monitor/display_fps_model.h"
#include "diagnostics/monitor/fps.h"
#include "host/sandbox_manager.h"
#include "support/app.h"
#include "support/test_engine.h"
#include <gmock/gmock.h>

using namespace diagnostics;
using testing::FloatNear;

namespace {

using Frames = AppTest;

TEST_F(Frames, AreCountedEveryHalfSecond) {
    FPS& rate = FPS::Instance();
    const auto run = [&](double until, double seconds) {
        for (double now = platform.clock.realTime(); now < until; platform.clock.setRealTime(now += seconds))
            rate.Update();
    };
    platform.clock.setRealTime(10);
    rate.Update();
    // The first update comes 10 seconds after the start, and one frame in 10 seconds is 0.1.
    EXPECT_THAT(rate.fps(), FloatNear(0.1f, 1e-4f)); // since the program began
    run(12, 1. / 60);
    EXPECT_THAT(rate.fps(), FloatNear(60, 2));
    // Each frame is longer than half a second, so it is counted alone: 1 / 2 = 0.5.
    run(20, 2);
    EXPECT_THAT(rate.fps(), FloatNear(0.5f, 1e-3f));
}

TEST_F(Frames, HaveAHistoryWhileAGameIsPlayed) {
    platform.clock.setRealTime(0);
    const auto host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
    const auto model = stage::newObject("frame rate")->add<DisplayFPSModel>();
    double now = 0;
    // Ten frames of 0.05 seconds, which is a rate of 20.
    const auto run = [&] {
        for (int i = 0; i < 10; ++i) {
            platform.clock.setRealTime(now += 0.05);
            step();
        }
    };
    run();
    EXPECT_EQ(model->FPS, 0);
    host->playGameSuccessHandler({host::eEventType::kPlayGameSuccess, "game", 1});
    run();
    EXPECT_THAT(model->FPS, FloatNear(20, 1e-3f));
    EXPECT_EQ(model->Sample().size(), 11u);
    host->sandboxQuitHandler({host::eEventType::kQuitGame, "game", 1});
    EXPECT_FALSE(model->Active);
    stage::destroy(model->object());
    // The destroyed model must have left the host's event, or this call would reach an object that
    // is gone.
    host->playGameSuccessHandler({host::eEventType::kPlayGameSuccess, "game", 1}); // nobody listens any more
}

TEST_F(Frames, BearTheEnginesTexts) {
    serveDebugTexts();
    const TestEngine engine;
    engine->callbacks().ssMirelApi.printOnScreen(nullptr, 300, 300, "free");
    engine->callbacks().ssMirelApi.flushScreenLog(nullptr, "log");
    const auto shown = DisplayDebugText::Instance();
    EXPECT_EQ(DisplayDebugText::Instance(), shown);
    EXPECT_EQ(shown->_textToPrint + " " + shown->ScreenLogText, "free log");
    // Once the program quits, asking for the instance must give nothing instead of creating a new
    // one.
    app.quit();
    step();
    EXPECT_EQ(DisplayDebugText::Instance(), nullptr);
}

} // namespace
