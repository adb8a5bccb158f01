// Asks the backend for the player's room, and for the state of the squad, as long as somebody wants to know.
#pragma once
#include "app/backend/graphql_result.h"
#include "records/social_records.h"
#include "stage/core/event.h"
#include "stage/scene/script.h"

namespace app {

class RoomInfoTicker : public stage::Script {
public:
    using RoomInfoEvent = stage::Event<const records::RoomInfo&>;
    using SquadInfoEvent = stage::Event<const records::SquadInfo*>; // null when the player is in no squad
    using GraphQLErrorEvent = stage::Event<const GraphQLError&>;
    static constexpr double TICKER_COOLDOWN = 1; // seconds between two requests of one kind, at least

    // After each login.
    void BeginRequest();

    // Rooms. An answer counts only for the ticking that asked: switched off or on again, it waits for none.
    bool isTicking() const { return m_ticking; }
    void setTicking(bool ticking);
    records::RoomInfoInput roomInfoInput;
    void ResetRoomInfoInput();
    std::optional<records::RoomInfo> roomInfo; // the last one
    RoomInfoEvent onRoomInfoHandler;
    GraphQLErrorEvent onRoomInfoErrorHandler;

    // The squad.
    bool isTickingSquadInfo() const { return m_isTickingSquadInfo; }
    void setTickingSquadInfo(bool ticking);
    stage::OptText squadID, squadInfoVersion = ""; // of the last state
    SquadInfoEvent onSquadInfoHandler;

private:
    stage::Routine<> QueryRoomInfo();
    stage::Routine<> QuerySquadInfo();
    void OnReceiveRoomInfo(const GraphQLResult<records::RoomInfo>* result);
    void OnReceiveSquadInfo(const GraphQLResult<records::SquadInfoVersionReply>* result);

    bool m_ticking = false, m_isTickingSquadInfo = false;
    stage::Running roomRequest, squadRequest; // under way
    std::optional<double> lastTime;           // of a room request since the ticking began; real seconds
    double cooldownSquadInfo = 0;             // since the last squad request
};

} // namespace app
