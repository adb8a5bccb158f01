/*
 * Enters open dialogs for the back key, plays pop-ups in and out, and turns two buttons into two
 * events. A pop-up tells of its closing only when OnHideAnimationFinish is called, not yet in
 * Close.
 */
#include "app/screens/dialog.h"

namespace app {

void BackDialog::onEnable() {
    if (PlayerHubUiManager::HasInstance()) PlayerHubUiManager::Instance()->dialogBackActions.push_back(this);
}
void BackDialog::onDisable() {
    if (PlayerHubUiManager::HasInstance())
        std::erase(PlayerHubUiManager::Instance()->dialogBackActions, stage::Ref<BackAction>(this));
}

void PopupBase::onWake() {
    m_animator = object()->component<stage::Animator>();
    Initialize();
}
void PopupBase::play(const std::string& animation) {
    if (m_animator) m_animator->play(animation);
}
void PopupBase::Show() {
    closeClicked = false;
    play(m_showAnimation);
}
void PopupBase::Close() {
    closeClicked = true;
    play(m_hideAnimation);
}
void PopupBase::OnHideAnimationFinish() {
    OnHide();
    // A Show after Close clears the flag, so a hide that was overtaken does not report a closing.
    if (closeClicked) onClose();
}

void Dialog::onStart() {
    m_positiveButton->clicked.add([this] { onPositiveEvent(); });
    m_negativeButton->clicked.add({this, &Dialog::Cancel});
}
// The back key counts as the negative button, and true tells the caller that it has been dealt
// with.
bool Dialog::OnBackEvent() {
    Cancel();
    return true;
}
void Dialog::setTitle(const std::string& text) {
    if (m_title) m_title->setText(text);
}
void Dialog::setMessage(const std::string& text) {
    if (m_message) m_message->setText(text);
}

} // namespace app
