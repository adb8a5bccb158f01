/*
 * Shows a toast of 20 seconds for message types 1 to 3 and ignores others. Types 1 and 2 announce
 * a reward with fixed texts; only 3 shows msg, empty if it has none.
 */
#include "app/screens/toast_manager.h"
#include "app/texts/localization_manager.h"
#include "render_host/s_mirel_render_api.h"

namespace render_host {

void sMirelRenderApi::showToast(int msgType, engine::Text msg) {
    if (msgType < 1 || msgType > 3) return;
    constexpr float seconds = 20;
    const std::string icon = "Avatar/Textures/UI/Chest/Avatar_Chest_Icon" + std::string(msgType == 1 ? "1" : "2");
    const bool reward = msgType != 3;
    const std::string text = reward ? app::localized("You Got New Rewards!") : msg.value_or("");
    app::ToastManager::Instance()->AddToast({icon, text, reward ? app::localized("home_page_prize") : text, seconds});
}

} // namespace render_host
