// Keeps the player's team up to date while somebody wants to know of it. Only what is new is asked for.
#pragma once
#include "app/backend/graph_query.h"
#include "stage/core/event.h"

namespace app {

class TeamInfoUpdateMessage : public stage::Script {
public:
    using TeamInfoEvent = stage::Event<const std::optional<records::TeamInfo>&>;
    static constexpr double TEAM_INFO_CD = 4; // seconds between two requests

    void BeginRequest();
    void EndRequest();
    void ResetVersion(); // the next answer brings all

    // Switched on, it asks with the next frame.
    bool bActive() const { return m_active; }
    void setActive(bool active);

    std::optional<records::TeamInfo> teamInfo; // the last one
    TeamInfoEvent onTeamInfoHandler;
    double teamInfoCooldown = 0;
    bool isTeamInfoRequesting = false;

private:
    stage::Routine<> ask();
    void know(OptText team, OptText version);
    void OnReceive(const GraphQLResult<records::TeamInfo>* result);

    bool m_active = false;
    OptText m_teamID = "0", m_version = "0"; // known already
};

} // namespace app
