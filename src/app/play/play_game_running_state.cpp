/*
 * Accompanies a running game and decides what follows once the engine has left it. A quit event
 * leads through OnQuitGame, with a LeaveGame request where the backend has to know, to moveOn,
 * which turns the wish in pendingEvent into an event for idle or closes the play. The gameRunning
 * flag is set on entry and cleared by the first quit or by the exit. Beside this, the state
 * reports the load time as soon as both it and the engine are running.
 */
#include "app/play/play_game_running_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/screens/player_hub_ui_manager.h"
#include "app/shell/sandbox_sdk.h"
#include "foundation/event_bus.h"
#include "host/sandbox_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"

namespace app {

using namespace host;
using namespace settings;
using namespace records;
using enum ePlayGameStateEnum;

PlayGameRunningState::PlayGameRunningState() : InGameState(kRunningState) {
    on<ReloadGameEvent, ReEnterGameEvent, TeleportEvent>([this](const PlayEvent& event) { TryPendingEvent(event); });
    on(&PlayGameRunningState::OnQuickTeleportEvent);

    on<CancelEvent>([this](const PlayEvent&) {
        if (gameRunning) PlayerHubUiManager::Instance()->quitGameMenuEvent();
    });
    // A lost connection counts while isWanted holds, which includes gameRunning. The quit events
    // below use on instead, because the engine's leaving must be handled even when the game is no
    // longer wanted.
    follow<SandboxEventNetworkClose>([this](const PlayEvent& event) { transit(kNetworkCloseState, event); });
    on<SandboxEventQuitGame, ClosePlayEvent>([this](const PlayEvent& event) { OnQuitGame(event); });
}

void PlayGameRunningState::onWake() {
    runtimeValue().OnRunningStateChanged.add({this, &PlayGameRunningState::OnRunningStateChanged});
}

void PlayGameRunningState::entered(const PlayEvent& event) {
    begin(dynamic_cast<const RunningEvent&>(*event).smapMode);
    gameRunning = true;
    // If the engine runs already, its change to true has passed and the report starts here;
    // otherwise OnRunningStateChanged starts it.
    if (runtimeValue().isRunning()) report();
    if (const auto& room = stateMachine->roomInfo())
        SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(eEngineMessage::msg_game_running,
                                                                  {stage::toJson(*room).write()});
}

void PlayGameRunningState::left(const PlayEvent& event) {
    // An exit without a quit, such as the one to kNetworkCloseState, has to clear the flag as
    // well, as isWanted relies on it.
    gameRunning = false;
    InGameState::left(event);
}

// Wishes

void PlayGameRunningState::OnQuickTeleportEvent(const std::shared_ptr<QuickTeleportEvent>& event) {
    if (PlayerHubManager::Instance()->gameMode != eSandboxSmapMode::kMultiPlayer) {
        log(" : Single player mode cannot translate games.");
        foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage); // this one goes on
        return;
    }
    // The quick wish becomes a full TeleportEvent that carries this entry's uiStack, and goes
    // through the machine like a teleport asked for directly.
    const auto teleport = std::make_shared<TeleportEvent>();
    teleport->roomInfo = event->roomInfo;
    teleport->gameInfo = event->gameInfo;
    teleport->businessToken = event->businessToken;
    teleport->uiStack = uiStack;
    stateMachine->receiveEvent(teleport);
}

// The engine has left the game

void PlayGameRunningState::OnQuitGame(const PlayEvent& event) {
    // Both quit events end here, and the exchange lets the first one through: a second would send
    // LeaveGame and move on again.
    if (!std::exchange(gameRunning, false)) return;
    ReportQuitSingleGame();
    // Those who go from room to room stay in the backend's eyes.
    if (!isOnline() || isOneOf<TeleportEvent, TeleportToHomeEvent, PlayInvitationGameEvent>(pendingEvent))
        return moveOn();
    // moveOn follows whatever the answer is, so a failed request does not hold the player here. An
    // answer that arrives after the exit is dropped by here.
    PlayerHubRequest::LeaveGame(here([this](const GraphQLResult<CodeMessage>*) { moveOn(); }),
                                (pendingEvent ? pendingEvent : event)->uiStack);
}

void PlayGameRunningState::moveOn() {
    // The copy keeps the event alive through the transit, even if pendingEvent is reset on the
    // way.
    const PlayEvent wish = pendingEvent;
    if (!wish) return closePlay();
    if (const auto* reload = dynamic_cast<const ReloadGameEvent*>(wish.get()))
        return playAgain<PlayTeamGameEvent>(reload->gameInfo, wish->uiStack);
    // Entering again needs a new request of the matching kind: online a team game, in single
    // player a single player game. Offline in another mode there is nothing to repeat, and the
    // play closes.
    if (const auto* again = dynamic_cast<const ReEnterGameEvent*>(wish.get())) {
        if (isOnline()) return playAgain<PlayTeamGameEvent>(again->gameInfo, wish->uiStack);
        if (smapMode == eSandboxSmapMode::kSinglePlayer)
            return playAgain<PlaySinglePlayerGameEvent>(again->gameInfo, wish->uiStack);
        return closePlay();
    }
    transit(kIdleState, wish);
}

template <class Event>
void PlayGameRunningState::playAgain(const std::optional<GameInfo>& game, const OptText& stack) const {
    const auto play = std::make_shared<Event>();
    play->gameInfo = game;
    play->uiStack = stack;
    transit(kIdleState, play);
}

// Reports

void PlayGameRunningState::OnRunningStateChanged(bool running) {
    if (running && isRunning) report();
}

void PlayGameRunningState::report() {
    // LAN clients are not reported, nor are offline games other than single player ones.
    if (setting().IsLANConnectClientPlayer || (!isOnline() && smapMode != eSandboxSmapMode::kSinglePlayer)) return;
    SandboxManager::instance()->AddAction(stage::Callback<>(this, &PlayGameRunningState::ReportGameLoadFinished));
}

void PlayGameRunningState::ReportGameLoadFinished() {
    using PlayMode = PlayGameOnLoadFinishInput::PlayMode;
    const auto& game = stateMachine->gameInfo();
    const auto& room = stateMachine->roomInfo();
    PlayGameOnLoadFinishInput input;
    if (game) input.gameID = game->id;
    if (game) input.gameVersion = game->version;
    input.roomID = room ? room->roomID : "";
    input.playMode = smapMode == eSandboxSmapMode::kSinglePlayer ? PlayMode::SINGLE_PLAYER : PlayMode::MULTI_PLAYER;
    // Clock and startPlayTime count in seconds: a start at 12.0 and a finish at 15.5 give 3500 ms.
    input.loadTimeMs = std::int32_t((stage::platform().clock.realTime() - stateMachine->startPlayTime) * 1000);
    GraphQuery::SendRequest<PlayGameOnLoadFinishReply>(GraphQuery::CreateQuery(input, uiStack), {});
    stage::log("playGameOnLoadFinished:{0} ms", input.loadTimeMs);
}

} // namespace app
