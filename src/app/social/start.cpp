/*
 * Connects the social features to the app in two stages. startSocial serves the engine's
 * callbacks, declares singletons, ties invite errors to the quit menu and adds the dialogs;
 * addSocial then puts the browser, login, ping and avatar scripts on one object marked to stay
 * loaded. The callbacks hold no state of their own: each looks up the current login or menu object
 * when the engine calls, and passes the news on.
 */
#include "app/social/start.h"
#include "app/backend/ping_manager.h"
#include "app/play/avatar_player_hub.h"
#include "app/screens/global_gameobject.h"
#include "app/social/friend_invitation_dialog.h"
#include "app/social/function_button_controller.h"
#include "app/social/game_quit_menu.h"
#include "app/social/im_manager.h"
#include "app/social/notifications.h"
#include "app/social/private_room_setting_dialog.h"
#include "app/social/quit_dialogs.h"
#include "app/social/squad_invitations.h"
#include "app/social/ui_menu.h"
#include "app/social/update_remind_dialog.h"
#include "app/social/web/ui_login.h"
#include "app/social/web/web_login.h"
#include "app/social/web/web_play_game.h"
#include "bindings/host_api/classes.h"
// Defined ahead of bindings/serve.h, so that the header sees it while it is being included.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace app {

namespace {

// What the engine tells of the player's voice and account, and of the menu.
struct SocialCallbacks {
    static void voiceParticipantInfo(engine::Text id, bool speak) {
        if (const auto hub = UiLogin::Instance()) hub->SpeechDetected(id, speak);
    }
    // The flag is ignored. The cookie stays if there is no UiLogin, or while a login is under way.
    static void ssIdeLogout(bool) {
        const auto login = LoginManager::Instance();
        if (UiLogin::Instance() && !login->isLogging()) login->loginBase->DeleteCookie();
    }
    static void triggerMenu() { UIMenu::instance()->triggerMenu(); }
    static void triggerMenuButton(bool _active) { UIMenu::instance()->buttonActive = _active; }
    static void isShowSystemBar(bool isShow) { UIMenu::instance()->isShowSystemBar = isShow; }
};

} // namespace

// The app passed in is not used; what follows registers itself through global calls.
void startSocial(stage::App&) {
    engine::serve<SocialCallbacks>();
    foundation::SingletonCreator::declare<SquadInvitationHelper, IMManager>();
    foundation::EventUtil::Register(foundation::EventUtil::EventType::kInviteErrors, &GameQuitMenu::OnInviteErrors);
    addChattingItem();
    addGameQuitMenu();
    addQuitDialogs();
    addUpdateRemindDialog();
    addFriendInvitationDialog();
    addSquadInvitationDialog();
    addPrivateRoomSettingDialog();
    addNotifications();
}

void addSocial() {
    const auto hub = stage::newObject("InAppBrowserBridge"); // pages know this name
    hub->staysLoaded = true;
    hub->add<InAppBrowserBridge>();
    hub->add<WebBrowser>();
    hub->add<PlayerHubWebWrapper>();
    // Asked once, while the object is built: if the answer changes later, the component is neither
    // added nor removed.
    if (LoginManager::IsLoginByWeb()) hub->add<WebLogin>();
    hub->add<PingManager>();
    hub->add<UiLogin>();
    hub->add<WebPlayGame>();
    hub->add<AvatarPlayerHub>();
    addFunctionButtons(GlobalGameobject::GameMenuCanvas()->object());
}

} // namespace app
