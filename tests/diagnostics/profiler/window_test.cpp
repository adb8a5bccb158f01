#include "app/shell/session.h"
#include "bridge/native_library.h"
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/device_models.h"
#include "diagnostics/monitor/display_debug_text.h"
#include "host/sandbox_manager.h"
#include "profiler_test.h"
#include "settings/runtime_value.h"
#include "support/random_play.h"
#include "support/temporary_folder.h"
#include "ui/small_scripts.h"
#include <set>

using namespace diagnostics;
using stage::Ref;

namespace {

// Adds short ways to read the window, so that a whole section or the state of the mouse can be
// compared in one expectation. The window itself, the engine and the platform come from
// ProfilerTest.
class ProfilerWindow : public ProfilerTest {
protected:
    // Replaces the whole answer, so fields a test leaves out of data are zero and nothing remains
    // of an earlier call. The window shows it only after a following pass().
    void figures(const native::ProfilerDataAll& data) { engine->set(nullptr, "getProfilerDataAll", data); }
    // "Value" of each figure of a section, in its order. "!" marks what is red, "+" what is green.
    std::string section(const std::string& name) const {
        std::string all;
        // Relies on each child of the section having a "Value" text. The order of the children is
        // the order in the expected strings, so moving a figure in the window changes them.
        for (const auto& figure : find("ProfilerContent/Viewport/ScrollContent/" + name)->children())
            all += (all.empty() ? "" : " ") + figure->find("Value")->component<stage::Text>()->text();
        // The closing tag becomes nothing, so a coloured figure keeps just its mark in front:
        // "<color=red>3.01</color>" is read as "!3.01". A figure without a mark has no colour at
        // all, which is a third state beside red and green.
        for (const auto& [markup, mark] : {std::pair("<color=red>", "!"), {"<color=#B3FF77>", "+"}, {"</color>", ""}})
            all = stage::replaced(all, markup, mark);
        return all;
    }
    float height(const std::string& path) const { return find(path)->component<stage::RectTransform>()->sizeDelta().y; }
    static std::string label(const Ref<stage::Button>& button) {
        return button->object()->componentBelow<stage::Text>(true)->text();
    }
    // What the engine was told last of its mouse.
    bool gameHasMouse() const {
        // Before the first such call the game counts as having the mouse. The loop then runs
        // through all recorded calls and lets later ones overwrite earlier ones, so the last one
        // decides.
        bool has = true;
        for (const auto& call : engine->calls())
            if (call.name == "sendMouseProcessEnableForProfiler") has = call.arguments[0].as<int>();
        return has;
    }
};

// Each field has a figure of its own, so that none can stand for another.
native::ProfilerDataAll numbered() {
    // The braces set every field to zero, so what is not filled in below appears as 0 or "-" in
    // the expected strings.
    native::ProfilerDataAll data{};
    data.frameTime = 1.5f;
    data.vertexCount = 1020;
    data.totalVertexCount = 1021;
    data.triangleCount = 1022;
    data.totalTriangleCount = 1023;
    data.staticObjectNum = 1024;
    data.dynamicObjectNum = 1025;
    data.physicsFPS = 59.5f;
    data.characterControllerNum = 26;
    data.constraintNum = 27;
    data.collisioneventNum = 28;
    data.callbackcCollisioneventNum = 29;
    data.softbodyNum = 30;
    // The two update times lie on either side of a limit: 2.00 stays plain and 2.01 is red. The
    // Lua times of 3 and 3.01 do the same.
    data.physicsUpdateTime = 2;
    data.characterUpdateTime = 2.01f;
    // The speeds try the change of unit. 511 stays in bytes, 1536 / 1024 gives 1.5KB, and 524288,
    // which is 512 KB, is already written as 0.5MB. A negative speed reads "Unknown".
    data.uploadSpeed = 511;
    data.downloadSpeed = 1536;
    data.httpUploadSpeed = 524288;
    data.httpDownloadSpeed = -1;
    // This is 2 to the power of 29, half of 1024 * 1024 * 1024, hence "0.50GB".
    data.FlowStatsVal = 536870912;
    data.textureCount = 200;
    data.imageCount = 401;
    data.singleImageCount = 33;
    data.atlasCount = 4;
    data.memoryMeshCount = 35;
    data.particalEmitCount = 36;
    data.totalTextureCount = 237;
    data.totalImageCount = 438;
    data.totalSingleImageCount = 39;
    data.totalAtlasCount = 40;
    data.totalMemoryMeshCount = 41;
    data.totalParticalEmitCount = 42;
    data.luaTickTime = 3;
    data.luaTriggerTime = 3.01f;
    data.luaAverage = 0.5f;
    data.waitingScripts = 43;
    data.invokeScripts = 44;
    data.createScripts = 45;
    data.connectScripts = 46;
    data.customEvents = 1047;
    return data;
}

// Or it would cover the page of games.
TEST_F(ProfilerWindow, GoesWithTheGameLikeAllThatLiesOverIt) {
    const auto host = stage::newObject("SandboxManager")->add<host::SandboxManager>();
    addCVarConsole();
    const auto variables = cVarDebugConsoleManager::Instance();
    const auto texts = DisplayDebugText::Instance();
    // The round without OnlyPlayer comes first and leaves everything open; the second must then
    // close it all. The same quit event is sent both times, so the setting alone makes the
    // difference.
    for (const bool player : {false, true}) {
        settings::setting().OnlyPlayer = player;
        open();
        variables->showDebugCanvas();
        texts->flushScreenLog("of the game");
        // The handler is called directly, as if the game had ended, so no game has to run for this
        // test.
        host->sandboxQuitHandler({host::eEventType::kQuitGame, "game", 1});
        EXPECT_EQ(main->object()->active(), !player);
        EXPECT_EQ(variables->canvas()->active(), !player);
        EXPECT_EQ(texts->ScreenLogText.empty(), player);
    }
}

TEST_F(ProfilerWindow, ShowsWhatTheEngineMeasures) {
    figures(numbered());
    open();
    // The further sections are inactive until this is clicked, and a section that is not shown
    // does not refresh its texts.
    main->OnShowMoreBtnClicked();
    // Speeds, times and script counts are shown only while a game runs; the end of this test turns
    // this off and finds "-" in their place.
    settings::runtimeValue().setRunning(true);
    pass(0.2);
    // Current vertices and triangles stand here, while their totals, 1,021 and 1,023, belong to
    // the rendering section. The size is that of the screen.
    EXPECT_EQ(section("ProfilerMainContentView/Figures"), "1.500 1,020 1,022 1280*720 0 0 0 - 3.00 !3.01 0.50");
    EXPECT_EQ(section("ProfilerCpuUsageView/Content"), "2.00 !2.01");
    EXPECT_EQ(section("ProfilerMemoryView/Content"), "200/237 !401/438 33/39 4/40 35/41 36/42");
    EXPECT_EQ(section("ProfilerNetworkView/Content"), "+511B/s +1.5KB/s +0.5MB/s +Unknown 0.50GB");
    EXPECT_EQ(section("ProfilerPhysicsView/Content"), "+59.50 +1024 !1025 !26 !27 !30 +28 +29");
    EXPECT_EQ(section("ProfilerRenderingView/Content"), "1,021 1,023");
    // The figures do not follow the order of the fields: connectScripts (46) is shown before
    // createScripts (45).
    EXPECT_EQ(section("ProfilerScriptView/Content"), "43 44 46 45 1,047");

    figures({});
    pass(0.2);
    EXPECT_EQ(section("ProfilerPhysicsView/Content"), "- +0 +0 +0 +0 +0 +0 +0") << "a game without physics is no alarm";
    // The numbers come back before the game stops, so that the counts below can be told from the
    // zeros just shown.
    figures(numbered());
    pass(0.2);

    // Stopping blanks only what is measured over time. Counts of physics objects and the rendering
    // totals keep their last numbers, and their colours too.
    settings::runtimeValue().setRunning(false);
    pass(0.1);
    EXPECT_EQ(section("ProfilerCpuUsageView/Content"), "- -");
    EXPECT_EQ(section("ProfilerNetworkView/Content"), "- - - - -");
    EXPECT_EQ(section("ProfilerPhysicsView/Content"), "- +1024 !1025 !26 !27 !30 +28 +29");
    EXPECT_EQ(section("ProfilerScriptView/Content"), "- - - - -");
    EXPECT_EQ(section("ProfilerRenderingView/Content"), "1,021 1,023");
}

TEST_F(ProfilerWindow, HasTabsAndSectionsThatFold) {
    open();
    // Both paths are relative to the window, as find() takes them; text() and height() are given
    // the same ones.
    const std::string content = "ProfilerContent/Viewport/ScrollContent/", memory = content + "ProfilerMemoryView";
    EXPECT_EQ(height("ProfilerContent"), 392);
    EXPECT_FALSE(find(memory)->active());
    main->m_btnShowMoreOrLess->clicked();
    EXPECT_EQ(label(main->m_btnShowMoreOrLess), "Less");
    EXPECT_EQ(height("ProfilerContent"), 446.77f);
    ASSERT_TRUE(find(memory)->active());
    // A frame has to pass before the heights of the newly shown sections can be read.
    pass(0.1);

    const auto section = find(memory)->component<ProfilerSectionView>();
    EXPECT_EQ(height(memory), 250.9f);
    // Folding leaves the section itself active and only makes it lower, from 250.9 to 54.6.
    section->ShowContent->clicked();
    EXPECT_EQ(height(memory), 54.6f);
    // The engine's answer changes while the section is closed. Its text must keep the old value
    // for 0.3 seconds and take the new one soon after the section opens again.
    figures(numbered());
    pass(0.3);
    EXPECT_NE(text(memory + "/Content/TextureCount/Value"), "200/237") << "a closed section rests";
    section->ShowContent->clicked();
    pass(0.1);
    EXPECT_EQ(text(memory + "/Content/TextureCount/Value"), "200/237");

    main->m_btnServerInfo->clicked();
    EXPECT_EQ(main->GetContentType(), ProfilerMainView::ContentType::ServerInfo);
    // One expectation covers both objects: it fails if either of them is still active.
    EXPECT_FALSE(find("ProfilerContent")->active() || find("ProfilerBottomBar")->active());
    EXPECT_TRUE(find("ServerInfoContent")->active());
    // The chosen tab has black letters and the other one coloured letters, so a change of tab must
    // rewrite both labels.
    EXPECT_EQ(label(main->m_btnServerInfo), "<color=#000000>ServerInfo</color>");
    EXPECT_EQ(label(main->m_btnProfilerInfo), "<color=#2BF6D2>Profiler</color>");
}

TEST_F(ProfilerWindow, NamesTheServerForCopying) {
    stage::newObject("SandboxManager")->add<host::SandboxManager>();
    app::session().setServerConfig(
        app::ServerConfig::parse(R"({"name": "night", "backend": {"apiSvr": "https://a.example/graphql?a=1"}})"));
    // The window writes this number unchanged under "Latency (ms)", so no conversion of units lies
    // between them.
    engine->set(nullptr, "getRoomSvrSRtt", 17);
    open();
    main->m_btnServerInfo->clicked();
    pass(0.1);
    const std::string facts = "ServerInfoContent/Facts/";
    EXPECT_EQ(text(facts + "Server/Value"), "night");
    EXPECT_EQ(text(facts + "Latency (ms)/Value"), "17");
    stage::PointerData click;
    // The click goes straight to the field's handler, without a pointer on the screen. What is
    // copied must be the whole address, with its query.
    find(facts + "Server API/Value")->component<ui::CopyTextField>()->onPointerClick(click);
    EXPECT_EQ(platform.services.clipboard, "https://a.example/graphql?a=1");
}

TEST_F(ProfilerWindow, ItsButtonsReachTheEngine) {
    open();
    // The export is asked of the engine even though there is no folder; only the label tells of
    // the failure.
    window->m_btnExportData->clicked();
    EXPECT_EQ(engine.lastCall(), "exportFrameStatData");
    EXPECT_EQ(label(window->m_btnExportData), "Export Failed") << "there is no folder for it";
    const TemporaryFolder folder;
    // From here on the engine names a real folder, which must exist while the button is clicked.
    // The object is therefore kept to the end of the test.
    engine->set(nullptr, "getFrameNetworkDataOutputDir", folder.path());
    window->m_btnExportData->clicked();
    pass(3);
    // A second click starts the time of the message again. After 3 + 4.9 seconds it still stands,
    // although 7.9 have passed since the first click, and 0.2 later, 5.1 after the second, it is
    // gone.
    window->m_btnExportData->clicked();
    pass(4.9);
    EXPECT_EQ(label(window->m_btnExportData), "Export Success");
    pass(0.2);
    EXPECT_EQ(label(window->m_btnExportData), "Export Data");
    window->m_btnStartLuaProfiler->clicked();
    EXPECT_EQ(label(window->m_btnStartLuaProfiler), "Stop Lua Profiler");
    window->m_btnStartLuaProfiler->clicked();
    EXPECT_EQ(label(window->m_btnStartLuaProfiler), "Start Lua Profiler");

    // Held here because find() looks below the main window, while this is the small one that takes
    // its place. Shrinking and full screen exchange the two; closing hides both and tells the
    // engine to stop.
    const auto shrunk = window->m_drag->m_profilerShrink->object();
    window->m_btnShrink->clicked();
    EXPECT_TRUE(shrunk->active() && !main->object()->active());
    window->m_btnFullScreen->clicked();
    EXPECT_TRUE(!shrunk->active() && main->object()->active());
    window->m_btnClose->clicked();
    EXPECT_FALSE(shrunk->active() || main->object()->active());
    EXPECT_EQ(engine.lastCall(), "setFrameStatsProfiler 0");
}

TEST_F(ProfilerWindow, ItsGraphBeginsAnewEachTime) {
    open();
    const auto rate = window->GetModel<FPSModel>();
    pass(1);
    // The frames of pass() are a twentieth of a second long, which gives 20 per second.
    EXPECT_NEAR(rate->FPS, 20, 0.1f);
    EXPECT_NEAR(rate->Sample().back(), 20, 0.1f);
    FrameStatsManager::Instance()->ShowFrameStatsInfo(false);
    // Hiding the window empties the graph at once: 65 samples, all zero. Its length stays the
    // same, so what draws it needs no case for an empty one.
    EXPECT_EQ(rate->Sample(), std::vector<float>(65));
    pass(1);
    EXPECT_EQ(rate->Sample(), std::vector<float>(65)) << "nobody looks";
    FrameStatsManager::Instance()->ShowFrameStatsInfo(true);
    pass(0.1);
    // Two frames in 0.1 seconds are 20 per second. Had the hidden second been counted as time as
    // well, two frames in 1.1 seconds would give less than 2.
    EXPECT_NEAR(rate->FPS, 20, 0.1f) << "of the time before, nothing counts";
}

TEST_F(ProfilerWindow, TakesTheMouseFromTheGameAndGivesItBack) {
    open();
    EXPECT_TRUE(gameHasMouse());
    // This point lies over the opened window, and (1200, 20) further below lies outside it.
    platform.input.movePointer({100, 600});
    pass(0.1);
    EXPECT_FALSE(gameHasMouse());
    FrameStatsManager::Instance()->ShowFrameStatsInfo(false);
    EXPECT_TRUE(gameHasMouse()) << "hidden under the pointer";
    // The pointer has not moved since, so the window must look at where it is and not wait for a
    // movement.
    FrameStatsManager::Instance()->ShowFrameStatsInfo(true);
    pass(0.1);
    EXPECT_FALSE(gameHasMouse());
    platform.input.movePointer({1200, 20});
    pass(0.1);
    EXPECT_TRUE(gameHasMouse());
    // While a drag lasts the game must not react, even when the pointer has run ahead of the
    // window. The flag is set by hand, with the pointer still outside.
    window->m_drag->m_isDragging = true;
    pass(0.1);
    EXPECT_FALSE(gameHasMouse()) << "wherever the pointer is";
}

// A plain TEST, because a fixture given to TEST_F would be destroyed only after the body, too late
// to look at the calls.
TEST(ProfilerAtTheEnd, LeavesTheEngineAlone) {
    // TestBody is pure virtual in googletest, so the fixture needs one before it can be created.
    // Calling it directly runs the constructor, this body and the destructor, but neither SetUp
    // nor TearDown.
    struct Session : ProfilerTest {
        void TestBody() override {
            open();
            // The pointer is left over the window, the state in which the mouse is taken from the
            // game when everything is torn down.
            platform.input.movePointer({100, 600});
            pass(0.1);
        }
    };
    { Session().TestBody(); }
    const auto calls = bridge::Entry("standinControl").call<standin::Control*>()->calls();
    // The text after << is evaluated only when the check fails, so calls[0] is not touched while
    // the list is empty.
    EXPECT_TRUE(calls.empty()) << calls[0].text;
}

// Fingers that drag and tap anywhere, on a phone that is turned.
TEST_F(ProfilerWindow, StaysOnTheScreenWhateverIsDoneToIt) {
    open();
    RandomPlay random(5);
    // Left edges at which a window was seen; they show at the end whether anything moved.
    std::set<float> places;
    for (int round = 0; round < 80; ++round) {
        if (random.below(12) == 0)
            platform.screen.resize(random.below(2) ? stage::Int2{1280, 720} : stage::Int2{720, 1280});
        if (random.below(10) == 0) FrameStatsManager::Instance()->ShowFrameStatsInfo(random.below(3) > 0);
        // The new screen or window has to take effect before its place is measured for the grip.
        pass(0.02);
        const stage::Int2 screen = platform.screen.size();
        const auto spot = [&] { return stage::Vector2{float(random.below(screen.x)), float(random.below(screen.y))}; };
        // Often by its upper edge.
        const auto& held = main->object()->active() ? window->m_drag->m_profilerMain : window->m_drag->m_profilerShrink;
        const stage::Rect edge = ProfilerMainView::GetWorldRect(*held);
        // 20 to 219 units from the left side and 6 below the top, where a drag can take hold of
        // the window. A spot anywhere would miss it too often.
        const stage::Vector2 grip{edge.x + 20 + float(random.below(200)), edge.y + edge.height - 6};
        platform.input.touch({.position = random.below(2) ? grip : spot(), .phase = stage::TouchPhase::began});
        pass(0.02);
        // None, one or two moves, so some touches are mere taps and may press a button.
        for (int move = random.below(3); move > 0; --move) {
            platform.input.touch({.position = spot(), .phase = stage::TouchPhase::moved});
            pass(0.02);
        }
        platform.input.touch({.position = spot(), .phase = stage::TouchPhase::ended});
        // Longer than the other waits, so that the window has come to rest before its place is
        // checked.
        pass(0.06);

        const auto& drag = *window->m_drag;
        for (const auto& shown : {drag.m_profilerMain, drag.m_profilerShrink}) {
            if (!shown->object()->active()) continue;
            const stage::Rect place = ProfilerMainView::GetWorldRect(*shown);
            places.insert(place.x);
            // One unit of tolerance on each side leaves room for rounding.
            EXPECT_TRUE(place.x > -1 && place.y > -1 && place.x + place.width < float(screen.x) + 1 &&
                        place.y + place.height < float(screen.y) + 1)
                << "round " << round << ": " << shown->object()->name;
        }
        // If the main window is gone, whether shrunk or closed, the mouse must have been given
        // back.
        EXPECT_TRUE(main->object()->active() || gameHasMouse());
    }
    // Without this the test would also pass if no touch ever moved anything.
    EXPECT_GT(places.size(), 3u) << "it was dragged about";
}

} // namespace
