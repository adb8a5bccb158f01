/*
 * Polls for a room through the ticker and moves on to kWaitForSandboxState once a valid room for
 * the machine's game has come. Entering fills in the query, adds the handlers and switches the
 * ticking on; left takes all that back. A room that does not fit keeps the state waiting, while a
 * backend error ends it. In each of these cases the engine is told whether there is a room.
 */
#include "app/play/tick_room_info_state.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/room_info_ticker.h"
#include "bindings/host_api/classes.h"
#include "foundation/command_queue.h"
#include "foundation/event_bus.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;

namespace {

RoomInfoTicker& ticker() { return *PlayerHubManager::Instance()->m_roomInfoTicker; }

void tellEngine(bool hasRoom) {
    // The command is queued and may run after this function has returned, so hasRoom is captured
    // by value.
    foundation::MirelApiCallingManager::PushCommand(
        [hasRoom] { engine::ssMirelApi::_instance().onRoomInfoResult(hasRoom); });
}

} // namespace

TickRoomInfoState::TickRoomInfoState() : EnteringState(kTickRoomInfoState) {
    follow<host::SandboxEventPreloadFailed>([this](const PlayEvent& event) { transit(kPreloadFailedState, event); });
}

void TickRoomInfoState::entered(const PlayEvent& event) {
    const auto hub = PlayerHubManager::Instance();
    hub->gameMode = eSandboxSmapMode::kMultiPlayer;
    OptText businessToken;
    if (const auto* tick = dynamic_cast<const TickRoomInfoEvent*>(event.get())) {
        businessToken = tick->businessToken; // the game is being prepared
    } else if (const auto* squad = dynamic_cast<const SquadTickRoomInfoEvent*>(event.get())) {
        businessToken = squad->businessToken;
        prepare(squad->gameInfo, true);
    } else if (const auto* teleport = dynamic_cast<const TeleportEvent*>(event.get())) {
        businessToken = teleport->businessToken;
        if (teleport->isToHomestead && teleport->roomInfo) hub->setHomestead(teleport->roomInfo->homesteadOwnerID);
        prepare(teleport->gameInfo, false);
    }
    ticker().roomInfoInput = {{}, {}, businessToken}; // whatever was asked before
    // Input and handlers are in place before the ticking starts, so the first query carries the
    // token and its answer finds a listener.
    ticker().onRoomInfoHandler.add({this, &TickRoomInfoState::OnRoomInfo});
    ticker().onRoomInfoErrorHandler.add({this, &TickRoomInfoState::OnRoomInfoError});
    ticker().setTicking(true);
}

void TickRoomInfoState::prepare(const std::optional<GameInfo>& game, bool landscape) const {
    stateMachine->setGameInfo(game);
    stateMachine->startPlayTime = stage::platform().clock.realTime();
    startPreparation(landscape);
}

void TickRoomInfoState::OnRoomInfo(const RoomInfo& info) {
    const PlayerHubRoomInfo room(info);
    log(" : room info success. roomID = {0}, roomAddr = {1}, syncdVersion = {2}", info.roomID, info.roomAddr,
        info.syncdVersion);
    // The state stays, and the ticker asks again with this room's ID and version, which it stored
    // before calling here.
    if (!room.valid()) {
        log(" : room: {0} ", room.ToString());
        return tellEngine(false);
    }
    // Throws if the machine has no game. Entry with a plain TickRoomInfoEvent sets none, so it
    // must have been set before.
    const OptText& gameID = stateMachine->gameInfo().value().id;
    // With game A on the machine and a room for game B, the engine gets false and the wait goes
    // on.
    if (room.placeInfo->gameID != gameID) {
        log(" : room game id {0} != {1}", room.placeInfo->gameID, gameID);
        return tellEngine(false);
    }
    if (GameInfo game = *stateMachine->gameInfo(); !stage::hasText(game.name)) { // the engine named only its id
        game.name = room.gameName;
        stateMachine->setGameInfo(game);
    }
    // Set before the transit, since the wait state takes the room from the machine when it posts
    // the game.
    stateMachine->setRoomInfo(room);
    PlayerHubManager::Instance()->setHomestead(room.homesteadOwnerID);
    transit(kWaitForSandboxState, std::make_shared<WaitForSandboxEvent>(room, eSandboxSmapMode::kMultiPlayer));
    tellEngine(true);
}

void TickRoomInfoState::OnRoomInfoError(const GraphQLError& error) {
    log(" : OnRoomInfoError, {0}, message = {1}",
        error.extensions ? error.extensions->ToString() : "null error extensions", error.message);
    tellEngine(false);
    foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage);
    fail(&error);
}

void TickRoomInfoState::left(const PlayEvent& event) {
    ticker().setTicking(false);
    // The pairs of object and method must match those added on entry; one left behind would still
    // be called for later plays.
    ticker().onRoomInfoHandler.remove({this, &TickRoomInfoState::OnRoomInfo});
    ticker().onRoomInfoErrorHandler.remove({this, &TickRoomInfoState::OnRoomInfoError});
    // Else the backend goes on looking for a room.
    if (!isOneOf<WaitForSandboxEvent, LogoutEvent>(event)) PlayerHubRequest::LeaveGame({}, uiStack);
}

} // namespace app
