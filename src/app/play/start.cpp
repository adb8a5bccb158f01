/*
 * Connects the requests to play with the objects that carry them out. startPlay serves the
 * engine's callbacks and registers a handler for each kind of message. Requests to play, join or
 * tick a room reach the NativePlayGameMessage component as play events, while sPlayGameEvent goes
 * straight to MirelPlayGameManager.
 */
#include "app/play/start.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/native_play_game_message.h"
#include "app/play/player_hub_manager.h"
#include "app/shell/sandbox_sdk.h"
#include "bindings/host_api/classes.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace app {

using namespace protocol;
using namespace protocol::FlatBufferApi;

namespace {

// What the engine wants of the way into a game and out of it.
struct PlayCallbacks {
    static void QuitGame() { MirelPlayGameManager::Instance()->OnNativeLeaveGame(); } // the player wants to leave
    static void reenterGame() { PlayerHubManager::reEnterGame(); }
    static void prepareTeleporting(engine::Text gameId, engine::Text assetId, engine::Text commonAssetId,
                                   engine::Text homeSteadId, engine::Text businessToken) {
        PlayerHubManager::Instance()->triggerQuickTeleport(gameId, assetId, commonAssetId, homeSteadId, businessToken);
    }
};

// The traits tie the content type to its enum value, so a message is read as the type it was
// registered for.
template <class Content> void takeRequests() {
    RegisterAsync(sAsyncContentTraits<Content>::enum_value, [](const sAsyncProtocol& message) {
        // Looked up when a message arrives, so the component need not be there yet when startPlay
        // runs.
        const auto nativePlayGameMessage = SandboxSDK::Instance()->object()->component<NativePlayGameMessage>();
        nativePlayGameMessage->OnPlayEvent(Create(contentOf<Content>(message)));
    });
}

} // namespace

void startPlay(stage::App&) {
    engine::serve<PlayCallbacks>();
    takeRequests<sPlayTeamGame>();
    takeRequests<sPlayHomestead>();
    takeRequests<sPlaySquadGame>();
    takeRequests<sJoinRoom>();
    takeRequests<sTickRoom>();
    // Registered apart from the others because its content is handed over as it is, without
    // Create.
    RegisterAsync(sAsyncContent::sPlayGameEvent, [](const sAsyncProtocol& message) {
        MirelPlayGameManager::Instance()->OnFlatBufferPlayGameEvent(contentOf<sPlayGameEvent>(message));
    });
}

} // namespace app
