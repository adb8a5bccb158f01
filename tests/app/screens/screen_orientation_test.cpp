/*
 * Checks which way the screen lies and which turns it allows, as the hub, a game and the phone's
 * rotation lock ask for it. The controller is driven through its setters while the screen is held
 * in some direction, and a host object answers for the display's rotation. Some effects come at
 * once and others only with the next frames, so the steps between the checks are part of what is
 * tested.
 */
#include "app/screens/screen_orientation_controller.h"
#include "stage/device/host_shell.h"
#include "stage/device/platform.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>

namespace {

using app::ScreenOrientationController;
using host::eScreenOrientation;
using stage::Orientation;
using testing::ElementsAre;
using testing::HasSubstr;
using Turns = stage::Screen::Turns;

// Directions that are not named stay false, so these sets allow nothing else.
constexpr Turns upright{.portrait = true}, wide{.landscapeLeft = true, .landscapeRight = true};

class ScreenOrientation : public AppTest {
protected:
    ScreenOrientation() {
        // Reads the member anew at each call, so a test steers the next answer by changing
        // rotation.
        helper->methods["getDeviceOrientation"] = [this](const auto&) { return stage::Value(rotation); };
        // Has to be registered before the controller first looks for the class, which is why the
        // fixture does it in its constructor.
        platform.hostShell->classes["com.tamsor.development.orvellibrary.ScreenOrientationHelper"] = helper;
    }

    ScreenOrientationController& controller() { return *ScreenOrientationController::Instance(); }
    // The player turns the phone; whether the screen follows depends on mayTurnTo.
    void turn(Orientation held) {
        platform.screen.hold(held);
        step();
    }

    LogRecorder log;
    std::int32_t rotation = 0; // quarter turns of the display
    const std::shared_ptr<stage::HostObject> helper = std::make_shared<stage::HostObject>();
    stage::Screen& screen = platform.screen;
};

TEST_F(ScreenOrientation, TurnsForAGameAndBack) {
    // Fetched for its effect: the first use creates the controller, which puts the screen upright.
    controller();
    EXPECT_EQ(screen.orientation(), Orientation::portrait) << "from the first use on";
    turn(Orientation::landscapeLeft);
    EXPECT_EQ(screen.size(), stage::Int2(720, 1280)) << "the hub stays upright";

    // The display reports one quarter turn, from which landscapeRight follows below.
    rotation = 1;
    controller().SetLandscapeOrientation();
    EXPECT_EQ(screen.orientation(), Orientation::landscapeRight);
    EXPECT_EQ(screen.size(), stage::Int2(720, 1280)) << "not within a frame";
    step();
    EXPECT_EQ(screen.size(), stage::Int2(1280, 720));
    // Both lying directions are allowed only after the step; first the screen is put into one of
    // them.
    EXPECT_EQ(screen.mayTurnTo, wide);
    turn(Orientation::portrait);
    EXPECT_EQ(screen.orientation(), Orientation::landscapeRight) << "a game stays wide";
    turn(Orientation::landscapeLeft);
    EXPECT_EQ(screen.orientation(), Orientation::landscapeLeft);
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("orientation right.")));

    helper->methods.clear(); // nobody is asked when it lies already
    controller().SetLandscapeOrientation();
    // Until the frame ends no turn is allowed at all, so the direction just set cannot be lost.
    EXPECT_EQ(screen.mayTurnTo, Turns());
    // What the game wanted at the frame's end is of no matter any more.
    controller().SetPortraitOrientation();
    // The landscape call above still had its second half to come. Had it not been dropped, this
    // step would allow wide turns and the screen would follow the phone.
    turn(Orientation::landscapeRight);
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    EXPECT_EQ(screen.mayTurnTo, upright);
    EXPECT_EQ(log.lines.size(), 1u);

    // The screen is upright now, so the shell is asked; without its method the controller falls
    // back to landscapeLeft.
    controller().SetLandscapeOrientation(); // and the shell fails
    EXPECT_EQ(screen.orientation(), Orientation::landscapeLeft);
    EXPECT_THAT(log.lines.back(), HasSubstr("orientation left."));
}

TEST_F(ScreenOrientation, IsWhatTheGameAsksFor) {
    platform.facts.platform = stage::PlatformKind::desktop;
    const struct {
        eScreenOrientation wanted;
        // The first is expected right after the call, the second after three frames.
        Orientation now, held;
        Turns turns;
    } cases[]{
        {eScreenOrientation::kLandscapeRight, Orientation::landscapeRight, Orientation::landscapeRight, {}},
        {eScreenOrientation(2), Orientation::landscapeRight, Orientation::landscapeRight, {}},
        {eScreenOrientation::kSensor,
         Orientation::landscapeRight,
         Orientation::portraitUpsideDown,
         {true, true, true, true}},
        {eScreenOrientation::kPortrait, Orientation::portrait, Orientation::portrait, upright},
        {eScreenOrientation::kLandscapeLeft, Orientation::landscapeLeft, Orientation::landscapeLeft, {}},
        {eScreenOrientation::kPortrait, Orientation::portrait, Orientation::portrait, upright},
        {eScreenOrientation::kLandscapeSensor, Orientation::landscapeLeft, Orientation::landscapeLeft, wide},
    };
    // Held upside down throughout, so only the mode that allows all four directions ends there;
    // the others have to resist it.
    screen.hold(Orientation::portraitUpsideDown);
    controller();
    // The cases build on one another: kSensor, for instance, starts in the landscapeRight that the
    // case before has left.
    for (const auto& [wanted, now, later, turns] : cases) {
        SCOPED_TRACE(int(wanted));
        controller().SetScreenOrientation(wanted);
        EXPECT_EQ(controller().ScreenOrientationMode(), wanted);
        EXPECT_EQ(screen.orientation(), now);
        step(3);
        EXPECT_EQ(screen.orientation(), later);
        EXPECT_EQ(screen.mayTurnTo, turns);
    }
}

// The lock is read when the player comes back.
TEST_F(ScreenOrientation, FollowsTheLock) {
    using stage::PlatformKind;
    // Losing the focus and getting it back is what makes the controller read the lock, here for
    // the platform given.
    const auto comeBack = [&](PlatformKind kind) {
        platform.facts.platform = kind;
        for (const bool focused : {false, true}) app.setFocused(focused);
        step();
    };
    controller().SetLandscapeOrientation();
    step(2);
    comeBack(PlatformKind::iOS);
    // Here the return leaves only the direction the screen already has, so the turn that follows
    // changes nothing.
    EXPECT_EQ(screen.mayTurnTo, Turns{.landscapeLeft = true});
    turn(Orientation::landscapeRight);
    EXPECT_EQ(screen.orientation(), Orientation::landscapeLeft);
    comeBack(PlatformKind::android);
    step();
    // Now both lying directions are allowed again, and the screen goes over to the side on which
    // the phone has been held since the turn above.
    EXPECT_EQ(screen.orientation(), Orientation::landscapeRight);

    controller().SetAutoRotation();
    // A state the controller would not choose itself, to show that the return sets the turns anew
    // and brings the screen upright.
    screen.mayTurnTo = {.portraitUpsideDown = true};
    comeBack(PlatformKind::iOS);
    EXPECT_EQ(screen.orientation(), Orientation::portrait);
    EXPECT_EQ(screen.mayTurnTo, upright);
}

} // namespace
