/*
 * Polls the backend from two endless per-frame routines, one for the room and one for the squad,
 * which BeginRequest starts side by side. Each sends a request only while its switch is on, none
 * of its kind is under way and its cooldown has passed. An answer with data leaves its version for
 * the next query and, where there is something to tell, goes to the listeners.
 */
#include "app/play/room_info_ticker.h"
#include "app/backend/graph_query.h"
#include "settings/app_log.h"
#include "stage/device/platform.h"

namespace app {

using namespace records;
using settings::Log::DefautChannel;

namespace {

template <class T> using Answer = stage::Callback<const GraphQLResult<T>*>;

} // namespace

void RoomInfoTicker::BeginRequest() {
    // Without this a second login would leave the old loops polling beside the new ones.
    stopAll();
    squadID.reset();
    squadInfoVersion = "";
    run(QueryRoomInfo());
    run(QuerySquadInfo());
}

// Rooms

void RoomInfoTicker::setTicking(bool ticking) {
    m_ticking = ticking;
    // Drops the request under way; the emptied lastTime below then lets the loop ask again without
    // a cooldown.
    roomRequest.stop();
    lastTime = {};
    if (!ticking) ResetRoomInfoInput();
}

void RoomInfoTicker::ResetRoomInfoInput() { roomInfoInput.version = roomInfoInput.roomID = {}; }

stage::Routine<> RoomInfoTicker::QueryRoomInfo() {
    for (;; co_await stage::nextFrame()) {
        const double now = stage::platform().clock.realTime();
        // The cooldown counts from the sending: asked at 10.0, it asks again after 11.0, or right
        // after an answer that came at 12.5.
        if (!m_ticking || roomRequest || (lastTime && now - *lastTime <= TICKER_COOLDOWN)) continue;
        lastTime = now;
        settings::Log::i(DefautChannel, "start tick room {0}", roomInfoInput.ToString());
        roomRequest = GraphQuery::SendRequest<RoomInfo>(GraphQuery::CreateRoomInfoQuery(roomInfoInput),
                                                        Answer<RoomInfo>(this, &RoomInfoTicker::OnReceiveRoomInfo));
    }
}

void RoomInfoTicker::OnReceiveRoomInfo(const GraphQLResult<RoomInfo>* result) {
    if (result && result->data) {
        const RoomInfo room = *result->data;
        roomInfo = room;
        // Stored before the listeners run: one of them may switch ticking off, which clears both
        // fields, and storing later would bring the old room back.
        roomInfoInput.roomID = room.roomID;
        roomInfoInput.version = room.version;
        settings::Log::i(DefautChannel, "tick room success: roomToken: {0} {1}", room.roomToken,
                         roomInfoInput.ToString());
        onRoomInfoHandler(room);
    } else if (result && result->hasError()) {
        const GraphQLError& error = *result->error();
        settings::Log::e(DefautChannel, "tick room error: {0} {1}", error.message, roomInfoInput.ToString());
        onRoomInfoErrorHandler(error);
    } else {
        settings::Log::i(DefautChannel, "tick room empty {0}", roomInfoInput.ToString());
    }
}

// The squad

void RoomInfoTicker::setTickingSquadInfo(bool ticking) {
    m_isTickingSquadInfo = ticking;
    // A full cooldown is exceeded by the next frame's delta, so the first query goes out at once.
    if (ticking) cooldownSquadInfo = TICKER_COOLDOWN;
}

stage::Routine<> RoomInfoTicker::QuerySquadInfo() {
    for (;; co_await stage::nextFrame()) {
        if (!m_isTickingSquadInfo || squadRequest) continue;
        // Grows only while no request is under way, so here the second runs from the answer, not
        // from the sending.
        cooldownSquadInfo += stage::platform().clock.delta;
        if (cooldownSquadInfo <= TICKER_COOLDOWN) continue;
        cooldownSquadInfo = 0;
        squadRequest = GraphQuery::SendRequest<SquadInfoVersionReply>(
            GraphQuery::CreateSquadInfoVersionQuery(SquadTypes::GAMEREADY, squadInfoVersion),
            Answer<SquadInfoVersionReply>(this, &RoomInfoTicker::OnReceiveSquadInfo));
    }
}

void RoomInfoTicker::OnReceiveSquadInfo(const GraphQLResult<SquadInfoVersionReply>* result) {
    if (!result || !result->data) { // which says nothing of the squad
        if (result && result->hasError()) stage::log("SquadInfoTicker errors: {0}", result->error()->message);
        return;
    }
    if (!result->data->list || result->data->list->empty()) {
        squadInfoVersion = ""; // the same one may have him again
        return onSquadInfoHandler(nullptr);
    }
    const SquadInfoVersionItem& squad = result->data->list->front();
    squadInfoVersion = squad.version;
    squadID = squad.squadID;
    // Points into the answer, so a listener that needs the squad later has to copy it.
    if (squad.latestInfo) onSquadInfoHandler(&*squad.latestInfo);
}

} // namespace app
