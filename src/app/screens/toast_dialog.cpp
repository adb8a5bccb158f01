/*
 * Shows tapped notices from a stack, with a single dialog that is filled anew for each. Adding a
 * notice puts it on top and shows it; closing removes the top one and shows the one below, until
 * the list is empty and the dialog is hidden. ToastDialog knows nothing of the list and merely
 * runs the close action it was given.
 */
#include "app/screens/toast_dialog.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/screens/toast_manager.h"
#include "app/texts/localization_keys.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/scene/tween.h"

namespace app {

void ToastDialog::onWake() { m_btnClose->clicked.add({this, &ToastDialog::ClickClose}); }

void ToastDialog::SetIconImage(const Icon& icon) {
    m_iconImg->setSprite(icon);
    // Without a sprite the image is switched off.
    m_iconImg->object()->setActive(bool(icon));
}
void ToastDialog::SetData(const std::string& text, const Icon& icon, Action close) {
    SetContent(text);
    SetIconImage(icon);
    m_closeCallback = std::move(close);
}
void ToastDialog::Show() {
    object()->setActive(true);
    m_bg->setLocalScale(stage::Vector3::one * 0.5f);
    stage::tweenScale(m_bg, stage::Vector3::one, 0.1);
}
void ToastDialog::ClickClose() {
    // Called through a copy, because the action may lead back into SetData, which replaces
    // m_closeCallback while it is still running.
    if (const Action close = m_closeCallback) return close();
    stage::destroy(object());
}

void ToastDialogManager::OnInitialize() {
    const auto prefab = stage::loadAsset<stage::Template>(m_prefabPath);
    // The copy hangs below ToastManager's root, so that manager has to exist by now.
    m_dialog = stage::copy(prefab->root.get(), ToastManager::Instance()->RootTrans)->component<ToastDialog>();
    m_dialog->object()->setActive(false);
}

void ToastDialogManager::AddToastDialogContent(const std::string& content, const ToastDialog::Icon& icon) {
    m_contentList.push_back({content, icon});
    ShowLatest();
}

void ToastDialogManager::ShowLatest() {
    if (m_contentList.empty()) return ClearAll();
    const Kept& latest = m_contentList.back();
    m_dialog->SetData(latest.content, latest.icon, [this] {
        // The notice on show is the last one, as each addition is shown at once. After A and B,
        // closing B removes it and shows A; closing A hides the dialog.
        m_contentList.pop_back();
        ShowLatest();
    });
    m_dialog->Show();
}

void ToastDialogManager::ClearAll() {
    m_contentList.clear();
    if (m_dialog) m_dialog->object()->setActive(false);
}

void addToastDialog() {
    look::addScreen(ToastDialogManager::m_prefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto dialog = root->template add<ToastDialog>();
        dialog->m_bg = card;
        constexpr float icon = 120, spacing = 36;
        dialog->m_iconImg = look::picture("Icon", card, icon);
        dialog->m_content = look::label("Content", card, 32);
        // The text gets what the icon and the gap leave of the message height, 156 less than the
        // whole.
        look::limitHeight(dialog->m_content, look::messageHeight - icon - spacing);
        dialog->m_btnClose = look::button("Close", card, look::Emphasis::high);
        localize(look::labelOf(dialog->m_btnClose), AppLocalizationKey::KEY_OK);
    });
}

} // namespace app
