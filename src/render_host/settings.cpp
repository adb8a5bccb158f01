/*
 * Answers the engine's calls about the screen, the frame rate, the pointer and which lights reach
 * which layers. Nothing is kept here: each call reads or writes the platform, the settings, the
 * render manager or the stage's lighting table directly.
 */
#include "bindings/sandbox_ui/classes.h"
#include "render_host/materials/render_manager.h"
#include "render_host/s_mirel_render_api.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/device/platform.h"
#include "stage/graphics/light.h"

namespace render_host {

int sMirelRenderApi::getDesktopHeight() { return stage::platform().screen.size().y; }
void sMirelRenderApi::setTargetFrameRate(int frameRate) { settings::setting().setTargetFrameRate(frameRate); }
// The measured rate as the render manager has it, not the target set above.
float sMirelRenderApi::getFrameRate() { return RenderManager::Instance()->FPS; }

// The layout editor draws a pointer of its own.
void sMirelRenderApi::updateCursorVisible(bool visible) {
    // In the layout editor the wish is dropped, not put off: the engine has to ask again
    // afterwards.
    if (!settings::runtimeValue().isUiEditorMode) stage::platform().screen.pointerImage.shown = visible;
}
void sMirelRenderApi::updateCursorLockState(bool locked) { stage::platform().screen.pointerImage.locked = locked; }

// The answer is written through `state` unchecked, so the caller must give a valid place.
void sMirelRenderApi::getLightingLayerState(int lightLayer, int objLayer, std::uint8_t* state) {
    *state = stage::lightsUp(lightLayer, objLayer);
}
void sMirelRenderApi::setLightingLayerState(int lightLayer, int objLayer, bool state) {
    stage::setLightsUp(lightLayer, objLayer, state);
}
int sMirelRenderApi::getLightingLayerMask(int lightLayer) { return int(stage::lightingMask(lightLayer)); }
void sMirelRenderApi::setLightingLayerMask(int lightLayer, int mask) { stage::setLightingMask(lightLayer, mask); }

void sMirelRenderApi::UICompileProtection() { engine::sUiWidgetComponent().api_getAngle(); }

} // namespace render_host
