// How the device is held, as the host shell says.
#pragma once
#include "stage/device/screen.h"

namespace app::ScreenOrientationHelper {

inline constexpr const char* CLASS_NAME = "com.tamsor.development.orvellibrary.ScreenOrientationHelper"; // the shell's

// Quarter turns of the display. The notch manager's count the other way round.
inline constexpr int ROTATION_0 = 0, ROTATION_90 = 1, ROTATION_180 = 2, ROTATION_270 = 3;

// Whether the player wants the screen to stay as it is, whichever way he holds the device.
bool isRotationLocked();
int getDeviceOrientation();
stage::Orientation deviceOrientation();

} // namespace app::ScreenOrientationHelper
