/*
 * Switches the profiler between its full window, its small bar and being closed, and keeps its
 * models up to date. onWake makes the models, hands them to the views and connects the buttons;
 * after that onLateUpdate drives the models and keeps the visible form within its range.
 * isFullScreen follows ShowProfilerInfo and tells the limit which form is meant.
 */
#include "diagnostics/profiler/profiler_monitor_manager.h"
#include "app/screens/look.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/device_models.h"
#include "diagnostics/exported.h"
#include "diagnostics/fps_model.h"

namespace diagnostics {

using app::look::labelOf;
namespace SandboxDLL = engine::SandboxDLL;

void ProfilerMonitorManager::onWake() {
    // The models must exist before initViews, which passes them to the views below this object.
    m_allModels.make<DeviceInfoModel, FPSModel, QualityModel>();
    m_allModels.initViews(*object());
    // The full window is the initial form, which matches isFullScreen being true from the start.
    ShowProfilerShrink(false);
    m_btnClose->clicked.add({this, &ProfilerMonitorManager::close});
    m_btnClose_shrinkView->clicked.add({this, &ProfilerMonitorManager::close});
    m_btnShrink->clicked.add({this, &ProfilerMonitorManager::shrink});
    m_btnFullScreen->clicked.add({this, &ProfilerMonitorManager::fullScreen});
    m_btnExportData->clicked.add({this, &ProfilerMonitorManager::exportData});
    m_btnStartLuaProfiler->clicked.add({this, &ProfilerMonitorManager::startLuaProfiler});
    m_btnRevealFolder->object()->setActive(false);
}

void ProfilerMonitorManager::onStart() {
    closeWithGame(*this, [](ProfilerMonitorManager& window) { window.close(); });
}

void ProfilerMonitorManager::onLateUpdate() {
    // Runs whether or not either form is shown.
    m_allModels.Update();
    // Also when it has grown, or the phone was turned.
    const bool shown = m_drag->m_profilerMain->object()->active() || m_drag->m_profilerShrink->object()->active();
    // Left out during a drag, so that the limit doesn't work against the pointer; it takes hold in
    // the first late update after the drag.
    if (shown && !m_drag->m_isDragging) m_drag->DragRangeLimit(isFullScreen);
}

void ProfilerMonitorManager::ShowProfilerInfo(bool enable) {
    m_drag->m_profilerMain->object()->setActive(enable);
    isFullScreen = enable;
}

// Hides both forms, since it may be called from either of them or by the end of the game, and then
// tells the engine that its frame statistics are off.
void ProfilerMonitorManager::close() {
    ShowProfilerInfo(false);
    ShowProfilerShrink(false);
    SandboxDLL::setFrameStatsProfiler(false);
}

void ProfilerMonitorManager::shrink() {
    ShowProfilerInfo(false);
    ShowProfilerShrink(true);
}

void ProfilerMonitorManager::fullScreen() {
    ShowProfilerInfo(true);
    ShowProfilerShrink(false);
}

void ProfilerMonitorManager::exportData() {
    SandboxDLL::exportFrameStatData();
    // Asked after the export call, as the label depends on its outcome.
    labelOf(m_btnExportData)->setText(hasExported() ? "Export Success" : exportFailed);
    // An earlier countdown would otherwise cut the new message short: with clicks at 0 and 3, the
    // label goes back at 8 and not at 5.
    m_exported.stop();
    m_exported = after(5, [this] { labelOf(m_btnExportData)->setText("Export Data"); });
}

void ProfilerMonitorManager::startLuaProfiler() {
    m_luaProfilerState = !m_luaProfilerState;
    labelOf(m_btnStartLuaProfiler)->setText(m_luaProfilerState ? "Stop Lua Profiler" : "Start Lua Profiler");
}

} // namespace diagnostics
