/*
 * Steps the app frame by frame and checks what the manager sends to the engine and to the editors'
 * libraries, and in which order. Input, screen and settings are changed on the platform first; a
 * step then turns them into calls, which the tests read back as a list of names or as the records
 * and arrays passed along. The last tests follow the manager through quitting, where the engine
 * has to be ended whatever else goes wrong.
 */
#include "bindings/host_api/classes.h"
#include "bridge/native_library.h"
#include "foundation/sandbox_behaviour.h"
#include "host/sandbox_test.h"
#include "settings/app_log.h"
#include "settings/setting.h"
#include "stage/core/error.h"
#include "stage/ui/event_system.h"
#include "stage/ui/graphic_raycaster.h"
#include "stage/ui/image.h"
#include "stage/ui/input_field.h"
#include "stage/ui/scroll_view.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class SandboxFrame : public SandboxTest {
protected:
    // Starting the scene already takes the first frame, so its calls are waiting in the list when
    // a test begins.
    SandboxFrame() { startScene(); }

    void* hostApi() const { return engine->get(nullptr, "ssMirelApi._instance").as<void*>(); }

    // What a step sends when nothing happens.
    static constexpr auto quietStep = [] {
        // A screen size is missing here on purpose: it is sent in the first frame and when the
        // size changes, not with every step.
        return ElementsAre("sendCommandKeycodeArray", "sendCommandTouchReset", "sendCommandMouseWheel",
                           "sendCommandMouseAxis");
    };
    // What came with the last call of that name.
    template <class Record> Record given(const std::string& name) {
        // Stays zeroed if there was no such call, so a test should expect a value other than 0 to
        // prove that one was made. The list is only read, not emptied, and can still be checked
        // afterwards.
        Record record{};
        for (const auto& call : engine->calls())
            if (call.name == name) record = call.arguments.at(0).as<Record>();
        return record;
    }
    // Keeps the list of numbers that the engine's host API gets under that name.
    template <class Number> void keep(std::vector<Number>& numbers, const std::string& name) {
        // The engine gets a pointer and a count, and the numbers are copied out during the call.
        // The vector is held by reference and must live as long as steps are taken.
        engine->set(hostApi(), name, [&](const standin::Arguments& arguments) {
            const auto* const first = arguments[0].as<const Number*>();
            numbers.assign(first, first + arguments[1].as<int>());
            return standin::Value();
        });
    }
};

TEST_F(SandboxFrame, TheFirstFrameStartsAndStepsTheEngine) {
    // The profiler functions have to be there before the binding is initialised, and the binding
    // before the first command is sent.
    EXPECT_THAT(calls(), ElementsAre("initProfilerStartSampleFunc", "initProfilerEndSampleFunc",
                                     "initializeSandboxBinding", "sendCommandScreenSize", "sendCommandKeycodeArray",
                                     "sendCommandTouchReset", "sendCommandMouseWheel", "sendCommandMouseAxis"));
    EXPECT_FALSE(sandbox().isLoadedDLL());
    step();
    EXPECT_THAT(calls(), quietStep());
    // The engine can switch its own updates off through the callback; the step after that sends
    // nothing at all.
    engine->callbacks().ssMirelApi.enableSandboxUpdate(nullptr, false);
    step();
    EXPECT_THAT(calls(), IsEmpty());
}

