/*
 * Insets a rectangle by the margins that the notch manager reports. Enabling applies the present
 * inset and then listens for changes; disabling ends the listening but leaves the rectangle as it
 * was last set. Without a manager neither step does more than settle which rectangle is meant.
 */
#include "app/screens/notch_screen_behaviour.h"
#include "stage/device/platform.h"
#include "stage/scene/scene_object.h"

namespace app {

void NotchScreenBehaviour::onEnable() {
    if (!m_safeArea) m_safeArea = object()->component<stage::RectTransform>();
    if (!ui::NotchScreenManager::HasInstance()) return;
    const auto manager = ui::NotchScreenManager::Instance();
    OnNotchSafeInsetChanged(manager->safeInset());
    manager->onNotchSafeInsetChanged.add({this, &NotchScreenBehaviour::OnNotchSafeInsetChanged});
}

void NotchScreenBehaviour::onDisable() {
    if (ui::NotchScreenManager::HasInstance())
        ui::NotchScreenManager::Instance()->onNotchSafeInsetChanged.remove(
            {this, &NotchScreenBehaviour::OnNotchSafeInsetChanged});
}

void NotchScreenBehaviour::OnNotchSafeInsetChanged(const ui::NotchSafeInset& inset) {
    if (!m_safeArea) return;
    // Pixels become units of the rectangle. Without extent on an axis it has none there: it keeps what it has.
    const stage::Vector3 scale = m_safeArea->object()->scale() / stage::platform().screen.scale();
    stage::Vector2 min = m_safeArea->offsetMin(), max = m_safeArea->offsetMax();
    // With a scale of 1.5, 90 pixels on the left become an offset of 60. The right and top values
    // are negated because the upper offsets point outwards.
    if (scale.x != 0) min.x = float(inset.left) / scale.x, max.x = -float(inset.right) / scale.x;
    if (scale.y != 0) min.y = float(inset.bottom) / scale.y, max.y = -float(inset.top) / scale.y;
    m_safeArea->setOffsetMin(min);
    m_safeArea->setOffsetMax(max);
}

void NotchScreenBehaviour::OnScreenOrientationChanged(const ui::NotchSafeInset& inset,
                                                      ui::NotchScreenManager::eOrientation orientation) {
    // Ignores a turn that has a bit outside the mask: a mask of 3 stops orientation 4, while 15
    // lets the four lowest bits pass.
    if (orientation & ~m_orientation) return;
    OnNotchSafeInsetChanged(
        ui::NotchScreenManager::turned(inset, ui::NotchScreenManager::ConvertOrientationToRotation(orientation)));
}

} // namespace app
