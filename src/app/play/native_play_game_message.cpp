/*
 * Passes requests from the host shell to the play flow and the flow's view changes back to the
 * shell. A JSON request is parsed into an event and then takes the same checks as one that arrives
 * as an event. Team games go to MirelPlayGameManager, the others to the flow held by
 * PlayerHubManager. A request that fails its check, or throws while it is read or handed on, is
 * answered with msg_error.
 */
#include "app/play/native_play_game_message.h"
#include "app/play/mirel_play_game_manager.h"
#include "app/play/player_hub_manager.h"
#include "app/screens/screen_orientation_controller.h"
#include "app/shell/native_messages.h"
#include "app/shell/sandbox_sdk.h"
#include "settings/app_log.h"

namespace app {

using namespace records;
using stage::Json;

namespace {

void tellShell(eEngineMessage message, const Parameters& parameters = {}) {
    SandboxSDK::Instance()->EngineMessageToNativeByFlatBuffer(message, parameters);
}

void refuse(const OptText& reason) { tellShell(eEngineMessage::msg_error, {reason}); }
void refuse(eNativeMessage request) { refuse(stage::format("{0} : data invalid. ", request)); }

// Copies the event to the heap, because the flow may keep it longer than the caller does. Without
// a flow the request is dropped silently.
template <class Event> void play(const Event& event) {
    if (auto* flow = PlayerHubManager::Instance()->playerHubPlayGameMgr)
        flow->receiveEvent(std::make_shared<Event>(event));
}
// Reads gameInfo without a check, so callers must have made sure that it is there.
template <class Event> void playIfCompatible(const Event& event) {
    if (PlayerHubManager::isCompatible(*event.gameInfo))
        play(event);
    else
        PlayerHubManager::OnPlayIncompatibleGame(*event.gameInfo);
}

template <class Event> Event read(const OptText& info) { return Json::parse(info.value_or("")).as<Event>(); }

PlayTeamGameEvent readTeamGame(const OptText& info) {
    // Only a text that starts with a bracket is the web page's call. Anything else is read as the
    // event itself.
    if (!info || !info->starts_with('[')) return read<PlayTeamGameEvent>(info);
    const Json call = Json::parse(*info);
    // The first argument may be an object or a string that holds the object as JSON, which then
    // needs a second parse.
    const Json argument = call[0].kind() == Json::Kind::String ? Json::parse(call[0].as<std::string>()) : call[0];
    PlayTeamGameEvent event;
    // Absent parts stay unset. A missing game does not fail here but in OnPlayEvent(), which
    // refuses it.
    if (const Json& game = argument["gameDetail"]; game.present()) event.gameInfo = game.as<GameInfo>();
    if (const Json& privacy = argument["privacy"]; privacy.present()) event.privacyInfo = privacy.as<PrivacyInfo>();
    if (const Json& stack = call[1]["uiStack"]; stack.present()) event.uiStack = stack.write();
    return event;
}

void orRefuse(eNativeMessage request, const std::function<void()>& action) {
    try {
        action();
    } catch (const std::exception& error) {
        settings::Log::i(settings::Log::DefautChannel, error.what());
        // The shell learns only which request was invalid, while the cause goes to the log.
        refuse(request);
    }
}

} // namespace

void NativePlayGameMessage::onStart() {
    if (auto* flow = PlayerHubManager::Instance()->playerHubPlayGameMgr) flow->RegisterObserver(this);
}

void NativePlayGameMessage::OnPlayEvent(const PlayTeamGameEvent& event) {
    // Keeps the value() in BeginPlayTeamGame() from throwing on an empty game.
    if (!event.gameInfo || !event.gameInfo->valid()) return refuse(eNativeMessage::msg_native_play_team_game);
    MirelPlayGameManager::Instance()->BeginPlayTeamGame(event);
}
void NativePlayGameMessage::OnPlayEvent(const SquadPlayGameEvent& event) {
    if (!event.gameInfo || !event.gameInfo->valid() || !stage::hasText(event.squadID))
        return refuse(eNativeMessage::msg_native_play_squad);
    playIfCompatible(event);
}
void NativePlayGameMessage::OnPlayEvent(const PlayHomesteadEvent& event) {
    if (!event.gameInfo || !event.gameInfo->valid() || !stage::hasText(event.homesteadOwnerID))
        return refuse(eNativeMessage::msg_native_play_homestead);
    playIfCompatible(event);
}
void NativePlayGameMessage::OnPlayEvent(const PlayGameWithRoomInfoEvent& event) {
    if (!event.roomInfo || !event.roomInfo->valid()) return refuse("join room data invalid");
    play(event);
}
void NativePlayGameMessage::OnPlayEvent(const SquadTickRoomInfoEvent& event) { play(event); }

void NativePlayGameMessage::OnPlayTeamGame(const OptText& msgInfo) {
    orRefuse(eNativeMessage::msg_native_play_team_game, [&] { OnPlayEvent(readTeamGame(msgInfo)); });
}
void NativePlayGameMessage::OnPlaySquadGame(const OptText& msgInfo) {
    orRefuse(eNativeMessage::msg_native_play_squad, [&] { OnPlayEvent(read<SquadPlayGameEvent>(msgInfo)); });
}
void NativePlayGameMessage::OnPlayHomeStead(const OptText& msgInfo) {
    orRefuse(eNativeMessage::msg_native_play_homestead, [&] { OnPlayEvent(read<PlayHomesteadEvent>(msgInfo)); });
}
void NativePlayGameMessage::OnJoinRoom(const OptText& msgInfo) {
    orRefuse(eNativeMessage::msg_native_join_room, [&] { OnPlayEvent(read<PlayGameWithRoomInfoEvent>(msgInfo)); });
}

void NativePlayGameMessage::ShowEngine(bool landscape) {
    tellShell(eEngineMessage::msg_game_start);
    // Without landscape the orientation stays as it is, whereas close() sets portrait each time.
    if (landscape) ScreenOrientationController::Instance()->SetLandscapeOrientation();
}

void NativePlayGameMessage::close() {
    tellShell(eEngineMessage::msg_game_stop);
    ScreenOrientationController::Instance()->SetPortraitOrientation();
}

} // namespace app
