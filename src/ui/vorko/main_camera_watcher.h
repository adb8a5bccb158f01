// Lets the canvas of its object, if that stands in the world, be touched through whatever camera is the player's.
#pragma once
#include "render_host/cameras/camera_manager.h"
#include "stage/ui/canvas.h"

namespace ui {

class MainCameraWatcher : public stage::Script {
public:
    void onEnable() override {
        changes().add({this, &MainCameraWatcher::onMainCameraChange});
        onMainCameraChange(stage::Camera::main()); // which may have changed while nobody listened
    }
    void onDisable() override { changes().remove({this, &MainCameraWatcher::onMainCameraChange}); }

private:
    using Camera = render_host::CameraManager::Camera;
    static stage::Event<Camera>& changes() { return render_host::CameraManager::Instance().OnMainCameraChange; }
    void onMainCameraChange(Camera camera) {
        if (!camera) return; // the old one stays until there is another
        const auto canvas = object()->component<stage::Canvas>();
        if (canvas && canvas->mode() == stage::CanvasMode::world) canvas->setWorldCamera(camera);
    }
};

} // namespace ui
