/*
 * Shifts its object in x and y by the pointer's movement while the middle button drags, leaving z
 * alone.
 */
#include "diagnostics/profiler/scene_camera_control.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace diagnostics {

void SceneCameraControl::onUpdate() {
    const stage::Input& input = stage::platform().input;
    if (!input.drags(stage::Key::middleButton)) return;
    // Not multiplied by the frame's time, as the movement is already a distance: 10 pixels at 0.2
    // give 2 units.
    const stage::Vector2 moved = input.pointerMovement() * moveSpeed;
    object()->setPosition(object()->position() + stage::Vector3{moved.x, moved.y, 0});
}

} // namespace diagnostics
