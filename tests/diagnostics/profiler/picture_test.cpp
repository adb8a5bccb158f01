// The profiler's window with each of its tabs, held upright and lying, into the folder that SCREENS names.
#include "diagnostics/monitor/window.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "profiler_test.h"
#include "settings/runtime_value.h"
#include "stage/core/files.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/pipeline.h"
#include "stage/ui/scroll_view.h"
#include "stage/ui/toggle.h"

using namespace diagnostics;

// Skipped unless SCREENS is set. It expects nothing of the pictures; they are there to be looked
// at.
TEST_F(ProfilerTest, HasItsPicturesTaken) {
    const char* const folder = std::getenv("SCREENS");
    if (!folder) GTEST_SKIP();
    camera->background = {0.5f, 0.62f, 0.7f, 1};
    settings::runtimeValue().setRunning(true);
    open();
    // The width is part of the name, as in profiler_720_server.png, and keeps the upright pictures
    // from replacing the lying ones. Some time passes first so that the last change is drawn.
    const auto save = [&](const std::string& name) {
        pass(0.1);
        const auto file = stage::format("{0}/profiler_{1}_{2}.png", folder, platform.screen.size().x, name);
        stage::writeFile(file, stage::toPng(*stage::captureScreen()));
    };
    const auto list = find("ProfilerContent")->component<stage::ScrollView>();
    for (const stage::Int2 size : {stage::Int2{1280, 720}, {720, 1280}}) {
        platform.screen.resize(size);
        pass(1);
        save("headline");
        main->OnShowMoreBtnClicked();
        pass(0.1);
        for (int part = 0; part <= 4; ++part) {
            // The position runs from 1 at the top to 0 at the bottom, in steps of a quarter.
            // Without the conversion to float the division would give 0 for parts 0 to 3.
            list->setPosition({0, 1 - float(part) / 4});
            save(stage::format("sections{0}", part));
        }
        list->setPosition({0, 1});
        main->OnShowMoreBtnClicked();
        main->OnServerInfoClicked();
        save("server");
        main->OnDeviceInfoClicked();
        save("device");
        main->OnProfilerInfoClicked();
        window->m_btnShrink->clicked();
        save("shrunk");
        // Back to the full window, so that the next screen size starts from it.
        window->m_btnFullScreen->clicked();
    }
    // The profiler is hidden before the monitor is pictured. The screen still has the last size,
    // so the file is profiler_720_switches.png.
    FrameStatsManager::Instance()->ShowFrameStatsInfo(false);
    addPerformanceMonitor();
    const auto monitor = ProfilerManager::Instance()->MonitorMgr();
    monitor->ShowPerformanceInfo(true);
    monitor->object()->find("HUDPanel/QualitySettingPanel/Tabs/Parts")->component<stage::Toggle>()->setOn(true);
    save("switches");
}
