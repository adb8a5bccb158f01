/*
 * Lets a new player type or draw a name, sends it, and then asks for the account until it carries
 * user info. Once that has come, the session is filled, the dialog is popped and onUserInfoEvent
 * is raised. From sending on, setLoading shows the spinner instead of the confirm button and locks
 * the inputs; only a failed sending unlocks them again. A finished logout closes the dialog as
 * well.
 */
#include "app/screens/set_user_nickname.h"
#include "app/backend/login_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/look.h"
#include "app/screens/text_localization.h"
#include "app/screens/toast_msg_mgr.h"
#include "app/shell/reporter_manager.h"
#include "app/shell/session.h"
#include "app/texts/localization_keys.h"
#include "foundation/data_info.h"
#include "stage/core/random.h"

namespace app {

void SetUserNickname::onWake() {
    m_random->clicked.add([this] { m_name->setText(randomName()); });
    m_confirm->clicked.add({this, &SetUserNickname::OnConfirmClicked});
    m_name->valueChanged.add({this, &SetUserNickname::OnNameChanged});
    m_name->submitted.add([this](const std::string&) { // which means the whole dialog
        // Submitting from the text field goes past the button, so the button's state is checked
        // here; OnNameChanged has disabled it if the name is blank.
        if (m_confirm->interactable()) OnConfirmClicked();
    });
    LoginManager::Instance()->onLogoutFinishEvent.add({this, &SetUserNickname::OnLogoutFinish});
    setLoading(false);
}
void SetUserNickname::onStart() { m_name->setText(randomName()); }

// The prefix in the app's language with a number behind it, not padded: prefix "Player" and 42
// give "Player42". Nothing here checks whether the name is taken.
std::string SetUserNickname::randomName() {
    return stage::format("{0}{1}", localized(AppLocalizationKey::KEY_USER_NAME_PREFIX),
                         stage::chance().between(0, 9999));
}

void SetUserNickname::OnNameChanged(const std::string& name) {
    m_confirm->setInteractable(!stage::trimmed(name).empty());
}
void SetUserNickname::OnConfirmClicked() { run(SendName(std::string(stage::trimmed(m_name->text())))); }

void SetUserNickname::OnLogoutFinish() { DialogStack::Instance().TryPop(DialogViewConst::SetUserNickname); }

void SetUserNickname::setLoading(bool loading) {
    m_loading->object()->setActive(loading);
    m_confirm->object()->setActive(!loading);
    m_random->setInteractable(!loading);
    m_name->setInteractable(!loading);
}

// The name is taken by value, so the routine owns its copy while it waits for the reply.
stage::Routine<> SetUserNickname::SendName(std::string name) {
    setLoading(true);
    const GraphQLResult<records::OKReply> reply(
        co_await stage::send(GraphQuery::PostRequestMessage(GraphQuery::CreateSetUserNickname(name))),
        "setUserNickname");
    if (reply.data && reply.data->code == records::CodeMessage::CODE_SUCCESS) {
        // Loading stays on here, as the dialog is not finished before the account has arrived.
        StartSetUserInfo();
        co_return;
    }
    setLoading(false);
    // An answer with another code, or one with an error, counts as a refused name; neither data
    // nor error counts as a network failure.
    const bool refused = reply.data || reply.hasError();
    ToastMsgMgr::Instance()->ShowMsg(
        ToastTextTipData(localized(refused ? "key_inappropriate_text" : AppLocalizationKey::KEY_NETWORK_ERROR),
                         EToastTipLevel::Warning));
}

void SetUserNickname::StartSetUserInfo() {
    setLoading(true);
    run(SetNickname());
}

// There is no limit to the tries: a failed reply and an account without user info both lead to
// another query a second later.
stage::Routine<> SetUserNickname::SetNickname() {
    for (;;) {
        const GraphQLResult<records::MyAccountInfo> reply(
            co_await stage::send(GraphQuery::PostRequestMessage(GraphQuery::CreateQueryMyself())), "queryMyself");
        if (reply.data && reply.data->userInfo) co_return OnAccountArrived(*reply.data);
        co_await stage::seconds(1);
    }
}

void SetUserNickname::OnAccountArrived(const records::MyAccountInfo& account) {
    foundation::CurrencyDataInfo::Instance().RefreshCurrencyData(foundation::ECurrencyType::Glod, account.goldCash);
    ReporterManager::Instance()->ReportTutorialComplete();
    // The session is filled before the event is raised, so its listeners already find the user
    // there.
    session().setUserInfo(account.userInfo);
    DialogStack::Instance().TryPop(DialogViewConst::SetUserNickname);
    onUserInfoEvent(*account.userInfo);
}

void addSetUserNickname() {
    look::addScreen(DialogViewConst::SetUserNickname.PrefabPath, [](const auto& root) {
        const auto card = look::dialogCard(root);
        const auto dialog = root->template add<SetUserNickname>();
        localize(look::label("Title", card, 36, look::Weight::semiBold), "key_choose_nickname");

        const auto line = look::row("Name", card);
        dialog->m_name = look::inputField("Nickname", line);
        dialog->m_random = look::iconButton("Random", line, "Textures/Ui/Refresh", 72);

        const auto buttons = look::buttonRow(card);
        dialog->m_confirm = look::button("Confirm", buttons, look::Emphasis::high);
        localize(look::labelOf(dialog->m_confirm), AppLocalizationKey::KEY_LETS_PLAY);
        dialog->m_loading = &look::spinner("Loading", buttons, 88)->rect();
    });
}

} // namespace app
