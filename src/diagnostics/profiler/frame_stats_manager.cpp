/*
 * Keeps hold of one profiler window, opens it when it is first needed, and passes on requests to
 * show or hide it.
 */
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/open_window.h"

namespace diagnostics {

const stage::Ref<ProfilerMonitorManager>& FrameStatsManager::MonitorMgr() {
    if (!m_monitor) m_monitor = openWindow<ProfilerMonitorManager>("FrameStatsNewCanvas");
    return m_monitor;
}

void FrameStatsManager::ShowFrameStatsInfo(bool enable) {
    // Hiding must not open a window just to close it.
    if (!enable && !m_monitor) return;
    MonitorMgr()->ShowProfilerInfo(enable);
    if (!enable) m_monitor->ShowProfilerShrink(false);
}

} // namespace diagnostics
