// Turns the screen: the hub stands upright, games lie on their side or say otherwise. Nobody else does.
#pragma once
#include "foundation/singleton.h"
#include "host/sandbox_events.h"
#include "stage/device/screen.h"

namespace app {

class ScreenOrientationController : public foundation::BehaviourSingleton<ScreenOrientationController> {
public:
    void SetPortraitOrientation();
    // On the side on which the device lies, which it may change.
    void SetLandscapeOrientation();
    // From the next frame on, unless the player has locked the screen.
    void SetAutoRotation();
    // As a game wants it.
    void SetScreenOrientation(host::eScreenOrientation orientation);
    host::eScreenOrientation ScreenOrientationMode() const { return screenOrientation; }

    host::eScreenOrientation screenOrientation = host::eScreenOrientation::kLandscapeSensor; // wanted last
    bool switchToAutoRotation = false;                                                       // in the next frame
    bool isRotationLocked = false;                                                           // as far as we know

    void onStart() override;
    void onUpdate() override;
    void onFocus(bool focused) override;

protected:
    void OnInitialize() override { SetPortraitOrientation(); }

private:
    void hold(stage::Orientation orientation, const stage::Screen::Turns& mayTurnTo);
    stage::Routine<> LandscapeAutoRotation();
};

} // namespace app
