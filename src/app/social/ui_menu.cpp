/*
 * Runs the menu button over a game, the quit dialogs behind it and the chat buttons beside it. The
 * button, the back key and the engine change a few flags, and SandboxUpdate turns these into what
 * is visible in each frame, lays it out for the screen and tells the engine when the menu has
 * opened or closed. The dialogs themselves live on the DialogStack and call back into this class.
 * When a game stops, the menu and chat are closed at once, not with the next frame.
 */
#include "app/social/ui_menu.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/social/message_preview.h"
#include "bindings/host_api/classes.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"
#include "stage/ui/safe_padding.h"
#include "ui/small_scripts.h"

namespace app {

using stage::Vector2;

namespace {

struct Current {
    stage::Ref<UIMenu> menu;
};

} // namespace

stage::Ref<UIMenu> UIMenu::instance() { return stage::ofApp<Current>().menu; }

void UIMenu::SandboxAwake() {
    stage::ofApp<Current>().menu = this;
    PlayerHubUiManager::Instance()->quitGameMenuEvent.add({this, &UIMenu::OnBackClick});
    settings::runtimeValue().OnRunningStateChanged.add({this, &UIMenu::OnRunningStateChanged});
}

// Without a sandbox manager nothing clears MenuButtonTmpState, and the button depends on the other
// conditions alone.
void UIMenu::SandboxStart() {
    if (const auto host = host::SandboxManager::instance())
        host->menuButtonMayShow.add({this, &UIMenu::MenuButtonMayShow});
}

void UIMenu::SetMenuButtonStatus(bool isAlert) {
    menuButton->setSprite(isAlert ? sprite_alertMenu : sprite_normalMenu);
}

void UIMenu::OnRunningStateChanged(bool running) {
    if (running) return;
    // At once: the next game may begin in this very frame.
    isShowSystemBar = false;
    showChat(false);
    if (active) CloseGameMenu();
}

// The menu

void UIMenu::triggerMenu() {
    stage::log("triggerMenu");
    const auto host = host::SandboxManager::instance();
    // In the lobby no dialog is pushed: only the flag flips, and triggerMenuEvent passes on the
    // new state. That is why it is raised after the change.
    const bool inLobby = host && host->isPlayMainCity;
    if (active)
        CloseGameMenu();
    else if (inLobby)
        setActive(true);
    else
        OpenGameMenu();
    if (inLobby) triggerMenuEvent(active);
}

void UIMenu::OpenGameMenu() {
    setActive(true);
    const auto menu = DialogStack::Instance().Push<IGameQuitMenu>(DialogViewConst::GameQuitMenu);
    // The dialog closes through triggerMenu, which finds the menu active and therefore takes the
    // closing branch.
    menu->m_onCloseEvent = {this, &UIMenu::triggerMenu};
    menu->m_onQuitGameEvent = {this, &UIMenu::OnQuitGameClick};
}

void UIMenu::CloseGameMenu() {
    setActive(false);
    DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu);
}

// Goes through here for each change, so that SandboxUpdate knows how many are still to be told to
// the engine.
void UIMenu::setActive(bool open) {
    active = open;
    ++m_untold;
}

// Out of the game

void UIMenu::OnQuitGameClick() {
    backClicked = false;
    CloseGameMenu();
    DialogStack::Instance().Push(DialogViewConst::QuitGameDialog);
}

void UIMenu::OnBackClick() {
    OnQuitGameClick();
    // Set after OnQuitGameClick, which clears it.
    backClicked = true;
}

void UIMenu::HideQuitPanel() {
    DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog);
    // Read and cleared in one step, so the menu comes back once for each press of the back key.
    if (std::exchange(backClicked, false)) OpenGameMenu();
}

void UIMenu::OnQuitGame() {
    MirelPlayGameManager::Instance()->OnPlayHubLeaveGame();
    DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog);
    CloseGameMenu();
}

// The chat

void UIMenu::foldChat(bool folded) {
    // The unfold button's own active state is the record of being folded. Without this test a
    // repeated call would change the width again: 96 becomes 192 when folded, and a second time
    // would make it 384.
    if (chatRootExtendButton->object()->activeSelf() == folded) return;
    chatRootExtendButton->object()->setActive(folded);
    stage::RectTransform& panel = *chatPanelButton->object()->component<stage::RectTransform>();
    panel.setSize(stage::Axis::horizontal, panel.size().x * (folded ? 2 : 0.5f));
}
void UIMenu::OnChatRootExtendButtonClicked() {
    if (const auto preview = MessagePreview::instance()) preview->ShowPreviewArea(true);
}
void UIMenu::showChat(bool running) const {
    const bool shown = running && stage::platform().facts.platform != stage::PlatformKind::android;
    messagePreview->setActive(shown);
    // Follows the menu button's own state, so SandboxUpdate has to set that before it calls
    // showChat.
    chatPanelButton->object()->setActive(shown && menuButton->object()->activeSelf());
}

// In each frame

