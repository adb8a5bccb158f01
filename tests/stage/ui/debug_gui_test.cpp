/*
 * Draws text through the debug GUI and looks for it on a captured screen. Each test swaps the
 * function that draws, steps a frame and measures the box around everything bright on black, so
 * places are checked by pixels. For an area, the rectangles its labels return are checked as well.
 */
#include "stage/ui/debug_gui.h"
#include "support/picture.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

namespace {

class DebugGuiTest : public UiOn<PictureTest> {
protected:
    DebugGuiTest() {
        camera->clear = CameraClear::color;
        camera->background = Color::black;
        debugGui().drawing.add({this, &DebugGuiTest::draw});
    }
    void draw(DebugGui& gui) { write(gui); }

    // What is bright, from the upper left corner.
    Rect seen() {
        step();
        const auto picture = captureScreen();
        Vector2 min{infinity, infinity}, max{-infinity, -infinity};
        // The picture counts its rows from below and the GUI from above, hence 99 - y on a screen
        // 100 high.
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 200; ++x)
                if (picture->pixel(x, 99 - y).g > 0.5f) {
                    min = stage::min(min, {float(x), float(y)});
                    max = stage::max(max, {float(x) + 1, float(y) + 1});
                }
        // With nothing bright the width is -infinity - infinity, so an empty screen shows as a
        // negative width.
        return {min.x, min.y, max.x - min.x, max.y - min.y};
    }

    std::function<void(DebugGui&)> write;
};

TEST_F(DebugGuiTest, DrawsForOneFrameFromTheUpperLeft) {
    write = [](DebugGui& gui) { gui.label({20, 10, 100, 30}, "<color=#00ff00>I</color>", {.size = 30}); };
    const Rect letter = seen();
    EXPECT_TRUE(Rect(20, 10, 20, 35).contains(letter.min()));
    EXPECT_GT(letter.height, letter.width * 3);
    write = [](DebugGui& gui) { gui.label({20, 10, 100, 30}, "I", {.size = 30, .anchor = TextAnchor::lowerRight}); };
    EXPECT_GT(seen().x, 100);
    write = [](DebugGui&) {};
    EXPECT_LT(seen().width, 0);
}

TEST_F(DebugGuiTest, PutsLabelsOfAnAreaBelowEachOther) {
    Rect first, second;
    write = [&](DebugGui& gui) {
        gui.beginArea({50, 20, 140, 75}, "");
        first = gui.label("a\nb", {.size = 10});
        second = gui.label("", {.size = 10});
        gui.label({100, first.y, 20, 10}, "I", {.size = 10});
        gui.endArea();
    };
    // The returned rectangles count from the corner of the area, so its 50 and 20 are added.
    const Rect all = seen();
    EXPECT_GE(first.height, 20);
    EXPECT_EQ(second.y, first.max().y);
    EXPECT_GE(all.x, 50 + first.x);
    EXPECT_GE(all.max().x, 150);
    EXPECT_GE(all.y, 20 + first.y);
}

} // namespace
