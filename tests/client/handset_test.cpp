// What the client hears of the phone in the player's hands.
#include "app/screens/screen_orientation_helper.h"
#include "hub.h"
#include "ui/notch_screen_manager.h"
#include "ui/sandbox/ui_runtime.h"

namespace {

using stage::Orientation;

// The notch is added once Hub's constructor has made the phone, and before any game is entered, so
// the first picture of a game already has to make room for it.
class HandsetTest : public Hub {
protected:
    HandsetTest() { guest->phone->handset->addNotch(); }

    // Degrees add to how the phone is held already. The steps leave time for the picture to
    // follow.
    void turn(float degrees) {
        guest->phone->handset->turn(degrees);
        step(30);
    }
    stage::Screen& screen = platform.screen;
    const int notch = 14; // pixels
};

TEST_F(HandsetTest, TheNotchTurnsWithThePhone) {
    const auto inset = [] { return ui::NotchScreenManager::Instance()->safeInset(); };
    // Corner 0 is the lower left, corner 2 the upper right: the page has to fill the safe area's
    // width exactly, neither under the notch nor short of it.
    const auto pageIsClear = [this] {
        const auto page = ui::UiRuntime::Instance()->UiScreenRoot->child(0)->child(0);
        const auto corners = page->component<stage::RectTransform>()->worldCorners();
        const stage::Rect safe = screen.safeArea();
        EXPECT_EQ(corners[0].x, safe.x);
        EXPECT_EQ(corners[2].x, safe.max().x);
    };
    ASSERT_EQ(enter("kiosk"), "");
    turn(0); // he turns it with the picture
    pageIsClear();
    EXPECT_EQ(screen.orientation(), Orientation::landscapeLeft);
    // The notch is on the right: 320 - 14 leaves 306 pixels, starting at 0.
    EXPECT_EQ(screen.safeArea(), stage::Rect(0, 0, 320 - float(notch), 180));
    EXPECT_EQ(inset(), (ui::NotchSafeInset{.right = notch}));
    EXPECT_EQ(app::ScreenOrientationHelper::deviceOrientation(), Orientation::landscapeLeft);

    turn(40);
    EXPECT_EQ(screen.orientation(), Orientation::landscapeLeft) << "he only tilts it";
    // 40 and 140 make half a turn. The phone is turned without turn(), whose 30 steps would hide a
    // frame in which the screen has changed but the page has not.
    guest->phone->handset->turn(140);
    EXPECT_TRUE(stepUntil([this] { return screen.orientation() == Orientation::landscapeRight; }, 30));
    pageIsClear(); // in the same frame
    EXPECT_EQ(inset(), (ui::NotchSafeInset{.left = notch}));
    EXPECT_EQ(ui::NotchScreenManager::Instance()->displayRotation(), 1);
    leave();
    step(30);
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    EXPECT_EQ(inset(), (ui::NotchSafeInset{.top = notch}));
    EXPECT_EQ(app::ScreenOrientationHelper::deviceOrientation(), Orientation::portrait);
}

TEST_F(HandsetTest, GamesFeelHowItIsHeld) {
    const stage::Gyroscope& felt = platform.input.gyroscope;
    ASSERT_EQ(enter("regatta"), "");
    // Gives the sideways part of gravity, after checking that the whole has length 1 and points
    // away from the player's face.
    const auto gravity = [&](float degrees) {
        turn(degrees);
        EXPECT_NEAR(length(felt.gravity), 1, 1e-5f);
        EXPECT_LT(felt.gravity.z, 0) << "he looks down on it";
        return felt.gravity.x;
    };
    EXPECT_NEAR(gravity(0), 0, 1e-5f);
    EXPECT_LT(felt.gravity.y, -0.5f);
    // Half of gravity would go sideways if the phone stood upright, as the sine of 30 degrees is
    // 0.5. It leans back, which leaves less, hence 0.3.
    EXPECT_GT(gravity(-30), 0.3f) << "its right side is lower";
    // -30 and 210 make 180: the phone is upside down, the picture has turned with it, and nothing
    // pulls sideways.
    EXPECT_NEAR(gravity(210), 0, 1e-5f) << "the picture stands upright again";
    EXPECT_LT(felt.gravity.y, -0.5f);
    leave();
    EXPECT_EQ(enter("maze"), "");
    step(2);
    // The game before had it switched on, so leaving has to switch it off.
    EXPECT_FALSE(felt.enabled) << "this one does not ask for it";
}

TEST_F(HandsetTest, SomeGamesStandUpright) {
    ASSERT_EQ(enter("maze"), "");
    step(2);
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    // A quarter turn, which this game ignores but the phone remembers: the next game, a wide one,
    // opens the way he holds it now.
    turn(90);
    EXPECT_EQ(screen.size(), stage::Int2(180, 320)) << "however it is held";
    leave();
    EXPECT_EQ(enter("windmill"), "");
    EXPECT_EQ(screen.size(), stage::Int2(320, 180));
    EXPECT_EQ(screen.orientation(), Orientation::landscapeRight) << "he has held it so since then";
}

} // namespace
