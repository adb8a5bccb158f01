// Lets safe paddings go by what the host shell says of the screen, once it has said something.
#pragma once
#include "stage/core/maths.h"

namespace ui {

struct SafePaddingPatch {
    // In the shell's pixels, measured from below.
    stage::Rect notchSafeArea, appSafeArea;
    float deviceWidth = 0, deviceHeight = 0;

    static SafePaddingPatch& ofApp();
    void ReceiveNotchSafeAreaFromApp(const stage::Rect& area, float width, float height);
    void ReceiveAppSafeAreaFromApp(const stage::Rect& area);

    // In pixels of the screen. Areas that have nothing in common give a negative size.
    stage::Rect GetSafeAreaFromAppOverall() const;
    float CalculateScale() const;
    stage::Rect GetMinimalSafeArea() const;
};

} // namespace ui
