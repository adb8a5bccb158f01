#include "app/play/start.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/native_play_game_message.h"
#include "app/shell/sandbox_sdk.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"

namespace app {

using namespace protocol;
using namespace protocol::FlatBufferApi;

namespace {

template <class Content> void takeRequests() {
    RegisterAsync(sAsyncContentTraits<Content>::enum_value, [](const sAsyncProtocol& message) {
        SandboxSDK::Instance()->nativePlayGameMessage->OnPlayEvent(Create(contentOf<Content>(message)));
    });
}

} // namespace

void startPlay(stage::App&) {
    takeRequests<sPlayTeamGame>();
    takeRequests<sPlayHomestead>();
    takeRequests<sPlaySquadGame>();
    takeRequests<sJoinRoom>();
    takeRequests<sTickRoom>();
    RegisterAsync(sAsyncContent::sPlayGameEvent, [](const sAsyncProtocol& message) {
        MirelPlayGameManager::Instance()->OnFlatBufferPlayGameEvent(contentOf<sPlayGameEvent>(message));
    });
}

} // namespace app
