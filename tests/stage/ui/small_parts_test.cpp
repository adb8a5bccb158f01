// Safe areas and lines.
#include "stage/ui/canvas_scaler.h"
#include "stage/ui/line_graphic.h"
#include "stage/ui/safe_padding.h"
#include "support/print_maths.h"
#include "support/ui.h"

using namespace stage;

TEST_F(UiTest, safePaddingKeepsClearOfTheNotch) {
    canvas->object()->add<CanvasScaler>()->set(&CanvasScalerValues::scaleFactor, 2); // 100 x 50 units
    // In pixels this spans 20 to 200 across and 10 to 96 up. At scale 2 the insets are 10 units
    // left, 5 below, 2 above and none on the right.
    SafePadding::safeArea() = [] { return Rect{20, 10, 180, 86}; };                  // of 200 x 100 pixels
    const auto padding = newObject("padded", canvas->object())->add<SafePadding>();
    constexpr auto on = EdgeMode::on, balanced = EdgeMode::balanced, off = EdgeMode::off;
    struct Case {
        const char* name;
        SafePaddingValues values;
        Rect expected; // on the canvas
    };
    // Balanced gives both sides of an axis the larger inset: 10 left and right leaves a width of
    // 80, 5 above and below a height of 40. Half the influence halves the insets to 5, 2.5 and 1,
    // hence 100 - 5 = 95 and 50 - 2.5 - 1 = 46.5. The portrait values hold on this wide screen
    // too, until the orientation is dual.
    const Case cases[] = {
        {"all on", {}, {10, 5, 90, 43}},
        {"balanced", {.portrait = {balanced, balanced, balanced, balanced}}, {10, 5, 80, 40}},
        {"left off", {.portrait = {off, on, off, on}}, {0, 5, 100, 45}},
        {"landscape", {.orientation = SafeOrientation::dual, .landscape = {off, off, off, off}}, {0, 0, 100, 50}},
        {"half", {.influence = 0.5f}, {5, 2.5f, 95, 46.5f}},
        {"flipped", {.flip = true}, {0, 2, 100, 48}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        // Assigns just the part that holds the values; each case replaces all of them, so none is
        // left from the case before.
        static_cast<SafePaddingValues&>(*padding) = c.values;
        padding->update();
        const auto corners = padding->rect().worldCorners();
        // Corners 0 and 2 are the lower left and upper right in pixels; halving them gives canvas
        // units.
        EXPECT_EQ(corners[0].xy() / 2, c.expected.min());
        EXPECT_EQ(corners[2].xy() / 2, c.expected.max());
    }
}

TEST_F(UiTest, safePaddingFollowsTheNotchWhenThePhoneIsTurnedHalfAround) {
    const auto padding = newObject("padded", canvas->object())->add<SafePadding>();
    const auto place = [&](Orientation orientation) {
        platform.screen.setOrientation(orientation);
        step();
        return std::pair(padding->rect().worldCorners()[0].x, padding->rect().worldCorners()[2].x);
    };
    // The same 20 pixels of the phone lie on the left in one orientation and on the right in the
    // other.
    platform.screen.setHidden(0, 0, 0, 20);
    EXPECT_EQ(place(Orientation::landscapeRight), std::pair(20.0f, 200.0f));
    EXPECT_EQ(place(Orientation::landscapeLeft), std::pair(0.0f, 180.0f));
}

TEST_F(UiTest, linesMeetAtTheirCorners) {
    const auto line = newObject("line", canvas->object())->add<LineGraphic>();
    line->setThickness(2);
    const auto places = [&] {
        std::vector<Vector2> places;
        for (const UiVertex& vertex : line->mesh().stream()) places.push_back(vertex.position.xy());
        return places;
    };
    const auto has = [](const std::vector<Vector2>& places, Vector2 place) {
        return std::count(places.begin(), places.end(), place);
    };
    line->setPoints({{0, 0}, {10, 0}, {10, 10}});
    // Two lines of six vertices each; the corner adds none, as both lines are stretched or cut to
    // meet there.
    EXPECT_EQ(places().size(), 12u);
    // Half the thickness is 1, so the edges cross at (9, 1) inside and (11, -1) outside, and both
    // lines must have a vertex at each.
    EXPECT_GE(has(places(), {9, 1}), 2) << "inside of the corner";
    EXPECT_GE(has(places(), {11, -1}), 2);
    // Points are taken in pairs here, so the first line ends square at (10, 1) instead of being
    // cut back to (9, 1).
    line->setSegments({{0, 0}, {10, 0}, {10, 10}, {10, 20}, {5, 5}});
    EXPECT_EQ(places().size(), 12u) << "the last one has no partner";
    EXPECT_GE(has(places(), {10, 1}), 1);
    // One point makes no line.
    line->setPoints({{3, 3}});
    EXPECT_TRUE(places().empty());
}
