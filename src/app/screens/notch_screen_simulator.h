// Tells the engine of a notch, as the host shell of a phone with one does.
#pragma once
#include "ui/notch_screen_manager.h"

namespace app {

class NotchScreenSimulator : public stage::Script {
public:
    ui::NotchSafeInset m_notchSafeInset; // of the phone held upright
    std::int32_t m_rotation = 0;         // quarter turns

    // Waits for the host shell that the client plays itself.
    void Apply();
    void onStart() override;

private:
    void SendNotchSafeArea();

    DESCRIBE(NotchScreenSimulator, m_notchSafeInset, m_rotation)
};

} // namespace app
