#include "app/play/homestead_states.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/play_game_idle_state.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "app/play/ui_player_hub_message.h"
#include "host/global_gameobject.h"
#include "stage/scene/scenes.h"

namespace app {
namespace {

template <class... States> void addStates(const stage::Ref<stage::SceneObject>& object) {
    (object->add<States>(), ...);
}

} // namespace

void addPlayGame() {
    const auto object = stage::newObject("PlayerHubPlayGame");
    object->staysLoaded = true;
    object->add<PlayerHubRequest>();
    object->add<MirelPlayGameManager>();
    const auto machine = object->add<PlayerHubPlayGame>();
    machine->m_message = addPlayerHubMessage(host::GlobalGameobject::ToastRoot());
    addStates<PlayGameIdleState, PrepareGameState, PreloadFailedState, UserInfoState, GameInfoState>(object);
}

} // namespace app
