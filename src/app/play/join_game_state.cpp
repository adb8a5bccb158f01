/*
 * Takes the player into one certain room. The room comes from the event that opens the state or,
 * if the event is of no known kind, from the state machine. The backend is then asked for
 * admission, at most three times, and its business token is used to poll until the room is ready
 * or the time is up. The final game and room are stored only after the compatibility check, just
 * before the wait for the sandbox begins.
 */
#include "app/play/join_game_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/prepare_game_state.h"
#include "app/texts/localization_keys.h"
#include "host/sandbox_manager.h"
#include "settings/build.h"
#include "settings/setting.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;

JoinGameState::JoinGameState() : EnteringState(kJoinGameState) {
    follow<host::SandboxEventNetworkClose>([this](const PlayEvent&) { closePlay(); });
}

void JoinGameState::entered(const PlayEvent& event) {
    if (settings::setting().IsLANConnectClientPlayer) // comes back to a game that the backend does not know
        return transit(kWaitForSandboxState,
                       std::make_shared<WaitForSandboxEvent>(true, eSandboxSmapMode::kLANConnection));
    // Not each branch of readRequest() sets both: a squad's event brings no password here, so one
    // kept from an earlier room would be sent along with the new one.
    roomInfo = {};
    password = {};
    readRequest(event);
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kMultiPlayer;
    if (!roomInfo || !roomInfo->valid()) return fail(nullptr);

    const PlaceInfo& place = *roomInfo->placeInfo;
    // What is already known of the same game is kept. Only another game, or none, gives way to
    // what the room tells.
    if (const auto& game = stateMachine->gameInfo(); !game || game->id != place.gameID)
        stateMachine->setGameInfo(GameInfo(*roomInfo));
    joinGameInput = {place.gameID, place.assetID, roomInfo->roomID, "", settings::Build::VERSION_STRING,
                     true,         password};
    retryTimes = 0;
    joinGame();
}

void JoinGameState::readRequest(const PlayEvent& event) {
    if (const auto* join = dynamic_cast<const JoinGameEventData*>(event.get())) {
        roomInfo = join->roomInfo;
        password = join->password;
    } else if (const auto* play = dynamic_cast<const PlayGameWithRoomInfoEvent*>(event.get())) {
        if (play->roomInfo) roomInfo = PlayerHubRoomInfo(*play->roomInfo);
        password = play->password;
        host::SandboxManager::instance()->isReconnect = true;
    } else if (const auto* squad = dynamic_cast<const SquadJoinGameEvent*>(event.get())) {
        if (squad->roomInfo) roomInfo = PlayerHubRoomInfo(*squad->roomInfo);
    } else {
        // A null event ends up here too, since dynamic_cast turns a null pointer into null. The
        // preparation starts before the backend has answered, and play() starts it only if it is
        // not running by then.
        roomInfo = stateMachine->roomInfo();
        host::SandboxManager::instance()->isReconnect = true;
        return startPreparation(true);
    }
    stateMachine->ShowEngine(true);
}

// The backend lets the player in ...

void JoinGameState::joinGame() {
    // The count goes up while this line is logged, so it includes the attempt being made: 1 for
    // the first.
    log(": start mutation joinGameV2,{0},retryTimes:{1}", stage::toJson(joinGameInput).write(), ++retryTimes);
    takeSeat([this] {
        GraphQuery::SendRequest<JoinGamePayload>(
            GraphQuery::CreateJoinGameMutation(joinGameInput, uiStack),
            here([this](const GraphQLResult<JoinGamePayload>* result) { JoinGameCallback(result); }));
    });
}

void JoinGameState::JoinGameCallback(const GraphQLResult<JoinGamePayload>* result) {
    const auto say = [&](const char* outcome) {
        log(": joinGameCallback: {0}. result:{1}[end]", outcome, result ? result->mirelWebRequest.text() : "");
    };
    const GraphQLError* error = result ? result->error() : nullptr;
    // With an error, the backend's flag decides, and an error without extensions is final. Without
    // one, a missing result or missing data is worth another try. So result is non-null whenever
    // retryable is false, which the branches below rely on.
    const bool retryable = error ? error->extensions && error->extensions->retryable : !result || !result->data;
    // With a limit of 3, failures at counts 1 and 2 lead to another attempt, and the one at 3 ends
    // in fail().
    if (retryable && retryTimes < MAX_TRY_TIMES) {
        say("failed, will retry");
        after(1, [this] { joinGame(); });
    } else if (!retryable && result->data) {
        say("success");
        businessToken = result->data->businessToken;
        // Started once, not with each poll: the polling counts no attempts, so this is what ends
        // it if the room never gets ready.
        run(limitPolling());
        PollJoinGameRequest();
    } else {
        say(retryable ? "failed, retry max times" : "failed");
        fail(error);
    }
}

// ... and has the room ready after a while.

stage::Routine<> JoinGameState::limitPolling() {
    const stage::Clock& clock = stage::platform().clock;
    // The end is fixed when the lambda is made: begun at 100, the wait lasts until the clock shows
    // 460.
    co_await stage::until([&clock, end = clock.realTime() + TIMEOUT] { return clock.realTime() >= end; });
    log(": pollJoinGame timeout.");
    stateMachine->ShowMessageLocalization(AppLocalizationKey::START_GAME_TIMEOUT);
    leave();
}

void JoinGameState::PollJoinGameRequest() {
    log(": start pollJoinGame. businessToken:{0}", businessToken);
    GraphQuery::SendRequest<PollJoinGame>(
        GraphQuery::CreatePollJoinGameRoomInfo(businessToken, 0, {roomInfo->roomID, "0", businessToken},
                                               roomInfo->placeInfo->gameID),
        here([this](const GraphQLResult<PollJoinGame>* result) { OnPollJoinGameRoomInfoCallback(result); }));
}

void JoinGameState::OnPollJoinGameRoomInfoCallback(const GraphQLResult<PollJoinGame>* result) {
    const auto room = result ? result->Get<std::optional<RoomInfo>>("roomInfo") : std::nullopt;
    // room holds a value only if result is non-null, so result->data is not read without a result.
    const bool isReady = room && room->valid() && result->data;
    log(":pollJoinGameCallback {0}.{1}[end]", isReady ? "success" : "failed. will retry later",
        result ? result->mirelWebRequest.text() : "");
    if (isReady) return play(*room, result->Get<GameInfo>("game"));
    after(1, [this] { PollJoinGameRequest(); });
}

void JoinGameState::play(const RoomInfo& info, GameInfo game) {
    game.Copy(info);
    // Comes before the setters, so that a refused game does not replace the stored game and room.
    if (!PlayerHubManager::isCompatible(game)) return refuse(game);
    const PlayerHubRoomInfo room(info);
    stateMachine->setGameInfo(game);
    stateMachine->setRoomInfo(room);
    PlayerHubManager::Instance()->setHomestead(room.homesteadOwnerID);
    if (!prepareGame().isRunning) startPreparation(true);
    transit(kWaitForSandboxState, std::make_shared<WaitForSandboxEvent>(room, eSandboxSmapMode::kMultiPlayer));
}

} // namespace app
