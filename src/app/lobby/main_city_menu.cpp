/*
 * Builds the overlay of the lobby, with one button that toggles the hub's page through UiLogin.
 * The overlay starts hidden and appears with Active(true), which also switches the avatar button
 * if one was set.
 */
#include "app/lobby/main_city_menu.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/social/ui_menu.h"
#include "app/social/web/ui_login.h"
#include "app/texts/localization_keys.h"
#include "stage/core/log.h"

namespace app {

void MainCityMenu::onStart() {
    if (const auto menu = UIMenu::instance())
        menu->triggerMenuEvent.add(&MainCityMenu::TriggerSettingMenu);
    else
        stage::logWarning(" ui menu is null");
}

void MainCityMenu::Active(bool active) {
    object()->setActive(active);
    if (m_avatarBtn) m_avatarBtn->setActive(active);
}

void MainCityMenu::OnPlayClick() {
    if (const auto hub = UiLogin::Instance()) hub->ToggleMainCityWeb();
}

stage::Ref<MainCityMenu> addMainCityMenu(const stage::Ref<stage::SceneObject>& canvas) {
    constexpr float margin = 36, width = 280, height = 88;
    const auto root = look::filling("MainCityMenu", canvas);
    const auto menu = root->add<MainCityMenu>();
    const auto safe = look::safe(root);
    const auto play = look::button("Play", safe, look::Emphasis::high);
    // Both anchors are (1, 1), so the offsets alone give the size: -316 to -36 in width and -124
    // to -36 in height, a 280 by 88 button kept 36 off both edges.
    look::place(play->rect(), {1, 1}, {-margin - width, -margin - height}, {1, 1}, {-margin, -margin});
    localize(look::labelOf(play), AppLocalizationKey::KEY_LETS_PLAY);
    play->clicked.add(&MainCityMenu::OnPlayClick);
    root->setActive(false);
    return menu;
}

} // namespace app
