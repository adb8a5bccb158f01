// Labels over chosen things: how many vertices and triangles each has.
#pragma once
#include "diagnostics/models.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/renderer.h"
#include "stage/ui/rect_transform.h"

namespace diagnostics {

class RenderInfoModel : public IModel {
public:
    using Renderer = stage::Ref<stage::Renderer>;

    const std::vector<Renderer>& Renders() const { return m_renders; }
    void RegisterRender(const Renderer& renderer);
    void UnRegisterRender(const Renderer& renderer);

    // The labels are out of date.
    bool IsDirty() const { return m_isDirty; }
    void SetDirty() { m_isDirty = true; }
    void Flush() { m_isDirty = false; }

private:
    std::vector<Renderer> m_renders;
    bool m_isDirty = false;
};

class RenderInfoView : public IView<RenderInfoModel> {
public:
    // Their children "txtVertexCount" and "txtTriangleCount" are texts.
    stage::Ref<stage::SceneObject> m_renderInfoItemPrefab;

    void onUpdate() override;

private:
    struct Item {
        RenderInfoModel::Renderer render;
        stage::Ref<stage::SceneObject> ui;
    };
    void makeItems();
    // Over the middle of the thing, as the camera sees it.
    void EnsureRenderInfoPosition(const Item& item, const stage::Camera& camera) const;

    std::vector<Item> m_renderInfoItemPool;

    DESCRIBE(RenderInfoView, m_renderInfoItemPrefab)
};

} // namespace diagnostics
