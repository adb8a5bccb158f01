/*
 * Waits between games: it stops what is still being prepared and only then serves the next
 * request. That request lies in m_next, or a pending close in m_close, until the engine reports
 * that it has quit; with nothing to stop, UpdatePendingState() runs at once.
 */
#include "app/play/play_game_idle_state.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/prepare_game_state.h"
#include "foundation/event_bus.h"
#include "host/sandbox_manager.h"
#include "settings/setting.h"

namespace app {

using namespace host;
using namespace settings;
using namespace records;
using enum ePlayGameStateEnum;

PlayGameIdleState::PlayGameIdleState() : PlayGameStateBehaviour(kIdleState) {
    serveRequests();
    on<SandboxEventStartLANConnect>([this](const PlayEvent& event) {
        // Enters the same state again, this time with the event, so that entered() stops the
        // current game first.
        if (!m_next) transit(kIdleState, event); // else the player wants that game, not this one
    });
    on<CancelEvent>([this](const PlayEvent&) {
        if (m_next) closePlay();
    });
    on<SandboxEventQuitGame>([this](const PlayEvent&) { UpdatePendingState(); });
    on<SandboxEventLANConnectionFailed>([this](const PlayEvent&) {
        if (isOneOf<SandboxEventStartLANConnect>(m_next)) closeConnection();
    });
    on(&PlayGameIdleState::OnPlayGameSuccess);
}

void PlayGameIdleState::entered(const PlayEvent& event) {
    stateMachine->setRoomInfo({});
    // Without an event there is nothing to serve or close, and a preparation goes on undisturbed.
    if (!event) return;
    SandboxManager::instance()->isReconnect = false;
    setting().IsLANConnectClientPlayer = false;
    const auto hub = PlayerHubManager::Instance();
    hub->setHomestead({});
    hub->isPrivateRoom = false;
    if (isRequest(event))
        m_next = event;
    else
        foundation::EventUtil::Broadcast(foundation::EventUtil::EventType::kRemoveTeleportImage); // he is on no way
    m_close = std::dynamic_pointer_cast<CloseNativePlayEvent>(event);
    if (isOneOf<ClosePlayEvent>(event)) m_close = std::make_shared<CloseNativePlayEvent>();
    if (!prepareGame().hasGame()) return UpdatePendingState();
    log(" : prepare game must stop");
    prepareGame().Cancel();
}

void PlayGameIdleState::UpdatePendingState() {
    // Emptied before the transit, because left() takes a request still lying in m_next for an
    // abandoned one and gives its seat back.
    if (const PlayEvent next = std::exchange(m_next, nullptr)) return transit(stateServing(next), next);
    if (m_close) stateMachine->receiveEvent(std::exchange(m_close, nullptr));
}

void PlayGameIdleState::left(const PlayEvent& event) {
    if (m_next) giveSeatBack(event); // he was on his way from one game to another
    m_next.reset();
    m_close.reset();
}

// A game that the engine has begun by itself.
void PlayGameIdleState::OnPlayGameSuccess(const std::shared_ptr<SandboxEventPlayGameSuccess>&) {
    const auto running = std::make_shared<RunningEvent>();
    // The engine's event names no mode here, so the setting decides.
    running->smapMode =
        setting().IsLANConnectClientPlayer ? eSandboxSmapMode::kLANConnection : eSandboxSmapMode::kMultiPlayer;
    transit(kRunningState, running);
}

} // namespace app
