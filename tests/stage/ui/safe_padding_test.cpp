/*
 * Puts one padding through its settings and compares the offsets its rectangle gets, calling
 * update by hand before each comparison, as no frame is stepped here.
 */
#include "stage/ui/safe_padding.h"
#include "support/ui.h"

using namespace stage;

namespace {

// On a screen of 200 x 100 whose left 20 and upper 10 pixels are hidden.
TEST_F(UiTest, SafePaddingInsetsEachEdgeAsItsModeSays) {
    SafePadding::safeArea() = [] { return Rect(20, 0, 180, 90); };
    const auto padding = newObject("padding", canvas->object())->add<SafePadding>();
    const auto lies = [&](Vector2 from, Vector2 to) {
        padding->update();
        EXPECT_EQ(padding->rect().offsetMin(), from);
        EXPECT_EQ(padding->rect().offsetMax(), to);
    };
    lies({20, 0}, {0, -10});
    padding->influence = 0.5f;
    lies({10, 0}, {0, -5});
    padding->influence = 1;
    padding->portraitOrDefault = {
        .left = EdgePadding::balanced, .right = EdgePadding::balanced, .top = EdgePadding::off};
    lies({20, 0}, {-20, 0});
    // The screen is wider than high, so the portrait set just changed no longer counts: left 20
    // and top 10 are back in full.
    padding->sets = PaddingSets::byOrientation;
    lies({20, 0}, {0, -10});
    padding->flip = true;
    lies({0, 10}, {0, 0});
}

} // namespace
