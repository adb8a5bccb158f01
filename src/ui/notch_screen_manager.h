// What notch and rounded corners take from the screen, and how the display is turned, as the host shell says.
#pragma once
#include "foundation/singleton.h"
#include "stage/core/describe.h"
#include "stage/core/event.h"
#include "stage/core/value.h"
#include <array>

namespace kestrevan::sandbox::fb::async {
struct sNotchSafeArea;
}

namespace ui {

// Pixels of the device, from each edge.
struct NotchSafeInset {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const NotchSafeInset&) const = default;
    DESCRIBE(NotchSafeInset, left, top, right, bottom)
};

class NotchScreenManager : public foundation::BehaviourSingleton<NotchScreenManager> {
public:
    enum eOrientation { kPortrait = 1, kLandscapeLeft = 2, kPortraitReverse = 4, kLandscapeRight = 8 };
    // A quarter turn for each; any other number stands upright.
    static eOrientation ConvertToOrientation(int rotation);
    static int ConvertOrientationToRotation(eOrientation orientation);
    // The edges of a screen that is turned so.
    static NotchSafeInset turned(const NotchSafeInset& inset, int rotation);

    const NotchSafeInset& safeInset() const { return mNotchSafeInset; }
    eOrientation orientation() const { return mOrientation; }
    int displayRotation() const { return mRotation; }
    stage::Event<const NotchSafeInset&> onNotchSafeInsetChanged;

    // For canvases: left and lower, right and upper edge.
    stage::Vector2 SceenNotchMin() const { return {screenNotchSize.x, screenNotchSize.y}; }
    stage::Vector2 SceenNotchMax() const { return {screenNotchSize.z, screenNotchSize.w}; }
    // For the engine: left, lower, right, upper edge, and whether they are news. Reading takes the news.
    bool ScreenNotchSizeUpdate() const { return screenNotchSizeUpdate; }
    stage::Vector4 ScreenNotchSize();

    // The host shell calls these by name. What cannot be read changes nothing.
    void OnNotchSizeChanged(const std::string& json);
    void OnOrientationChanged(const std::string& rotation);
    // As the engine tells it.
    void OnNotch(const kestrevan::sandbox::fb::async::sNotchSafeArea& area);

protected:
    void OnInitialize() override { object()->staysLoaded = true; }

private:
    bool setInset(const NotchSafeInset& inset); // whether that is news
    void updateScreenNotch(const NotchSafeInset& inset);

    NotchSafeInset mNotchSafeInset;
    stage::Vector4 screenNotchSize; // never goes back to all zeros
    bool screenNotchSizeUpdate = false;
    eOrientation mOrientation = kPortrait;
    int mRotation = 0;

    DESCRIBE(NotchScreenManager, operation(OnNotchSizeChanged), operation(OnOrientationChanged))
};

} // namespace ui
