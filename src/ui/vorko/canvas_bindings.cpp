// On what elements are drawn, and in which size.
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/graphic_raycaster.h"
#include "ui/vorko/binding.h"
#include "ui/vorko/main_camera_watcher.h"

namespace ui {

BINDING(VorkoUICanvasBinding, sVorkoUICanvasComponent, stage::Canvas) {
    SET(renderMode, to.setMode(value));
    SET(sortingOrder, to.setSortingOrder(value));
    SET(planeDistance, to.setPlaneDistance(value));
    SET(pixelPerfect, to.setPixelPerfect(value));
    create.push_back([](const From&, To& to) {
        // The watcher doubles as a mark: an element that is made again has it already and gets no
        // second raycaster.
        if (to.object()->component<MainCameraWatcher>()) return;
        to.object()->add<stage::GraphicRaycaster>();
        to.object()->add<MainCameraWatcher>();
    });
    From::mirel_set_scaleFactor = engine::Ignored(); // that of the scaler counts

    // In the world the player's camera looks at it, whatever the engine names.
    LINK(worldCamera, if (to.mode() == stage::CanvasMode::camera) to.setWorldCamera(UIUtils::getCamera(value)));
    // Runs after the worldCamera row, which leaves a canvas in world mode alone. The render mode
    // was set in the earlier steps, so it can be asked for here.
    postCreate.push_back([](const From&, To& to) {
        if (to.mode() == stage::CanvasMode::world) to.setWorldCamera(stage::Camera::main());
    });
}

// Passes a pointer to the member along with the value, so that one setter does for the whole
// struct: VALUE(uiScaleMode, mode) sets CanvasScalerValues::mode.
#define VALUE(engineName, name) SET(engineName, to.set(&stage::CanvasScalerValues::name, value))

BINDING(VorkoUICanvasScalerBinding, sVorkoUICanvasScalerComponent, stage::CanvasScaler) {
    VALUE(defaultSpriteDPI, defaultSpriteDpi);
    VALUE(dynamicPixelsPerUnit, dynamicPixelsPerUnit);
    VALUE(fallbackScreenDPI, fallbackDpi);
    VALUE(matchWidthOrHeight, matchWidthOrHeight);
    VALUE(physicalUnit, physicalUnit);
    VALUE(referencePixelsPerUnit, referencePixelsPerUnit);
    VALUE(referenceResolution, referenceResolution);
    VALUE(scaleFactor, scaleFactor);
    VALUE(screenMatchMode, screenMatch);
    VALUE(uiScaleMode, mode);
}

} // namespace ui
