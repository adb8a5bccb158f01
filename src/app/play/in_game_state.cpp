/*
 * Holds back a wish to play something else while a game is on. TryPendingEvent() keeps the wish
 * and sends a LeaveGameEvent; left() clears it, so a derived state has to pick it up before then.
 * begin() sets the mode and the start time, on which the LAN handling, the seat and the final
 * report depend, so it has to come first.
 */
#include "app/play/in_game_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_play_game.h"
#include "app/shell/reporter_manager.h"
#include "settings/build.h"

namespace app {

using namespace records;

InGameState::InGameState(ePlayGameStateEnum state) : PlayGameStateBehaviour(state) {
    on<PlayTeamGameEvent, SquadPlayGameEvent, PlayHomesteadEvent, PlayInvitationGameEvent, TeleportToHomeEvent,
       SquadTickRoomInfoEvent, PlayGameWithRoomInfoEvent, host::SandboxEventStartLANConnect>(
        [this](const PlayEvent& event) { TryPendingEvent(event); });
    on(&InGameState::OnLANConnectionFailed);
}

void InGameState::OnLANConnectionFailed(const std::shared_ptr<host::SandboxEventLANConnectionFailed>&) {
    // A LAN game ends with its connection. In other modes the failure matters only if a LAN game
    // is the pending wish, which is then dropped with a message.
    if (smapMode == eSandboxSmapMode::kLANConnection) return closeConnection();
    if (!isOneOf<host::SandboxEventStartLANConnect>(pendingEvent)) return log(" : not lan connection mode");
    stateMachine->ShowMessageLocalization("START_GAME_FAILED");
    pendingEvent = nullptr; // the engine is leaving the game already
}

void InGameState::TryPendingEvent(const PlayEvent& wish) {
    // Replaces the wish without a second LeaveGameEvent, since the first call has already sent
    // one.
    if (followsSquad(pendingEvent) && followsSquad(wish)) { // it has gone on meanwhile
        pendingEvent = wish;
        return;
    }
    if (pendingEvent)
        return log(" : already has pendingEvent : {0}, ignore event : {1}", nameOf(pendingEvent), nameOf(wish));
    // Stored before the leave event goes out, so that isWanted() already says no while that event
    // is handled.
    pendingEvent = wish;
    const auto leave = std::make_shared<LeaveGameEvent>();
    leave->uiStack = wish->uiStack;
    stateMachine->receiveEvent(leave);
}

void InGameState::left(const PlayEvent& event) {
    if (!event && isOnline()) giveSeatBack(event); // the engine opens the wardrobe; all others have done so
    pendingEvent = nullptr;
}

void InGameState::begin(eSandboxSmapMode mode) {
    smapMode = mode;
    gameStartTime = stage::platform().clock.realTime();
}

// Reports whole seconds, as the cast drops the fraction: begun at 100.0 and quit at 190.7 gives
// 90. Other modes, or a missing game info, send nothing.
void InGameState::ReportQuitSingleGame() const {
    if (smapMode != eSandboxSmapMode::kSinglePlayer || !stateMachine->gameInfo()) return;
    const OptText& gameID = stateMachine->gameInfo()->id;
    const auto played = std::int64_t(stage::platform().clock.realTime() - gameStartTime);
    reportSingleGame("avatar_quitsinglegame", gameID, {std::to_string(played), "leaveGame"});
    GraphQuery::SendRequest<CodeMessage>(GraphQuery::CreateQuitSingleGame({gameID, settings::Build::VERSION_STRING}),
                                         {});
}

void reportSingleGame(const std::string& eventName, const OptText& gameID, std::vector<OptText> more) {
    const OptText user = ReporterManager::roleId();
    // User and game go in front of the extras, so a quit after 90 seconds reads user, game, 90,
    // leaveGame. The filler for an empty user keeps the fields in their places.
    more.insert(more.begin(), {stage::hasText(user) ? user : "pid:null", gameID});
    ReporterManager::Instance()->ReportImmediate(eventName, more);
}

} // namespace app
