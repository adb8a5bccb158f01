// What dialogs are made from: what they do on the back key, animated pop-ups, and a dialog with two events.
#pragma once
#include "app/screens/player_hub_ui_manager.h"
#include "stage/core/value.h"
#include "stage/effects/animator.h"
#include "stage/ui/button.h"
#include "stage/ui/text.h"

namespace app {

// Can be asked what it does on the back key while it is open.
class BackDialog : public stage::Script, public BackAction {
public:
    void onEnable() override;
    void onDisable() override;
};

class PopupBase : public stage::Script {
public:
    std::string m_showAnimation = "FadeIn", m_hideAnimation = "FadeOut";
    stage::Event<> onClose;

    void onWake() override;
    void Show();
    void Close();
    void OnHideAnimationFinish();

protected:
    virtual void Initialize() {}
    virtual void OnHide() {}

private:
    void play(const std::string& animation);

    stage::Ref<stage::Animator> m_animator;
    bool closeClicked = false;

    DESCRIBE(PopupBase, m_showAnimation, m_hideAnimation, operation(OnHideAnimationFinish))
};

class Dialog : public BackDialog {
public:
    stage::Ref<stage::Button> m_positiveButton, m_negativeButton;
    stage::Ref<stage::Text> m_positiveText, m_negativeText;
    stage::Ref<stage::Text> m_title, m_message; // may be absent
    stage::Event<> onPositiveEvent, onNegativeEvent;
    bool cancelable = true; // kept for callers

    void onStart() override;
    bool OnBackEvent() override;

    void setPositiveText(const std::string& text) { m_positiveText->setText(text); }
    void setNegativeText(const std::string& text) { m_negativeText->setText(text); }
    void setTitle(const std::string& text);
    void setMessage(const std::string& text);
    virtual void Show() { object()->setActive(true); }
    virtual void Hide() { object()->setActive(false); }
    void Cancel() { onNegativeEvent(); }

    DESCRIBE(Dialog, m_positiveButton, m_negativeButton, m_positiveText, m_negativeText, m_title, m_message, cancelable)
};

} // namespace app
