/*
 * Keeps labels with vertex and triangle counts over registered renderers. The model holds the list
 * and a dirty flag; the view rebuilds its labels when that flag is set, and moves them in each
 * frame.
 */
#include "diagnostics/monitor/render_info.h"
#include "diagnostics/profiler/profiler_util.h"
#include "render_host/cameras/camera_manager.h"
#include "stage/scene/copy.h"
#include "stage/ui/text.h"

namespace diagnostics {

void RenderInfoModel::RegisterRender(const Renderer& renderer) {
    // A renderer is held once however often it is registered, so one UnRegisterRender removes it.
    if (std::ranges::find(m_renders, renderer) == m_renders.end()) m_renders.push_back(renderer);
    SetDirty();
}

void RenderInfoModel::UnRegisterRender(const Renderer& renderer) {
    if (std::erase(m_renders, renderer)) SetDirty();
}

void RenderInfoView::onUpdate() {
    const auto camera = render_host::CameraManager::Instance().EditCamera;
    // Without a camera the dirty flag stays set, so the labels are made once there is one.
    if (!camera) return;
    if (Model->IsDirty()) makeItems();
    for (const Item& item : m_renderInfoItemPool) EnsureRenderInfoPosition(item, *camera);
}

void RenderInfoView::makeItems() {
    for (const Item& item : m_renderInfoItemPool) stage::destroy(item.ui);
    m_renderInfoItemPool.clear();
    for (const auto& renderer : Model->Renders()) {
        // One that is gone gets no label, though it stays in the model's list.
        if (!renderer) continue;
        std::uint32_t vertices = 0, triangles = 0;
        // Counted only here, so a mesh that changes later keeps its old figures until the model is
        // dirty again.
        ProfilerUtil::CollectRendererVertexTriangleCount(renderer, vertices, triangles);
        const auto label = stage::copy(m_renderInfoItemPrefab, object());
        label->find("txtVertexCount")->component<stage::Text>()->setText(stage::toText(vertices, "N0"));
        label->find("txtTriangleCount")->component<stage::Text>()->setText(stage::toText(triangles, "N0"));
        m_renderInfoItemPool.push_back({renderer, label});
    }
    Model->Flush();
}

void RenderInfoView::EnsureRenderInfoPosition(const Item& item, const stage::Camera& camera) const {
    const stage::Vector3 place = item.render ? camera.worldToViewport(item.render->bounds().center) : stage::Vector3();
    item.ui->setActive(place.z > 0); // else it is gone, or behind the camera
    // The viewport runs from 0 to 1, so 0.5 on a panel 1920 wide gives 960. This counts from the
    // lower left corner, where the label must be anchored.
    item.ui->component<stage::RectTransform>()->setAnchoredPosition(
        stage::Vector2{place.x, place.y} * object()->component<stage::RectTransform>()->size());
}

} // namespace diagnostics
