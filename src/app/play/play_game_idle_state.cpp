#include "app/play/play_game_idle_state.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/prepare_game_state.h"
#include "host/setting.h"

namespace app {

using namespace host;
using namespace records;
using enum ePlayGameStateEnum;

PlayGameIdleState::PlayGameIdleState() : PlayGameStateBehaviour(kIdleState) {
    serveRequests();
    on<SandboxEventLANConnectionFailed>([this](const PlayEvent&) {
        stateMachine->ShowEngine(false);
        setting().IsLANConnectClientPlayer = false;
    });
    on<SandboxEventQuitGame>([this](const PlayEvent&) { UpdatePendingState(); });
    on(&PlayGameIdleState::OnPlayGameSuccess);
}

void PlayGameIdleState::entered(const PlayEvent& event) {
    stateMachine->setRoomInfo({});
    if (!event) return;
    if (dynamic_cast<const PlayInvitationGameEvent*>(event.get())) return transit(kPlayInvitationGameState, event);

    setting().IsLANConnectClientPlayer = false;
    m_close = std::dynamic_pointer_cast<CloseNativePlayEvent>(event);
    if (dynamic_cast<const ClosePlayEvent*>(event.get())) m_close = std::make_shared<CloseNativePlayEvent>();
    if (!prepareGame().hasGame()) return UpdatePendingState();
    log(" : prepare game must stop");
    prepareGame().Cancel();
}

void PlayGameIdleState::UpdatePendingState() {
    if (m_close) stateMachine->receiveEvent(std::exchange(m_close, nullptr));
}

void PlayGameIdleState::left(const PlayEvent&) {
    m_close.reset();
    MirelPlayGameManager::Instance()->CleanGameState(); // what it had is a play of the machine now, or given up for one
}

// A game that the driver, or the engine itself, has brought.
void PlayGameIdleState::OnPlayGameSuccess(const std::shared_ptr<SandboxEventPlayGameSuccess>&) {
    const auto running = std::make_shared<RunningEvent>();
    running->smapMode =
        setting().IsLANConnectClientPlayer ? eSandboxSmapMode::kLANConnection : eSandboxSmapMode::kMultiPlayer;
    transit(kRunningState, running);
}

} // namespace app
