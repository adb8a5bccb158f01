/*
 * Takes news of invitations and of the squad from the heartbeat, and sends the player's answers to
 * the backend. BeginRequest registers the heartbeat; ProcessJsonData splits its text into squad,
 * invitations and squad invitations, and receive() decides whether each invitation is shown,
 * ignored or rejected. The versions last seen are written back into the query by tellVersions, so
 * they must be changed together with it. Accept and Reject are called by the presentations through
 * the operations pointer, and Reject also by receive() itself.
 */
#include "app/social/team_invitation_message.h"
#include "app/backend/graphql_helper.h"
#include "app/play/player_hub_manager.h"
#include "app/shell/ui_track.h"
#include "app/texts/localization_keys.h"
#include "app/texts/localization_manager.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"

namespace app {

using namespace records;
using enum InviteType;
using stage::Json;

namespace {

constexpr const char* SQUAD_INFO_VERSION = "SQUAD_INFO_VERSION";

PlayerHubManager& hub() { return *PlayerHubManager::Instance(); }

} // namespace

// Both presentations are made on each platform, because the standalone one also shows squad rooms
// and error messages on phones. A newly chosen game cancels an acceptance still under way.
void TeamInvitationMessage::onWake() {
    m_standaloneImp = object()->add<TeamInvitationStandaloneImp>();
    m_androidImp = object()->add<TeamInvitationAndroidImp>();
    m_standaloneImp->operations = m_androidImp->operations = this;
    hub().onGameChosen.add({this, &TeamInvitationMessage::forgetAccepted});
}

TeamInvitationBase& TeamInvitationMessage::imp() const {
    const auto platform = stage::platform().facts.platform;
    const bool isPhone = platform == stage::PlatformKind::android || platform == stage::PlatformKind::iOS;
    return isPhone ? static_cast<TeamInvitationBase&>(*m_androidImp) : *m_standaloneImp;
}

// The heartbeat

void TeamInvitationMessage::BeginRequest() {
    // Set first, since ProcessJsonData drops whatever arrives while idle.
    state = eInternalState::kActive;
    const auto arrived = [message = stage::Ref(this)](GraphQuery::Status status, const std::string& text) {
        if (message) message->OnReceive(status, text);
    };
    QueryData heartbeat = GraphQuery::CreateIsOnline();
    heartbeat.m_variables.emplace();
    MessageManager::RegisterMessage(GraphQuery::MessageType::eTeamInvitation, std::move(heartbeat), {arrived, {}});
    // The variables are set by message type, so this follows the registration.
    tellVersions();
}

// Forgets versions, shown ids and rejections, so that the next BeginRequest asks for everything
// and may show the same invitations again. The versions reach the query only then, through
// tellVersions.
void TeamInvitationMessage::EndRequest() {
    state = eInternalState::kIdle;
    inviteMsgVersion = "0";
    squadInfoVersion = "";
    imp().DestroyAll();
    rejectMap.clear();
    m_shown.clear();
    forgetAccepted();
    hub().setSquadInfo({}); // the next player begins anew
    // An empty reply rather than none, as the next line dereferences it.
    m_squadMyInviteInfoReply.emplace();
    hub().setSquadInvitations(*m_squadMyInviteInfoReply);
}

// Only logs errors; the news itself is read in ProcessJsonData.
void TeamInvitationMessage::OnReceive(GraphQuery::Status status, const std::string& text) const {
    if (state == eInternalState::kActive && status == GraphQuery::Status::Error)
        stage::logWarning("{0}:OnReceiveTeamInvationMessage,data={1}", "TeamInvitationMessage", text);
}

// What is known already, for a heartbeat that asks for news.
void TeamInvitationMessage::tellVersions() const {
    using enum GraphQuery::MessageType;
    GraphQuery::SetVariable(eTeamInvitation, "version2", GraphQLHelper::quoted(inviteMsgVersion));
    GraphQuery::SetVariable(eTeamInvitation, SQUAD_INFO_VERSION,
                            stage::format("squadType:{0} infoIfNotVersion:{1}", SquadTypes::GAMEREADY,
                                          GraphQLHelper::quoted(squadInfoVersion)));
}

// News

void TeamInvitationMessage::ProcessJsonData(const OptText& text) {
    if (!text || state == eInternalState::kIdle) return; // it is for nobody
    Json document;
    if (!stage::guard("news of other players", [&] { document = Json::parse(*text); })) {
        stage::logWarning("Team data: {0}", text);
        return;
    }
    const Json& data = document["data"];
    // Each part has its own guard, so a malformed squad does not keep the invitations from being
    // read.
    stage::guard("news of the squad", [&] { readSquad(data["squadInfoVersion"]); });
    // Stays true if reading the invitations fails, so those of squads are still looked at.
    bool isNews = true;
    stage::guard("invitations", [&] { isNews = readInvitations(data["inviteMsg"]); });
    if (!isNews) return;
    stage::guard("invitations of squads", [&] { readSquadInvitations(data["squadMyInviteInfo"]); });
    // Rejections that were answered are dropped, and the same id can be rejected again. Unanswered
    // ones stay and go on blocking a second request.
    std::erase_if(rejectMap, [](const auto& rejected) { return *rejected.second; });
}

void TeamInvitationMessage::readSquad(const Json& data) {
    // No list means no news, while an empty list means that he has no squad.
    if (!data["list"].present()) return;
    const auto reply = data.as<SquadInfoVersionReply>();
    if (reply.list->empty() || !data["list"][0].present()) {
        squadInfoVersion = ""; // the same one may have him again
        tellVersions();
        return hub().setSquadInfo({});
    }
    const SquadInfoVersionItem& squadInfoVersionItem = reply.list->front();
    // A squad id without details confirms the version already known, so neither the version nor
    // the stored squad is touched.
    if (stage::hasText(squadInfoVersionItem.squadID) && !squadInfoVersionItem.latestInfo) return; // as it was
    squadInfoVersion = squadInfoVersionItem.version.value_or("");
    tellVersions();
    // An entry with neither an id nor details has its version noted, but the stored squad stays.
    if (!squadInfoVersionItem.latestInfo) return;
    hub().setSquadInfo(squadInfoVersionItem.latestInfo);
}

bool TeamInvitationMessage::readInvitations(const Json& data) {
    if (!data.present()) return true;
    const std::string version = data["version"].as<std::string>();
    if (version == inviteMsgVersion) return false;
    // Noted before the list is read: an invitation that fails below is skipped and not tried again
    // until the version changes.
    inviteMsgVersion = version;
    tellVersions();
    for (const Json& invitation : data["inviteList"].items())
        stage::guard("an invitation", [&] { receive(invitation.as<InviteMsg>(), invitation.write()); });
    return true;
}

void TeamInvitationMessage::receive(const InviteMsg& invitation, const std::string& json) {
    // Only invitations that get this far are remembered. One ignored for being in a squad can
    // still be shown when a later version lists it again. Those without an id share the empty one,
    // so just the first of them appears.
    const auto show = [&](TeamInvitationBase& screen) { // once, however often it is listed
        if (m_shown.insert(invitation.inviteID.value_or("")).second) screen.AddInvitation(invitation, json);
    };
    switch (invitation.getInviteType()) {
    case TEAM_INVITATION:
    case ROOM_INVITATION:
        if (!hub().isInSquad()) return show(imp());
        return stage::log("invitation ignore, in squad. id:{0}, type:{1}", invitation.inviteID, invitation.inviteType);
    // A squad's room counts only during squad play. If it is the room the squad is in, it is
    // shown; otherwise it is rejected for the player, with "autoReject" in place of a button.
    case SQUAD_ROOM_INVITATION:
        if (!hub().isInSquadPlay())
            return stage::log("squad invitation ignore. id:{0}, not in squad play.", invitation.inviteID);
        if (hub().isSquadIn(invitation.roomID)) return show(*m_standaloneImp);
        stage::log("squad invitation auto reject. id:{0}, not current playing game", invitation.inviteID);
        return Reject(invitation, UiAction::CreateButtonStack("autoReject"));
    case HOMESTEAD_INVITATION:
        // Needs a running game as well as no squad, unlike team and room invitations.
        if (!hub().isInSquad() && settings::runtimeValue().isRunning()) return show(imp());
        return stage::log("homestead invitation ignore. id:{0}", invitation.inviteID);
    }
}

void TeamInvitationMessage::readSquadInvitations(const Json& data) {
    if (!data.present()) return;
    m_squadMyInviteInfoReply = data.as<SquadMyInviteInfoReply>();
    hub().setSquadInvitations(*m_squadMyInviteInfoReply);
}

// Answers

void TeamInvitationMessage::Reject(const InviteMsg& invitation, const OptText& uiStack) {
    // The map entry marks the id as rejected, so pressing twice or being listed twice sends one
    // request.
    const auto [rejected, isNew] = rejectMap.try_emplace(invitation.inviteID.value_or(""));
    if (!isNew) return;
    // Filled in right away, because ProcessJsonData dereferences each entry. The request holds its
    // own share of the flag, so EndRequest may clear the map while the answer is still on its way.
    // Any answer sets it, a failed one too.
    const auto answered = rejected->second = std::make_shared<bool>(false);
    GraphQuery::SendRequest<CodeMessage>(GraphQuery::CreateRejectInvite(invitation.inviteID, uiStack),
                                         [answered](const auto*) { *answered = true; });
}

void TeamInvitationMessage::Accept(const InviteMsg& invitation, const OptText& uiStack) {
    // One acceptance at a time: a new one cancels the one before.
    forgetAccepted();
    // The invitation and the button stack are copied into the callback, since the caller's may be
    // gone when the answer comes.
    const auto answered = [=, message = stage::Ref(this)](const auto* result) {
        if (message) message->OnAccepted(invitation, uiStack, result);
    };
    m_accepting =
        GraphQuery::SendRequest<CodeMessage>(GraphQuery::CreateAcceptInvite(invitation.inviteID, uiStack), answered);
}

void TeamInvitationMessage::OnAccepted(const InviteMsg& invitation, const OptText& uiStack,
                                       const GraphQLResult<CodeMessage>* result) const {
    if (!result) return;
    if (result->data) {
        const bool isOfSquad = invitation.inviteType == nameOf(SQUAD_ROOM_INVITATION);
        if (isOfSquad && !hub().followsSquadTo(invitation.roomID)) return; // it calls him again if it has gone on
        // Any other code leaves the player where he is, without a message.
        if (result->data->code == CodeMessage::CODE_SUCCESS) hub().OnAcceptInvite(invitation, uiStack);
    } else if (result->hasError()) {
        const std::string text = result->error()->text(invitation.inviterName);
        if (!text.empty()) AddErrorMessage(text);
    } else if (result->isLost()) {
        AddErrorMessage(localized(AppLocalizationKey::KEY_NETWORK_ERROR));
        // Goes straight to the presentation: show() in receive() would skip it, as its id is
        // already in m_shown.
        m_standaloneImp->AddInvitation(invitation, {});
    }
}

} // namespace app
