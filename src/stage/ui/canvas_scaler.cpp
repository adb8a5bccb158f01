/*
 * Turns the screen's size or density into a canvas scale, by one of three modes. Nothing is cached
 * here: factor() asks the screen at each call, and a changed value makes the canvas of the same
 * object fit itself anew.
 */
#include "stage/ui/canvas_scaler.h"
#include "stage/device/platform.h"
#include "stage/ui/canvas.h"
#include <algorithm>

namespace stage {

namespace {

float unitsPerInch(PhysicalUnit unit) {
    constexpr float all[] = {2.54f, 25.4f, 1, 72, 6};
    return std::size_t(unit) < std::size(all) ? all[std::size_t(unit)] : 1;
}

} // namespace

void CanvasScaler::changed() {
    if (const auto canvas = object() ? object()->component<Canvas>() : nullptr) canvas->fit();
}

float CanvasScaler::factor() const {
    const auto& [mode, scaleFactor, referenceResolution, screenMatch, matchWidthOrHeight, physicalUnit, fallbackDpi,
                 defaultSpriteDpi, referencePixelsPerUnit, dynamicPixelsPerUnit] = m_values;
    const Screen& screen = platform().screen;
    const Vector2 size{float(screen.size().x), float(screen.size().y)};
    float factor = scaleFactor;
    if (mode == ScaleMode::screenSize) {
        const Vector2 part = size / referenceResolution;
        switch (screenMatch) {
        case ScreenMatch::expand:
            factor = std::min(part.x, part.y);
            break;
        case ScreenMatch::shrink:
            factor = std::max(part.x, part.y);
            break;
        default:
            // A weighted geometric mean: parts of 2 and 1 with a match of 0.5 give about 1.41.
            factor = std::pow(part.x, 1 - matchWidthOrHeight) * std::pow(part.y, matchWidthOrHeight);
        }
    } else if (mode == ScaleMode::physicalSize) {
        // At 96 dots per inch, a scale of 1 and 72 points to the inch, a unit is 1.33 pixels.
        factor = (screen.dpi() > 0 ? screen.dpi() : fallbackDpi) * screen.scale() / unitsPerInch(physicalUnit);
    }
    // NaN fails both comparisons, so it ends as 1 too.
    return factor > 0 && factor < infinity ? factor : 1;
}

float CanvasScaler::referencePixelsPerUnit() const {
    if (m_values.mode != ScaleMode::physicalSize) return m_values.referencePixelsPerUnit;
    // With the defaults and points: 100 * 72 / 96 = 75.
    return m_values.referencePixelsPerUnit * unitsPerInch(m_values.physicalUnit) / m_values.defaultSpriteDpi;
}

} // namespace stage
