/*
 * Turns a wish to play into a place granted by the backend, and then hands over to the search for
 * a room. Entry chooses by the event's class between a team or squad game and a homestead visit;
 * both record the game and the start time, take a seat and send the stored request. A team or
 * squad game is tried again on failure, a visit is not. Success of either kind meets in
 * startTicking, which starts the engine's preparation and moves to kTickRoomInfoState.
 */
#include "app/play/play_team_game_state.h"
#include "app/backend/graph_query.h"
#include "app/play/player_hub_manager.h"
#include "app/play/player_hub_play_game.h"
#include "settings/build.h"

namespace app {

using namespace records;

void PlayTeamGameState::entered(const PlayEvent& event) {
    PlayerHubManager::Instance()->gameMode = eSandboxSmapMode::kMultiPlayer;
    stateMachine->ShowEngine(true);
    if (const auto* team = dynamic_cast<const PlayTeamGameEvent*>(event.get())) return play(*team, PlayTeamGameInput());
    if (const auto* homestead = dynamic_cast<const PlayHomesteadEvent*>(event.get())) return visit(*homestead);
    // What is neither a team game nor a homestead must be a squad event; the cast by reference
    // throws for other classes.
    const auto& squad = dynamic_cast<const SquadPlayGameEvent&>(*event);
    SquadPlayGameInput input;
    input.squadID = squad.squadID;
    play(squad, input);
}

void PlayTeamGameState::begin(const GameInfo& game) const {
    stateMachine->setGameInfo(game);
    // PlayGameRunningState measures the load time from here, so the time spent on retries is
    // included.
    stateMachine->startPlayTime = stage::platform().clock.realTime();
}

// Games

template <class Event, class Input> void PlayTeamGameState::play(const Event& event, Input input) {
    // The event must carry a game: value() throws if there is none.
    const GameInfo& game = event.gameInfo.value();
    begin(game);
    input.gameID = game.id;
    input.clientVersion = settings::Build::VERSION_STRING;
    input.isAsync = input.optimized = true;
    input.privacy = PrivacyInfoWithEnum(event.privacyInfo.value_or(PrivacyInfo()));

    // The privacy was filled just above, with the default for an event that brings none, so it can
    // be read here.
    PlayerHubManager::Instance()->isPrivateRoom = input.privacy->privacyType != PrivacyType::NONE;
    request = GraphQuery::CreatePlayTeamGame(input, uiStack);
    log(" : start send playTeamGame. gameID : {0}, version: {1}", game.id, game.version);
    // The first try counts as 1 and retry raises the count before it sends. With MAX_TRY_TIMES at
    // 4, the answers to tries 1 to 3 may lead to another one, and the fourth failure ends in fail.
    tryTimes = 1;
    query();
}

void PlayTeamGameState::query() {
    takeSeat([this] {
        GraphQuery::SendRequest<CommonPayload>(
            request, here([this](const GraphQLResult<CommonPayload>* result) { QueryPlayTeamGameCallback(result); }));
    });
}

void PlayTeamGameState::QueryPlayTeamGameCallback(const GraphQLResult<CommonPayload>* result) {
    if (result && result->data) {
        log(":playTeamGame success. {0}", result->mirelWebRequest.text());
        const CommonPayload& reply = *result->data;
        const GameInfo game(reply.gamePlaceRuntime.value_or(GamePlaceRuntime()), reply.gamePlaces, reply.gameVersion);
        return startTicking(game, reply.businessToken);
    }
    const GraphQLError* error = result ? result->error() : nullptr;
    const auto extensions = error ? error->extensions : std::nullopt;
    log(" : playTeamGame {0}, try times {1}, message = {2}", extensions ? extensions->ToString() : "", tryTimes,
        error ? error->message : "no answer");
    // An error marked as not retryable ends the attempt at once, as does the last try. Another
    // error is retried immediately; without an error to go by, the next try waits half a second.
    if ((extensions && !extensions->retryable) || tryTimes == MAX_TRY_TIMES) return fail(error);
    if (error) return retry();
    after(0.5, [this] { retry(); });
}

void PlayTeamGameState::retry() {
    // The count is raised inside this log call, so the limit on tries depends on the line staying.
    log(": start send playTeamGame.gameID:{0}, retry times {1}", stateMachine->gameInfo()->id, ++tryTimes);
    query();
}

// Homesteads

void PlayTeamGameState::visit(const PlayHomesteadEvent& event) {
    const GameInfo& game = event.gameInfo.value();
    begin(game);
    PlayerHubManager::Instance()->setHomestead(event.homesteadOwnerID);
    log(" : start send visitHomestead. gameID : {0}, version: {1}, inviteID : {2}", game.id, game.version,
        event.inviteID);
    request = GraphQuery::createVisitHomeStead({event.homesteadOwnerID, game.id, event.inviteID});
    takeSeat([this] {
        GraphQuery::SendRequest<HomeSteadInfo>(
            request, "visitHomestead",
            here([this](const GraphQLResult<HomeSteadInfo>* result) { OnVisitHomeSteadInfoRequest(result); }));
    });
}

void PlayTeamGameState::OnVisitHomeSteadInfoRequest(const GraphQLResult<HomeSteadInfo>* result) {
    const GraphQLError* error = result ? result->error() : nullptr;
    if (error) log(" : visit home stead error. msg:{0}", error->message);
    // An answer without data fails too, even if it names no error; fail then gets null.
    if (error || !result || !result->data) return fail(error);
    startTicking(GameInfo(result->data->gamePlaceRuntime.value_or(GamePlaceRuntime())), result->data->businessToken);
}

// The backend has accepted; it looks for a room while the engine gets the game ready.
void PlayTeamGameState::startTicking(GameInfo game, const OptText& businessToken) {
    // The name has to be taken before setGameInfo replaces the machine's game below.
    game.name = stateMachine->gameInfo().value().name; // which the backend does not repeat
    if (!game.valid()) {
        log(": game invalid, quit play.");
        return fail(nullptr);
    }
    stateMachine->setGameInfo(game);
    // startPreparation reads the game from the machine, so it must follow setGameInfo.
    startPreparation(true);
    const auto tick = std::make_shared<TickRoomInfoEvent>();
    tick->businessToken = businessToken;
    tick->uiStack = uiStack;
    transit(ePlayGameStateEnum::kTickRoomInfoState, tick);
}

} // namespace app