void UIMenu::SandboxUpdate() {
    const bool running = settings::runtimeValue().isRunning();
    // Repeated in each frame without a game, so a quit dialog opened in the meantime goes too.
    if (!running) { // there is nothing to leave
        DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog);
        if (active) CloseGameMenu();
    }
    menuButton->object()->setActive(running && isShowSystemBar && buttonActive && MenuButtonTmpState);
    showChat(running);
    // While buttonActive is off, these buttons keep the state they had.
    if (buttonActive && PlayerHubManager::HasInstance())
        for (const auto& button : m_offlineHideBtn)
            button->setInteractable(!PlayerHubManager::Instance()->isOfflineGame());
    layOut();
    // One command for each change, all carrying the state as it is now: a menu opened and closed
    // within one frame gives two commands with false.
    for (; m_untold > 0; --m_untold) engine::ssMirelApi::_instance().sendCommandMenuActive(active);
}

// The button is made for a screen of 1920 x 1080, and larger on longer ones. So is the chat, if there is room for that.
void UIMenu::layOut() const {
    const Vector2 size = object()->component<stage::RectTransform>()->size();
    // The largest ratio wins: 1920 x 1080 gives 1, 2400 x 1080 gives 1.25 by its width, and 1920 x
    // 1440 gives 1.33 by its height.
    const float scale = std::max({size.x / 2340, size.y / 1080, size.x / 1920});
    // Positions follow the common scale while size has its own factor, so the chat lines can
    // shrink without moving.
    const auto put = [scale](const stage::Ref<stage::SceneObject>& object, float x, float y, float own) {
        object->component<stage::RectTransform>()->setAnchoredPosition({x * scale, y * scale});
        object->setLocalScale({own, own, 0});
    };
    constexpr float left = 36;
    const float room = size.x - 2 * left * scale, chat = messagePreview->component<stage::RectTransform>()->size().x;
    put(menuButton->object(), left, -24, scale);
    put(messagePreview, left, -24 - 102, std::min(scale, room / chat));
    // The menu button is 96 wide, so 112 leaves a gap of 16 before scaling.
    put(chatPanelButton->object(), left + 112, -24, scale);
}

namespace {

void addChatButtons(const stage::Ref<UIMenu>& menu) {
    constexpr float side = 96;
    const auto addButton = [](const char* name, const look::Parent& parent, const char* sprite) {
        const auto ground = look::plate(name, parent, {0.1f, 0.12f, 0.16f, 0.6f}, side / 2);
        ground->rect().setAnchor({0, 1});
        ground->rect().setPivot({0, 1});
        ground->rect().setSizeDelta({side, side});
        const auto icon = look::part("Icon", ground->object())->add<stage::Image>();
        icon->setSprite(stage::loadAsset<stage::Sprite>(sprite));
        icon->setRaycastTarget(false);
        // Held to the left edge: 22 to 74 centres a 52 wide icon in the 96 of the plate, and it
        // stays there when folding doubles the plate's width.
        look::place(icon->rect(), {0, 0.5f}, {22, -26}, {0, 0.5f}, {74, 26});
        return look::pressable(ground->object());
    };
    menu->chatPanelButton = addButton("Chat", menu->object(), "Textures/Ui/Chat");
    menu->chatRootExtendButton = addButton("Unfold", menu->chatPanelButton->object(), "Textures/Ui/Unfold");
    // Exactly one side to the right, which is the half that the panel gains when folded.
    menu->chatRootExtendButton->object()->component<stage::RectTransform>()->setAnchoredPosition({side, 0});
    // Transparent, so that the widened panel shows through as its ground.
    menu->chatRootExtendButton->object()->component<stage::Image>()->setColor({1, 1, 1, 0});
    menu->chatPanelButton->object()->setActive(false);
    // Inactive means unfolded to foldChat, which fits the single width made here.
    menu->chatRootExtendButton->object()->setActive(false);
    menu->chatPanelButton->clicked.add([] {
        if (const auto preview = MessagePreview::instance()) preview->OnHideButtonClicked();
    });
    menu->chatRootExtendButton->clicked.add({menu, &UIMenu::OnChatRootExtendButtonClicked});
}

} // namespace

void addUIMenu(const stage::Ref<stage::SceneObject>& canvas) {
    const auto object = stage::newObject("UIMenu", canvas);
    object->layer = canvas->layer;
    object->add<stage::RectTransform>()->stretch();
    object->add<stage::SafePadding>();
    const auto button = stage::newObject("MenuButton", object)->add<stage::Image>();
    button->object()->layer = canvas->layer;
    // Hidden until SandboxUpdate finds all conditions met.
    button->object()->setActive(false);
    stage::RectTransform& place = button->rect();
    place.setAnchor({0, 1});
    place.setPivot({0, 1});
    place.setSizeDelta({96, 96});

    // SandboxUpdate uses the buttons and the chat lines without testing them, so all must be set
    // before its first frame.
    const auto menu = object->add<UIMenu>();
    menu->messagePreview = addMessagePreview(object);
    addChatButtons(menu);
    menu->menuButton = button;
    menu->sprite_normalMenu = stage::loadAsset<stage::Sprite>("Textures/Ui/Menu");
    menu->sprite_alertMenu = stage::loadAsset<stage::Sprite>("Textures/Ui/MenuAlert");
    menu->SetMenuButtonStatus(false);
    button->object()->add<stage::Button>()->clicked.add({menu, &UIMenu::triggerMenu});
    button->object()->add<ui::ProtectUIPenetrate>();
}

} // namespace app
