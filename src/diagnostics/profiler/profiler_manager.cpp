/*
 * Passes requests to show or hide diagnostic panels on to the performance monitor, which
 * MonitorMgr opens at the first request and keeps. The heat map also needs a setting in the render
 * feature, looked up once at the start.
 */
#include "diagnostics/profiler/profiler_manager.h"
#include "diagnostics/monitor/render_info.h"
#include "diagnostics/profiler/open_window.h"
#include "render_host/materials/render_manager.h"

namespace diagnostics {

void ProfilerManager::OnInitialize() {
    m_heatmapFeature = HeatmapFeature::find();
    // The object may show something else next, which nobody has chosen for a label.
    if (const auto renderers = render_host::RenderManager::Instance())
        renderers->unregistered.add({this, &ProfilerManager::forget});
}

const stage::Ref<MonitorManager>& ProfilerManager::MonitorMgr() {
    // Opened again if the reference has become empty.
    if (!m_monitor) m_monitor = openWindow<MonitorManager>("PerformanceMonitorCanvas");
    return m_monitor;
}

void ProfilerManager::ShowHeatMapInfo(bool enable) {
    // Without the feature this is skipped, but the monitor is still told.
    if (m_heatmapFeature) m_heatmapFeature->profileData.vertexHeatMapTileSize = enable ? 8 : 0;
    MonitorMgr()->ShowHeatmap(enable);
}

void ProfilerManager::ShowRenderInfo(const stage::Ref<stage::SceneObject>& sceneObject, bool enable) {
    // Taking a label away must not open the monitor: forget comes here for each object that is
    // unregistered, also when nobody ever asked for a label.
    if (!sceneObject || (!enable && !m_monitor)) return;
    const auto renderer = sceneObject->component<stage::Renderer>();
    const auto model = MonitorMgr()->GetModel<RenderInfoModel>();
    enable ? model->RegisterRender(renderer) : model->UnRegisterRender(renderer);
}

} // namespace diagnostics
