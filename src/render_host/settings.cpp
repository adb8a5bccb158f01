#include "bindings/sandbox_ui/classes.h"
#include "graphics/presentation/camera_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "stage/device/platform.h"
#include "stage/graphics/light.h"

namespace render_host {

int sMirelRenderApi::getDesktopHeight() { return stage::platform().screen.size().y; }
void sMirelRenderApi::updateCursorLockState(bool locked) { stage::platform().screen.pointerImage.locked = locked; }

void sMirelRenderApi::getLightingLayerState(int lightLayer, int objLayer, std::uint8_t* state) {
    *state = stage::lightsUp(lightLayer, objLayer);
}
void sMirelRenderApi::setLightingLayerState(int lightLayer, int objLayer, bool state) {
    stage::setLightsUp(lightLayer, objLayer, state);
}
int sMirelRenderApi::getLightingLayerMask(int lightLayer) { return int(stage::lightingMask(lightLayer)); }
void sMirelRenderApi::setLightingLayerMask(int lightLayer, int mask) { stage::setLightingMask(lightLayer, mask); }

void sMirelRenderApi::updateCamera(int objId, engine::cGameEntity entity) {
    graphics::CameraManager::Instance().UpdateCamera(objId, entity);
}
void sMirelRenderApi::updateCurrentCamera(int objId, engine::cGameEntity entity) {
    graphics::CameraManager::Instance().updateCurrentCamera(objId, entity);
}

void sMirelRenderApi::UICompileProtection() { engine::sUiWidgetComponent().api_getAngle(); }

} // namespace render_host
