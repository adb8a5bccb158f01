/*
 * Runs the engine's step, updateSandboxes, and writes down the order in which it calls our
 * functions. Within a step come mirelUpdate, the waiting buffers, at most one game event and
 * mirelLateUpdate. Before initialisation and after quitting there is no ssMirelApi instance, and a
 * step must still return.
 */
#include "bindings/host_api/classes.h"
#include "bindings/scene/classes.h"
#include "bridge/sandbox_dll.h"
#include "support/log_recorder.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using engine::SandboxDLL::updateSandboxes;

TEST(EngineStep, CallsUsInOrderAndLeavesNewsForTheNext) {
    const TestEngine engine;
    static std::string steps;
    // Static like steps: the functions below take no captures, and receiveFlatBuffer has to post
    // from inside a step.
    static standin::Control* control;
    steps.clear();
    control = engine.operator->();
    engine::ssMirelApi::mirelUpdate = [] { steps += "update "; };
    engine::ssMirelApi::receiveFlatBuffer = [](const unsigned char* bytes, unsigned size) {
        steps += std::string(bytes, bytes + size) + " ";
        if (*bytes == 'a') control->post(standin::Bytes{'c'});
    };
    engine::ssMirelApi::mirelLateUpdate = [] { steps += "late\n"; };

    engine->post(standin::Bytes{'a'});
    engine->post(standin::Bytes{'b'});
    engine->post({5, 100, "7"});
    engine->post({4, 0, "7"});
    updateSandboxes();
    engine::SandboxDLL::setPlayGameCallback(
        [](int code, int, const char* gameId) { steps += std::to_string(code) + ":" + gameId + " "; });
    for (int step = 0; step < 3; ++step) updateSandboxes();
    // The 'c' posted while 'a' is handled waits for the second step. Events 5 and 4 stay queued
    // through the first step, which has no callback yet, then go out one a step in posting order.
    EXPECT_EQ(steps, "update a b late\nupdate c 5:7 late\nupdate 4:7 late\nupdate late\n");
}

static void loseTheGame(int code, int, engine::Text gameId) { throw stage::KeyMissing(*gameId + std::to_string(code)); }

TEST(EngineStep, FailuresOfOurFunctionsStayWithUs) {
    const TestEngine engine;
    const LogRecorder log;
    engine::SandboxDLL::setPlayGameCallback(engine::guarded<&loseTheGame>);
    engine->post({5, 100, "game "});
    engine->post({9, 0, "game "});
    for (int step = 0; step < 2; ++step) updateSandboxes();
    std::vector<std::string> failures = log.lines;
    // Entries left unserved here also log; those lines are dropped so that only the two failures
    // are compared.
    std::erase_if(failures, [](const std::string& line) { return line.find("nobody serves") != line.npos; });
    EXPECT_EQ(failures, (std::vector<std::string>{"loseTheGame: stage::KeyMissing: game 5",
                                                  "loseTheGame: stage::KeyMissing: game 9"}));
}

TEST(EngineStep, OnlyARunningEngineStepsAndAnswers) {
    const TestEngine engine(TestEngine::notStarted);
    updateSandboxes();
    EXPECT_FALSE(engine::ssMirelApi::_instance());

    engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
    const auto api = engine::ssMirelApi::_instance();
    EXPECT_TRUE(api && engine::sBindingApi::instance().bindingSandbox());

    engine::SandboxDLL::quitPlayerSandbox();
    // The handle taken before quitting turns false too, and no engine memory is left.
    EXPECT_FALSE(api || engine::ssMirelApi::_instance());
    EXPECT_EQ(engine->liveBlocks(), 0);
    updateSandboxes();
}
