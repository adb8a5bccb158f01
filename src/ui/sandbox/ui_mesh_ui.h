// Shows chosen things of the world as one of the engine's cameras sees them, alone.
#pragma once
#include "render_host/objects/uncovered.h"
#include "stage/graphics/light.h"
#include "ui/sandbox/ui_camera_view.h"

namespace ui {

class UiMeshUi : public UiCameraView {
public:
    // Draws it once more, where it does not always do so.
    void updateRenderTexture();
    // The things of these ids: which object shows one may change.
    void updateMeshTargetIds(std::span<const int> ids);

protected:
    void onInit() override;
    void onUpdate() override;
    std::vector<Object> shownObjects() override;
    void frameUpdate() override;
    bool drawsHidden() const override;
    void OnBeginCameraRendering() override;
    void OnEndCameraRendering() override;
    const PropertyHandlers& handlers() const override;

private:
    bool hasInitialized() const { return m_meshTargetPlatformId != -1 && m_referenceCamera; }
    void updateRenderSize();
    void updateColor();
    void updateMeshTarget();
    void updateCamera();
    void updateReferenceCamera();
    void updateStatic();
    void refreshRawImage();

    engine::sUiMeshUiComponent m_meshUiComp;
    int m_meshTargetPlatformId = -1, m_referenceCameraPlatformId = -1; // -1: none
    std::vector<int> m_meshTargetIds;
    stage::Ref<stage::Camera> m_referenceCamera;
    stage::Color m_imageColor;
    bool m_isStatic = false;                                                 // drawn only when the engine asks for it
    bool m_affectedByDayLight = true;                                        // the sun shines on it
    bool m_isRenderTextureReady = false;                                     // drawn once at least
    std::vector<std::pair<stage::Ref<stage::Light>, std::uint32_t>> m_masks; // of all lights, during its turn
    std::optional<render_host::Uncovered> m_uncovered;                       // what it shows, during its turn
};

struct cUiMeshUiFactory : UiFactory<UiMeshUi, engine::kType_cUiMeshUiObject> {
    cUiMeshUiFactory() : UiFactory("MeshUI") {}
};

} // namespace ui
