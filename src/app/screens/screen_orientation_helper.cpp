/*
 * Asks the Android host shell for the display's rotation and translates it into an orientation; on
 * other platforms the rotation counts as ROTATION_0, that is portrait.
 */
#include "app/screens/screen_orientation_helper.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"

namespace app::ScreenOrientationHelper {

using stage::Orientation;
using stage::PlatformKind;

// Decided by the platform alone: true on iOS, false elsewhere.
bool isRotationLocked() { return stage::platform().facts.platform == PlatformKind::iOS; }

int getDeviceOrientation() {
    int rotation = ROTATION_0;
    if (stage::platform().facts.platform != PlatformKind::android) return rotation;
    stage::guard("the device's orientation", [&] {
        // Until the call has delivered a number, rotation stays ROTATION_0.
        rotation = int(stage::platform().hostShell->find(CLASS_NAME)->call("getDeviceOrientation").toWhole());
    });
    return rotation;
}

Orientation deviceOrientation() {
    switch (getDeviceOrientation()) {
    case ROTATION_0:
        return Orientation::portrait;
    case ROTATION_90:
        return Orientation::landscapeRight;
    case ROTATION_180:
        return Orientation::portraitUpsideDown;
    case ROTATION_270:
        return Orientation::landscapeLeft;
    // A number outside 0 to 3 gives none.
    default:
        return Orientation::none;
    }
}

} // namespace app::ScreenOrientationHelper
