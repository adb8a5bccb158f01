// The one client of the backend's GraphQL service. It stands in the first scene; requests can be prepared before.
//
//     GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery(id), [](const auto* result) { ... });
#pragma once
#include "app/backend/graphql_operations.h"
#include "app/backend/graphql_result.h"
#include "stage/core/event.h"
#include "stage/scene/of_app.h"
#include "stage/scene/script.h"
#include "stage/ui/sprite.h"

namespace app {

class GraphQuery : public stage::Script, public GraphQLOperations {
public:
    MEMBER_ENUMERATION(MessageType, eLogout, eLoginVivoxToken, eJoinTeamChannelToken, eJoinGameChannelToken,
                       eTeamInvitation, eQueryUserInfo, eTeamInfo, eInviteStatusMessage, eInviteTeamMembers, eMainCity,
                       ePlayMainCity, eJoinMainCity, eLeaveGame, eJoinGame, eQuitPlayerHub, eTrackClientXBehaviour,
                       eTrackClientMatchProcess, eNumberID2UserID, eQueryUserListInGame, eMutationSquadRejectInvite)
    MEMBER_ENUMERATION(Status, Neutral, Loading, Complete, Error)

    // Status and text: the answer when complete, else the error.
    using MessageArriveDeletegate = std::function<void(Status, const std::string&)>;
    struct MessageArriveHandler {
        MessageArriveDeletegate m_handler;
        std::function<void(const stage::HttpResult&)> m_handler1; // where there is no other
    };

    // What all requests share.
    struct State {
        stage::Ref<GraphQuery> s_instance;
        std::string s_graphqlApiUrl;                                  // of the service
        std::string s_apiUrl;                                         // of its server
        std::string s_userToken;                                      // from login to logout
        int signOuts = 0;                                             // since the app's start
        stage::HttpHeaders s_httpHeaders;                             // from the host shell, for all requests
        std::map<std::string, stage::Asset<stage::Sprite>> s_IconMap; // by address
        std::map<MessageType, QueryData> s_requestData;
        std::map<MessageType, MessageArriveHandler> s_messageDeletegatesMap;
        stage::Event<const std::string&> onWarning; // for the player
    };
    static State& state() { return stage::ofApp<State>(); }

    static void setApiSvr(const std::string& url);
    static void SetHttpHeader(stage::HttpHeaders headers) { state().s_httpHeaders = std::move(headers); }
    // One of them.
    static void SetHttpHeaderModel(const std::string& value) { state().s_httpHeaders.set("m-a-model", value); }
    static void SetHttpHeaderOsVersion(const std::string& value) { state().s_httpHeaders.set("m-a-s-v", value); }
    static void SetHttpHeaderOsType(const std::string& value) { state().s_httpHeaders.set("m-a-s-t", value); }
    static void SetHttpHeaderDeviceID(const std::string& value) { state().s_httpHeaders.set("m-a-device", value); }
    static void SetHttpHeaderAppVersion(const std::string& value) { state().s_httpHeaders.set("m-a-app-v", value); }
    static void SetHttpHeaderGoogleAid(const std::string& value) { state().s_httpHeaders.set("m-a-g-aid", value); }
    static void SetHttpHeaderPackName(const std::string& value) { state().s_httpHeaders.set("m-a-pack-name", value); }
    static void SetHttpHeaderChannelID(const std::string& value) { state().s_httpHeaders.set("m-a-channel-id", value); }
    static void SetHttpHeaderIDFA(const std::string& value) { state().s_httpHeaders.set("m-a-idfa", value); }
    static void SetHttpHeaderOpenID(const std::string& value) { state().s_httpHeaders.set("m-a-open-id", value); }

