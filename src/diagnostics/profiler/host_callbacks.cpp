/*
 * Passes the engine's requests to show or hide the profiler on to the two managers, once serve has
 * bound the static functions of HostCallbacks.
 */
#include "bindings/host_api/classes.h"
#include "diagnostics/profiler/callbacks.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_manager.h"
// Has to be defined before the include of serve.h that follows.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace diagnostics {
namespace {

struct HostCallbacks {
    static void doShowPerformanceInfo() { ProfilerManager::Instance()->ShowPerformanceInfo(true); }
    static void uiMonitorPerformance(bool isShow) {
        ProfilerManager::Instance()->ShowPerformanceInfo(isShow);
        // Hiding takes the device information along, while showing leaves it as it is.
        if (!isShow) ProfilerManager::Instance()->ShowDeviceInfo(false);
    }
    static void uiShowFrameStats(bool isShow) { FrameStatsManager::Instance()->ShowFrameStatsInfo(isShow); }
};

} // namespace

void serveProfilerHostCallbacks() { engine::serve<HostCallbacks>(); }

} // namespace diagnostics
