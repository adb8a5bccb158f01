/*
 * Prepares the app's screens at its start. It serves the toast callback to the engine, has the
 * screens cleared whenever a game stops running, and shows warnings of the backend queries as
 * toasts. Then it registers the templates, from which the dialogs are made later.
 */
#include "app/screens/start.h"
#include "app/backend/graph_query.h"
#include "app/screens/avatar_environment.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/logo_background.h"
#include "app/screens/payment_dialog.h"
#include "app/screens/pop_up_dialog.h"
#include "app/screens/set_user_nickname.h"
#include "app/screens/setting_dialog.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/toggle_controller.h"
#include "app/screens/ui_choose_server_config.h"
#include "app/texts/localization_manager.h"
#include "bindings/render_api/classes.h"
#include "settings/runtime_value.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace app {
namespace {

struct ToastCallbacks {
    // Types 1 and 2 announce a reward with a fixed text and ignore msg; they differ in their icon,
    // ending in 1 or 2. Type 3 shows msg, empty if there is none, with the icon ending in 2. Other
    // types are dropped.
    static void showToast(int msgType, engine::Text msg) {
        if (msgType < 1 || msgType > 3) return;
        constexpr float seconds = 20;
        const std::string icon = "Avatar/Textures/UI/Chest/Avatar_Chest_Icon" + std::string(msgType == 1 ? "1" : "2");
        const bool reward = msgType != 3;
        const std::string text = reward ? localized("You Got New Rewards!") : msg.value_or("");
        ToastManager::Instance()->AddToast({icon, text, reward ? localized("home_page_prize") : text, seconds});
    }
};

// No message and no dialog outlives its game.
void clearScreens(bool gameRuns) {
    // The event also comes when a game begins running, and then nothing may be cleared.
    if (gameRuns) return;
    if (const auto toasts = ToastManager::Instance()) toasts->ClearAll();
    // Cleared only if it exists already; with no notice tapped there may be none.
    if (ToastDialogManager::HasInstance()) ToastDialogManager::Instance()->ClearAll();
    DialogStack::Instance().PopAll();
}

} // namespace

void startScreens(stage::App&) {
    engine::serve<ToastCallbacks>();
    settings::runtimeValue().OnRunningStateChanged.add(clearScreens);
    GraphQuery::state().onWarning.add([](const std::string& text) {
        ToastMsgMgr::Instance()->ShowMsg(ToastTextTipData(text, EToastTipLevel::Warning));
    });
    stage::guard("the sound switch", ToggleController::recall);
    addInitFlow();
    addPopUpDialog();
    addCommonToast();
    addToastDialog();
    addToastViews();
    addSettingDialog();
    addPaymentDialog();
    addSetUserNickname();
    addChooseServer();
    addAvatarEnvironment();
}

} // namespace app
