// Keeps an object clear of a notch and of round corners: it fills its parent but for what lies outside the safe area.
#pragma once
#include "stage/ui/layout.h"
#include <functional>

namespace stage {

// For one edge: its own inset, the larger one of both opposite edges, or none.
enum class EdgeMode : std::int32_t { on, balanced, off };
enum class SafeOrientation : std::int32_t { single, dual };

struct EdgeModes {
    EdgeMode left = EdgeMode::on, right = EdgeMode::on, top = EdgeMode::on, bottom = EdgeMode::on;

    DESCRIBE(EdgeModes, left, right, top, bottom)
};

// Changes show at the next update.
struct SafePaddingValues {
    SafeOrientation orientation = SafeOrientation::single;
    EdgeModes portrait{}, landscape{}; // the latter count only for `dual`, while the screen is wider than high
    float influence = 1;
    bool flip = false; // the right inset goes to the left, the upper one down

    DESCRIBE(SafePaddingValues, orientation, portrait, landscape, influence, flip)
};

class SafePadding : public UiComponent, public SafePaddingValues, public LayoutPart {
public:
    // Where the area comes from, in pixels from the lower left: the screen, unless somebody else knows better.
    static std::function<Rect()>& safeArea();

    // Also when it is enabled, resized or laid out, and when the area has changed: turned half around, the screen keeps
    // its size.
    void update();

    void onEnable() override { update(); }
    void onLateUpdate() override {
        if (safeArea()() != m_area) update();
    }
    void onRectChanged() override { update(); }
    LayoutPart* layoutPart() override { return this; }
    Arranges arranges() const override { return Arranges::itself; }
    void arrange(Axis) override { update(); }

private:
    Rect m_area; // as it was last

    DESCRIBE(SafePadding, base(SafePaddingValues))
};

} // namespace stage
