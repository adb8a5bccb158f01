// The base of widgets that show things of the world in a picture of their own. A camera of the widget's own draws them;
// they stand on its layer during its turn alone, so that no other camera sees them there.
#pragma once
#include "graphics/presentation/mesh_object.h"
#include "stage/graphics/camera.h"
#include "stage/ui/image.h"
#include "ui/sandbox/ui_factory.h"

namespace ui {

class UiCameraView : public UiBase {
public:
    void onDestory() override;

protected:
    void onInit() override;
    void setRenderSize(const engine::sVector2& size);
    // What it shows, at each of its camera's turns.
    virtual std::vector<Object> shownObjects() = 0;

    // At the end of the engine's frame.
    virtual void frameUpdate();
    // Else its camera rests while the widget is hidden.
    virtual bool drawsHidden() const { return false; }

    // Before the camera is given its layer and its texture, and after it has drawn.
    virtual void OnBeginCameraRendering() {}
    virtual void OnEndCameraRendering() {}

    static std::uint32_t layerOfCamera();

    stage::Ref<stage::RawImage> m_rawImage;
    stage::Ref<stage::Camera> m_camera; // draws while it is on
    stage::Asset<stage::RenderTarget> m_renderTexture;

private:
    void beginCamera(stage::Camera& camera);
    void endCamera(stage::Camera& camera);

    std::vector<graphics::MeshTarget> m_meshTargets; // during its turn
};

} // namespace ui
