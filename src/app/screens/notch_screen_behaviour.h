// Keeps a rectangle clear of the notch while it is shown.
#pragma once
#include "stage/ui/rect_transform.h"
#include "ui/notch_screen_manager.h"

namespace app {

class NotchScreenBehaviour : public stage::Script {
public:
    stage::Ref<stage::RectTransform> m_safeArea; // its own when the scene sets none
    std::int32_t m_orientation = 15;             // for which turns of the screen it does so, as bits

    void onEnable() override;
    void onDisable() override;
    void OnNotchSafeInsetChanged(const ui::NotchSafeInset& inset);
    void OnScreenOrientationChanged(const ui::NotchSafeInset& inset, ui::NotchScreenManager::eOrientation orientation);

private:
    DESCRIBE(NotchScreenBehaviour, m_safeArea, m_orientation)
};

} // namespace app
