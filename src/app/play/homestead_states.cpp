/*
 * Finds the way to another player's homestead in two steps. UserInfoState turns the host's id into
 * the id of his homestead game; GameInfoState leaves the current game, fetches the new one's data
 * and hands both on to kPlayTeamGameState. In each, query() counts a try and calls ask(), whose
 * answer moves on, asks again or fails.
 */
#include "app/play/homestead_states.h"
#include "app/play/player_hub_play_game.h"
#include "app/play/player_hub_request.h"

namespace app {

using namespace records;
using enum ePlayGameStateEnum;

AskingState::AskingState(ePlayGameStateEnum state, double pause, bool backToHome)
    : EnteringState(state)
    , pause(pause)
    , backToHome(backToHome) {}

void AskingState::query() {
    log(": query, tryTimes:{0}", ++tryTimes);
    ask();
}

// With a pause of 3 seconds the tries are: ask, wait 3, ask, wait 3, ask. A third miss finds
// tryTimes at 3 and fails.
void AskingState::askAgain() {
    if (tryTimes == MAX_TIMES) return fail();
    after(pause, [this] { query(); });
}

void AskingState::fail() {
    stateMachine->ShowMessageLocalization("START_GAME_FAILED");
    closePlay(backToHome);
}

// The count must go back to zero: a leftover 3 would become 4 on the next visit, never equal
// MAX_TIMES again, and the retries would not end.
void AskingState::left(const PlayEvent& event) {
    tryTimes = 0;
    EnteringState::left(event);
}

void UserInfoState::entered(const PlayEvent& event) {
    const auto* home = dynamic_cast<const TeleportToHomeEvent*>(event.get());
    if (!home) return;
    hostID = home->hostID;
    stateMachine->ShowEngine(true); // he may come from the hub
    query();
}

void UserInfoState::ask() {
    GraphQuery::SendRequest<DisplayUserInfo>(
        GraphQuery::CreateQueryUserInfo(hostID), "queryUserInfo",
        here([this](const GraphQLResult<DisplayUserInfo>* user) {
            // A missing answer or a request error is worth another try. An answer that names no
            // homestead game is final and fails at once.
            if (!user || !user->mirelWebRequest.error().empty()) return askAgain();
            const auto homestead = user->data ? user->data->homestead : std::nullopt;
            if (!homestead || !homestead->prod || !stage::hasText(homestead->prod->gameID)) return fail();
            const auto home = std::make_shared<TeleportToHomeEvent>();
            home->hostID = hostID;
            home->gameID = homestead->prod->gameID;
            transit(kGameInfoState, home);
        }));
}

void GameInfoState::entered(const PlayEvent& event) {
    const auto* home = dynamic_cast<const TeleportToHomeEvent*>(event.get());
    if (!home) return;
    hostID = home->hostID;
    gameID = home->gameID;
    // The query waits for the reply to leaving but ignores what it says, so a failed leave does
    // not stop the visit.
    PlayerHubRequest::LeaveGame(here([this](const GraphQLResult<CodeMessage>*) { query(); }), uiStack);
}

void GameInfoState::ask() {
    PlayerHubRequest::QueryGame(gameID, here([this](const GraphQLResult<GameInfo>* game) {
                                    if (!game || !game->data) return askAgain();
                                    const auto visit = std::make_shared<PlayHomesteadEvent>();
                                    visit->homesteadOwnerID = hostID;
                                    visit->gameInfo = game->data;
                                    transit(kPlayTeamGameState, visit);
                                }));
}

} // namespace app
