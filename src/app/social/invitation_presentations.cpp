/*
 * Brings invitations and invitation errors before the player and passes his answers to
 * `operations`. The standalone class builds widgets beneath the invitation root; the Android class
 * shares its dialog for some invitations during a running game and otherwise calls the bridge,
 * which writes to the log. Answers to what the host shows come back as JSON, and addAutoDestroy
 * rejects what stays unanswered. Its timers stand in a map by invite id, so an answer also has to
 * take its timer out, or the invitation would be rejected later on top of it.
 */
#include "app/social/invitation_presentations.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/text_localization.h"
#include "foundation/timing.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"

namespace app {

using records::InviteMsg;
using stage::Json;
using stage::Ref;
using enum records::InviteType;
namespace Bridge = TeamInvitationAndroidBridge;

namespace {

const Ref<stage::SceneObject>& root() { return GlobalGameobject::InvitationRoot(); }

// T names its own template in `path`; the copy hangs beneath the invitation root, where DestroyAll
// and the searches by type find it.
template <class T> Ref<T> add() {
    const auto prefab = stage::loadAsset<stage::Template>(T::path);
    return stage::copy(prefab->root.get(), root())->template component<T>();
}

} // namespace

void TeamInvitationBase::showDialog(const InviteMsg& invitation, const OptText& iconKey) const {
    constexpr stage::Vector2 place{-589.5f, 289.5f};
    const auto dialog = NotificationDialog::show(root(), place);
    if (!dialog) return;
    // An invitation without game data gets an empty record, so the name and picture address below
    // can be read without further checks.
    const records::RoomGameInfo game = invitation.roomGameInfo.value_or(records::RoomGameInfo());
    const bool isHome = invitation.getInviteType() == HOMESTEAD_INVITATION;
    dialog->operations = operations;
    dialog->SetTitle(invitation.inviterName.value_or(""));
    localize(dialog->m_inviteType, invitation.inviteType.value_or(""));
    // The function holds copies of the name and the game, so it can still build the text after
    // this call has returned. A homestead invitation names the inviter, the others the game.
    localize(dialog->m_content, [=, name = invitation.inviterName] {
        return isHome ? stage::format(localized("key_join_homestead"), name)
                      : stage::format("{0} {1}", localized("key_invitation_join_content"), game.gameName);
    });
    dialog->SetInviteInfo(invitation);
    // Added only for its picture loading, and pointed at the dialog's own image. Since it lives on
    // the dialog's object, a picture that arrives after the dialog was answered finds no widget
    // and is dropped.
    const auto icon = dialog->object()->add<NotificationBase>();
    icon->m_iconImg = dialog->m_iconImg;
    icon->SetIconImage(iconKey.value_or(""), game.iconURL);
}

void TeamInvitationBase::DestroyAll() {
    for (const auto& widget : root()->children()) stage::destroy(widget);
}

// In the client

void TeamInvitationStandaloneImp::AddInvitation(const InviteMsg& invitation, const std::string&) {
    if (invitation.getInviteType() != SQUAD_ROOM_INVITATION)
        return showDialog(invitation, invitation.roomGameInfo.value_or(records::RoomGameInfo()).gameName);
    const auto countdown = add<SquadInviteNotification>();
    countdown->inviteMsg = invitation;
    countdown->operations = operations;
}

void TeamInvitationStandaloneImp::AddErrorMessage(const std::string& text) {
    add<NotificationBgError>()->SetContent(text);
}

// Ends at the first banner with this id; an invitation that carries no id matches nothing.
void TeamInvitationStandaloneImp::DestroyInvitationMessage(const std::string& inviteID) {
    for (const auto& banner : root()->componentsBelow<NotificationBg>())
        if (banner->inviteMsg.inviteID == inviteID) return stage::destroy(banner->object());
}

void TeamInvitationStandaloneImp::DestroyErrorMessage() {
    for (const auto& banner : root()->componentsBelow<NotificationBgError>()) stage::destroy(banner->object());
}

// On a phone

void TeamInvitationAndroidImp::onWake() { object()->add<UiPageTrack>()->name = "Invitation"; }

void TeamInvitationAndroidImp::AddInvitation(const InviteMsg& invitation, const std::string& json) {
    constexpr int hour = 3600;
    stage::log("Invitation Android start");
    stage::log("Invitation type{0}", invitation.inviteType);
    // Only a running game gets the client's dialog, and even then a squad room invitation goes on
    // to the bridge. The picture is kept under the game's id here, not under its name as in the
    // standalone class.
    if (settings::runtimeValue().isRunning()) {
        if (invitation.getInviteType() != SQUAD_ROOM_INVITATION) {
            stage::log("Invitation android mirel begin");
            return showDialog(invitation, invitation.roomGameInfo.value_or(records::RoomGameInfo()).gameID);
        }
        stage::log("Invitation android native start");
    }
    Bridge::AddInvitation(json, true, hour);
}

void TeamInvitationAndroidImp::AddErrorMessage(const std::string& text) {
    Bridge::AddErrorMessage(text);
    after(NotificationBgError::DURATION, [this] { DestroyErrorMessage(); });
}
void TeamInvitationAndroidImp::DestroyInvitationMessage(const std::string& inviteID) {
    Bridge::DestroyInvitation(inviteID);
}
void TeamInvitationAndroidImp::DestroyErrorMessage() { Bridge::DestroyErrorMessage(); }

void TeamInvitationAndroidImp::DestroyAll() {
    TeamInvitationBase::DestroyAll();
    // The exchange empties the map first and leaves the loop with the old entries, so no destroyed
    // task can still be looked up by id.
    for (const auto& [inviteID, task] : std::exchange(m_delayTaskObjDictionary, {})) {
        stage::destroy(task);
        DestroyInvitationMessage(inviteID);
    }
    DestroyErrorMessage();
}

// The button comes first, then the page, then what the UiTrack adds; without a track there is no
// stack at all.
OptText TeamInvitationAndroidImp::uiStack(const char* button, const char* page) const {
    const auto track = object()->component<UiTrack>();
    if (!track) return {};
    std::vector<BaseUiStack> entries{ButtonStack(button), PageStack(page)};
    for (const BaseUiStack& entry : track->getUiStacks()) entries.push_back(entry);
    return UiAction::ToJson(entries);
}

void TeamInvitationAndroidImp::joinInvitation(const std::string& text) {
    stage::log("Invitation: onJoinInvitation:{0}", text);
    stage::guard("Invitation: joinInvitation", [&] {
        const auto invitation = Json::parse(text).as<InviteMsg>();
        // Before the squad check, so the timer cannot reject an invitation he has already chosen,
        // even if joining is then refused.
        keepFromExpiring(invitation.inviteID.value_or(""));
        if (PlayerHubManager::Instance()->isInSquad())
            return stage::log("Invitation: cannot accept this invite when you are in squad mode");
        operations->Accept(invitation, uiStack("Join", "NotificationDialog"));
    });
}

void TeamInvitationAndroidImp::rejectInvitation(const std::string& invitation) {
    reject(invitation, uiStack("Nope", "NotificationDialog"));
}
void TeamInvitationAndroidImp::closeInvitation(const std::string& invitation) {
    reject(invitation, uiStack("Close", "NotificationBg"));
}
void TeamInvitationAndroidImp::reject(const std::string& text, const OptText& uiStack) {
    stage::log("Invitation rejectInvitation:{0}", text);
    stage::guard("Invitation rejectInvitation", [&] {
        const auto invitation = Json::parse(text).as<InviteMsg>();
        operations->Reject(invitation, uiStack);
        keepFromExpiring(invitation.inviteID.value_or(""));
    });
}

void TeamInvitationAndroidImp::backgroundClick(const std::string& invitation) {
    if (onBgClick) stage::guard("Invitation: backgroundClick", [&] { onBgClick(Json::parse(invitation)); });
}

void TeamInvitationAndroidImp::addAutoDestroy(const std::string& text) {
    stage::guard("Invitation: addAutoDestroy", [&] {
        const Json invitation = Json::parse(text);
        const auto inviteID = invitation["inviteID"].as<std::string>();
        if (inviteID.empty()) return stage::log("Invitation: invite id is empty");
        // A second call for the same id starts anew: with a duration of 10, asked at second 0 and
        // again at second 6, the invitation ends at second 16, not 10.
        keepFromExpiring(inviteID);
        // What removes a task takes its whole object along.
        const auto task = stage::newObject("Expiry", object())->add<foundation::DelayTask>();
        m_delayTaskObjDictionary[inviteID] = task->object();
        task->Delay(invitation["duration"].as<float>(), [=, this] {
            reject(text, uiStack("autoClose", "NotificationBg"));
            stage::log("Destroy invitation :{0}", inviteID);
            DestroyInvitationMessage(inviteID);
        });
    });
}

// Takes the entry out of the map together with its object. An unknown id, such as one already
// answered, yields an empty handle and nothing happens.
void TeamInvitationAndroidImp::keepFromExpiring(const std::string& inviteID) {
    const auto task = m_delayTaskObjDictionary.extract(inviteID);
    if (!task) return;
    stage::log("Invitation remove auto destroy {0}", inviteID);
    if (task.mapped()) stage::destroy(task.mapped());
}

// What the host shell would be told

void Bridge::AddInvitation(const std::string& invitation, bool autoDestroy, int duration) {
    stage::log("{0} : {1},  autoDestroy:{2}, duration:{3}", TAG, invitation, autoDestroy, duration);
}
void Bridge::AddErrorMessage(const std::string& text) { stage::log("{0} errorMessage: {1}", TAG, text); }
void Bridge::DestroyInvitation(const std::string& inviteID) { stage::log("{0} DestroyInvitation: {1}", TAG, inviteID); }
void Bridge::DestroyErrorMessage() { stage::log("{0} DestroyErrorMessage:", TAG); }

} // namespace app
