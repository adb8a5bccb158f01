/*
 * Checks a Screen's size, orientation and safe area when the client asks for a change or the phone
 * is turned. A new size or safe area shows only after advance(), so all code within one frame
 * works with the same measures.
 */
#include "stage/device/screen.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>

using namespace stage;

TEST(Screen, TurnsOnRequestAndWithThePhone) {
    Screen screen({1280, 720});
    screen.setOrientation(Orientation::portrait);
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    EXPECT_EQ(screen.size(), Int2(1280, 720)) << "the size stands still within a frame";
    screen.advance();
    EXPECT_EQ(screen.size(), Int2(720, 1280));

    // The phone is turned, but a fixed orientation was asked for, so the picture stays. The turn
    // is remembered and takes effect once the orientation is automatic and that side is allowed.
    screen.hold(Orientation::landscapeRight);
    screen.advance();
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    screen.mayTurnTo = {.landscapeLeft = true};
    screen.setOrientation(Orientation::automatic);
    screen.advance();
    EXPECT_EQ(screen.orientation(), Orientation::portrait) << "that side is not allowed";
    screen.mayTurnTo.landscapeRight = true;
    screen.advance();
    EXPECT_EQ(screen.orientation(), Orientation::landscapeRight);
    EXPECT_EQ(screen.size(), Int2(1280, 720));
}

TEST(Screen, DrawsWithFewerPixelsFromTheNextFrameOn) {
    Screen screen({1000, 500});
    screen.setHidden(20, 0, 0, 100);
    screen.advance();
    // 100 of the width and 20 of the height are hidden. At half scale the safe area shrinks along
    // with the size, to 450 by 240.
    EXPECT_EQ(screen.safeArea(), Rect(0, 0, 900, 480));
    screen.setScale(0.5f);
    EXPECT_EQ(screen.safeArea(), Rect(0, 0, 900, 480));
    screen.advance();
    EXPECT_EQ(screen.size(), Int2(500, 250));
    EXPECT_EQ(screen.scale(), 0.5f);
    EXPECT_EQ(screen.safeArea(), Rect(0, 0, 450, 240));
    screen.setDpi(-1);
    // A negative density becomes 0.
    EXPECT_EQ(screen.dpi(), 0);
}

TEST(Screen, ItsNotchTurnsWithIt) {
    Screen screen({1000, 500});
    // The borders are given for upright portrait, as left, lower, right and upper. There x is 1, y
    // is 2, the width 500 - 1 - 3 = 496 and the height 1000 - 2 - 80 = 918. In landscapeRight the
    // notch lies on the left, so x becomes 80.
    screen.setHidden(1, 2, 3, 80); // the notch is at the upper end
    const struct {
        Orientation orientation;
        Rect safe;
    } cases[] = {
        {Orientation::portrait, {1, 2, 496, 918}},
        {Orientation::landscapeRight, {80, 1, 918, 496}},
        {Orientation::portraitUpsideDown, {3, 80, 496, 918}},
        {Orientation::landscapeLeft, {2, 3, 918, 496}},
    };
    for (const auto& [orientation, safe] : cases) {
        const Rect before = screen.safeArea();
        screen.setOrientation(orientation);
        EXPECT_EQ(screen.safeArea(), before) << "it stands still within a frame";
        screen.advance();
        EXPECT_EQ(screen.safeArea(), safe) << int(orientation);
    }
}
