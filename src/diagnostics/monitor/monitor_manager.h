// The performance monitor: panels over the running game with its frame rate, memory, traffic and geometry, and buttons
// for what the engine can record of itself. Stands on the root of the monitor's window.
#pragma once
#include "diagnostics/models.h"
#include "stage/ui/button.h"
#include "stage/ui/dropdown.h"

namespace diagnostics {

ENUMERATION(LuaProfileMode, Call = 1, Time = 2)

class MonitorManager : public stage::Script {
public:
    static stage::Ref<MonitorManager> Instance(); // none before the window is made

    // From the template.
    stage::Ref<stage::Button> m_btnClose, m_btnRecord, m_btnExport, m_btnLuaProfiler;
    stage::Ref<stage::Dropdown> m_luaProfileMode;

    template <class T> std::shared_ptr<T> GetModel() const { return m_allModels.GetModel<T>(); }

    // All panels but those of the next two.
    void ShowPerformanceInfo(bool enable);
    void ShowDeviceInfo(bool enable);
    bool showsDeviceInfo() const;
    void ShowHeatmap(bool enable);

    void OnCloseButtonClicked();
    void OnRecordButtonClicked();
    void OnExportButtonClicked();
    void OnLuaProfilerButtonClicked();

    void onWake() override;
    void onStart() override;
    void onEnable() override;
    void onLateUpdate() override { m_allModels.Update(); }

private:
    void chooseProfileMode(int index);

    Models m_allModels;
    bool m_recording = false, m_luaProfilerState = false;

    DESCRIBE(MonitorManager, m_btnClose, m_btnRecord, m_btnExport, m_btnLuaProfiler, m_luaProfileMode)
};

} // namespace diagnostics
