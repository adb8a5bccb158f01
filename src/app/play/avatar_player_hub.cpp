/*
 * Opens the wardrobe by putting the paths of its two scenes under the storage path into one local
 * play event, which goes to the state machine that plays games.
 */
#include "app/play/avatar_player_hub.h"
#include "app/play/player_hub_manager.h"
#include "settings/runtime_value.h"

namespace app {

void AvatarPlayerHub::onStart() { PlayerHubManager::Instance()->avatarPlayerHub = this; }

void AvatarPlayerHub::ShowAvatarSetting() {
    const std::string scene =
        settings::runtimeValue().StoragePath + "/resources/common/game/internal/WardrobePlaceHolder";
    const auto event = std::make_shared<records::PlaySmapLocalEvent>();
    event->scenePath = scene + "_place_b.scene";
    event->commonScenePath = scene + "_common_b.scene";
    // Without a listener the request is dropped, not kept for later.
    if (auto* listener = PlayerHubManager::Instance()->playerHubPlayGameMgr) listener->receiveEvent(event);
}

} // namespace app
