/*
 * Gives the states on the way into a game their common ways out. A cancel, a quit, a close, a
 * failed download or a failed load is handled here and ends in leave(), which closes the play, so
 * that a derived state adds just its own steps.
 */
#include "app/play/entering_state.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/texts/localization_keys.h"

namespace app {

using namespace host;
using namespace records;

EnteringState::EnteringState(ePlayGameStateEnum state) : PlayGameStateBehaviour(state) {
    serveRequests();
    on<SandboxEventStartLANConnect>([](const PlayEvent&) {}); // he wants this game, not that one
    on(&EnteringState::OnCancel);
    on<SandboxEventQuitGame, ClosePlayEvent>([this](const PlayEvent&) { leave(); });

    follow<SandboxEventDownloadGameFailed>([this](const PlayEvent&) {
        stateMachine->ShowMessageLocalization(AppLocalizationKey::KEY_GAME_DOWNLOAD_FAILED);
        leave();
    });
    // Waiting ends first in either case. When showLoadFailure() returns true, the state is not
    // left from here.
    follow<SandboxEventLoadGameFailed, SandboxEventPreloadFailed>([this](const PlayEvent&) {
        stopWaiting();
        if (!showLoadFailure()) leave();
    });
}

void EnteringState::fail(const GraphQLError* error) {
    ShowErrorMessage(error, AppLocalizationKey::START_GAME_FAILED);
    leave();
}

void EnteringState::takeSeat(std::function<void()> ask) { run(PlayerHubRequest::afterLeaving(std::move(ask))); }

// Leaves in any case, but counts as giving up only when the player himself cancelled.
void EnteringState::OnCancel(const std::shared_ptr<CancelEvent>& event) {
    if (event->userGiveUp) stateMachine->reportGiveUp();
    leave();
}

} // namespace app
