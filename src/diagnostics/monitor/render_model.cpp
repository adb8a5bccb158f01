/*
 * Counts the geometry of the renderers known to the render manager, in the whole scene and in the
 * edit camera's view, and writes the figures to the panel. The model recounts on each update while
 * enabled; the view enables it through its toggle and only reads the results.
 */
#include "diagnostics/monitor/render_model.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "diagnostics/profiler/profiler_util.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/materials/render_manager.h"

namespace diagnostics {

Geometry RenderModel::CalcVertexTriangle() {
    Geometry counted;
    const auto manager = render_host::RenderManager::Instance();
    if (!manager) return counted;
    const auto camera = render_host::CameraManager::Instance().EditCamera;
    const stage::Frustum view = camera ? stage::Frustum::of(camera->culling()) : stage::Frustum();
    std::uint32_t indices = 0;
    for (const auto& [renderer, mesh] : manager->AllRenderer()) {
        if (!renderer || !renderer->enabled() || !renderer->object()->activeSelf()) continue;
        ++counted.renderers;
        if (mesh) {
            // A mesh that several renderers share counts once for each of them.
            counted.SceneVertex += std::uint32_t(mesh->vertexCount());
            // Indices are summed over the submeshes and divided by three at the end, which takes
            // them for triangle lists: 36 indices make 12 triangles.
            for (int i = 0; i < mesh->subMeshCount(); ++i) indices += std::uint32_t(mesh->subMesh(i).indexCount);
        }
        // Without a camera the scene's figures are still complete, and those in view stay 0.
        if (!camera || !renderer->seen() || !view.sees(renderer->bounds())) continue;
        ++counted.renderersInView;
        ProfilerUtil::CollectRendererVertexTriangleCount(mesh, counted.ScreenVertex, counted.ScreenTriangle);
    }
    counted.SceneTriangle = indices / 3;
    return counted;
}

void RenderModel::Update() {
    // The cast replaces only the Geometry part and leaves the model's own state, such as whether
    // it is enabled, untouched.
    if (Enable()) static_cast<Geometry&>(*this) = CalcVertexTriangle();
}

void RenderView::onWake() {
    CloseUpdateToggle->valueChanged.add({this, &RenderView::OnToggleCloseUpdateChanged});
    ShowDeviceButton->clicked.add({this, &RenderView::OnShowDeviceInfoClicked});
    // RefreshDeviceInfo writes to this text in each update, so the button's first child must carry
    // one.
    m_showDeviceButtonLabel = ShowDeviceButton->object()->child(0)->component<stage::Text>();
}

void RenderView::onUpdate() {
    const auto write = [](const auto& text, std::uint32_t number) { text->setText(stage::toText(number, "N0")); };
    write(SceneVertex, Model->SceneVertex);
    write(SceneTriangle, Model->SceneTriangle);
    write(ScreenVertex, Model->ScreenVertex);
    write(ScreenTriangle, Model->ScreenTriangle);
    RefreshDeviceInfo(); // others show and hide it, too
}

void RenderView::OnShowDeviceInfoClicked() {
    const auto monitor = MonitorManager::Instance();
    monitor->ShowDeviceInfo(!monitor->showsDeviceInfo());
}

void RenderView::RefreshDeviceInfo() const {
    const bool shown = MonitorManager::Instance()->showsDeviceInfo();
    m_showDeviceButtonLabel->setText(shown ? "Close Device Info" : "Show Device Info");
}

} // namespace diagnostics
