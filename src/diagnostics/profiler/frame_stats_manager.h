// Opens the profiler's window.
#pragma once
#include "diagnostics/profiler/profiler_monitor_manager.h"
#include "foundation/singleton.h"

namespace diagnostics {

class FrameStatsManager : public foundation::BehaviourSingleton<FrameStatsManager> {
public:
    // The window, which is made when somebody first asks for it.
    const stage::Ref<ProfilerMonitorManager>& MonitorMgr();
    void ShowFrameStatsInfo(bool enable);

private:
    stage::Ref<ProfilerMonitorManager> m_monitor;
};

} // namespace diagnostics
