/*
 * Shows the menu button over a running game and leads from it to the quit menu, the quit dialog
 * and out of the game. Clicks and dialog events change `active` and the dialog stack at once,
 * while the engine is told later, in SandboxUpdate, which also shows, hides and places the button.
 * In the main city, opening the menu is just a change of state and an event, without a dialog.
 * SandboxUpdate needs the button that addUIMenu makes.
 */
#include "ui/ui_menu.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_ui_manager.h"
#include "app/screens/dialog_stack.h"
#include "bindings/host_api/classes.h"
#include "host/not_built.h"
#include "host/runtime_value.h"
#include "host/sandbox_manager.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include "stage/scene/resources.h"
#include "ui/small_scripts.h"

namespace ui {
namespace {

namespace DialogViewConst = app::DialogViewConst;
using app::DialogStack;
using stage::Vector2;

// Holds the menu for instance(); empty until SandboxAwake has run.
struct Current {
    stage::Ref<UIMenu> menu;
};

} // namespace

stage::Ref<UIMenu> UIMenu::instance() { return stage::ofApp<Current>().menu; }

void UIMenu::SandboxAwake() {
    stage::ofApp<Current>().menu = this;
    app::PlayerHubUiManager::Instance()->quitGameMenuEvent.add({this, &UIMenu::OnBackClick});
    host::notBuiltYet("MessagePreview");
}

void UIMenu::SetMenuButtonStatus(bool isAlert) {
    menuButton->setSprite(isAlert ? sprite_alertMenu : sprite_normalMenu);
}

// The menu

void UIMenu::triggerMenu() {
    stage::log("triggerMenu");
    const auto host = host::SandboxManager::instance();
    const bool inLobby = host && host->isPlayMainCity;
    if (active)
        CloseGameMenu();
    else if (inLobby)
        setActive(true);
    else
        OpenGameMenu();
    // After the switch, so that listeners get the new state: true when the menu has just opened.
    if (inLobby) triggerMenuEvent(active);
}

void UIMenu::OpenGameMenu() {
    setActive(true);
    const auto menu = DialogStack::Instance().Push<IGameQuitMenu>(DialogViewConst::GameQuitMenu);
    // Closing the dialog comes back through triggerMenu; as `active` is true by then, that takes
    // the closing branch.
    menu->m_onCloseEvent = {this, &UIMenu::triggerMenu};
    menu->m_onQuitGameEvent = {this, &UIMenu::OnQuitGameClick};
}

void UIMenu::CloseGameMenu() {
    setActive(false);
    DialogStack::Instance().TryPop(DialogViewConst::GameQuitMenu);
}

void UIMenu::setActive(bool open) {
    active = open;
    // Counts the changes instead of sending them; SandboxUpdate then sends one message for each,
    // with the state of that moment.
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
    // Set after the call, since OnQuitGameClick clears the flag. It lets HideQuitPanel know that
    // the menu is to open again.
    backClicked = true;
}

void UIMenu::HideQuitPanel() {
    DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog);
    if (std::exchange(backClicked, false)) OpenGameMenu();
}

void UIMenu::OnQuitGame() {
    app::MirelPlayGameManager::Instance()->OnPlayHubLeaveGame();
    DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog);
    CloseGameMenu();
}

// In each frame

void UIMenu::SandboxUpdate() {
    const bool running = host::runtimeValue().isRunning();
    if (!running) {
        if (active) CloseGameMenu();
        DialogStack::Instance().TryPop(DialogViewConst::QuitGameDialog); // there is nothing to leave
    }
    menuButton->object()->setActive(running && isShowSystemBar && buttonActive && MenuButtonTmpState);
    if (buttonActive && app::PlayerHubManager::HasInstance())
        for (const auto& button : m_offlineHideBtn)
            button->setInteractable(!app::PlayerHubManager::Instance()->isOfflineGame());
    layOut();
    for (; m_untold > 0; --m_untold) engine::ssMirelApi::_instance().sendCommandMenuActive(active);
}

// The button is made for a screen of 1920 x 1080, and larger on longer ones.
void UIMenu::layOut() const {
    const Vector2 size = object()->component<stage::RectTransform>()->size();
    // The largest ratio wins. On 2400 x 1080 they are about 1.03, 1 and 1.25, so the button of 96
    // covers 120 units and stands 45 from the left and 30 from the top.
    const float scale = std::max({size.x / 2340, size.y / 1080, size.x / 1920});
    menuButton->rect().setAnchoredPosition({36 * scale, -24 * scale});
    menuButton->object()->setLocalScale({scale, scale, 0});
}

void addUIMenu(const stage::Ref<stage::SceneObject>& canvas) {
    const auto object = stage::newObject("UIMenu", canvas);
    object->layer = canvas->layer;
    object->add<stage::RectTransform>()->stretch();
    const auto button = stage::newObject("MenuButton", object)->add<stage::Image>();
    button->object()->layer = canvas->layer;
    // Hidden until SandboxUpdate finds a running game and its other conditions met.
    button->object()->setActive(false);
    stage::RectTransform& place = button->rect();
    place.setAnchorMin({0, 1});
    place.setAnchorMax({0, 1});
    place.setPivot({0, 1});
    place.setSizeDelta({96, 96});

    const auto menu = object->add<UIMenu>();
    menu->menuButton = button;
    menu->sprite_normalMenu = stage::loadAsset<stage::Sprite>("Textures/Ui/Menu");
    menu->sprite_alertMenu = stage::loadAsset<stage::Sprite>("Textures/Ui/MenuAlert");
    // Needs the button and both sprites, so it comes after them.
    menu->SetMenuButtonStatus(false);
    button->object()->add<stage::Button>()->clicked.add({menu, &UIMenu::triggerMenu});
    button->object()->add<ProtectUIPenetrate>();
}

} // namespace ui
