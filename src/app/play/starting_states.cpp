/*
 * Begins a play in the way its event asks for: puts the game and the room, where there are any, on
 * the state machine, starts the preparation where one is needed, and moves on to
 * kWaitForSandboxState. An invitation or a given room goes through joinRoom instead, the latter
 * after a lookup of its game, which a teleport skips because it brings the game along. Preparation
 * starts before the transit, as the wait state asks on entry whether the game is already loaded.
 */
#include "app/play/starting_states.h"
#include "app/backend/graph_query.h"
#include "app/play/in_game_state.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"
#include "app/play/prepare_game_state.h"
#include "app/texts/localization_keys.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"
#include "settings/setting.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;

void PlayInvitationGameState::entered(const PlayEvent& event) {
    const auto* accepted = dynamic_cast<const PlayInvitationGameEvent*>(event.get());
    // Without the event there is no room to join yet, so the state stays until
    // OnAcceptInviteCallback is called.
    if (!accepted) return stateMachine->ShowEngine(true);
    const auto& invitation = accepted->inviteList.value();
    // An invitation without game info gets an empty one, which leaves the decision to valid()
    // below.
    const PlayerHubRoomInfo room(RoomInfo(invitation.roomID, invitation.roomGameInfo.value_or(RoomGameInfo())));
    if (!room.valid()) {
        log(" : invalid roomInfo : {0}", room.ToString());
        stateMachine->ShowMessageLocalization(AppLocalizationKey::START_GAME_FAILED);
        return closePlay(false, true);
    }
    stateMachine->setGameInfo(GameInfo::create(invitation.roomGameInfo));
    stateMachine->setRoomInfo(room);
    stateMachine->ShowEngine(true);
    joinRoom(room);
}

void PlayInvitationGameState::OnAcceptInviteCallback(const GraphQLResult<CodeMessage>* reply) {
    // The answer may come after the state was left, when joining would disturb whatever follows.
    if (!isRunning) return;
    const bool agreed = reply && reply->data && reply->data->code == CodeMessage::CODE_SUCCESS;
    const auto room = stateMachine->roomInfo();
    // A refusal, an error, a missing answer and a machine without a valid room all end alike.
    if (!agreed || !room || !room->valid()) return fail(nullptr);
    joinRoom(*room);
}

void PlaySinglePlayerGameState::entered(const PlayEvent& event) {
    // The cast to a reference throws on another event type, and value() throws when the event
    // holds no game.
    const auto& game = dynamic_cast<const PlaySinglePlayerGameEvent&>(*event).gameInfo.value();
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kSinglePlayer;
    stateMachine->setGameInfo(game);
    reportSingleGame("avatar_startsinglegame", game.id);
    // With an empty callback the start neither waits for the backend nor depends on its answer.
    GraphQuery::SendRequest<CodeMessage>(
        GraphQuery::CreatePlaySingleGame({game.id, settings::Build::VERSION_STRING}, uiStack), {});
    stateMachine->ShowEngine(true);
    startPreparation(true, true);
    transit(kWaitForSandboxState, std::make_shared<WaitForSandboxEvent>(std::nullopt, eSandboxSmapMode::kSinglePlayer));
}

void PlaySmapLocalState::entered(const PlayEvent& event) {
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kSmapLocal;
    // The event itself goes to the preparation, which has a launch of its own for each local kind
    // of play.
    prepareGame().OnStateEnter(event);
    transit(kWaitForSandboxState, std::make_shared<WaitForSandboxEvent>(std::nullopt, eSandboxSmapMode::kSmapLocal));
}

void PlayerHUBClientLocalServer::entered(const PlayEvent& event) {
    prepareGame().OnStateEnter(event);
    transit(kWaitForSandboxState,
            std::make_shared<WaitForSandboxEvent>(std::nullopt, eSandboxSmapMode::kPlayerHUBClientConnectLocalServer));
}

// Joining a room whose game must be looked up

void PlayGameWithRoomInfoState::entered(const PlayEvent& event) {
    if (const auto* teleport = dynamic_cast<const TeleportEvent*>(event.get())) return Teleport(*teleport);
    const auto& play = dynamic_cast<const PlayGameWithRoomInfoEvent&>(*event);
    // Room and password are kept in fields because ask and OnGameInfo need them after this call.
    room = PlayerHubRoomInfo(play.roomInfo.value());
    password = play.password;
    stateMachine->setRoomInfo(room);
    stateMachine->ShowEngine(true);
    query();
}

void PlayGameWithRoomInfoState::Teleport(const TeleportEvent& event) const {
    // A teleport to a homestead must name its room, or value() throws.
    if (event.isToHomestead) PlayerHubManager::Instance()->setHomestead(event.roomInfo.value().homesteadOwnerID);
    stateMachine->setGameInfo(event.gameInfo);
    stateMachine->setRoomInfo(event.roomInfo);
    startPreparation(false);
    transit(kWaitForSandboxState,
            std::make_shared<WaitForSandboxEvent>(event.roomInfo, eSandboxSmapMode::kMultiPlayer));
}

void PlayGameWithRoomInfoState::ask() {
    PlayerHubRequest::QueryGame(room.placeInfo->gameID, here([this](const GraphQLResult<GameInfo>* game) {
                                    // A missing answer, an error and an invalid game are treated
                                    // alike: the lookup is tried again.
                                    if (!game || !game->data || !game->data->valid()) return askAgain();
                                    OnGameInfo(*game->data);
                                }));
}

void PlayGameWithRoomInfoState::OnGameInfo(GameInfo game) const {
    if (!PlayerHubManager::isCompatible(game)) return refuse(game);
    // The lookup went by game ID alone, so the room's own asset replaces the one that came with
    // the answer.
    game.assetID = room.placeInfo->assetID;
    stateMachine->setGameInfo(game);
    joinRoom(room, password);
}

void LANConnectState::entered(const PlayEvent&) {
    settings::setting().IsLANConnectClientPlayer = true;
    host::SandboxManager::instance()->hasGame = true; // which it connects to by itself
    stateMachine->ShowEngine(true);
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kLANConnection;
    transit(kWaitForSandboxState, std::make_shared<WaitForSandboxEvent>(false, eSandboxSmapMode::kLANConnection));
}

} // namespace app
