// The phone as a thing in the player's hands: how he holds it, what its sensors make of that, and where it has a notch.
#pragma once
#include "stage/core/ref.h"
#include "stage/device/screen.h"
#include "stage/scene/script.h"
#include "stage/ui/rect_transform.h"
#include "ui/notch_screen_manager.h"

namespace client {

class Handset : public stage::Script {
public:
    // At its upper end, black on all pictures. It stays: no phone loses one.
    void addNotch();
    // He turns it to the left by so many degrees, within a moment. From 60 on the picture may follow. When the picture
    // turns by itself, he follows that.
    void turn(float degrees) { m_wanted += degrees; }

    void onWake() override;
    void onUpdate() override;

private:
    void followPicture();
    void move(float seconds);
    void sense(float seconds) const;
    void report();
    void placeNotch() const;
    void hideBelowNotch() const;

    // To the left, from upright on.
    float m_wanted = 0, m_angle = 0, m_speed = 0;
    stage::Orientation m_held = stage::Orientation::portrait, m_picture = stage::Orientation::portrait;
    std::optional<std::pair<int, ui::NotchSafeInset>> m_reported; // quarter turns, and what the notch takes
    stage::Ref<stage::RectTransform> m_notch;
};

} // namespace client