    // Sends a request and gives its answer once, read as T. The answer is looked for under the request's own key unless
    // another is given.
    template <class T>
    static stage::Running SendRequest(const QueryData& data, const OptText& key, GraphQLCallback<T> callback) {
        if (!state().s_instance) {
            if (callback) callback(nullptr);
            return {};
        }
        return state().s_instance->send(
            data, [=](stage::HttpResult request) { ParseGraphData<T>(std::move(request), key, callback); });
    }
    template <class T> static stage::Running SendRequest(const QueryData& data, GraphQLCallback<T> callback) {
        return SendRequest<T>(data, data.key, std::move(callback));
    }
    // It never answers.
    static void CancelRequest(stage::Running request) { request.stop(); }

    // For routines that send requests themselves.
    static stage::HttpRequest PostRequestMessage(const QueryData& data) { return PostRequestMessage(data, body(data)); }
    static stage::HttpRequest PostRequestMessage(const QueryData& data, const std::string& command);
    using QueryUserInfoComplete = std::function<void(Status, const std::string& text, const std::string& userName)>;
    static stage::Routine<> WaitForUserInfoFinished(stage::HttpRequest request, std::string userName,
                                                    QueryUserInfoComplete callback);
    template <class T>
    static void ParseGraphData(stage::HttpResult request, const OptText& key, const GraphQLCallback<T>& callback) {
        const GraphQLResult<T> result(std::move(request), key);
        if (callback) callback(&result);
    }

    // Requests that are sent again and again. An answer goes to the handler that its type has when it arrives.
    static void RegisterMessage(MessageType type, QueryData data, MessageArriveHandler handler);
    static void UnregisterMessage(MessageType type);
    static void SetVariable(MessageType type, const std::string& name, std::string value); // while it is registered
    static stage::Running BeginRequest(MessageType type);
    static stage::Running BeginRequest(MessageType type, const std::string& command);
    // Registers it first.
    static stage::Running BeginRequest(MessageType type, QueryData data, MessageArriveDeletegate callback);

    static void QueryUserInfo(const OptText& userID, MessageArriveDeletegate callback);
    static void UserListInGameQuery(const OptText& gameID, const OptText& roomID, int skip, int limit,
                                    MessageArriveDeletegate callback);
    static void InviteMembersQuery(const OptText& uiStack, const OptText& gameID, InviteType type,
                                   const std::vector<std::string>& userIDs,
                                   GraphQLCallback<records::CodeMessage> callback);
    static void squadRejectInviteMutation(const OptText& squadID, const OptText& uiStack,
                                          GraphQLCallback<bool> callback);
    static void RequestVivoxTeamChannel(VivoxChannelType type, const OptText& squadID,
                                        MessageArriveDeletegate callback);
    static void RequestVivoxMatchChannel(VivoxChannelType type, MessageArriveDeletegate callback);

    // Whether others may see the text. A scan that fails lets it through.
    static void TextScan(const std::string& text, bool showMsg,
                         std::function<void(const records::TextScanReply&)> callback);

    // Puts a picture into the icon map and tells that it is there.
    static void OnDownloadIconImage(const std::string& url, std::function<void()> action);

    // Status 0 when nothing was sent; no text after a failure.
    using HttpCallback = std::function<void(std::int64_t status, const OptText& text)>;
    static void HttpGet(const std::string& path, HttpCallback callback);
    static std::string Combine(std::string_view url, std::string_view path);

    void onWake() override;

private:
    using Arrived = std::function<void(stage::HttpResult)>;

    static std::string body(const QueryData& data);
    static const QueryData& registered(MessageType type);
    stage::Running send(const QueryData& data, Arrived arrived);
    static stage::Routine<> exchange(stage::HttpRequest request, Arrived arrived);
};

// Reports that nobody waits for.
namespace ReportGraphql {

void ReportQuitPlayerHub(GraphQuery::QuitHubReason reason, const OptText& uiStacks,
                         GraphQuery::MessageArriveDeletegate callback);
void ReportXbehaviour(GraphQuery::XBehaviour behaviour);

} // namespace ReportGraphql
} // namespace app
