// The profiler's window: the full one, or a small bar in its place.
#pragma once
#include "diagnostics/models.h"
#include "diagnostics/profiler/frame_stats_drag.h"
#include "stage/ui/button.h"

namespace diagnostics {

class ProfilerMonitorManager : public stage::Script {
public:
    stage::Ref<FrameStatsDrag> m_drag;
    stage::Ref<stage::Button> m_btnClose, m_btnClose_shrinkView, m_btnShrink, m_btnFullScreen, m_btnStartLuaProfiler,
        m_btnExportData, m_btnRevealFolder; // there is no folder to show on a phone

    void ShowProfilerInfo(bool enable);
    void ShowProfilerShrink(bool enable) { m_drag->m_profilerShrink->object()->setActive(enable); }
    template <class T> std::shared_ptr<T> GetModel() const { return m_allModels.GetModel<T>(); }

    void onWake() override;
    void onStart() override;
    void onLateUpdate() override;

private:
    void close();
    void shrink();
    void fullScreen();
    void exportData();
    void startLuaProfiler();

    Models m_allModels;
    bool isFullScreen = true;
    bool m_luaProfilerState = false;
    stage::Running m_exported; // its button says so

    DESCRIBE(ProfilerMonitorManager, m_drag, m_btnClose, m_btnClose_shrinkView, m_btnShrink, m_btnFullScreen,
             m_btnStartLuaProfiler, m_btnExportData, m_btnRevealFolder)
};

} // namespace diagnostics
