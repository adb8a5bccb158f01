// The tools as the engine reaches them.
#include "diagnostics/monitor/window.h"
#include "diagnostics/profiler/callbacks.h"
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "profiler_test.h"
#include "stage/graphics/pipeline_settings.h"
#include <gmock/gmock.h>

using namespace diagnostics;
using testing::ElementsAre;

namespace {

// Calls the tools through the callback table, the way the engine does, with the instance pointers
// that the engine holds for its two interfaces.
class ProfilerCallbacks : public ProfilerTest {
protected:
    ProfilerCallbacks() {
        // The facts are set before the monitor and the callbacks are added, and the calls made
        // during this setup are forgotten at the end so that tests see only their own.
        platform.facts.processor = "Fast One";
        platform.facts.memory = 8192;
        platform.facts.graphics = {.name = "Bright One", .version = "GL 4.5"};
        addPerformanceMonitor();
        serveProfilerHostCallbacks();
        serveProfilerRenderCallbacks();
        hostApi = engine->get(nullptr, "ssMirelApi._instance").as<void*>();
        renderApi = engine->get(nullptr, "sMirelRenderApi.instance").as<void*>();
        engine->forgetCalls();
    }
    bool monitorShows(const char* panel) const {
        return ProfilerManager::Instance()->MonitorMgr()->object()->find(panel)->active();
    }
    // A call's text is its name followed by its arguments, in the order in which the calls came
    // in.
    std::vector<std::string> calls() const {
        std::vector<std::string> all;
        for (const auto& call : engine->calls()) all.push_back(call.text);
        return all;
    }

    // A reference to the engine's table, bound before the constructor's body runs. Callbacks that
    // are served there later are still reached through it.
    const standin::Callbacks& on = engine->callbacks();
    void *hostApi, *renderApi;
};

TEST_F(ProfilerCallbacks, OpenAndCloseTheWindows) {
    on.ssMirelApi.uiShowFrameStats(hostApi, false); // makes no window only to hide it
    EXPECT_FALSE(stage::findComponent<ProfilerMonitorManager>(true));
    on.ssMirelApi.uiShowFrameStats(hostApi, true);
    EXPECT_TRUE(stage::findComponent<ProfilerMainView>());
    on.ssMirelApi.uiShowFrameStats(hostApi, false);
    EXPECT_FALSE(stage::findComponent<ProfilerMainView>());

    // Both interfaces act on the same monitor: the device info opened through the render side goes
    // away when the host side turns the monitor off.
    on.ssMirelApi.uiMonitorPerformance(hostApi, true);
    EXPECT_TRUE(monitorShows("HUDPanel"));
    EXPECT_FALSE(monitorShows("DeviceInfoPanel"));
    on.sMirelRenderApi.showDeviceInfo(renderApi, true);
    EXPECT_TRUE(monitorShows("DeviceInfoPanel"));
    on.ssMirelApi.uiMonitorPerformance(hostApi, false);
    EXPECT_FALSE(monitorShows("HUDPanel") || monitorShows("DeviceInfoPanel"));
    // This callback has no flag and can only open.
    on.ssMirelApi.doShowPerformanceInfo(hostApi);
    EXPECT_TRUE(monitorShows("HUDPanel"));
    on.sMirelRenderApi.showPerformanceInfo(renderApi, false);
    EXPECT_FALSE(monitorShows("HUDPanel"));
}

TEST_F(ProfilerCallbacks, SwitchTheHeatMap) {
    const auto feature = std::make_shared<HeatmapFeature>();
    // The feature has to be in a renderer before the callback runs, since the tile size is written
    // to it: 8 while the map shows and 0 when it is off.
    stage::pipelineRenderers()[0].features.push_back(feature);
    on.sMirelRenderApi.showHeatMap(renderApi, true);
    EXPECT_EQ(feature->profileData.vertexHeatMapTileSize, 8);
    EXPECT_TRUE(monitorShows("HeatmapIndicator"));
    on.sMirelRenderApi.showHeatMap(renderApi, false);
    EXPECT_EQ(feature->profileData.vertexHeatMapTileSize, 0);
    EXPECT_FALSE(monitorShows("HeatmapIndicator"));
}

TEST_F(ProfilerCallbacks, FillTheEnginesRecords) {
    on.sMirelRenderApi.fillDeviceInfo(renderApi, engine->create(native::kType_sDeviceInfoData));
    // ElementsAre fixes both the set of calls and their order. The odd spellings are the engine's
    // names and must match letter by letter. "setOS " ends in a space because its argument is
    // empty.
    EXPECT_THAT(calls(), ElementsAre("setCpuModel Fast One", "setGpuModel Bright One", "setGraphicApi GL 4.5", "setOS ",
                                     "setRAM 8192", "setScreenHegiht 720", "setScreenWidth 1280",
                                     "setScreenRefeshRate 60", "setShaderLevel 0", "setVRAM 0"));
    // Frames of 0.05 seconds have to run first, as the frame time is expected to be just that. The
    // calls they may cause are then forgotten, so that the count of 12 covers the filling alone.
    pass(0.1);
    engine->forgetCalls();
    on.sMirelRenderApi.fillGraphicDebug(renderApi, engine->create(native::kType_sGraphicProfilerData));
    EXPECT_THAT(calls(),
                testing::IsSupersetOf({"setFrameTime 0.05", "setTotalMeshCount 0", "setTotalParticleCount 0"}));
    EXPECT_EQ(calls().size(), 12u);
}

TEST_F(ProfilerCallbacks, ShowTheBox) {
    const auto seen = [&](int mode) {
        on.sMirelRenderApi.showFrameStats(renderApi, mode);
        pass(0.1);
        const int fromTheRight = 510, fromTheTop = 219; // its lower left corner, where it has no text
        // Two pixels right of and above the corner, at 772 and 503, the pixel lies inside the box.
        // Rows count from the bottom, hence the subtraction from 720.
        return stage::captureScreen()->pixel(1280 - fromTheRight + 2, 720 - fromTheTop + 2);
    };
    // The two are initialised from left to right, so the screen without the box is captured first.
    // Modes 1 and 2 must give the same colour here, and 0 must bring the first one back.
    const stage::Color before = seen(0), box = seen(1);
    EXPECT_NE(box, before);
    EXPECT_EQ(seen(2), box);
    EXPECT_EQ(seen(0), before);
}

} // namespace
