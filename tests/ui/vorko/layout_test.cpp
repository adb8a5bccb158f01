/*
 * Checks the numbers that describe where elements lie: the answers to the engine's questions about
 * rectangles, the settings of layout groups, and the padding that keeps elements in the free area.
 * Most tests build widgets, show them and compare exact values, with the page measuring 400 by
 * 200. The free area comes in as a protocol message and reaches the element in the next step. The
 * last test and part of another call the conversion and the intersection directly.
 */
#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"
#include "stage/ui/layout_group.h"
#include "stage/ui/safe_padding.h"
#include "ui/vorko/safe_padding_patch.h"
#include "ui/vorko/ui_utils.h"
#include "vorko_test.h"

using namespace stage;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

TEST_F(VorkoTest, AnswersHowElementsLie) {
    auto& box = world.vorkoWidget("box", {30, 20}, {100, 50}).on(page());
    world.show();
    const auto& questions = call.sVorkoUIRectTransformComponent;
    // The first four are the edges seen from the parent's middle: 30 - 50 = -20, 20 - 25 = -5, 30
    // + 50 = 80 and 20 + 25 = 45. Position and size follow, then three ones.
    float layout[11]{};
    questions.mirelForceUpdateRectTransforms(caller, box.id(), layout);
    EXPECT_THAT(layout, ElementsAre(-20, -5, 80, 45, 30, 20, 100, 50, 1, 1, 1));
    // The position stays {30, 20}, but now it is the lower left corner that lies there. From the
    // page's middle at (200, 100) that gives (230, 120), and adding the size gives (330, 170).
    questions.mirel_set_pivot(caller, box.id(), {0, 0});
    float corners[12]{};
    questions.getLocalCornersFromMirel(caller, box.id(), corners);
    EXPECT_THAT(corners, ElementsAre(0, 0, 0, 0, 50, 0, 100, 50, 0, 100, 0, 0));
    questions.getWorldCornersFromMirel(caller, box.id(), corners);
    EXPECT_THAT(corners, ElementsAre(230, 120, 0, 230, 170, 0, 330, 170, 0, 330, 120, 0));

    // The list has no height of its own. The fitter takes the line's preferred 60, which spreads
    // to -30 and 30 around the middle.
    auto& list =
        world.vorkoWidget("list", {}, {100, 0})
            .on(box)
            .with(kType_sVorkoUIVerticalLayoutGroupComponent)
            .with(kType_sVorkoUIContentSizeFitterComponent, {{"__verticalFit", eVorkoUIFitMode::PreferredSize}});
    world.vorkoWidget("line").on(list).with(kType_sVorkoUILayoutElementComponent, {{"__preferredHeight", 60}});
    world.showLate(list);
    questions.getLocalCornersFromMirel(caller, list.id(), corners);
    EXPECT_THAT(corners, ElementsAre(-50, -30, 0, -50, 30, 0, 50, 30, 0, 50, -30, 0)) << "with the line on it";

    // The sevens show that an unknown id leaves the caller's buffer untouched and is only logged.
    std::ranges::fill(corners, 7);
    questions.getWorldCornersFromMirel(caller, 99, corners);
    EXPECT_THAT(corners, Each(7));
    EXPECT_THAT(log.lines, testing::Contains(HasSubstr("can't find RectTransform in mirel, id: 99")));
}

