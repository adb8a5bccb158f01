/*
 * Takes the object's starting angles once, then advances its own copy and overwrites the object's
 * rotation at each update.
 */
#include "foundation/rotate.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace foundation {

void Rotate::onStart() { angle = object()->rotation().euler(); }

void Rotate::onUpdate() {
    angle.y += 100 * stage::platform().clock.delta;
    object()->setRotation(stage::Quaternion::euler(angle));
}

} // namespace foundation
