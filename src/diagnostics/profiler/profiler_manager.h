// Opens the performance monitor and switches its panels, the heat map and the labels over chosen things.
#pragma once
#include "diagnostics/monitor/heatmap.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "foundation/singleton.h"

namespace diagnostics {

class ProfilerManager : public foundation::BehaviourSingleton<ProfilerManager> {
public:
    // The monitor, which is made when somebody first asks for it.
    const stage::Ref<MonitorManager>& MonitorMgr();

    void ShowPerformanceInfo(bool enable) { MonitorMgr()->ShowPerformanceInfo(enable); }
    void ShowDeviceInfo(bool enable) { MonitorMgr()->ShowDeviceInfo(enable); }
    void ShowHeatMapInfo(bool enable);
    // How much there is to draw of an object. None is ignored.
    void ShowRenderInfo(const stage::Ref<stage::SceneObject>& sceneObject, bool enable);

protected:
    void OnInitialize() override;

private:
    void forget(const stage::Ref<stage::SceneObject>& object) { ShowRenderInfo(object, false); }

    stage::Ref<MonitorManager> m_monitor;
    std::shared_ptr<HeatmapFeature> m_heatmapFeature; // none where the pipeline has none
};

} // namespace diagnostics
