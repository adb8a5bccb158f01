// The hub's own requests to the backend. They end with the login.
#pragma once
#include "app/backend/graph_query.h"
#include "stage/core/event.h"

namespace app {

struct JoinGameV2 {
    std::optional<records::JoinGamePayload> joinGameV2;
    DESCRIBE(JoinGameV2, joinGameV2)
};
using JoinGameV2Data = Data<JoinGameV2>;

// Whether the backend answers that the player has left his game.
bool hasLeft(const std::string& answer);

class PlayerHubRequest : public stage::Script {
public:
    void onWake() override; // becomes that of `PlayerHubManager`

    // The player leaves the current game. Whoever waits for that goes on after 5 seconds without an answer: null.
    static void LeaveGame(GraphQLCallback<records::CodeMessage> callback, const OptText& uiStack);
    // The same for a request of another kind: makes what is to get its answer.
    static GraphQLCallback<records::CodeMessage> onceLeft(GraphQLCallback<records::CodeMessage> callback);
    // Goes on once all of these are answered.
    static stage::Routine<> afterLeaving(std::function<void()> then);
    static stage::Running QueryGame(const OptText& id, GraphQLCallback<records::GameInfo> callback);

    void RequestTeamInfo(GraphQLCallback<records::PlayGameInfo> callback);
    void SendFriendRequestInGame(const OptText& targetUserID, GraphQLCallback<records::SendFriendRequestReply> callback,
                                 const OptText& uiStack);
    void RequestInviteToMyHomestead(const std::vector<std::string>& targetUserIDs,
                                    GraphQLCallback<records::InviteToMyHomesteadRequestReply> callback);

    // Asks to join a game, three times if it must: `GraphQuery` has the request, and hands its answers on to
    // `OnJoinGameCallback`.
    static constexpr int TRY_MAX_TIME = 3;
    stage::Routine<> BeginRequest();
    void OnJoinGameCallback(GraphQuery::Status status, const std::string& content);
    std::function<void(const std::optional<JoinGameV2Data>&)> onJoinGame;

    void OnLeaveGameCallback(GraphQuery::Status status, const std::string& content);
    stage::Event<bool> leaveGameResult; // whether the player has left

private:
    template <class T> void ask(const QueryData& data, const char* key, GraphQLCallback<T> callback);

    std::optional<JoinGameV2Data> joinGameV2Data; // the last answer
    bool joinRequestEnd = false;
};

} // namespace app
