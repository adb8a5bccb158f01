/*
 * Governs which way the screen stands through two values of the platform's screen: the turns it
 * may make and the orientation itself. Fixed orientations pass through hold, which first stops any
 * routine still waiting. Automatic rotation comes later, from LandscapeAutoRotation at the end of
 * the frame or from a flag that onUpdate consumes. When the app regains focus, onFocus compares
 * the lock state with the one last seen and adapts both values if it differs.
 */
#include "app/screens/screen_orientation_controller.h"
#include "app/screens/screen_orientation_helper.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace app {

using host::eScreenOrientation;
using stage::Orientation;

namespace {

using Turns = stage::Screen::Turns;

stage::Screen& screen() { return stage::platform().screen; }

bool isLandscape(Orientation orientation) {
    return orientation == Orientation::landscapeLeft || orientation == Orientation::landscapeRight;
}

} // namespace

// Without stopAll, a LandscapeAutoRotation still waiting for the end of the frame would reopen
// both landscape turns and set automatic over a portrait just asked for.
void ScreenOrientationController::hold(Orientation orientation, const Turns& mayTurnTo) {
    stopAll(); // what was to follow on the former turn
    screen().mayTurnTo = mayTurnTo;
    screen().setOrientation(orientation);
}

void ScreenOrientationController::SetPortraitOrientation() { hold(Orientation::portrait, {.portrait = true}); }

void ScreenOrientationController::SetLandscapeOrientation() {
    // If the screen already lies on its side, hold is skipped, so turns left over from portrait
    // have to be cleared here.
    screen().mayTurnTo = {};
    if (!isLandscape(screen().orientation())) {
        // Only ROTATION_90 leads to the right; upright, upside down and unknown all end on the
        // left.
        const bool right = ScreenOrientationHelper::deviceOrientation() == Orientation::landscapeRight;
        stage::log(right ? "orientation right." : "orientation left.");
        hold(right ? Orientation::landscapeRight : Orientation::landscapeLeft,
             {.landscapeLeft = true, .landscapeRight = true});
    }
    // Has to come after hold, whose stopAll would otherwise end this routine too.
    if (!ScreenOrientationHelper::isRotationLocked()) run(LandscapeAutoRotation());
}

stage::Routine<> ScreenOrientationController::LandscapeAutoRotation() {
    co_await stage::endOfFrame();
    screen().mayTurnTo.landscapeLeft = screen().mayTurnTo.landscapeRight = true;
    screen().setOrientation(Orientation::automatic);
}

void ScreenOrientationController::SetAutoRotation() {
    screen().mayTurnTo = {true, true, true, true};
    switchToAutoRotation = !ScreenOrientationHelper::isRotationLocked();
}

void ScreenOrientationController::SetScreenOrientation(eScreenOrientation orientation) {
    screenOrientation = orientation;
    switch (orientation) {
    case eScreenOrientation::kPortrait:
        return SetPortraitOrientation();
    case eScreenOrientation::kLandscapeLeft:
        // With no turn permitted, neither branch of onFocus applies, so a fixed side survives a
        // change of the lock.
        return hold(Orientation::landscapeLeft, {});
    case eScreenOrientation::kLandscapeRight:
        return hold(Orientation::landscapeRight, {});
    case eScreenOrientation::kLandscapeSensor:
        return SetLandscapeOrientation();
    case eScreenOrientation::kSensor:
        return SetAutoRotation();
    }
}

void ScreenOrientationController::onStart() { isRotationLocked = ScreenOrientationHelper::isRotationLocked(); }

void ScreenOrientationController::onUpdate() {
    if (std::exchange(switchToAutoRotation, false)) screen().setOrientation(Orientation::automatic);
}

// The player may have locked or released the screen while he was away.
void ScreenOrientationController::onFocus(bool focused) {
    const bool locked = ScreenOrientationHelper::isRotationLocked();
    // On losing focus the exchange is not reached, so the old lock state is kept for comparison on
    // return.
    if (!focused || std::exchange(isRotationLocked, locked) == locked) return;
    Turns& turns = screen().mayTurnTo;
    if (turns.landscapeLeft || turns.landscapeRight) {
        turns.landscapeLeft = true;
        turns.landscapeRight = !locked;
        screen().setOrientation(locked ? Orientation::landscapeLeft : Orientation::automatic);
    } else if (locked && (turns.portrait || turns.portraitUpsideDown)) {
        turns.portrait = true;
        turns.portraitUpsideDown = false;
        screen().setOrientation(Orientation::portrait);
    }
}

} // namespace app
