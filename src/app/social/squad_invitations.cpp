/*
 * Keeps track of the squad invitations that still wait for an answer and lets the player answer
 * them on a card or in a dialog. The backend's list stays with MessageManager;
 * SquadInvitationHelper leaves out what has been answered, and tellLatest passes the first of the
 * rest to its listeners and marks the menu. Card and rows share accept and decline: a refusal is
 * noted at once, an acceptance only when the backend has confirmed it. Either then runs tellLatest
 * again, which brings up the next invitation.
 */
#include "app/social/squad_invitations.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/dialog_stack.h"
#include "app/screens/text_localization.h"
#include "app/social/answer_button.h"
#include "app/social/faces.h"
#include "app/social/game_quit_menu.h"
#include "app/social/invite_errors.h"
#include "app/social/team_invitation_message.h"
#include "app/texts/localization_keys.h"
#include "stage/scene/copy.h"

namespace app {

using namespace records;
using stage::Ref;

// All invitations

const std::optional<SquadMyInviteInfoReply>& SquadInvitationHelper::m_squadMyInviteInfoReply() {
    // A reference to the manager's own field, so the helper has no second copy that could grow
    // old.
    return MessageManager::Instance()->teamMessage()->m_squadMyInviteInfoReply;
}

void SquadInvitationHelper::onStart() {
    PlayerHubManager::Instance()->RegisterSquadInvitationListener(
        {this, &SquadInvitationHelper::OnSquadInvitationUpdated});
    PlayerHubManager::Instance()->RegisterSquadInfoListener({this, &SquadInvitationHelper::OnSquadInfoUpdated});
}

// Who has none may join one.
void SquadInvitationHelper::OnSquadInfoUpdated(const std::optional<SquadInfo>& squad) {
    if (!squad) tellLatest();
}

// The argument is not used: pending() reads the list from MessageManager, which must hold the new
// one before this is called. Old answers are forgotten, so a squad that is in the new list shows
// up again even if it was refused before.
void SquadInvitationHelper::OnSquadInvitationUpdated(const SquadMyInviteInfoReply&) {
    m_declinedInvitations.clear();
    tellLatest();
}

void SquadInvitationHelper::DeclineInvitation(const OptText& squadID) {
    // A missing id gets the same substitute here as in pending(), so the two still match.
    m_declinedInvitations.insert(squadID.value_or(""));
    tellLatest();
}

void SquadInvitationHelper::tellLatest() {
    const auto latest = GetLatestPendingInvitation();
    // The pointer leads to a local value and is good only during the call. A listener has to copy
    // what it wants to keep.
    squadInvitationUpdateEvent(latest ? &*latest : nullptr);
    const auto menu = UIMenu::instance();
    // Without a menu the listeners have still been told; only the mark is left out.
    if (!menu) return;
    GameQuitMenu::m_isInvited() = latest.has_value();
    menu->SetMenuButtonStatus(latest.has_value());
}

std::vector<MyInviteInfoItem> SquadInvitationHelper::pending() const {
    std::vector<MyInviteInfoItem> pending;
    // No reply yet, or a reply without a list, gives an empty result. The backend's order is kept,
    // and GetLatestPendingInvitation relies on it when it takes the front.
    if (const auto& reply = m_squadMyInviteInfoReply(); reply && reply->list)
        std::ranges::copy_if(*reply->list, std::back_inserter(pending), [this](const MyInviteInfoItem& invitation) {
            return !m_declinedInvitations.contains(invitation.squadID.value_or(""));
        });
    return pending;
}
std::optional<MyInviteInfoItem> SquadInvitationHelper::GetLatestPendingInvitation() const {
    const auto all = pending();
    return all.empty() ? std::nullopt : std::optional(all.front());
}

namespace {

void accept(const OptText& squadID, const OptText& uiStack, std::function<void(bool joined)> done) {
    GraphQuery::SendRequest<SquadInfo>(
        GraphQuery::CreateSquadAcceptInviteMutation(squadID, uiStack),
        [squadID, done](const GraphQLResult<SquadInfo>* result) {
            // Joined means that there is a result, without errors from GraphQL and without one
            // from the web request.
            const bool joined = result && !result->hasError() && result->mirelWebRequest.error().empty();
            if (joined) {
                SquadInvitationHelper::Instance()->DeclineInvitation(squadID); // answered, it no longer waits
                const auto hub = PlayerHubManager::Instance();
                if (!hub->isInSquad()) hub->setSquadInfo(result->data); // else the news were faster
            }
            // Called on success and failure alike, and last, so the caller finds the helper and
            // the hub up to date.
            done(joined);
        });
}

// After a dead line it comes again.
void decline(const OptText& squadID, const OptText& uiStack) {
    GraphQuery::squadRejectInviteMutation(squadID, uiStack, [](const GraphQLResult<bool>* result) {
        // Without a result nothing is broadcast.
        if (result && result->hasError()) broadcastInviteErrors(result);
    });
    // Does not wait for the reply, so the invitation vanishes at once. If the request fails, it
    // stays hidden until the next list clears the answers.
    SquadInvitationHelper::Instance()->DeclineInvitation(squadID);
}

} // namespace

// The card

void InvitationModule::onWake() {
    onAnswer(m_acceptButton, {this, &InvitationModule::OnAcceptClicked});
    onAnswer(m_declineButton, {this, &InvitationModule::OnRejectClicked});
    m_viewAllInvitations->clicked.add([] { OnViewInvitationClicked(); });
}
void InvitationModule::onEnable() {
    LocalizationManager::Instance()->updateLanguageEvent.add({this, &InvitationModule::OnLanguageChange});
    // The language may have changed while the card was disabled and not listening.
    OnLanguageChange();
}
void InvitationModule::onDisable() {
    if (LocalizationManager::HasInstance())
        LocalizationManager::Instance()->updateLanguageEvent.remove({this, &InvitationModule::OnLanguageChange});
}

void InvitationModule::SetSquadInvitationInfo(const OptText& squadID, const OptText& leaderName,
                                              std::vector<std::string> avatarUrls) {
    // The same squad again leaves the card as it is, without building the pictures anew; a new
    // name or new pictures for it are not taken over.
    if (squadID == m_currentInvitation.squadID) return;
    m_currentInvitation = {squadID, leaderName, std::move(avatarUrls)};
    // Reads the leader's name from m_currentInvitation, so that has to be filled first. The
    // pictures below come from there too, as the argument has been moved away.
    OnLanguageChange();
    showMembers(m_snapShot, m_snapshotAvatarPrefab, m_currentInvitation.avatarUrls);
}

void InvitationModule::OnLanguageChange() {
    m_slogan->setText(fitted(
        stage::format(localized(AppLocalizationKey::KEY_JOIN_ONES_GROUP), m_currentInvitation.leaderName), 28, 280));
}

void InvitationModule::OnAcceptClicked(const Ref<UiTrack>& track) {
    // The mark goes before the reply is there. If joining fails, the invitation was never noted as
    // answered, so tellLatest finds it and sets the mark again.
    GameQuitMenu::m_isInvited() = false;
    accept(m_currentInvitation.squadID, uiStackOf(track), [](bool joined) {
        if (!joined) SquadInvitationHelper::Instance()->tellLatest(); // he may try again
    });
}

void InvitationModule::OnRejectClicked(const Ref<UiTrack>& track) {
    decline(m_currentInvitation.squadID, uiStackOf(track));
}

void InvitationModule::OnViewInvitationClicked() {
    DialogStack::Instance().Push(DialogViewConst::SquadInvitationDialog);
}

// The dialog

const DialogViewInfo& SquadInvitationDialog::view() const { return DialogViewConst::SquadInvitationDialog; }

void SquadInvitationDialog::onEnable() {
    SheetDialog::onEnable();
    // Rows from the last time are still there when the dialog is enabled again. The new ones show
    // what is pending at this moment.
    clearRows();
    for (const MyInviteInfoItem& invitation : SquadInvitationHelper::Instance()->pending()) {
        const auto item = stage::copy(m_squadInvitationItem->object(), m_content)->component<SquadInvitationItem>();
        // The pattern in the depot has no dialog, so each copy is given one before it can be
        // clicked.
        item->m_squadInvitationDialog = this;
        item->Initialize({invitation.squadID, invitation.leaderUserName, picturesOf(invitation.members)});
    }
    fitToRows();
}

void SquadInvitationItem::onWake() {
    onAnswer(m_acceptButton, {this, &SquadInvitationItem::OnAcceptButtonClicked});
    onAnswer(m_declineButton, {this, &SquadInvitationItem::OnDeclineButtonClicked});
}

void SquadInvitationItem::Initialize(const SquadInvitationInfo& invitation) {
    m_invitation = invitation;
    // The lambda holds its own copy of the name, because the argument may be a temporary, as it is
    // in onEnable.
    localize(m_teamName, [name = invitation.leaderName] {
        return fitted(stage::format(localized(AppLocalizationKey::KEY_ONES_GROUP), name), 36, 400);
    });
    showMembers(m_snapshot, m_snapshotAvatarPrefab, invitation.avatarUrls);
}

void SquadInvitationItem::OnAcceptButtonClicked(const Ref<UiTrack>& track) {
    // Captures the dialog and not the row, which may be gone when the reply comes. The dialog may
    // be gone as well, hence the check. After a failure both stay, and he can try again.
    accept(m_invitation.squadID, uiStackOf(track), [dialog = m_squadInvitationDialog](bool joined) {
        if (joined && dialog) dialog->OnBackButtonClicked();
    });
}

void SquadInvitationItem::OnDeclineButtonClicked(const Ref<UiTrack>& track) {
    // Everything needed later is copied before the row is destroyed, and no member is touched
    // after that. The list is fitted only then, so that the row is no longer meant to count.
    const auto dialog = m_squadInvitationDialog;
    const OptText squadID = m_invitation.squadID, uiStack = uiStackOf(track);
    stage::destroy(object());
    dialog->RebuildContentLayout();
    decline(squadID, uiStack);
}

// How it looks

namespace {

Ref<SquadInvitationItem> addItem(const Ref<stage::SceneObject>& depot) {
    const auto row = addRow("Invitation", depot);
    const auto item = row->add<SquadInvitationItem>();
    item->m_snapshot = addSnapshot(row);
    putPicture(item->m_snapshot);
    // Lies in the depot beside the row, not inside it, so copying a row does not copy it too.
    item->m_snapshotAvatarPrefab = addSnapshotAvatar(depot);
    item->m_teamName = addRowText("Name", row, RowText::alone);
    // Number 0 is the outermost place at the right; Decline stands to its left.
    item->m_acceptButton = addRowButton("Accept", row, 0, look::Emphasis::high);
    item->m_declineButton = addRowButton("Decline", row, 1, look::Emphasis::low);
    localize(look::labelOf(item->m_acceptButton), AppLocalizationKey::KEY_ACCEPT);
    localize(look::labelOf(item->m_declineButton), AppLocalizationKey::KEY_DECLINE);
    return item;
}

} // namespace

void addSquadInvitationDialog() {
    look::addScreen(DialogViewConst::SquadInvitationDialog.PrefabPath, [](const auto& root) {
        const auto dialog = root->template add<SquadInvitationDialog>();
        // The dialog has to exist by now, since addSheet fills its card, close button and content.
        const Sheet sheet = addSheet(root, dialog, false);
        localize(sheet.title, AppLocalizationKey::KEY_GROUP_INVITATIONS);
        dialog->m_squadInvitationItem = addItem(sheet.depot);
    });
}

} // namespace app
