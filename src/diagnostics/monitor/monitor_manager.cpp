/*
 * Runs the performance monitor's window: it makes the models that the panels read, shows and hides
 * the panels by name, and turns the buttons into calls to the engine's profilers. onWake sets up
 * the instance, the models and the handlers, and onEnable fills the list of profile modes again
 * each time. The flags for what is running live in the object, while the export count and the
 * chosen Lua mode lie in Kept and so outlast the window.
 */
#include "diagnostics/monitor/monitor_manager.h"
#include "app/screens/look.h"
#include "bridge/sandbox_dll.h"
#include "diagnostics/close_with_game.h"
#include "diagnostics/device_models.h"
#include "diagnostics/exported.h"
#include "diagnostics/fps_model.h"
#include "diagnostics/monitor/memory_model.h"
#include "diagnostics/monitor/render_info.h"
#include "diagnostics/monitor/render_model.h"
#include "stage/scene/of_app.h"

namespace diagnostics {

using app::look::labelOf;
namespace SandboxDLL = engine::SandboxDLL;

namespace {

// What lasts as long as the app.
struct Kept {
    stage::Ref<MonitorManager> m_instance;
    std::int32_t s_exportCount = 0;
    LuaProfileMode m_profileMode = LuaProfileMode::Call;
};
Kept& kept() { return stage::ofApp<Kept>(); }

constexpr const char *deviceInfo = "DeviceInfoPanel", *heatMapInfo = "HeatmapIndicator",
                     *performanceInfo[] = {"HUDPanel", "HUDPanel/RealTimeInfoPanel", "HUDPanel/QualitySettingPanel",
                                           "HUDPanel/ServerPanel", "RenderInfoPanel"};

} // namespace

stage::Ref<MonitorManager> MonitorManager::Instance() { return kept().m_instance; }

void MonitorManager::onWake() {
    kept().m_instance = this;
    m_allModels.make<DeviceInfoModel, FPSModel, MemoryModel, QualityModel, RenderInfoModel, RenderModel>();
    ShowPerformanceInfo(false); // before the panels wake: they find their models when they are first shown
    ShowDeviceInfo(false);
    ShowHeatmap(false);
    m_allModels.initViews(*object());
    m_btnClose->clicked.add({this, &MonitorManager::OnCloseButtonClicked});
    m_btnRecord->clicked.add({this, &MonitorManager::OnRecordButtonClicked});
    m_btnExport->clicked.add({this, &MonitorManager::OnExportButtonClicked});
    m_btnLuaProfiler->clicked.add({this, &MonitorManager::OnLuaProfilerButtonClicked});
    m_luaProfileMode->valueChanged.add({this, &MonitorManager::chooseProfileMode});
}

void MonitorManager::onStart() {
    closeWithGame(*this, [](MonitorManager& monitor) {
        monitor.OnCloseButtonClicked();
        monitor.ShowHeatmap(false);
        // OnRecordButtonClicked toggles, so it may be called only while a recording runs; without
        // the test it would start one here.
        if (monitor.m_recording) monitor.OnRecordButtonClicked(); // or it would go on in the next one
    });
}

// The options stand in the order of the enumeration, Call and then Time; chooseProfileMode counts
// on that order.
void MonitorManager::onEnable() {
    std::vector<stage::DropdownOption> modes;
    for (const auto mode : {LuaProfileMode::Call, LuaProfileMode::Time})
        modes.push_back({.text = std::string(nameOf(mode)), .image = {}});
    m_luaProfileMode->setOptions(std::move(modes));
    m_luaProfileMode->setInteractable(!m_luaProfilerState);
}

void MonitorManager::ShowPerformanceInfo(bool enable) {
    for (const char* panel : performanceInfo) object()->find(panel)->setActive(enable);
    m_btnClose->object()->setActive(enable);
}
void MonitorManager::ShowDeviceInfo(bool enable) { object()->find(deviceInfo)->setActive(enable); }
bool MonitorManager::showsDeviceInfo() const { return object()->find(deviceInfo)->activeSelf(); }
void MonitorManager::ShowHeatmap(bool enable) { object()->find(heatMapInfo)->setActive(enable); }

// Leaves the heat map as it is, which is why the handler in onStart hides that separately.
void MonitorManager::OnCloseButtonClicked() {
    ShowPerformanceInfo(false);
    ShowDeviceInfo(false);
}

void MonitorManager::OnRecordButtonClicked() {
    m_recording = !m_recording;
    // The flag is turned first, so here it already tells the new state: true begins a recording,
    // false ends the one that runs.
    m_recording ? SandboxDLL::profilerBeginAnalyze() : SandboxDLL::profilerEndAnalyze();
    labelOf(m_btnRecord)->setText(m_recording ? "EndRecord" : "StartRecord");
}

void MonitorManager::OnExportButtonClicked() {
    SandboxDLL::profilerExportAnalysisData();
    // The count rises only when hasExported() agrees, so the first success reads "Export 1"; a
    // failure uses up no number.
    labelOf(m_btnExport)->setText(hasExported() ? stage::format("Export {0}", ++kept().s_exportCount) : exportFailed);
}

void MonitorManager::OnLuaProfilerButtonClicked() {
    m_luaProfilerState = !m_luaProfilerState;
    // The mode is handed over only at the start. That is why the list is locked while the profiler
    // runs: a choice made then would have no effect on it.
    m_luaProfilerState ? SandboxDLL::startLuaProfiler(int(kept().m_profileMode)) : SandboxDLL::endLuaProfiler();
    labelOf(m_btnLuaProfiler)->setText(m_luaProfilerState ? "Stop Lua Profiler" : "Start Lua Profiler");
    m_luaProfileMode->setInteractable(!m_luaProfilerState);
}

// The list counts from 0 and the modes from 1, so index 1 gives 2, which is Time.
void MonitorManager::chooseProfileMode(int index) { kept().m_profileMode = LuaProfileMode(index + 1); }

} // namespace diagnostics
