/*
 * Has the engine play the game as soon as it is loaded, and goes to kRunningState when the engine
 * reports success. Loading may finish before or after the state is entered, so both entered and
 * the load event lead to BeginPostPlayGame, which acts once per entry. Failed downloads, loads and
 * starts go through giveUp, a quit or cancel through OnQuitGame. Both look at pendingEvent first,
 * which holds what the player wants instead.
 */
#include "app/play/wait_for_sandbox_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "app/texts/localization_keys.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"

namespace app {

using namespace host;
using namespace records;
using enum ePlayGameStateEnum;

WaitForSandboxState::WaitForSandboxState() : InGameState(kWaitForSandboxState) {
    on<SquadJoinGameEvent, PlaySinglePlayerGameEvent>([this](const PlayEvent& event) { TryPendingEvent(event); });
    on(&WaitForSandboxState::OnCancel);
    on<SandboxEventQuitGame, ClosePlayEvent>([this](const PlayEvent&) { OnQuitGame(); });

    follow<SandboxEventLoadGameSuccess>([this](const PlayEvent&) { BeginPostPlayGame(); });
    follow<SandboxEventPlayGameSuccess>([this](const PlayEvent&) {
        const auto running = std::make_shared<RunningEvent>();
        running->smapMode = smapMode;
        transit(kRunningState, running);
    });
    follow<SandboxEventDownloadGameFailed>([this](const PlayEvent&) {
        stateMachine->ShowMessageLocalization(AppLocalizationKey::KEY_GAME_DOWNLOAD_FAILED);
        giveUp();
    });
    follow<SandboxEventLoadGameFailed>([this](const PlayEvent&) {
        // A true result means that the state does not give up here.
        if (!showLoadFailure()) giveUp();
    });
    follow<SandboxEventPlayGameFailed>([this](const PlayEvent&) {
        ReportQuitSingleGame();
        giveUp();
    });
    follow<SandboxEventNetworkClose>([this](const PlayEvent& event) { transit(kNetworkCloseState, event); });
    follow<SandboxEventPreloadFailed>([this](const PlayEvent& event) {
        // Sent without a callback, so the transit does not wait for the backend.
        if (isOnline()) PlayerHubRequest::LeaveGame({}, uiStack);
        transit(kPreloadFailedState, event);
    });
}

void WaitForSandboxState::entered(const PlayEvent& event) {
    // The state can be entered again, and a flag left from the last game would keep this one from
    // being posted.
    hasPosted = false;
    const auto& wait = dynamic_cast<const WaitForSandboxEvent&>(*event);
    begin(wait.smapMode);
    // Single player keeps its game because BeginPostPlayGame needs the ID.
    if (!isOnline() && smapMode != eSandboxSmapMode::kSinglePlayer)
        stateMachine->setGameInfo({}); // the hub has no such game
    isLANReconnect = wait.isLANReconnect;
    if (prepareGame().isLoadSuccess() || isLANReconnect) BeginPostPlayGame();
}

void WaitForSandboxState::BeginPostPlayGame() {
    // The first call sets the flag and goes on; a later one stops here, so a load event after
    // entry cannot post the game twice.
    if (std::exchange(hasPosted, true)) return;
    const auto host = SandboxManager::instance();
    const auto& game = stateMachine->gameInfo();
    // The local map modes match no branch, so nothing is posted for them; a LAN game is posted
    // only on a reconnect.
    if (smapMode == eSandboxSmapMode::kMultiPlayer) {
        host->PostPlayGame(game.value(), stateMachine->roomInfo().value());
        prepareGame().SetConnecting();
    } else if (smapMode == eSandboxSmapMode::kSinglePlayer) {
        reportSingleGame("avatar_joinsinglegame", game->id);
        GraphQuery::SendRequest<CodeMessage>(
            GraphQuery::CreateJoinSingleGame({game->id, settings::Build::VERSION_STRING}), {});
        host->PostPlayGame(*game);
    } else if (smapMode == eSandboxSmapMode::kLANConnection) {
        if (isLANReconnect) host->PostLANReconnectPlayGame();
        prepareGame().SetConnecting();
    }
}

// Ways out

void WaitForSandboxState::giveUp() {
    if (!isOnline()) return closePlay();
    // Online, the play closes when the backend has answered, whatever it says, unless a pending
    // wish has come up by then.
    PlayerHubRequest::LeaveGame(here([this](const GraphQLResult<CodeMessage>*) {
                                    if (!pendingEvent) closePlay();
                                }),
                                uiStack);
}

void WaitForSandboxState::OnQuitGame() {
    // The copy keeps the event alive even if the field is cleared on the way out.
    if (const PlayEvent wish = pendingEvent) {
        if (isOnline()) giveSeatBack(wish);
        return transit(kIdleState, wish);
    }
    ReportQuitSingleGame();
    if (isOnline()) PlayerHubRequest::LeaveGame({}, uiStack);
    closePlay();
}

void WaitForSandboxState::OnCancel(const std::shared_ptr<CancelEvent>& event) {
    if (event->userGiveUp) stateMachine->reportGiveUp();
    // Cleared first, or OnQuitGame would follow the pending wish instead of closing the play.
    pendingEvent = nullptr;
    OnQuitGame();
}

// What he wants instead comes all the same.
void WaitForSandboxState::leave() {
    if (!pendingEvent) OnQuitGame();
}

} // namespace app
