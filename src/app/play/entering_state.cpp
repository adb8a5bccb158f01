#include "app/play/entering_state.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/prepare_game_state.h"
#include "app/texts/localization_keys.h"

namespace app {

using namespace host;
using namespace records;

EnteringState::EnteringState(ePlayGameStateEnum state) : PlayGameStateBehaviour(state) {
    on(&EnteringState::OnCancel);
    on(&EnteringState::OnQuitGame);
    on<PlayInvitationGameEvent>([this](const PlayEvent& invitation) { leave(invitation); });

    follow<SandboxEventDownloadGameFailed>([this](const PlayEvent&) {
        stateMachine->ShowMessageLocalization(AppLocalizationKey::KEY_GAME_DOWNLOAD_FAILED);
        leave();
    });
    follow<SandboxEventLoadGameFailed>([this](const PlayEvent&) {
        stopWaiting();
        if (!showLoadFailure()) leave();
    });
}

void EnteringState::leave(const PlayEvent& invitation) {
    if (invitation) pendingEvent = invitation;
    if (isCanceled) return;
    isCanceled = true;
    stopWaiting();
    givenUp();
    if (prepareGame().isRunning) return prepareGame().Cancel();
    OnQuitGame(nullptr);
}

void EnteringState::fail(const GraphQLError* error) {
    ShowErrorMessage(error, AppLocalizationKey::START_GAME_FAILED);
    leave();
}

void EnteringState::OnCancel(const std::shared_ptr<CancelEvent>& event) {
    if (event->userGiveUp && !isCanceled) stateMachine->reportGiveUp();
    leave();
}

void EnteringState::OnQuitGame(const std::shared_ptr<SandboxEventQuitGame>&) {
    if (const PlayEvent invitation = pendingEvent) return transit(ePlayGameStateEnum::kIdleState, invitation);
    closePlay();
}

} // namespace app
