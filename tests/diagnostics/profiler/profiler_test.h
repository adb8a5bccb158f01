// The profiler's window over an engine whose figures are the test's.
#pragma once
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_main_view.h"
#include "diagnostics/profiler/window.h"
#include "stage/ui/event_system.h"
#include "support/picture.h"
#include "support/test_engine.h"
#include "support/ui.h"
#include "ui/sandbox/ui_runtime.h"

// Prepares screen, clock and the profiler's window, but does not open it. window and main stay
// null until open() has run, and find() and text() depend on main.
class ProfilerTest : public UiOn<PictureTest> {
protected:
    ProfilerTest() {
        platform.screen.resize({1280, 720});
        platform.clock.setRealTime(0);
        ui::addUiRuntime();
        diagnostics::addProfilerWindow();
        // pass() steps the current event system, so there has to be one in the scene.
        const auto events = stage::newObject("events");
        events->add<stage::EventSystem>();
        events->add<stage::InputModule>();
    }

    void open() {
        diagnostics::FrameStatsManager::Instance()->ShowFrameStatsInfo(true);
        window = diagnostics::FrameStatsManager::Instance()->MonitorMgr();
        main = window->object()->componentBelow<diagnostics::ProfilerMainView>(true);
        pass(0.2);
    }
    void pass(double seconds) {
        // The clock moves before the app's step, and the event system follows last. A pass of 0.1
        // seconds is two frames.
        for (constexpr double frame = 0.05; seconds > 0; seconds -= frame) {
            platform.clock.setRealTime(platform.clock.realTime() + frame);
            app.step(frame);
            stage::EventSystem::current()->step();
        }
    }
    // Below the full window.
    stage::Ref<stage::SceneObject> find(const std::string& path) const { return main->object()->find(path); }
    std::string text(const std::string& path) const { return find(path)->component<stage::Text>()->text(); }

    // Declared before the references and therefore destroyed after them.
    TestEngine engine;
    stage::Ref<diagnostics::ProfilerMonitorManager> window;
    stage::Ref<diagnostics::ProfilerMainView> main;
};
