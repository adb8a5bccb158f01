#include "diagnostics/profiler/scene_camera_control.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace diagnostics {

void SceneCameraControl::onUpdate() {
    const stage::Input& input = stage::platform().input;
    constexpr auto button = stage::Key::middleButton;
    // From where it went down to where it went up.
    if (input.held(button) ? input.wentDown(button) : !input.wentUp(button)) return;
    const stage::Vector2 moved = input.pointerMovement() * moveSpeed;
    object()->setPosition(object()->position() + stage::Vector3{moved.x, moved.y, 0});
}

} // namespace diagnostics