TEST_F(SandboxFrame, InputReachesTheEngineInOrder) {
    engine->set(hostApi(), "gyroscopeEnable", true);
    step(2); // the engine's wish is heard, then the device is switched
    platform.input.gyroscope.gravity = {0, -1, 0};
    platform.input.touch({.position = {10, 20}, .fingerId = 3});
    platform.input.movePointer({5, 5});
    sandbox().SetTargetCameraRotation({1, 0, 0, 0});
    sandbox().SetTargetCameraRotation({0, 1, 0, 0});
    sandbox().AddAction([] { settings::Log::i("test", "action"); });
    platform.screen.resize({400, 300});
    stage::sendToScene("NotchScreenManager", "OnNotchSizeChanged", R"({"left":1,"top":2,"right":3,"bottom":4})");
    std::vector<int> size;
    std::vector<float> notch;
    keep(size, "sendCommandScreenSize");
    keep(notch, "sendNotchAreaSize");
    // Drops the calls of the first steps, so that the long list below is that of one single step.
    calls();
    lines.clear();
    step();
    EXPECT_TRUE(platform.input.gyroscope.enabled);
    EXPECT_THAT(lines, Contains("3 action"));
    EXPECT_THAT(size, ElementsAre(400, 300));
    EXPECT_THAT(notch, ElementsAre(1, 4, 3, 2)) << "left, bottom, right, top";
    EXPECT_EQ(given<native::sTouch>("sendCommandTouch").position_y, 20);
    EXPECT_EQ(given<native::sTouch>("sendCommandTouch").touchId, 3);
    EXPECT_EQ(given<native::sGyroscope>("sendCommandGyroscope").gravity.y, -1);
    EXPECT_EQ(given<native::sQuaternion>("sendCommandMainCameraRotation").y, 1) << "the last one counts";
    // One step with every kind of input fixes the whole order: screen size, keys, touches,
    // gyroscope and mouse first, then the notch and the camera.
    EXPECT_THAT(calls(),
                ElementsAre("sendCommandScreenSize", "sendCommandKeycodeArray", "sendCommandTouchReset",
                            "sendCommandTouch", "sendCommandGyroscope", "sendCommandMouseWheel", "sendCommandMouseAxis",
                            "sendNotchAreaSize", "sendCommandMainCameraRotation", "sendCommandIsMouseInMirel"));

    // Keys by number and what they do, whole notches of the wheel, and how far the mouse has moved.
    std::vector<int> keys;
    keep(keys, "sendCommandKeycodeArray");
    platform.input.press(stage::Key('w'));
    // Only whole notches are sent and the rest is kept: -1.6 gives -1 and leaves -0.6, and the
    // later -0.4 makes that up to another -1.
    platform.input.turnWheel(-1.6f);
    // The pointer goes from 5 to 8 across, which is the 3 expected below; its way down from 5 to 1
    // does not show in that number.
    platform.input.movePointer({8, 1});
    step();
    // The array holds pairs of key and state, so the pair of w, key 119, begins at 238. State 1 is
    // a key just pressed, 0 one that is up, and 2, a step later, one that is held.
    EXPECT_THAT(std::vector(keys.begin() + 2 * 'w', keys.begin() + 2 * 'w' + 4), ElementsAre('w', 1, 'x', 0));
    EXPECT_EQ(given<int>("sendCommandMouseWheel"), -1);
    EXPECT_EQ(given<float>("sendCommandMouseAxis"), 3);
    platform.input.turnWheel(-0.4f);
    step();
    EXPECT_EQ(keys.at(2 * 'w' + 1), 2) << "held";
    EXPECT_EQ(given<int>("sendCommandMouseWheel"), -1);
    calls();

    // Keys may belong to somebody else; the rest goes on.
    sandbox().ignoreFocusFlag = true;
    // The wish to switch off takes one step to be heard, so this step still sends the gyroscope,
    // and the device is off only after the next.
    engine->set(hostApi(), "gyroscopeEnable", false);
    step();
    EXPECT_THAT(calls(), ElementsAre("sendCommandTouchReset", "sendCommandTouch", "sendCommandGyroscope",
                                     "sendCommandMouseWheel", "sendCommandMouseAxis"));
    step();
    EXPECT_FALSE(platform.input.gyroscope.enabled);
}

TEST_F(SandboxFrame, KeysGoToTheTextThatThePlayerWrites) {
    const auto events = stage::newObject("events")->add<stage::EventSystem>();
    const auto field = stage::newObject("field");
    // A selected object without a text field does not take the keys from the engine; only the
    // InputField added below does.
    events->select(field);
    step();
    EXPECT_THAT(calls(), Contains("sendCommandKeycodeArray"));
    field->add<stage::InputField>();
    step();
    EXPECT_THAT(calls(), Not(Contains("sendCommandKeycodeArray")));
}

TEST_F(SandboxFrame, TheWheelIsForTheListBelowThePointer) {
    stage::newObject("events")->add<stage::EventSystem>();
    const auto canvas = stage::newObject("canvas")->add<stage::Canvas>();
    canvas->object()->add<stage::GraphicRaycaster>();
    const auto page = stage::newObject("page", canvas->object());
    // The image fills the canvas, so the pointer is above something in both cases. It is the
    // ScrollView that makes the wheel stay with the page, not the mere hit.
    page->add<stage::Image>()->rect().stretch();
    platform.input.movePointer({5, 5});
    const auto turned = [&] {
        platform.input.turnWheel(2);
        step();
        return given<int>("sendCommandMouseWheel");
    };
    EXPECT_EQ(turned(), 2);
    page->add<stage::ScrollView>();
    EXPECT_EQ(turned(), 0);
}

TEST_F(SandboxFrame, EachActionRunsOnceWhateverTheOthersDo) {
    lines.clear();
    sandbox().AddAction([] { stage::log("a"); });
    // The error is logged between the other two, and the action after it runs all the same.
    sandbox().AddAction([] { throw stage::Error("broken"); });
    sandbox().AddAction([this] {
        stage::log("c");
        // An action added while the others run has to wait for a later step. Three steps are taken
        // to see that it then runs just once.
        sandbox().AddAction([] { stage::log("later"); });
    });
    step();
    EXPECT_THAT(lines, ElementsAre("3 a", HasSubstr("broken"), "3 c"));
    step(3);
    EXPECT_THAT(lines, ElementsAre("3 a", HasSubstr("broken"), "3 c", "3 later"));
}

