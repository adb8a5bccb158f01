// Lets safe paddings go by what the host shell says of the screen, once it has said something.
#pragma once
#include "stage/core/maths.h"
#include <tuple>

namespace ui {

struct SafePaddingPatch {
    // In the shell's pixels, measured from below.
    stage::Rect notchSafeArea, appSafeArea;
    float deviceWidth = 0, deviceHeight = 0;

    static SafePaddingPatch& ofApp();
    void ReceiveNotchSafeAreaFromApp(const stage::Rect& area, float width, float height);
    void ReceiveAppSafeAreaFromApp(const stage::Rect& area);

    // In pixels of the screen. Areas that have nothing in common give a negative size. Layouts ask for it again and
    // again: it is worked out, and logged, when something has changed.
    stage::Rect GetSafeAreaFromAppOverall();
    float CalculateScale() const;
    stage::Rect GetMinimalSafeArea() const;

private:
    // The answer, and what it was made of.
    using Known = std::tuple<int, int, stage::Rect, stage::Rect, float, float>;
    Known m_from{};
    stage::Rect m_safeArea;
};

} // namespace ui
