#include "diagnostics/tools.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/consoles/lua_console_manager.h"
#include "diagnostics/monitor/display_debug_text.h"
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_main_view.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "graphics/path_tracing/acceleration_structure_debug.h"
#include "host/sandbox_manager.h"
#include "render_host/materials/render_manager.h"
#include "stage/ui/scroll_view.h"

namespace diagnostics {
namespace {

// The monitor with one of its lists open, and with all figures that somebody has to ask for.
void openList(const char* block) {
    const auto tools = ProfilerManager::Instance();
    tools->ShowPerformanceInfo(true);
    const auto panel = tools->MonitorMgr()->object()->find("HUDPanel/RealTimeInfoPanel");
    panel->find(block)->find("Details")->component<stage::Toggle>()->setOn(true);
    panel->find("Render/Count")->component<stage::Toggle>()->setOn(true);
}

// The monitor's labels over some things, without the panels that would hide them.
void openLabels() {
    const auto tools = ProfilerManager::Instance();
    tools->ShowPerformanceInfo(true);
    tools->MonitorMgr()->object()->find("HUDPanel")->setActive(false);
    constexpr std::size_t labels = 10; // more would hide each other
    const auto& all = render_host::RenderManager::Instance()->AllRenderer();
    for (std::size_t number = 0; const auto& item : all)
        if (item.render && number++ % (all.size() / labels + 1) == 0)
            tools->ShowRenderInfo(item.render->object(), true);
}

stage::Ref<ProfilerMainView> openProfiler() {
    engine::SandboxDLL::setFrameStatsProfiler(true);
    FrameStatsManager::Instance()->ShowFrameStatsInfo(true);
    return FrameStatsManager::Instance()->MonitorMgr()->object()->componentBelow<ProfilerMainView>();
}

// The profiler's sections below its headline.
void openSections() {
    const auto window = openProfiler();
    if (!window->isShowMore) window->OnShowMoreBtnClicked();
    const auto list = window->object()->find("ProfilerContent")->component<stage::ScrollView>();
    window->after(0.1, [list] { list->setPosition({0, 0.27f}); }); // once it knows its length
}

// What a ray from the camera through the pointer meets, and boxes that it passes on its way there.
void openRays() {
    using namespace PathTracing;
    const auto rays = stage::newObject("Rays")->add<AccelerationStructureDebug>();
    rays->bvhShowMode = TLAS_NODE | TLAS_LEAF | BLAS_NODE | BLAS_LEAF | PRIMITIVE;
    rays->drawBVHDepth = 6;
    rays->query();
    rays->after(1, [rays] { // maps of cells are not there yet when their game begins
        rays->setEnabled(false);
        rays->setEnabled(true);
        rays->query();
    });
    closeWithGame(*rays, [](AccelerationStructureDebug& shown) { stage::destroy(shown.object()); });
}

} // namespace

const std::vector<Tool>& tools() {
    static const std::vector<Tool> tools{
        {"monitor", [] { ProfilerManager::Instance()->ShowPerformanceInfo(true); }},
        {"memory", [] { openList("Memory"); }},
        {"traffic", [] { openList("Network"); }},
        {"labels", openLabels},
        {"texts",
         [] {
             const auto texts = DisplayDebugText::Instance();
             texts->printTextOnScreen(0, 0, "\n\n\nWhat the engine prints on the screen"); // below the menu's button
             texts->flushScreenLog("Its log there\nhas lines");
         }},
        {"profiler", [] { openProfiler(); }},
        {"sections", openSections},
        {"server", [] { openProfiler()->OnServerInfoClicked(); }},
        {"device", [] { openProfiler()->OnDeviceInfoClicked(); }},
        {"statistics", [] { FrameStatsGUI::Instance()->Show(FrameStatsGUI::ShowMode::Full); }},
        {"console", [] { LuaConsoleManager::Instance()->ShowLuaConsole(); }},
        {"log", [] { host::SandboxManager::instance()->reporterGo->setActive(true); }},
        {"rays", openRays, Tool::Meshes::kept},
    };
    return tools;
}

} // namespace diagnostics
