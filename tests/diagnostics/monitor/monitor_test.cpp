/*
 * Operates the performance monitor as a user would, through its toggles, buttons, sliders and
 * fields, and compares the visible panels, their texts and the last call that reached the engine.
 * MonitorTest supplies the opened window and the test's own clock, so time moves on only where a
 * test lets frames pass. Some tests also put a sandbox host or a screen size manager into the
 * scene, because the monitor reacts to them or changes them.
 */
#include "monitor_test.h"
#include "diagnostics/device_models.h"
#include "diagnostics/fps_model.h"
#include "diagnostics/monitor/detail_panel_view.h"
#include "diagnostics/profiler/callbacks.h"
#include "host/sandbox_manager.h"
#include "quality/device_quality_mgr.h"
#include "quality/screen_size_manager.h"
#include "stage/graphics/debug_view.h"
#include "stage/ui/input_field.h"
#include "stage/ui/slider.h"
#include "support/log_recorder.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"

using namespace diagnostics;

namespace {

TEST_F(MonitorTest, ItsPanelsShowTogether) {
    // One digit per panel, in the order of the paths. "000011" therefore means that the device
    // info and the heatmap indicator are left after the performance panels have gone.
    const auto seen = [&] {
        std::string all;
        for (const char* path : {"HUDPanel/RealTimeInfoPanel", "HUDPanel/QualitySettingPanel", "HUDPanel/ServerPanel",
                                 "RenderInfoPanel", "DeviceInfoPanel", "HeatmapIndicator"})
            all += shows(path) ? '1' : '0';
        return all;
    };
    EXPECT_EQ(seen(), "000000");
    monitor->ShowPerformanceInfo(true);
    monitor->ShowDeviceInfo(true);
    monitor->ShowHeatmap(true);
    pass(0.5);
    EXPECT_EQ(seen(), "111111");
    monitor->ShowPerformanceInfo(false);
    EXPECT_EQ(seen(), "000011");
    // The close button takes the device info along but leaves the heatmap indicator, hence the
    // single 1 at the end.
    monitor->m_btnClose->clicked();
    EXPECT_EQ(seen(), "000001");

    const auto host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
    // From here on window is a second copy while monitor still refers to the first, so the manager
    // is looked up anew below.
    window = open();
    step();
    window->component<MonitorManager>()->ShowPerformanceInfo(true);
    window->component<MonitorManager>()->OnRecordButtonClicked();
    // Quitting a game must both hide the panels and end the recording that was started one line
    // earlier.
    host->sandboxQuitHandler({host::eEventType::kQuitGame, "game", 1});
    EXPECT_EQ(seen(), "000000");
    EXPECT_EQ(engine.lastCall(), "profilerEndAnalyze") << "the next game is not recorded";
}

TEST_F(MonitorTest, ItsListsHaveRoomOnEveryScreen) {
    monitor->ShowPerformanceInfo(true);
    find<stage::Toggle>("HUDPanel/RealTimeInfoPanel/Memory/Details")->setOn(true);
    const auto list = find<stage::RectTransform>("HUDPanel/MemoryDetailPanel");
    // Lying, upright and nearly square screens must all leave the list at least 540 wide. The
    // screen's width is printed on failure to tell which one was too narrow.
    for (const stage::Int2 size : {stage::Int2{1280, 720}, {720, 1280}, {1024, 768}}) {
        platform.screen.resize(size);
        step(2);
        EXPECT_GE(list->size().x, 540) << size.x;
    }
}

TEST_F(MonitorTest, ItsButtonsReachTheEngine) {
    monitor->ShowPerformanceInfo(true);
    step();
    // Earlier calls are forgotten first, so that lastCall() belongs to this click. The label is
    // read after the click and so names what the next click would do: "EndRecord" means that
    // recording has just begun.
    const auto press = [&](const stage::Ref<stage::Button>& button) {
        engine->forgetCalls();
        button->clicked();
        return texts(button->object()) + ": " + engine.lastCall();
    };
    EXPECT_EQ(press(monitor->m_btnRecord), "EndRecord: profilerBeginAnalyze");
    EXPECT_EQ(press(monitor->m_btnRecord), "StartRecord: profilerEndAnalyze");
    EXPECT_EQ(press(monitor->m_btnExport), "Export Failed: profilerExportAnalysisData") << "there is no folder for it";
    const TemporaryFolder folder;
    engine->set(nullptr, "getFrameNetworkDataOutputDir", folder.path());
    // The failed attempt above does not count, so the first export that finds a folder is number
    // 1.
    EXPECT_EQ(press(monitor->m_btnExport), "Export 1: profilerExportAnalysisData");
    EXPECT_EQ(press(monitor->m_btnExport), "Export 2: profilerExportAnalysisData");
    EXPECT_EQ(press(monitor->m_btnLuaProfiler), "Stop Lua Profiler: startLuaProfiler 1");
    // The mode is locked while the Lua profiler runs. The engine receives the mode's index plus
    // one: index 0 starts it with 1, index 1 with 2.
    EXPECT_FALSE(monitor->m_luaProfileMode->interactable());
    EXPECT_EQ(press(monitor->m_btnLuaProfiler), "Start Lua Profiler: endLuaProfiler");
    monitor->m_luaProfileMode->setValue(1);
    EXPECT_EQ(press(monitor->m_btnLuaProfiler), "Stop Lua Profiler: startLuaProfiler 2");
}

// The index chosen last is shared by the views. Choosing the third item in one makes the next view
// look for a third item too; with two items it falls back to its first. Choosing the second there
// is what the first view shows once it is activated again.
TEST_F(MonitorTest, TheDetailsChosenLastShowEverywhere) {
    struct Choice {
        explicit Choice(int count) : object(stage::newObject("choice")) {
            // Kept inactive until a test activates it, so that the view has its list of items by
            // then.
            object->setActive(false);
            const auto group = object->add<stage::ToggleGroup>();
            for (int i = 0; i < count; ++i) {
                const auto toggle = stage::newObject("toggle", object)->add<stage::Toggle>();
                toggle->setGroup(group);
                items.push_back({toggle, stage::newObject("panel", object)});
            }
            object->add<DetailPanelView>()->DetailItemList = items;
        }
        std::string shown() const {
            std::string all;
            // A digit is 1 only if toggle and panel agree, so a panel left open without its toggle
            // would show up as 0.
            for (const auto& [toggle, panel] : items) all += panel->active() && toggle->isOn() ? '1' : '0';
            return all;
        }
        stage::Ref<stage::SceneObject> object;
        std::vector<DetailPanelView::DetailItem> items;
    } three(3), two(2);
    three.object->setActive(true);
    EXPECT_EQ(three.shown(), "100");
    three.items[2].Toggle->setOn(true);
    EXPECT_EQ(three.shown(), "001");
    two.object->setActive(true);
    EXPECT_EQ(two.shown(), "10") << "it has no third one";
    two.items[1].Toggle->setOn(true);
    three.object->setActive(false);
    three.object->setActive(true);
    EXPECT_EQ(three.shown(), "010");
}

TEST_F(MonitorTest, TheFrameRateStartsAnewWhenItShows) {
    monitor->ShowPerformanceInfo(true);
    pass(2);
    const auto shown = [&] { return texts(window->find("HUDPanel/RealTimeInfoPanel/FPS/Now")); };
    EXPECT_EQ(shown(), "50.0 FPS 20.0 ms");
    const auto rates = monitor->GetModel<FPSModel>();
    // At 50 frames per second it is slot 50 of the sample that fills. Hiding the panel must empty
    // all slots, and they must stay empty while it is hidden.
    EXPECT_GT(rates->Sample()[50], 0);
    monitor->ShowPerformanceInfo(false);
    EXPECT_THAT(rates->Sample(), testing::Each(0));
    pass(1);
    EXPECT_THAT(rates->Sample(), testing::Each(0)) << "nobody looks";
}

TEST_F(MonitorTest, OnlyAHandAtTheSlidersChangesSizes) {
    using quality::ScreenSizeManager;
    quality::DeviceQualityMgr::Instance().m_currentLevel = quality::QualityLevel::High;
    const auto sizes = stage::newObject("SandboxManager")->add<ScreenSizeManager>();
    sizes->setEnabled(false); // the screen stays as it is
    const int former = sizes->low.render;
    monitor->ShowPerformanceInfo(true);
    step();
    const char* const line = "HUDPanel/QualitySettingPanel/Panels/View/Render";
    EXPECT_EQ(texts(window->find(line)), "Render:720");
    // Opening the panel gives the slider its value, and that alone must not be written back to the
    // sizes.
    EXPECT_EQ(sizes->low.render, former);
    // The label rounds 500.7 to 501. One move reaches all five levels, where the two render sizes
    // add up to 1000, and the high level's screen size is expected to be 1080.
    find<stage::Slider>("HUDPanel/QualitySettingPanel/Panels/View/Render/Slider")->setValue(500.7f);
    EXPECT_EQ(texts(window->find(line)), "Render:501");
    for (const auto& level : {sizes->veryLow, sizes->low, sizes->medium, sizes->high, sizes->ultra})
        EXPECT_EQ(level.render + level.renderWithoutTaau, 1000);
    EXPECT_EQ(sizes->high.screen, 1080);
}

// Whatever a hand does to it, in whatever order.
TEST_F(MonitorTest, BearsRandomPlay) {
    const auto sizes = stage::newObject("SandboxManager")->add<quality::ScreenSizeManager>();
    sizes->setEnabled(false);
    serveProfilerRenderCallbacks(); // recordings ask what is drawn
    const LogRecorder log;
    // There is no expected picture here; the test passes if nothing has been logged by the end.
    RandomPlay random(7);
    for (int round = 0; round < 150; ++round) {
        // Zero is one of eight values, so the panels are open in most rounds and there are
        // controls to play with.
        monitor->ShowPerformanceInfo(random.below(8));
        if (random.below(6) == 0) monitor->ShowDeviceInfo(random.below(2));
        if (random.below(6) == 0) monitor->ShowHeatmap(random.below(2));
        if (random.below(9) == 0)
            platform.screen.resize(random.below(2) ? stage::Int2{200, 100} : stage::Int2{100, 200});
        // Controls are collected anew in each round because the previous actions may have shown,
        // hidden or replaced them. Nothing can be picked from an empty list, hence the checks.
        if (const auto toggles = window->componentsBelow<stage::Toggle>(); !toggles.empty())
            random.pick(toggles)->setOn(random.below(2));
        if (const auto sliders = window->componentsBelow<stage::Slider>(); !sliders.empty())
            random.pick(sliders)->setNormalizedValue(float(random.below(11)) / 10);
        if (const auto buttons = window->componentsBelow<stage::Button>(); !buttons.empty())
            random.pick(buttons)->clicked();
        // The value is drawn without asking how many options the list has.
        if (const auto lists = window->componentsBelow<stage::Dropdown>(); !lists.empty())
            random.pick(lists)->setValue(random.below(17));
        // The texts include nothing at all, zero, a negative number, the largest 32-bit integer
        // and a letter.
        if (const auto fields = window->componentsBelow<stage::InputField>(); !fields.empty())
            random.pick(fields)->endEdit(random.pick({"", "0", "-7", "3", "2147483647", "x"}));
        pass(random.below(10) ? frame : 1.2);
    }
    // A random choice may have switched the debug view on; mode and range are set back by hand.
    stage::setDebugMode(stage::DebugMode::none);
    stage::setDebugRange({0, 1});
    EXPECT_THAT(log.lines, testing::IsEmpty());
}

TEST_F(MonitorTest, KnowsTheDevice) {
    const auto facts = monitor->GetModel<DeviceInfoModel>();
    facts->CPUInfo = "Eight";
    facts->CPUCore = 8;
    facts->OS = "System 5";
    monitor->ShowPerformanceInfo(true);
    const auto button = find<stage::Button>("HUDPanel/RealTimeInfoPanel/Render/ShowDevice");
    const auto press = [&] {
        button->clicked();
        // The label is read after a frame has run, not straight after the click.
        step();
        return texts(button->object());
    };
    EXPECT_EQ(press(), "Close Device Info");
    EXPECT_EQ(press(), "Show Device Info");
    // This third press opens the panel again, so that the close button has something to close. Had
    // the button kept its old state, the press after that would read "Show Device Info".
    press();
    monitor->OnCloseButtonClicked();
    monitor->ShowPerformanceInfo(true);
    EXPECT_EQ(press(), "Close Device Info") << "it had been closed with the others";
    const std::string text = texts(window->find("DeviceInfoPanel"));
    // Only the beginning and the end are compared; the facts between RAM and the refresh rate are
    // not set by this test.
    EXPECT_TRUE(text.starts_with("<color=#66D1F8>CPU</color> : Eight [8]\n<color=#66D1F8>RAM</color> : ")) << text;
    EXPECT_TRUE(text.ends_with(" Hz\n<color=#66D1F8>OS</color> : System 5")) << text;
}

} // namespace
