/*
 * Runs a message dialog with one or two buttons, from its template to the answer. `showDialog`
 * pushes it onto the stack and fills in message, actions and texts. The buttons and the back key
 * all lead to `Close`, which remembers the chosen action and starts the hiding animation.
 * `OnHideAnimationFinish` then destroys the object and runs the action.
 */
#include "app/screens/pop_up_dialog.h"
#include "app/screens/look.h"

namespace app {

void PopUpDialog::onWake() {
    m_animator = object()->component<stage::Animator>();
    // Both buttons stand for the same answer, and `Validate` shows only one of them. The action is
    // read at the click, so it may be set after waking.
    for (const auto& button : {m_sure, m_oneSureButton})
        if (button) button->clicked.add([this] { Close(m_sureAction); });
    if (m_cancel) m_cancel->clicked.add([this] { Close(m_cancelAction); });
    Validate();
    if (m_animator && !m_showAnimation.empty()) m_animator->play(m_showAnimation);
}

bool PopUpDialog::OnBackEvent() {
    Close(m_cancelAction);
    return true;
}

void PopUpDialog::setStyle(eStyle style) {
    m_style = style;
    Validate();
}
void PopUpDialog::Validate() {
    const bool two = m_style == eStyle::kTwoButton;
    if (m_sure) m_sure->object()->setActive(two);
    if (m_cancel) m_cancel->object()->setActive(two);
    if (m_oneSureButton) m_oneSureButton->object()->setActive(!two);
}

void PopUpDialog::setMessage(const std::string& message) {
    if (m_message) m_message->setText(message);
}
// Writes to the button that the present style shows, so the style has to be set first, and that
// button's text must exist.
void PopUpDialog::setSureText(const std::string& text) {
    (m_style == eStyle::kTwoButton ? m_sureText : m_oneSureText)->setText(text);
}
void PopUpDialog::Show(const std::string& message, Action sure) {
    setMessage(message);
    setSureAction(std::move(sure));
}
void PopUpDialog::Show(const std::string& message, Action sure, Action cancel) {
    Show(message, std::move(sure));
    setCancelAction(std::move(cancel));
}

void PopUpDialog::Close(const Action& chosen) {
    // The first call wins: a second press while the dialog fades out is dropped, so no action runs
    // twice.
    if (std::exchange(m_closeing, true)) return;
    m_chosen = chosen;
    // Done before the animation, so the stack no longer counts a dialog that is only fading out.
    DialogStack::Instance().Forget(object());
    if (m_animator && !m_hideAnimation.empty())
        m_animator->play(m_hideAnimation);
    else
        OnHideAnimationFinish();
}
void PopUpDialog::OnHideAnimationFinish() {
    // Moved into a local, so that the action can run after the object, and with it the member, has
    // been given up for destruction.
    const Action chosen = std::exchange(m_chosen, {});
    stage::destroy(object());
    if (chosen) chosen();
}

stage::Ref<PopUpDialog> DialogManager::showDialog(const std::string& message, const std::string& sureText,
                                                  const std::string& cancelText, PopUpDialog::Action sure,
                                                  PopUpDialog::Action cancel, const DialogViewInfo& kind) {
    const auto dialog = DialogStack::Instance().Push<PopUpDialog>(kind);
    // Without a dialog the caller gets an empty reference, and neither action will run.
    if (!dialog) return {};
    dialog->Show(message, std::move(sure), std::move(cancel));
    dialog->setSureText(sureText);
    dialog->setCancelText(cancelText);
    return dialog;
}

void addPopUpDialog() {
    look::addScreen(DialogViewConst::PopUpDialog.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto dialog = root->template add<PopUpDialog>();
        dialog->m_message = look::message(card);
        const auto row = look::buttonRow(card);
        dialog->m_cancel = look::button("Cancel", row, look::Emphasis::low);
        dialog->m_sure = look::button("Sure", row, look::Emphasis::high);
        // All three buttons are built; `Validate` shows either the first two or this one.
        dialog->m_oneSureButton = look::button("OneSure", row, look::Emphasis::high);
        dialog->m_cancelText = look::labelOf(dialog->m_cancel);
        dialog->m_sureText = look::labelOf(dialog->m_sure);
        dialog->m_oneSureText = look::labelOf(dialog->m_oneSureButton);
        look::addFading(root);
        dialog->m_showAnimation = "FadeIn";
        dialog->m_hideAnimation = "FadeOut";
    });
}

} // namespace app
