/*
 * Asks the backend in rounds for each registered message type while a player is signed in.
 * RegisterMessage gives the request to GraphQuery and notes its type in an app-wide set, which ask
 * walks in each round. BeginRequest starts the rounds together with the invitation, team and room
 * helpers; EndRequest, tied to the end of a logout in onStart, stops the rounds.
 */
#include "app/social/message_manager.h"
#include "app/backend/login_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/play/room_info_ticker.h"
#include "app/social/team_info_update_message.h"
#include "app/social/team_invitation_message.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include <set>

namespace app {
namespace {

struct Asked {
    std::set<GraphQuery::MessageType> s_messageTypes;
};

} // namespace

void MessageManager::OnInitialize() {
    m_teamInvitationMessage = object()->add<TeamInvitationMessage>();
    m_teamInfoUpdateMessage = object()->add<TeamInfoUpdateMessage>();
    m_messages = {m_teamInvitationMessage};
}

void MessageManager::onStart() {
    if (const auto login = LoginManager::Instance())
        login->onLogoutFinishEvent.add({this, &MessageManager::EndRequest});
    else
        stage::logWarning("MessageManager register logout failed.");
}

void MessageManager::RegisterMessage(GraphQuery::MessageType type, QueryData data,
                                     GraphQuery::MessageArriveHandler handler) {
    GraphQuery::RegisterMessage(type, std::move(data), std::move(handler));
    stage::ofApp<Asked>().s_messageTypes.insert(type);
}

void MessageManager::BeginRequest() {
    CurrentState = eGameState::KInit;
    for (const auto& message : m_messages) message->BeginRequest();
    // Without this a renewed login would leave the former rounds running beside the new ones, and
    // each type would be asked twice.
    stopAll(); // also a login that is only renewed leads here
    run(ask());
    m_teamInfoUpdateMessage->BeginRequest();
    m_roomInfoTicker = PlayerHubManager::Instance()->m_roomInfoTicker;
    m_roomInfoTicker->BeginRequest();
}

void MessageManager::EndRequest() {
    m_teamInfoUpdateMessage->EndRequest();
    for (const auto& message : m_messages) message->EndRequest();
    stopAll();
    CurrentState = eGameState::KInit;
}

stage::Routine<> MessageManager::ask() {
    for (;;) {
        // The wait comes first, so the first round is 5 seconds after BeginRequest and takes in
        // what was registered meanwhile.
        co_await stage::seconds(secondsBetweenRequests);
        for (const auto type : stage::ofApp<Asked>().s_messageTypes) GraphQuery::BeginRequest(type);
    }
}

} // namespace app
