/*
 * Taps a button at chosen moments and counts how often the tool opens. Three taps must fall within
 * one second, and a tap that comes too late starts a new count.
 */
#include "diagnostics/quick_taps.h"
#include "support/ui.h"

namespace {

struct Opener : diagnostics::QuickTaps {
    int opened = 0;
    void Open() override { ++opened; }
};

TEST_F(UiTest, ThreeTapsWithinASecondOpenATool) {
    const auto button = image("button", {0, 0, 20, 20}, canvas->object())->object()->add<stage::Button>();
    const auto taps = button->object()->add<Opener>();
    taps->button = button;
    const auto tap = [&](double later) {
        // Rounds to whole frames, since time passes only in steps.
        step(int(later / frame + 0.5));
        button->clicked();
    };
    step();
    for (const double later : {0., 0.6, 0.6}) tap(later); // the second is over before the last
    EXPECT_EQ(taps->opened, 0);
    for (const double later : {0.2, 0.2}) tap(later); // which has begun the next
    EXPECT_EQ(taps->opened, 1);
    tap(0.1);
    EXPECT_EQ(taps->opened, 1);
}

} // namespace
