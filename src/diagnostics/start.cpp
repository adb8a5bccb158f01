/*
 * Sets up the tools one after the other: most are called here directly, while the trigger buttons
 * are only registered and wait for the sandbox's start, where the setting IsDebugQuickOpen decides
 * about them.
 */
#include "diagnostics/start.h"
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/consoles/log_viewer.h"
#include "diagnostics/consoles/lua_console_manager.h"
#include "diagnostics/monitor/display_debug_text.h"
#include "diagnostics/monitor/fps.h"
#include "diagnostics/monitor/heatmap.h"
#include "diagnostics/monitor/window.h"
#include "diagnostics/profiler/callbacks.h"
#include "diagnostics/profiler/triggers.h"
#include "diagnostics/profiler/window.h"
#include "foundation/sandbox_behaviour.h"
#include "stage/graphics/pipeline_settings.h"

namespace diagnostics {

// What a tool needs from the start is begun here, a line for each.
void startDiagnostics(stage::App&) {
    foundation::SandboxBehaviourManager::Instance().RegisterLateUpdate([] { FPS::Instance().Update(); });
    addPerformanceMonitor();
    // Goes to the first renderer, so the pipeline must have at least one by now.
    stage::pipelineRenderers()[0].features.push_back(std::make_shared<HeatmapFeature>());
    addProfilerWindow();
    serveDebugTexts();
    startLuaConsole();
    serveProfilerHostCallbacks();
    serveProfilerRenderCallbacks();
    // Both get their buttons in the row that addTriggerButton makes.
    offerTrigger<ProfilerTrigger>("Monitor");
    offerTrigger<FSProfilerTrigger>("Profiler");
    addLogViewer();
    addCVarConsole();
}

} // namespace diagnostics
