#include "bindings/host_api/classes.h"
#include "bridge/native_library.h"
#include "foundation/sandbox_behaviour.h"
#include "host/app_log.h"
#include "host/sandbox_test.h"
#include "host/setting.h"
#include "stage/core/error.h"
#include "stage/ui/event_system.h"
#include "stage/ui/input_field.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class SandboxFrame : public SandboxTest {
protected:
    SandboxFrame() { startScene(); }

    // What a step sends when nothing happens.
    static constexpr auto quietStep = [] {
        return ElementsAre("sendCommandKeycodeArray", "sendCommandTouchReset", "sendCommandMouseWheel",
                           "sendCommandMouseAxis");
    };
    std::string sent(const std::string& name) {
        for (const auto& call : engine->calls())
            if (call.name == name) return call.text;
        return "not sent";
    }
};

TEST_F(SandboxFrame, TheFirstFrameStartsAndStepsTheEngine) {
    EXPECT_THAT(calls(), ElementsAre("initializeSandboxBinding", "sendCommandScreenSize", "sendCommandKeycodeArray",
                                     "sendCommandTouchReset", "sendCommandMouseWheel", "sendCommandMouseAxis"));
    EXPECT_FALSE(sandbox().isLoadedDLL());
    step();
    EXPECT_THAT(calls(), quietStep());
    engine->callbacks().ssMirelApi.enableSandboxUpdate(nullptr, false);
    step();
    EXPECT_THAT(calls(), IsEmpty());
}

TEST_F(SandboxFrame, InputReachesTheEngineInOrder) {
    void* const api = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
    engine->set(api, "gyroscopeEnable", true);
    step(2); // the engine's wish is heard, then the device is switched
    platform.input.gyroscope.gravity = {0, -1, 0};
    platform.input.touch({.position = {10, 20}, .fingerId = 3});
    platform.input.movePointer({5, 5});
    sandbox().SetTargetCameraRotation({1, 0, 0, 0});
    sandbox().SetTargetCameraRotation({0, 1, 0, 0});
    sandbox().AddAction([] { host::Log::i("test", "action"); });
    platform.screen.resize({400, 300});
    calls();
    lines.clear();
    step();
    EXPECT_TRUE(platform.input.gyroscope.enabled);
    EXPECT_THAT(lines, ElementsAre("3 action"));
    EXPECT_THAT(sent("sendCommandScreenSize"), HasSubstr("2"));
    EXPECT_THAT(calls(),
                ElementsAre("sendCommandScreenSize", "sendCommandKeycodeArray", "sendCommandTouchReset",
                            "sendCommandTouch", "sendCommandGyroscope", "sendCommandMouseWheel", "sendCommandMouseAxis",
                            "sendCommandMainCameraRotation", "sendCommandIsMouseInMirel"));

    // Keys may belong to somebody else; the rest goes on.
    sandbox().ignoreFocusFlag = true;
    engine->set(api, "gyroscopeEnable", false);
    step();
    EXPECT_THAT(calls(), ElementsAre("sendCommandTouchReset", "sendCommandTouch", "sendCommandGyroscope",
                                     "sendCommandMouseWheel", "sendCommandMouseAxis"));
    step();
    EXPECT_FALSE(platform.input.gyroscope.enabled);
}

TEST_F(SandboxFrame, KeysGoToTheTextThatThePlayerWrites) {
    const auto events = stage::newObject("events")->add<stage::EventSystem>();
    const auto field = stage::newObject("field");
    events->select(field);
    step();
    EXPECT_THAT(calls(), Contains("sendCommandKeycodeArray"));
    field->add<stage::InputField>();
    step();
    EXPECT_THAT(calls(), Not(Contains("sendCommandKeycodeArray")));
}

TEST_F(SandboxFrame, EachActionRunsOnceWhateverTheOthersDo) {
    lines.clear();
    sandbox().AddAction([] { stage::log("a"); });
    sandbox().AddAction([] { throw stage::Error("broken"); });
    sandbox().AddAction([this] {
        stage::log("c");
        sandbox().AddAction([] { stage::log("later"); });
    });
    step();
    EXPECT_THAT(lines, ElementsAre("3 a", HasSubstr("broken"), "3 c"));
    step(3);
    EXPECT_THAT(lines, ElementsAre("3 a", HasSubstr("broken"), "3 c", "3 later"));
}

TEST_F(SandboxFrame, OnlyTheLateUpdateIsOpenForTheEngineEvenWhenItFails) {
    std::vector<bool> open;
    foundation::SandboxBehaviourManager::Instance().RegisterUpdate(
        [&] { open.push_back(sandbox().IsConcurrentSafe()); });
    sandbox().AddAction([&] { open.push_back(sandbox().IsConcurrentSafe()); });
    step();
    EXPECT_THAT(open, ElementsAre(false, true));
    EXPECT_FALSE(sandbox().IsConcurrentSafe());

    platform.input.movePointer({5, 5});
    platform.advance(frame);
    engine->set(nullptr, "ssMirelApi._instance", {});
    EXPECT_THROW(sandbox().sandboxLateUpdate(), stage::NullReference);
    EXPECT_FALSE(sandbox().IsConcurrentSafe());
}

TEST_F(SandboxFrame, TheEditorRunsBesideTheEngineWhenAskedFor) {
    bridge::NativeLibrary editor("editor");
    const auto editorCalls = [&] {
        return std::string(reinterpret_cast<const char* (*)()>(editor.find("takeCalls"))());
    };
    editorCalls();
    step();
    EXPECT_EQ(editorCalls(), "");
    host::setting().IsElectronEditor = true;
    step();
    EXPECT_EQ(editorCalls(), "editorLoopUpate 0.02\n");
    host::setting().EnableEditorService = true;
    sandbox().PostStartGame();
    step();
    EXPECT_EQ(editorCalls(), "initEditorService\neditorLoopUpate 0.02\n");
    EXPECT_TRUE(host::setting().EditorServiceReady);
}

TEST_F(SandboxFrame, QuittingEndsTheEngineThoughTheLogCannotBeWritten) {
    sandbox().SandboxOnGamePause(true); // not heard yet
    sandbox().OnSandboxInited();
    sandbox().SandboxOnGamePause(true);
    EXPECT_THAT(calls(), Contains("OnGamePause").Times(1));
    stage::writeText(storage + "/Logs", "a file where the folder should be");
    app.quit();
    step();
    EXPECT_TRUE(app.ended());
    const auto ended = calls();
    ASSERT_FALSE(ended.empty());
    EXPECT_EQ(ended.back(), "quitPlayerSandbox");
    EXPECT_EQ(engine->callbacks().ssMirelApi.mirelUpdate.function, nullptr);
}

TEST_F(SandboxFrame, AnEngineThatWasNeverConfirmedOnlyQuits) {
    calls();
    app.quit();
    step();
    EXPECT_EQ(calls().back(), "quitPlayerSandbox");
    EXPECT_EQ(engine->callbacks().ssMirelApi.mirelUpdate.function, nullptr) << "nothing calls into an app that is gone";
    EXPECT_FALSE(stage::hasFile(storage + "/Logs/log.html"));
}

} // namespace
