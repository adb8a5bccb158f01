// The button over a running game that opens the game's menu, and the ways out of that.
#pragma once
#include "foundation/sandbox_behaviour.h"
#include "stage/ui/button.h"
#include "stage/ui/image.h"

namespace app {

// The menu itself, a dialog, tells whoever has opened it what the player wants.
class IGameQuitMenu {
public:
    virtual ~IGameQuitMenu() = default;
    stage::Callback<> m_onCloseEvent, m_onQuitGameEvent;
};

class UIMenu : public foundation::SandboxBehaviour {
public:
    // The one of the scene; none before it woke.
    static stage::Ref<UIMenu> instance();

    // Set by the scene.
    stage::Ref<stage::Image> menuButton;
    stage::Asset<stage::Sprite> sprite_normalMenu, sprite_alertMenu;
    // The chat lines, and beside the menu's button one that folds them away. Folded, it is twice as wide and has
    // another that brings them back. Phones have their own.
    stage::Ref<stage::SceneObject> messagePreview;
    stage::Ref<stage::Button> chatPanelButton, chatRootExtendButton;
    void foldChat(bool folded);
    void OnChatRootExtendButtonClicked();
    std::vector<stage::Ref<stage::Button>> m_offlineHideBtn; // of no use to who plays alone

    // The button shows while a game runs and all of these are set, the first two by the engine.
    bool isShowSystemBar = false, buttonActive = false;
    bool MenuButtonTmpState = true; // not while the screen is captured without it
    void SetMenuButtonStatus(bool isAlert);

    // Opens or closes the menu. The lobby has one of its own, which hears of it here.
    void triggerMenu();
    stage::Event<bool> triggerMenuEvent;

    // Asks whether the player wants to leave the game, and what he answers. Asked by the back key, he gets back to the
    // menu if not.
    void OnQuitGameClick();
    void OnBackClick();
    void OnQuitGame();
    void HideQuitPanel();

    void SandboxAwake() override;
    void SandboxStart() override;
    void SandboxOnEnable() override { isShowSystemBar = false; }
    void SandboxUpdate() override;

private:
    void OnRunningStateChanged(bool running);
    void OpenGameMenu();
    void CloseGameMenu();
    void setActive(bool open);
    void MenuButtonMayShow(bool shown) { MenuButtonTmpState = shown; }
    void layOut() const;
    void showChat(bool running) const;

    bool active = false; // it is open, as the engine wants to know
    int m_untold = 0;    // how often it was opened or closed since the engine heard of it
    bool backClicked = false;
};

// Into the first scene, on a canvas.
void addUIMenu(const stage::Ref<stage::SceneObject>& canvas);

} // namespace app
