// The questions before the player leaves the running game, or the app.
#pragma once
#include "app/screens/dialog.h"
#include "app/screens/pop_up_dialog.h"

namespace app {

// Its answers go to the button of the game's menu.
class QuitGameDialog : public Dialog {
public:
    void onEnable() override;
    void onDisable() override;
    void Show() override;
    void Hide() override;

    DESCRIBE(QuitGameDialog, base(Dialog))
};

class QuitAppDialog : public BackDialog {
public:
    stage::Ref<stage::Button> m_bgImageObj, m_yes, m_no; // a click beside the dialog means no

    void onStart() override;
    bool OnBackEvent() override;
    static void OnQuitYesButtonClicked();
    void OnQuitNoButtonClicked();

private:
    DESCRIBE(QuitAppDialog, m_bgImageObj, m_yes, m_no)
};

// A button of a screen that asks before it raises its event. Only players who sign in have one.
class UiQuitGame : public stage::Script {
public:
    stage::Ref<stage::Button> m_quitButton;
    stage::Ref<PopUpDialog> m_popUpDialog; // a copy of it asks, since a dialog closes for good
    stage::Event<> m_quitGameEvent;

    void onStart() override;
    void OnQuitGameClick();
    void OnQuitGame() { m_quitGameEvent(); }

private:
    stage::Ref<stage::SceneObject> m_question; // while it is open

    DESCRIBE(UiQuitGame, m_quitButton, m_popUpDialog)
};

void addQuitDialogs();

} // namespace app
