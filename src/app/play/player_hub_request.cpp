/*
 * Sends the hub's queries and hands each parsed answer to a callback. Requests to leave a game get
 * a time limit, and a list shared by the whole app lets others wait until none of them is open.
 * Joining is a routine that sends, waits for a flag set by `OnJoinGameCallback`, and tries again
 * if no data came. The object makes itself known to the manager when it wakes, and the time limits
 * run on it.
 */
#include "app/play/player_hub_request.h"
#include "app/play/player_hub_manager.h"
#include "settings/app_log.h"

namespace app {

using namespace records;

namespace {

constexpr double secondsToLeave = 5;

struct LeaveGameV1 {
    std::optional<CodeMessage> leaveGameV1;
    DESCRIBE(LeaveGameV1, leaveGameV1)
};
using LeaveGameV1Data = Data<LeaveGameV1>;

// The time limits of those that are not answered yet.
std::vector<stage::Running>& leaves() {
    // A type local to this function, so no other code can name it and reach the list through
    // `ofApp`.
    struct Leaves {
        std::vector<stage::Running> all;
    };
    return stage::ofApp<Leaves>().all;
}

// Takes its arguments by value: the routine goes on after its caller has returned, when references
// could dangle.
template <class T> stage::Routine<> exchange(QueryData data, OptText key, GraphQLCallback<T> callback) {
    GraphQuery::ParseGraphData<T>(co_await stage::send(GraphQuery::PostRequestMessage(data)), key, callback);
}

} // namespace

void PlayerHubRequest::onWake() { PlayerHubManager::Instance()->m_playerHubRequest = this; }

void PlayerHubRequest::LeaveGame(GraphQLCallback<CodeMessage> callback, const OptText& uiStack) {
    GraphQuery::SendRequest<CodeMessage>(GraphQuery::CreateLeaveGameQuery(uiStack), "leaveGameV1",
                                         onceLeft(std::move(callback)));
}

// The answer and the time limit share one `Waiting`. Whichever comes first takes the callback out,
// and the other finds none: an answer after 3 seconds stops the limit, one after 6 is dropped.
GraphQLCallback<CodeMessage> PlayerHubRequest::onceLeft(GraphQLCallback<CodeMessage> callback) {
    struct Waiting {
        GraphQLCallback<CodeMessage> callback; // none once it was called
        stage::Running limit;
    };
    const auto waiting = std::make_shared<Waiting>(std::move(callback));
    const GraphQLCallback<CodeMessage> goOn = [waiting](const GraphQLResult<CodeMessage>* result) {
        waiting->limit.stop();
        // Emptied before the call, so the callback cannot run twice even if it leads back here.
        if (const auto callback = std::exchange(waiting->callback, nullptr)) callback(result);
    };
    // Without a request object there is no limit, and only the answer calls back.
    if (const auto hub = PlayerHubManager::Instance()->m_playerHubRequest)
        waiting->limit = hub->after(secondsToLeave, [goOn] { goOn(nullptr); });
    leaves().push_back(waiting->limit);
    return goOn;
}

stage::Routine<> PlayerHubRequest::afterLeaving(std::function<void()> then) {
    // Each check first sweeps out the limits that have ended. A leave that begins during the wait
    // prolongs it.
    co_await stage::until([] {
        std::erase_if(leaves(), [](const stage::Running& leave) { return !leave; });
        return leaves().empty();
    });
    then();
}

stage::Running PlayerHubRequest::QueryGame(const OptText& id, GraphQLCallback<GameInfo> callback) {
    return GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery(id), std::move(callback));
}

template <class T> void PlayerHubRequest::ask(const QueryData& data, const char* key, GraphQLCallback<T> callback) {
    run(exchange<T>(data, key, std::move(callback)));
}

void PlayerHubRequest::RequestTeamInfo(GraphQLCallback<PlayGameInfo> callback) {
    ask(GraphQuery::CreateTeamInfoQuery("0", "0"), "teamInfo", std::move(callback));
}
void PlayerHubRequest::SendFriendRequestInGame(const OptText& targetUserID,
                                               GraphQLCallback<SendFriendRequestReply> callback,
                                               const OptText& uiStack) {
    ask(GraphQuery::CreateSendFriendRequest(targetUserID, uiStack), "sendFriendRequest", std::move(callback));
}
void PlayerHubRequest::RequestInviteToMyHomestead(const std::vector<std::string>& targetUserIDs,
                                                  GraphQLCallback<InviteToMyHomesteadRequestReply> callback) {
    ask(GraphQuery::CreateInviteToMyHomesteadRequest(targetUserIDs), "inviteToMyHomestead", std::move(callback));
}

// At most three attempts with a second between them: after the third the loop ends without another
// pause.
stage::Routine<> PlayerHubRequest::BeginRequest() {
    for (int attempt = 1;; ++attempt) {
        // Reset before the request goes out; done after it, an answer that came during the call
        // would be lost and the wait would not end.
        joinRequestEnd = false;
        GraphQuery::BeginRequest(GraphQuery::MessageType::eJoinGame);
        while (!joinRequestEnd) co_await stage::nextFrame();
        if ((joinGameV2Data && joinGameV2Data->data) || attempt == TRY_MAX_TIME) break;
        co_await stage::seconds(1);
    }
    // Called after failures too, so the receiver must expect an empty value or one without data.
    if (onJoinGame) onJoinGame(joinGameV2Data);
}

void PlayerHubRequest::OnJoinGameCallback(GraphQuery::Status status, const std::string& content) {
    stage::log("PlayerHubRequest onJoinGameCallback: content={0}", content);
    if (status == GraphQuery::Status::Complete)
        if (auto answer = JoinGameV2Data::read(content)) joinGameV2Data = std::move(answer);
    // Set for failures as well, or `BeginRequest` would wait on instead of trying again.
    joinRequestEnd = true;
}

// An unreadable answer, one without data and one with another code all count as not left.
bool hasLeft(const std::string& content) {
    const auto answer = LeaveGameV1Data::read(content);
    const auto left = answer && answer->data ? answer->data->leaveGameV1 : std::nullopt;
    return left && left->code == CodeMessage::CODE_SUCCESS;
}

// The status is not looked at; the content alone decides.
void PlayerHubRequest::OnLeaveGameCallback(GraphQuery::Status, const std::string& content) {
    stage::log("leave game:{0}", content);
    leaveGameResult(hasLeft(content));
}

} // namespace app
