#include "app/screens/start.h"
#include "app/screens/avatar_environment.h"
#include "app/screens/logo_background.h"
#include "app/screens/payment_dialog.h"
#include "app/screens/pop_up_dialog.h"
#include "app/screens/set_user_nickname.h"
#include "app/screens/setting_dialog.h"
#include "app/screens/toast_dialog.h"
#include "app/screens/toast_manager.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/screens/ui_choose_server_config.h"
#include "app/social/quit_dialogs.h"
#include "app/social/update_remind_dialog.h"

namespace app {

void startScreens(stage::App&) {
    addInitFlow();
    addPopUpDialog();
    addCommonToast();
    addToastDialog();
    addToastViews();
    addQuitDialogs();
    addSettingDialog();
    addPaymentDialog();
    addSetUserNickname();
    addUpdateRemindDialog();
    addChooseServer();
    addAvatarEnvironment();
}

} // namespace app
