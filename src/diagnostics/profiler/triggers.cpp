/*
 * Shows the tool behind each trigger through its manager; the frame statistics are first switched
 * on in the engine, then shown.
 */
#include "diagnostics/profiler/triggers.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_manager.h"

namespace diagnostics {

void ProfilerTrigger::Open() { ProfilerManager::Instance()->ShowPerformanceInfo(true); }

void FSProfilerTrigger::Open() {
    engine::SandboxDLL::setFrameStatsProfiler(true);
    FrameStatsManager::Instance()->ShowFrameStatsInfo(true);
}

} // namespace diagnostics
