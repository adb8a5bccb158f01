// How many pixels make a unit on the canvas of the same object, unless that stands in the world.
#pragma once
#include "stage/ui/ui_component.h"

namespace stage {

enum class ScaleMode : std::int32_t { constantPixels, screenSize, physicalSize };
enum class ScreenMatch : std::int32_t { widthOrHeight, expand, shrink };
enum class PhysicalUnit : std::int32_t { centimeters, millimeters, inches, points, picas };

struct CanvasScalerValues {
    ScaleMode mode = ScaleMode::constantPixels;
    float scaleFactor = 1; // for constant pixels

    // By the screen's size, as a part of the reference.
    Vector2 referenceResolution{800, 600};
    ScreenMatch screenMatch = ScreenMatch::widthOrHeight;
    float matchWidthOrHeight = 0; // 0: the width counts, 1: the height

    // By the screen's dots per inch.
    PhysicalUnit physicalUnit = PhysicalUnit::points;
    float fallbackDpi = 96, defaultSpriteDpi = 96;

    float referencePixelsPerUnit = 100; // of sprites
    float dynamicPixelsPerUnit = 1;     // of text, in the world
};

class CanvasScaler : public UiComponent {
public:
    const CanvasScalerValues& values() const { return m_values; }
    // The canvas follows at once: set(&CanvasScalerValues::scaleFactor, 2).
    template <class T> void set(T CanvasScalerValues::* value, const std::type_identity_t<T>& to) {
        m_values.*value = to;
        changed();
    }
    float factor() const;
    // Pixels of sprites to a unit of the canvas: by their own density where units have a size in the hand.
    float referencePixelsPerUnit() const;

    void onEnable() override { changed(); }
    void onDisable() override { changed(); }

private:
    void changed();

    CanvasScalerValues m_values;

    DESCRIBE(CanvasScaler, m_values)
};

} // namespace stage