TEST_F(VorkoTest, SharesTheSettingsOfAllKindsOfLayouts) {
    // Gives either kind of layout the same two shared components, so that any difference comes
    // from the kind.
    const auto with = [&](eSandboxType kind) -> standin::Thing& {
        return world.vorkoWidget("list")
            .with(kind)
            .with(kType_sVorkoUILayoutGroupComponent, {{"__padding", sVector4{10.9f, -3.7f, 0.5f, 2}}})
            .with(kType_sVorkoUIHorizontalOrVerticalLayoutGroupComponent, {{"__spacing", 4}});
    };
    auto& column = with(kType_sVorkoUIVerticalLayoutGroupComponent);
    auto& grid = with(kType_sVorkoUIGridLayoutGroupComponent);
    world.show();
    // The vector holds top, right, bottom and left in that order. Fractions are cut towards zero:
    // 10.9 becomes 10, -3.7 becomes -3 and 0.5 becomes 0.
    const LayoutPadding padding{.left = 2, .right = -3, .top = 10, .bottom = 0};
    EXPECT_EQ(shown<VerticalLayout>(column)->padding(), padding);
    EXPECT_EQ(shown<GridLayout>(grid)->padding(), padding);
    EXPECT_EQ(shown<LineLayout>(column)->values().spacing, 4);

    call.sVorkoUIHorizontalOrVerticalLayoutGroupComponent.mirel_set_spacing(caller, column.id(), 6);
    // A grid is no line layout, so neither the spacing it was given at first nor this call may
    // change its own two-dimensional spacing.
    call.sVorkoUIHorizontalOrVerticalLayoutGroupComponent.mirel_set_spacing(caller, grid.id(), 6);
    EXPECT_EQ(shown<LineLayout>(column)->values().spacing, 6);
    EXPECT_EQ(shown<GridLayout>(grid)->values().spacing, Vector2());

    using Whole = std::numeric_limits<std::int32_t>;
    // Converting a float that does not fit an integer is undefined in C++, so NaN has to become 0
    // and values beyond the range the nearest limit.
    EXPECT_EQ(ui::UIUtils::ToRectOffset({std::nanf(""), 3e9f, -3e9f, 0}),
              (LayoutPadding{.left = 0, .right = Whole::max(), .top = 0, .bottom = Whole::min()}));
}

TEST_F(VorkoTest, KeepsElementsInTheAreaThatTheShellSaysIsFree) {
    auto& padded = world.vorkoWidget("padded").on(page()).with(kType_sVorkoUISafePaddingComponent,
                                                               {{"__enable", true}, {"__influence", 1}});
    auto& whole = world.vorkoWidget("whole").on(page()).with(kType_sVorkoUISafePaddingComponent);
    world.show();
    // Without `__enable` no component is made at all.
    EXPECT_FALSE(shown<SafePadding>(whole));
    step(); // it stands, and nothing else will lay it out
    const auto rect = shown<RectTransform>(padded);
    EXPECT_EQ(rect->size(), Vector2(400, 200));

    using namespace protocol;
    FlatBufferBuilder builder;
    // The shell counts 200 by 100 pixels where the page has 400 by 200. So 20 on the left becomes
    // 40, and the 10 left above 90 become 20 at the top.
    const auto message = finish(builder, CreatesNotchSafeArea(builder, 20, 0, 200, 90, 200, 100));
    FlatBufferApi::ReceiveFlatBuffer(message.data(), std::uint32_t(message.size()));
    step();
    EXPECT_EQ(rect->offsetMin(), Vector2(40, 0)) << "the shell's pixels are twice as large";
    EXPECT_EQ(rect->offsetMax(), Vector2(0, -20));
    log.lines.clear();
    shown<SafePadding>(padded)->update();
    EXPECT_THAT(log.lines, testing::IsEmpty()) << "nothing has changed";
}

TEST(SafePaddingPatch, TakesWhatBothAreasHaveInCommon) {
    ui::SafePaddingPatch patch;
    // As long as no notch area has been set, the app's area counts alone and is not cut down to
    // nothing.
    patch.appSafeArea = {50, 50, 100, 100};
    EXPECT_EQ(patch.GetMinimalSafeArea(), Rect(50, 50, 100, 100));
    patch.notchSafeArea = {0, 0, 100, 100};
    // The areas span 50 to 150 and 0 to 100 on both axes, so they share 50 to 100, which is 50
    // wide and high.
    EXPECT_EQ(patch.GetMinimalSafeArea(), Rect(50, 50, 50, 50));
}

} // namespace
