// Asks the backend, while a player is signed in, for what others send him: invitations, and news of team and squad.
#pragma once
#include "app/backend/graph_query.h"
#include "foundation/singleton.h"

namespace app {

class RoomInfoTicker;
class TeamInfoUpdateMessage;
class TeamInvitationMessage;

// Begins and ends with the others.
class MessageBase : public stage::Script {
public:
    virtual void BeginRequest() = 0;
    virtual void EndRequest() = 0;
};

class MessageManager : public foundation::BehaviourSingleton<MessageManager> {
public:
    MEMBER_ENUMERATION(eGameState, KInit, kInMainCity, kInMatch, kInPlayerHub)
    static constexpr double secondsBetweenRequests = 5;

    eGameState CurrentState = eGameState::KInit; // of the hub

    stage::Ref<TeamInvitationMessage> m_teamInvitationMessage;
    stage::Ref<TeamInfoUpdateMessage> m_teamInfoUpdateMessage;
    stage::Ref<RoomInfoTicker> m_roomInfoTicker;
    std::vector<stage::Ref<MessageBase>> m_messages;
    const stage::Ref<TeamInvitationMessage>& teamMessage() const { return m_teamInvitationMessage; }

    // From now on this is asked in each round. A type has one request.
    static void RegisterMessage(GraphQuery::MessageType type, QueryData data, GraphQuery::MessageArriveHandler handler);

    // After each login, and when the player is signed out.
    void BeginRequest();
    void EndRequest();

    void onStart() override;

protected:
    void OnInitialize() override;

private:
    static stage::Routine<> ask();
};

} // namespace app
