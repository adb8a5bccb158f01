/*
 * Builds the one scene object that carries the play-game flow. The request helper and the manager
 * are added first, then the states, and the machine last, because it looks for its states among
 * the components already there. The object stays loaded, and the machine gets its message view
 * under the toast root.
 */
#include "app/play/check_team_state.h"
#include "app/play/homestead_states.h"
#include "app/play/join_game_state.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/play_game_idle_state.h"
#include "app/play/play_game_network_close_state.h"
#include "app/play/play_game_running_state.h"
#include "app/play/play_team_game_state.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "app/play/starting_states.h"
#include "app/play/tick_room_info_state.h"
#include "app/play/wait_for_sandbox_state.h"
#include "app/screens/global_gameobject.h"
#include "app/screens/ui_player_hub_message.h"

namespace app {
namespace {

// The fold over the comma adds the components from left to right, in the order of the template
// arguments.
template <class... Components> void addAll(const stage::Ref<stage::SceneObject>& object) {
    (object->add<Components>(), ...);
}

} // namespace

void addPlayGame() {
    const auto object = stage::newObject("PlayerHubPlayGame");
    object->staysLoaded = true;
    addAll<PlayerHubRequest, MirelPlayGameManager>(object);
    addAll<PlayGameIdleState, PrepareGameState, PreloadFailedState>(object);
    addAll<CheckTeamState, PlayInvitationGameState, PlaySinglePlayerGameState, PlaySmapLocalState,
           PlayerHUBClientLocalServer, PlayGameWithRoomInfoState, LANConnectState>(object);
    addAll<PlayTeamGameState, TickRoomInfoState, JoinGameState, WaitForSandboxState, PlayGameRunningState,
           PlayGameNetworkCloseState>(object);
    addAll<UserInfoState, GameInfoState>(object);
    // A new state has to be added above this line, or the machine cannot find it.
    const auto machine = object->add<PlayerHubPlayGame>(); // finds its states
    machine->m_message = addPlayerHubMessage(GlobalGameobject::ToastRoot());
}

} // namespace app