TEST_F(SandboxFrame, OnlyTheLateUpdateIsOpenForTheEngineEvenWhenItFails) {
    std::vector<bool> open;
    // The registered update runs before the actions and finds the engine closed to it; the action
    // runs within the late update and finds it open.
    foundation::SandboxBehaviourManager::Instance().RegisterUpdate(
        [&] { open.push_back(sandbox().IsConcurrentSafe()); });
    sandbox().AddAction([&] { open.push_back(sandbox().IsConcurrentSafe()); });
    step();
    EXPECT_THAT(open, ElementsAre(false, true));
    EXPECT_FALSE(sandbox().IsConcurrentSafe());

    platform.input.movePointer({5, 5});
    platform.advance(frame);
    // Without its host API the late update fails halfway. The error comes through to the caller,
    // but the flag must be taken back on the way out, or the engine would seem open between
    // frames.
    engine->set(nullptr, "ssMirelApi._instance", {});
    EXPECT_THROW(sandbox().sandboxLateUpdate(), stage::NullReference);
    EXPECT_FALSE(sandbox().IsConcurrentSafe());
}

// What the libraries of the editors were asked since the last time.
std::string editorCalls() {
    // Being static, the library is opened once and shared by the tests. Its list of calls outlives
    // a single test too, which is why tests empty it before they begin.
    static bridge::NativeLibrary editor("editor"); // the other one is the same file
    return reinterpret_cast<const char* (*)()>(editor.find("takeCalls"))();
}

TEST_F(SandboxFrame, TheEditorRunsBesideTheEngineWhenAskedFor) {
    editorCalls();
    step();
    EXPECT_EQ(editorCalls(), "");
    settings::setting().IsElectronEditor = true;
    step();
    EXPECT_EQ(editorCalls(), "editorLoopUpate 0.02\n");
    // The service needs both this setting and a started game, and it is initialised before the
    // loop update of the same step. The loop itself already runs without it.
    settings::setting().EnableEditorService = true;
    sandbox().PostStartGame();
    step();
    EXPECT_EQ(editorCalls(), "initEditorService\neditorLoopUpate 0.02\n");
    EXPECT_TRUE(settings::setting().EditorServiceReady);
}

TEST_F(SandboxFrame, ADesktopEditorIsThereFromItsFirstGameOn) {
    editorCalls();
    settings::setting().OnlyPlayer = false;
    host::SandboxManager::OnTerrainBusyEnd(); // nobody to tell yet
    step();
    // Allowing the editor is not enough to open it; that waits for the first game.
    EXPECT_EQ(editorCalls(), "");

    sandbox().PostStartGame();
    step();
    // The app has to be initialised before its GUI. Both paths come from the platform's facts and
    // the storage folder, so the expected text is put together here.
    const std::string opened =
        stage::format("ideInitializeApp {0}\nideInitializeGUI {1}/.. 0 0 0\n", storage, platform.facts.installFolder);
    EXPECT_THAT(editorCalls(), testing::AllOf(testing::StartsWith(opened + "ideInitializeUIScreen  0 "),
                                              testing::EndsWith("\ninitLocalHubServer\nideLoopUpate 0.02\n")));

    sandbox().GameStopped();
    // The editor stays open between games: the second start adds the child process and the second
    // sandbox, but opens nothing anew.
    sandbox().PostStartGame();
    settings::setting().isLocalTest = settings::setting().enableDualSandbox = true;
    settings::setting().DebugPort = 80;
    host::SandboxManager::OnTerrainBusyEnd();
    step();
    EXPECT_EQ(editorCalls(), "ideTerrainBusyEnd\ninitChildProcess 1  80 0\nenableDualSandbox\nideLoopUpate 0.02\n");
    app.quit();
    step();
    // The loop runs once more in the last step, then the GUI is closed before the app it belongs
    // to.
    EXPECT_EQ(editorCalls(), "ideLoopUpate 0.02\nideQuitGUI\nideQuitApp\n");
}

TEST_F(SandboxFrame, QuittingEndsTheEngineThoughTheLogCannotBeWritten) {
    // Before OnSandboxInited a pause is not passed on and not kept for later, so of the two calls
    // only the second arrives.
    sandbox().SandboxOnGamePause(true); // not heard yet
    sandbox().OnSandboxInited();
    sandbox().SandboxOnGamePause(true);
    EXPECT_THAT(calls(), Contains("OnGamePause").Times(1));
    // With a file in the place of the folder the log cannot be saved. The engine must still be
    // quit as the last call, and its callback be cleared.
    stage::writeText(storage + "/Logs", "a file where the folder should be");
    app.quit();
    step();
    EXPECT_TRUE(app.ended());
    const auto ended = calls();
    ASSERT_FALSE(ended.empty());
    EXPECT_EQ(ended.back(), "quitPlayerSandbox");
    EXPECT_EQ(engine->callbacks().ssMirelApi.mirelUpdate.function, nullptr);
}

// Without OnSandboxInited the quit is still sent, but no log is written.
TEST_F(SandboxFrame, AnEngineThatWasNeverConfirmedOnlyQuits) {
    calls();
    app.quit();
    step();
    EXPECT_EQ(calls().back(), "quitPlayerSandbox");
    EXPECT_EQ(engine->callbacks().ssMirelApi.mirelUpdate.function, nullptr) << "nothing calls into an app that is gone";
    EXPECT_FALSE(stage::hasFile(storage + "/Logs/log.html"));
}

} // namespace
