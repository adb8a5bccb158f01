/*
 * Holds the player between a lost connection and either a new join or the end of the play. Entry
 * stores the reason and asks him: on phones the host shell's dialog answers with an event,
 * elsewhere the client's own dialog answers through callbacks bound to this entry. The stored
 * reason then decides what confirming means and whether the seat is given back on the way out.
 */
#include "app/play/play_game_network_close_state.h"
#include "app/backend/login_manager.h"
#include "app/play/play_codes.h"
#include "app/play/player_hub_play_game.h"
#include "app/screens/game_network_close.h"
#include "app/shell/ui_track.h"
#include "host/sandbox_manager.h"
#include "settings/setting.h"

namespace app {

using namespace host;
using namespace settings;
using namespace records;
using enum ePlayGameStateEnum;

PlayGameNetworkCloseState::PlayGameNetworkCloseState() : PlayGameStateBehaviour(kNetworkCloseState) {
    // This goes first, since a later handler for the same class replaces the earlier one: the
    // empty handler below keeps a LAN connect from taking this state's place.
    serveRequests();
    on<SandboxEventStartLANConnect>([](const PlayEvent&) {}); // he has not answered yet
    on<ReconnectGameEvent>([this](const PlayEvent& event) { transit(kJoinGameState, event); });
    on<ClosePlayEvent>([this](const PlayEvent& event) { transit(kIdleState, event); });
    // The player has answered the host shell's dialog.
    on<SandboxEventQuitGame>([this](const PlayEvent&) { closePlay(); });
}

void PlayGameNetworkCloseState::entered(const PlayEvent& event) {
    m_reason = dynamic_cast<const SandboxEventNetworkClose&>(*event).reason;
    setting().EatEscapeByWeb = false;
    if (onPhone()) return SandboxManager::ShowNativeDialog(UtilErrorCode::CODE_NETWORK_ERROR);
    DialogManager::Instance()->m_gameNetworkClose->showDialog(m_reason, here([this] { confirm(); }),
                                                              here([this] { closePlay(); }));
}

void PlayGameNetworkCloseState::left(const PlayEvent& event) {
    // giveSeatBack asks for LeaveGame on a null event or one of its listed kinds, so a
    // ReconnectGameEvent keeps the seat for the new join.
    if (m_reason != eNetworkCloseReason::kSvrReplace) giveSeatBack(event); // else he plays on another phone
    // The engine may have left the game before the player has answered.
    if (!onPhone()) DialogManager::Instance()->m_gameNetworkClose->DestroyDialog();
}

void PlayGameNetworkCloseState::OnRoomInfo(const RoomInfo& info) {
    stateMachine->setGameInfo(GameInfo(info));
    stateMachine->setRoomInfo(PlayerHubRoomInfo(info));
    transit(kJoinGameState, std::make_shared<ReconnectGameEvent>());
}

void PlayGameNetworkCloseState::confirm() {
    // A recoverable reason joins again, kSvrReplace logs out, and the other unrecoverable reasons
    // close the play.
    if (!IGameNetworkClose::unrecoverableError(m_reason))
        return transit(kJoinGameState, std::make_shared<ReconnectGameEvent>());
    if (m_reason != eNetworkCloseReason::kSvrReplace) return closePlay();
    LoginManager::Instance()->StartLogout(UiAction::CreateButtonStack("kSvrReplace")); // somebody else has signed in
    transit(kIdleState, std::make_shared<LogoutEvent>());
}

} // namespace app
