/*
 * Tries the switches and shortcuts that let a tester interfere with the running game: the debug
 * panel, the trigger for the profiler and the mouse control of the camera. The panel's tests
 * activate it, flip toggles, deactivate it and then look at what has been put back. What the
 * switches act on, such as the host, the UI runtime or the current camera, is set up before the
 * panel is shown.
 */
#include "bridge/sandbox_dll.h"
#include "diagnostics/look.h"
#include "diagnostics/profiler/scene_camera_control.h"
#include "diagnostics/profiler/seperate_profile_view.h"
#include "diagnostics/profiler/triggers.h"
#include "host/sandbox_manager.h"
#include "profiler_test.h"
#include "render_host/cameras/camera_manager.h"
#include "stage/graphics/pipeline_settings.h"
#include "ui/sandbox/ui_event_proxy.h"

using namespace diagnostics;

namespace {

class Switches : public ProfilerTest {
protected:
    stage::Ref<SeperateProfileView> show() {
        // The panel is inactive while the switches are added, so that it is activated with all of
        // them in place.
        panel = look::column(look::part("panel", canvas->object()));
        panel->setActive(false);
        addDebugSwitches(panel);
        panel->setActive(true);
        return panel->component<SeperateProfileView>();
    }
    stage::Ref<stage::SceneObject> panel;
};

TEST_F(Switches, GiveBackWhatTheyTook) {
    const auto host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
    ui::addEventSystem();
    const auto events = stage::findComponent<ui::UiEventSystem>();
    const auto runtime = ui::UiRuntime::Instance();
    // Set before the panel opens, because the toggle has to start out with the value in force.
    stage::PipelineSettings::inForce().srpBatcher = false;
    const auto view = show();
    EXPECT_FALSE(view->enableSRPBatch->isOn());

    const auto state = [&] {
        // The first five digits are 1 in the ordinary state, which is why two of them are negated.
        // The last is the batcher as it is.
        std::string all;
        for (const bool on : {host->enableSandboxUpdate, !events->forceUpdate, runtime->m_enabledUpdateUI,
                              runtime->UiCanvasRoot->activeSelf(), !view->occBufferView->activeSelf(),
                              stage::PipelineSettings::inForce().srpBatcher})
            all += on ? '1' : '0';
        return all;
    };
    EXPECT_EQ(state(), "111110");
    for (const auto& toggle : {view->enableLogic, view->enableUpdateUI, view->enableRenderUI}) toggle->setOn(false);
    view->showOccBuffer->setOn(true);
    view->enableSRPBatch->setOn(true);
    EXPECT_EQ(state(), "000001");
    view->enableSOCCulling->setOn(false);
    EXPECT_EQ(engine.lastCall(), "enableCulling 0");
    panel->setActive(false);
    // Closing the panel restores the first four. The buffer view's own flag and the batcher stay
    // as the toggles left them.
    EXPECT_EQ(state(), "111101");
    view->enableLogic->setOn(false);
    EXPECT_TRUE(host->enableSandboxUpdate) << "nobody listens any more";
}

TEST_F(Switches, BringBackTheCameraThatTheyTook) {
    auto& current = render_host::CameraManager::Instance().CurrentMainCamera;
    current = camera;
    const auto view = show();
    view->enableRender->setOn(false);
    EXPECT_FALSE(camera->object()->active());
    // The current camera is replaced while the first one is switched off. Closing must wake the
    // camera that was taken, not the one that is current by then.
    current = stage::newObject("another")->add<stage::Camera>();
    panel->setActive(false);
    EXPECT_TRUE(camera->object()->active() && current->object()->active());
}

TEST_F(Switches, ThreeTapsLetTheEngineCollect) {
    const auto trigger = stage::newObject("trigger")->add<FSProfilerTrigger>();
    trigger->button = stage::makeButton();
    // The trigger gets a frame with its button in place before the taps, which then follow without
    // the clock moving.
    pass(0.05);
    for (int tap = 0; tap < 3; ++tap) trigger->button->clicked();
    EXPECT_TRUE(stage::findComponent<ProfilerMainView>());
    EXPECT_EQ(engine.lastCall(), "setFrameStatsProfiler 1");
}

TEST_F(Switches, TheMiddleButtonMovesTheCamera) {
    camera->object()->add<SceneCameraControl>();
    const stage::Vector3 before = camera->object()->position();
    platform.input.movePointer({100, 100});
    platform.input.press(stage::Key::middleButton);
    pass(0.05);
    // The frame of the press only sets the starting point and moves nothing.
    EXPECT_EQ(camera->object()->position(), before);
    // Movement and release fall into the same frame, and the movement still counts: 10 and -5
    // pixels become 2 and -1, a factor of 0.2. The move to the corner afterwards, with no button
    // held, must change nothing.
    platform.input.movePointer({110, 95});
    platform.input.release(stage::Key::middleButton);
    pass(0.05);
    platform.input.movePointer({0, 0});
    pass(0.05);
    EXPECT_EQ(camera->object()->position(), before + (stage::Vector3{2, -1, 0}));
}

} // namespace
