#include "diagnostics/tools.h"
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/consoles/lua_console_manager.h"
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "host/sandbox_manager.h"

namespace diagnostics {

const std::vector<Tool>& tools() {
    static const std::vector<Tool> tools{
        {"monitor", [] { ProfilerManager::Instance()->ShowPerformanceInfo(true); }},
        {"profiler", [] { FrameStatsManager::Instance()->ShowFrameStatsInfo(true); }},
        {"statistics", [] { FrameStatsGUI::Instance()->Show(FrameStatsGUI::ShowMode::Full); }},
        {"console", [] { LuaConsoleManager::Instance()->ShowLuaConsole(); }},
        {"variables", [] { cVarDebugConsoleManager::Instance()->showDebugCanvas(); }},
        {"log", [] { host::SandboxManager::instance()->reporterGo->setActive(true); }},
    };
    return tools;
}

} // namespace diagnostics
