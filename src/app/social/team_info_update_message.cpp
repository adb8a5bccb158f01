/*
 * Polls the backend for the player's team. BeginRequest registers the query and starts ask(), a
 * routine that looks in each frame whether a request is due; the parsed answer reaches OnReceive,
 * which keeps the team, writes its id and version into the query for the next round and tells the
 * listeners. isTeamInfoRequesting ties the two together: ask() sets it, OnReceive clears it, and
 * in between nothing more is sent.
 */
#include "app/social/team_info_update_message.h"
#include "app/backend/graphql_helper.h"
#include "stage/device/platform.h"

namespace app {

using enum GraphQuery::MessageType;

void TeamInfoUpdateMessage::BeginRequest() {
    QueryData query = GraphQuery::CreateTeamInfoQuery(m_teamID, m_version);
    // The answer may come after this script is gone, so the reference is tested before use.
    const auto arrived = [message = stage::Ref(this)](const stage::HttpResult& request) {
        if (!message) return;
        GraphQuery::ParseGraphData<records::TeamInfo>(request, "teamInfo",
                                                      [&](const auto* result) { message->OnReceive(result); });
    };
    GraphQuery::RegisterMessage(eTeamInfo, std::move(query), {{}, arrived});
    // Without this a second BeginRequest would leave two loops running.
    stopAll();
    isTeamInfoRequesting = false; // whatever is under way belongs to the time before
    run(ask());
}

void TeamInfoUpdateMessage::EndRequest() {
    stopAll();
    ResetVersion();
    teamInfo.reset();
    GraphQuery::UnregisterMessage(eTeamInfo);
}

void TeamInfoUpdateMessage::ResetVersion() { know("0", "0"); }

// Taken by value, so that a caller can pass m_teamID itself. A missing id or version goes out as
// an empty text.
void TeamInfoUpdateMessage::know(OptText team, OptText version) {
    m_teamID = std::move(team);
    m_version = std::move(version);
    GraphQuery::SetVariable(eTeamInfo, "teamID", GraphQLHelper::quoted(m_teamID.value_or("")));
    GraphQuery::SetVariable(eTeamInfo, "version", GraphQLHelper::quoted(m_version.value_or("")));
}

void TeamInfoUpdateMessage::setActive(bool active) {
    m_active = active;
    // With a full cooldown the next frame's time is enough: 4 + 0.016 is above 4, so ask() sends
    // at once instead of after four seconds.
    if (active)
        teamInfoCooldown = TEAM_INFO_CD;
    else
        ResetVersion();
}

stage::Routine<> TeamInfoUpdateMessage::ask() {
    for (;; co_await stage::nextFrame()) {
        // Time does not count while switched off or waiting, so the four seconds run from the
        // answer, not from the request.
        if (!m_active || isTeamInfoRequesting) continue;
        teamInfoCooldown += stage::platform().clock.delta;
        if (teamInfoCooldown <= TEAM_INFO_CD) continue;
        teamInfoCooldown = 0;
        isTeamInfoRequesting = true;
        GraphQuery::BeginRequest(eTeamInfo);
    }
}

void TeamInfoUpdateMessage::OnReceive(const GraphQLResult<records::TeamInfo>* result) {
    isTeamInfoRequesting = false;
    if (result->data) {
        teamInfo = result->data;
        know(teamInfo->teamID, teamInfo->version);
        onTeamInfoHandler(teamInfo);
    } else if (result->hasError() || !result->mirelWebRequest.error().empty()) {
        // One failure is forgiven: with version "7" known, the first sets it to "0" and keeps the
        // members, and a second in a row finds "0" and empties them. Listeners may be handed no
        // team at all if none ever came.
        if (m_version == "0") { // it is not known any more who is in the team
            if (teamInfo) teamInfo->members = teamInfo->pendingMembers = {};
            onTeamInfoHandler(teamInfo);
        }
        know(m_teamID, "0");
    }
}

} // namespace app
