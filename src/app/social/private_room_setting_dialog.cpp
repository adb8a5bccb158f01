/*
 * Lets the player change who may enter his private room, its password and its name. Opening the
 * dialog copies the present state from the menu, and the buttons and inputs change only that copy.
 * Leaving compares the two and keeps each difference as a wish in convertTpyeInput or
 * setNameInput, while a question comes up. A yes sends the wishes, a no drops them. The answers
 * arrive later through the callback from told, which closes the dialog and tells the player the
 * outcome.
 */
#include "app/social/private_room_setting_dialog.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/social/game_quit_menu.h"
#include "app/texts/localization_keys.h"
#include "stage/core/log.h"

namespace app {

using namespace records;
using stage::Ref;

namespace {

// In the order of the buttons, since MoveIndicator takes the position in this list as the number
// of the button. NONE is missing because it has no segment, only a button of its own.
constexpr PrivacyType types[] = {PrivacyType::ONLY_FRIEND, PrivacyType::ONLY_INVITE, PrivacyType::PASSWORD};

// None once the player has left it.
OptText currentRoom() {
    const auto room = PlayerHubManager::Instance()->currentRoomInfo();
    return room ? room->roomID : std::nullopt;
}

} // namespace

void PrivateRoomSettingDialog::onWake() {
    using Dialog = PrivateRoomSettingDialog;
    // The numbers follow the order in which addPrivateRoomSettingDialog labels the segments:
    // friends, invited players, password.
    m_buttons[0]->clicked.add({this, &Dialog::OnFriendOnlyClicked});
    m_buttons[1]->clicked.add({this, &Dialog::OnInviteOnlyClicked});
    m_buttons[2]->clicked.add({this, &Dialog::OnPasswordClicked});
    m_backButton->clicked.add({this, &Dialog::OnBackButtonClicked});
    // Done and back share a handler: both leave the dialog, and the question comes up only if
    // something is different.
    m_doneButton->clicked.add({this, &Dialog::OnBackButtonClicked});
    m_normalButton->clicked.add({this, &Dialog::OnSetToNormalClicked});
    m_alertDialogConfirmBtn->clicked.add({this, &Dialog::OnConfirmClicked});
    m_alertDialogCancelBtn->clicked.add({this, &Dialog::OnCancelClicked});
}

void PrivateRoomSettingDialog::onEnable() {
    BackDialog::onEnable();
    const auto menu = GameQuitMenu::instance();
    const std::string name = menu ? menu->privacyRoomName : "";
    // Without a menu the dialog starts from default values and an empty name.
    m_currentSelectedPrivacyInfo = menu ? menu->m_currentPrivacyInfo : PrivacyInfoWithEnum();
    // OnBackEvent compares the input with this name to see whether it was changed.
    m_currentSelectedPrivacyInfo.roomName = name;
    isTypeChanged = false;
    m_roomNameInput->setText(name);
    // The present password is not shown. An empty field means that none was typed, so it must
    // start empty or OnBackEvent would take it for a change.
    m_passwordInput->setText("");
    MoveIndicator(m_currentSelectedPrivacyInfo.privacyType);
}

void PrivateRoomSettingDialog::Close() { DialogStack::Instance().TryPop(DialogViewConst::PrivateRoomSettingDialog); }

// What he wants

void PrivateRoomSettingDialog::choose(PrivacyType type) {
    // The exchange stores the new type and gives back the old one, so a second press on the same
    // button changes nothing and keeps a password already typed.
    if (std::exchange(m_currentSelectedPrivacyInfo.privacyType, type) == type) return;
    isTypeChanged = true;
    // What was typed belonged to the former choice.
    m_passwordInput->setText("");
    MoveIndicator(type);
}

void PrivateRoomSettingDialog::MoveIndicator(PrivacyType type) {
    const look::Segments segments{m_buttons, m_buttonIndicator};
    const auto found = std::ranges::find(types, type);
    if (found == std::end(types)) return segments.choose({});
    // For PASSWORD the difference is 2, the third button.
    segments.choose(found - types);
    m_passwordRow->setActive(type == PrivacyType::PASSWORD);
}

void PrivateRoomSettingDialog::OnSetToNormalClicked() {
    // Skips the comparison in OnBackEvent, as the wish is plain. A name typed before is not
    // gathered here, so it is not sent along.
    convertTpyeInput = {currentRoom(), PrivacyType::NONE, ""};
    m_alertDialog->setActive(true);
}

// Gives true only when nothing was changed and the dialog closes. It gives false while the
// question is open and also when it has just brought it up.
bool PrivateRoomSettingDialog::OnBackEvent() {
    if (m_alertDialog->active()) return false; // its question is about what he wanted before
    // The names are bound by the order of the fields in the record, so reordering them there
    // changes what is compared here.
    const auto& [type, formerName, _] = m_currentSelectedPrivacyInfo;
    const std::string name = m_roomNameInput->text(), password = m_passwordInput->text();
    // A password alone is enough: in a room that already has one, typing a new one sends the same
    // type with the new password.
    if (isTypeChanged || !password.empty()) convertTpyeInput = {currentRoom(), type, password};
    // Type and name are separate wishes because they go out as separate requests. Either one is
    // enough for the question.
    if (name != formerName) setNameInput = {currentRoom(), name};
    const bool changed = convertTpyeInput || setNameInput;
    if (changed)
        m_alertDialog->setActive(true);
    else
        Close();
    return !changed;
}

bool PrivateRoomQuestion::OnBackEvent() {
    // The question lies below the dialog's root, so the search upwards finds the dialog. Going
    // back counts as a no.
    object()->componentAbove<PrivateRoomSettingDialog>()->TakeBack();
    return true;
}
// Drops the wishes but not the choice or the typed texts. The player is back in the dialog as he
// left it, and the next attempt to leave gathers the wishes anew.
void PrivateRoomSettingDialog::TakeBack() {
    m_alertDialog->setActive(false);
    convertTpyeInput.reset();
    setNameInput.reset();
}

// What becomes of it

void PrivateRoomSettingDialog::OnConfirmClicked() {
    // Taking the wish out before sending means that a second press on yes finds nothing to send.
    if (const auto wish = std::exchange(convertTpyeInput, {}))
        GraphQuery::SendRequest<ConvertPrivacyRoomPayload>(
            GraphQuery::CreateConvertPrivacyRoom(*wish),
            told<ConvertPrivacyRoomPayload>("Change privacy success!", [type = wish->toType] {
                stage::log("ConvertPrivacyRoom success");
                // Looked up when the answer comes, since the menu may have gone in the meantime.
                const auto menu = GameQuitMenu::instance();
                if (!menu) return;
                // The menu learns of the new type only after the server has agreed. On a failure
                // it keeps the old one, which the dialog shows again when next opened.
                menu->m_currentPrivacyInfo.privacyType = type;
                menu->SwitchDisplayMode(type == PrivacyType::NONE ? GameQuitMenu::DisplayMode::eNoModule
                                                                  : GameQuitMenu::DisplayMode::ePrivateRoom);
            }));
    // Sent without waiting for the first answer, so the two may arrive in either order and one can
    // fail while the other succeeds.
    if (const auto wish = std::exchange(setNameInput, {}))
        GraphQuery::SendRequest<PrivacyRoomSetNamePayload>(
            GraphQuery::CreatePrivacyRoomSetName(*wish),
            told<PrivacyRoomSetNamePayload>("PrivacyRoomSetName success!",
                                            [] { stage::log("PrivacyRoomSetName success"); }));
    stage::log("ConvertPrivacyRoom sended");
}

// The first answer closes the dialog. The second one may find another of its kind, and is told all the same.
template <class Payload>
GraphQLCallback<Payload> PrivateRoomSettingDialog::told(const char* done, std::function<void()> success) const {
    // Holds the room as it is at the time of sending, to compare with the one at the time of the
    // answer.
    return [=, dialog = Ref(this), room = currentRoom()](const GraphQLResult<Payload>* result) {
        // Close may be called only while the dialog exists, and the answer can outlast it.
        if (dialog) Close();
        // Comes before any message and before success(), so a late answer does not change the menu
        // of another game.
        if (currentRoom() != room) return; // he plays elsewhere
        const auto tell = [](const std::string& outcome) {
            // The outcome goes through localized, so the English sentences here serve as keys for
            // the texts.
            ToastMsgMgr::Instance()->ShowMsg(ToastTextTipData(localized(outcome.c_str()), EToastTipLevel::Warning));
        };
        // No result and a result without data are told alike. After that a code other than 0 is
        // shown as its number, and only a code of 0 counts as success.
        if (!result || !result->data) return tell("Change privacy failed, please try again");
        if (result->data->code) return tell(std::to_string(result->data->code));
        success();
        tell(done);
    };
}

// How it looks

void addPrivateRoomSettingDialog() {
    look::addScreen(DialogViewConst::PrivateRoomSettingDialog.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root, 680);
        // On the root, above both the card and the question, where PrivateRoomQuestion looks for
        // it.
        const auto dialog = root->template add<PrivateRoomSettingDialog>();
        const auto header = look::header(card);
        localize(header.title, "key_private_room");
        dialog->m_backButton = header.close;

        const auto quietLabel = [](const char* name, const look::Parent& parent, const char* key) {
            const auto label =
                look::label(name, parent, 26, look::Weight::regular, look::quietInk, stage::TextAnchor::middleLeft);
            localize(label, key);
            return label;
        };
        quietLabel("Who", card, "key_who_may_enter");
        // Three segments, one for each entry of types and for each key in the loop below. A
        // further type has to be added in all these places and in onWake.
        const look::Segments types = look::segments("Types", card, 600, 3);
        dialog->m_buttons = types.buttons;
        dialog->m_buttonIndicator = types.indicator;
        for (int i = 0; const auto key : {"key_friends", "key_invited_players", "key_password"}) {
            const auto text = look::labelOf(types.buttons[i++]);
            text->setColor(look::Segments::colorNormal);
            localize(text, key);
        }

        const auto field = [&](const char* name, const char* key) {
            const auto row = look::row(name, card);
            // The same width for both labels makes the two inputs begin at the same place.
            quietLabel("Label", row, key)
                ->object()
                ->template add<stage::LayoutElement>()
                ->set(&stage::LayoutElementValues::preferredWidth, 160);
            return look::inputField("Input", row);
        };
        dialog->m_roomNameInput = field("Name", "key_room_name");
        dialog->m_passwordInput = field("Password", "key_password");
        dialog->m_passwordInput->contentType = stage::ContentType::password;
        dialog->m_passwordInput->maskCharacter = u'•';
        // The whole row, so that the label disappears together with the input. MoveIndicator shows
        // it when the type is PASSWORD.
        dialog->m_passwordRow = dialog->m_passwordInput->object()->parent();
        dialog->m_passwordRow->setActive(false);

        const auto buttons = look::buttonRow(card);
        dialog->m_normalButton = look::button("Normal", buttons, look::Emphasis::low);
        localize(look::labelOf(dialog->m_normalButton), "key_open_to_all");
        dialog->m_doneButton = look::button("Done", buttons, look::Emphasis::high);
        localize(look::labelOf(dialog->m_doneButton), AppLocalizationKey::KEY_FINISH);

        // Fills the whole dialog rather than the card, and has a script of its own for the back
        // event, so that going back answers the question first.
        dialog->m_alertDialog = look::filling("Alert", root);
        dialog->m_alertDialog->template add<PrivateRoomQuestion>();
        const auto alert = look::dialogCard(dialog->m_alertDialog);
        localize(look::message(alert), "key_change_room");
        const auto answers = look::buttonRow(alert);
        dialog->m_alertDialogCancelBtn = look::button("Cancel", answers, look::Emphasis::low);
        localize(look::labelOf(dialog->m_alertDialogCancelBtn), AppLocalizationKey::KEY_NO_BTN);
        dialog->m_alertDialogConfirmBtn = look::button("Confirm", answers, look::Emphasis::high);
        localize(look::labelOf(dialog->m_alertDialogConfirmBtn), AppLocalizationKey::KEY_YES_BTN);
        // Hidden until there is a wish to confirm. OnBackEvent reads this state to know whether
        // the question is open.
        dialog->m_alertDialog->setActive(false);
    });
}

} // namespace app
