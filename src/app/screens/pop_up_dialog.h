// A message with one button or two. It closes once: it fades out, is gone, and only then does what was chosen, which
// may open the next one.
#pragma once
#include "app/screens/dialog.h"
#include "app/screens/dialog_stack.h"

namespace app {

class PopUpDialog : public BackDialog {
public:
    using Action = std::function<void()>;
    enum class eStyle : std::int32_t { kOneButton, kTwoButton };

    // The template fills these in; all but the texts of its buttons may be absent.
    stage::Ref<stage::Text> m_message, m_sureText, m_cancelText, m_oneSureText;
    stage::Ref<stage::Button> m_sure, m_cancel, m_oneSureButton;
    std::string m_showAnimation, m_hideAnimation; // empty: at once

    void onWake() override;
    bool OnBackEvent() override;

    void setStyle(eStyle style);
    void setMessage(const std::string& message);
    void setSureText(const std::string& text); // of the style's own button
    void setCancelText(const std::string& text) { m_cancelText->setText(text); }
    void setSureAction(Action action) { m_sureAction = std::move(action); }
    void setCancelAction(Action action) { m_cancelAction = std::move(action); }
    void Show(const std::string& message, Action sure);
    void Show(const std::string& message, Action sure, Action cancel);

    void OnHideAnimationFinish();

private:
    void Validate();
    void Close(const Action& chosen);

    stage::Ref<stage::Animator> m_animator;
    Action m_sureAction, m_cancelAction, m_chosen;
    bool m_closeing = false;
    eStyle m_style = eStyle::kTwoButton;

    DESCRIBE(PopUpDialog, m_message, m_sureText, m_cancelText, m_oneSureText, m_sure, m_cancel, m_oneSureButton,
             m_showAnimation, m_hideAnimation, m_style, operation(OnHideAnimationFinish))
};

class IGameNetworkClose;

class DialogManager : public foundation::BehaviourSingleton<DialogManager> {
public:
    IGameNetworkClose* m_gameNetworkClose = nullptr; // whoever has that dialog puts itself here
    // None without a template.
    static stage::Ref<PopUpDialog> showDialog(const std::string& message, const std::string& sureText,
                                              const std::string& cancelText, PopUpDialog::Action sure,
                                              PopUpDialog::Action cancel,
                                              const DialogViewInfo& kind = DialogViewConst::PopUpDialog);
};

void addPopUpDialog();

} // namespace app
