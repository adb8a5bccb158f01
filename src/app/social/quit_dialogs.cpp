/*
 * Asks the player before he leaves, in three ways. QuitGameDialog goes on the dialog stack and
 * hands its answers to UIMenu, QuitAppDialog quits the app itself, and UiQuitGame copies a
 * question into its own screen and raises an event on yes. The builders in addQuitDialogs make the
 * first two and fill the fields that their handlers read later.
 */
#include "app/social/quit_dialogs.h"
#include "app/backend/graph_query.h"
#include "app/screens/app_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/social/ui_menu.h"
#include "app/social/web/ui_login.h"
#include "app/texts/localization_keys.h"
#include "settings/setting.h"
#include "stage/scene/copy.h"

namespace app {

// The handlers come with each enabling and go in onDisable, so a dialog that is shown again does
// not answer twice. The clearing there takes away whatever else was added to the two events.
void QuitGameDialog::onEnable() {
    Dialog::onEnable();
    onPositiveEvent.add({UIMenu::instance(), &UIMenu::OnQuitGame});
    onNegativeEvent.add({UIMenu::instance(), &UIMenu::HideQuitPanel});
}
void QuitGameDialog::onDisable() {
    Dialog::onDisable();
    onPositiveEvent.clear();
    onNegativeEvent.clear();
}
void QuitGameDialog::Show() { DialogStack::Instance().Push(DialogViewConst::QuitGameDialog); }
void QuitGameDialog::Hide() { DialogStack::Instance().Pop(); }

// The visibility of the web pages that is saved here is given back by OnQuitNoButtonClicked, so
// each way of staying in the app has to lead there.
void QuitAppDialog::onStart() {
    if (const auto hub = UiLogin::Instance()) hub->SaveWebBrowserVisibility(); // pages lie above the dialog
    m_yes->clicked.add([] { OnQuitYesButtonClicked(); });
    for (const auto& button : {m_no, m_bgImageObj}) button->clicked.add({this, &QuitAppDialog::OnQuitNoButtonClicked});
}
// The back key counts as a no and takes the same path, which also restores the web pages.
bool QuitAppDialog::OnBackEvent() {
    OnQuitNoButtonClicked();
    return true;
}
void QuitAppDialog::OnQuitYesButtonClicked() {
    stage::App::current().quit();
    // The empty callback drops the reply, since nothing here waits for it.
    ReportGraphql::ReportQuitPlayerHub(GraphQuery::QuitHubReason::QUIT_BUTTON, AppManager::createQuitUIStack(),
                                       [](auto, const auto&) {});
}
void QuitAppDialog::OnQuitNoButtonClicked() {
    if (const auto hub = UiLogin::Instance()) hub->RestoreWebBrowserVisibility();
    stage::destroy(object());
}

void UiQuitGame::onStart() {
    m_quitButton->object()->setActive(settings::setting().OnlyPlayer && !settings::setting().IgnoreLogin);
    m_quitButton->clicked.add({this, &UiQuitGame::OnQuitGameClick});
    // The pop-up is a pattern for copies and stays switched off itself.
    if (m_popUpDialog) m_popUpDialog->object()->setActive(false);
}
void UiQuitGame::OnQuitGameClick() {
    // A second click while the question is open does nothing. Nothing in this class resets
    // m_question, so the check relies on the Ref turning false once the copy is gone.
    if (m_question || !m_popUpDialog) return;
    m_question = stage::copy(m_popUpDialog->object(), m_popUpDialog->object()->parent());
    // Text and callback are set before the copy is switched on, so it never appears without them.
    m_question->component<PopUpDialog>()->Show(localized("Quit the game?"),
                                               stage::Callback<>(this, &UiQuitGame::OnQuitGame));
    m_question->setActive(true);
}

void addQuitDialogs() {
    using enum LocalizationManager::eValueType;
    look::addScreen(DialogViewConst::QuitGameDialog.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto dialog = root->template add<QuitGameDialog>();
        dialog->m_message = look::message(card);
        const auto row = look::buttonRow(card);
        dialog->m_negativeButton = look::button("No", row, look::Emphasis::low);
        dialog->m_positiveButton = look::button("Yes", row, look::Emphasis::high);
        dialog->m_negativeText = look::labelOf(dialog->m_negativeButton);
        dialog->m_positiveText = look::labelOf(dialog->m_positiveButton);
        localize(dialog->m_message, AppLocalizationKey::KEY_QUIT_GAME);
        localize(dialog->m_positiveText, AppLocalizationKey::KEY_YES_BTN);
        localize(dialog->m_negativeText, AppLocalizationKey::KEY_NO_BTN);
    });
    // It grows while it comes, so its ground is larger than the screen.
    look::addScreen(DialogViewConst::QuitGameDialogBg.PrefabPath, [](const auto& root) {
        // Despite the path's name this is the whole dialog for leaving the app, not the ground of
        // the one above.
        root->setLocalScale(stage::Vector3::one * 0.9f);
        const auto ground = look::part("Ground", root);
        look::addVeil(ground);
        const auto place = ground->template component<stage::RectTransform>();
        // The anchors make the ground 1.2 times as large as the root. At the starting scale of 0.9
        // that is still 1.08 of the root's full size, so no edge shows.
        place->setAnchorMin({-0.1f, -0.1f});
        place->setAnchorMax({1.1f, 1.1f});
        const auto dialog = root->template add<QuitAppDialog>();
        dialog->m_bgImageObj = ground->template add<stage::Button>();
        const auto card = look::card(root);
        localize(look::message(card), "key_quit_app", kInternal);
        const auto row = look::buttonRow(card);
        dialog->m_no = look::button("No", row, look::Emphasis::low);
        dialog->m_yes = look::button("Yes", row, look::Emphasis::high);
        localize(look::labelOf(dialog->m_no), AppLocalizationKey::KEY_NO, kInternal);
        localize(look::labelOf(dialog->m_yes), AppLocalizationKey::KEY_YES, kInternal);
    });
}

} // namespace app
