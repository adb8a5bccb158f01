// The screen: how large it is and how it is held, and what the client wants of it.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include <array>

namespace stage {

// A phone that lies is named after the side of its lower end. Automatic: follows the way in which it is held.
enum class Orientation { none, portrait, portraitUpsideDown, landscapeLeft, landscapeRight, automatic };
// To the left, from upright on: 0 to 3.
int quarterTurns(Orientation orientation);

class Screen {
public:
    explicit Screen(Int2 size = {1280, 720}) { resize(size); }

    // In pixels, and where nothing of it is hidden by a notch or a rounded corner. Both stand still within a frame.
    Int2 size() const { return m_size; }
    Rect safeArea() const;
    float refreshRate = 60;
    float dpi() const { return m_dpi; } // pixels to an inch; 0 where the device does not say

    // How it stands; automatic only as a wish. Turning it between portrait and landscape changes the size in the next
    // frame.
    Orientation orientation() const { return m_orientation; }
    void setOrientation(Orientation wanted);
    // The turns that `automatic` may make.
    struct Turns {
        bool portrait = false, portraitUpsideDown = false, landscapeLeft = false, landscapeRight = false;
        bool operator==(const Turns&) const = default;
    };
    Turns mayTurnTo{true, true, true, true};

    // Draws with fewer pixels than the device has, from the next frame on.
    void setScale(float scale) { m_scale = scale; }
    float scale() const { return float(m_size.x) / float(m_pixels.x); } // that is in force

    int targetFrameRate = -1; // frames a second; -1: as the device likes
    int verticalSync = 1;     // pictures of the screen for each frame; 0: does not wait for them

    struct PointerImage {
        Asset<SharedAsset> image; // none: the system's arrow
        Vector2 hotSpot;          // in pixels from the upper left corner
        bool shown = true;
        bool locked = false; // to the middle of the screen
    } pointerImage;

    // The device's side, between frames.
    void resize(Int2 pixels);
    void setDpi(float dpi) { m_dpi = dpi > 0 ? dpi : 0; }
    // What is hidden at each edge of the upright phone, in its own pixels. It turns with the phone, and counts from the
    // next frame on.
    void setHidden(float left, float bottom, float right, float top) { m_hidden = {left, bottom, right, top}; }
    void hold(Orientation held) { m_held = held; }
    void advance();

private:
    Int2 m_pixels; // of the device, as it stands
    Int2 m_size;
    float m_scale = 1;
    float m_dpi = 0;
    std::array<float, 4> m_hidden{};
    Vector4 m_insets; // as it stands
    Orientation m_orientation = Orientation::landscapeLeft;
    Orientation m_held = Orientation::none;
    bool m_automatic = false;
};

} // namespace stage
