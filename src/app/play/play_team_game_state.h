// Asks the backend for a place in a game, alone or with the squad, or in another player's homestead.
#pragma once
#include "app/backend/graphql_operations.h"
#include "app/play/entering_state.h"

namespace app {

class PlayTeamGameState : public EnteringState {
public:
    PlayTeamGameState() : EnteringState(ePlayGameStateEnum::kPlayTeamGameState) {}

    static constexpr int MAX_TRY_TIMES = 4;

private:
    void entered(const PlayEvent& event) override;
    template <class Event, class Input> void play(const Event& event, Input input);
    void visit(const records::PlayHomesteadEvent& event);
    void begin(const records::GameInfo& game) const;

    void query();
    void retry();
    void QueryPlayTeamGameCallback(const GraphQLResult<records::CommonPayload>* result);
    void OnVisitHomeSteadInfoRequest(const GraphQLResult<records::HomeSteadInfo>* result);
    void startTicking(records::GameInfo game, const OptText& businessToken);

    QueryData request; // the same for every try
    int tryTimes = 0;
};

} // namespace app
