#include "app/backend/graph_query.h"
#include "app/backend/http_request_mgr.h"
#include "app/backend/texture_manager.h"
#include "app/shell/common_headers.h"
#include "app/texts/localization_manager.h"
#include "stage/core/log.h"
#include "stage/net/address.h"
#include "stage/scene/scene_object.h"

namespace app {

namespace {

// The request's own headers come last: they win.
stage::HttpHeaders headers(const OptText& uiStack = {}) {
    stage::HttpHeaders headers = GraphQuery::state().s_httpHeaders;
    headers.set("Authorization", "Bearer " + GraphQuery::state().s_userToken);
    headers.set("Content-Type", "application/json");
    if (stage::hasText(uiStack)) headers.set(AppUtil::HEADER_UI_STACK, *uiStack);
    return headers;
}

GraphQuery::Status statusOf(const stage::HttpResult& result) {
    return result.error().empty() ? GraphQuery::Status::Complete : GraphQuery::Status::Error;
}
// The answer, or why there is none.
std::string textOf(const stage::HttpResult& result) {
    const std::string error = result.error();
    return error.empty() ? std::string(result.text()) : error;
}

// Whoever asked gets his answer whether the player can be told or not.
void warn(const std::string& text) {
    if (!text.empty()) stage::guard("a warning", [&] { GraphQuery::state().onWarning(text); });
}

} // namespace

void GraphQuery::onWake() {
    stage::Ref<GraphQuery>& instance = state().s_instance;
    if (instance) return stage::destroy(object());
    instance = this;
    object()->staysLoaded = true;
}

void GraphQuery::setApiSvr(const std::string& url) {
    state().s_graphqlApiUrl = url;
    state().s_apiUrl = stage::schemeAndAuthority(url);
    stage::log("s_graphqlApiUrl={0}", state().s_graphqlApiUrl);
    stage::log("s_apiUrl={0}", state().s_apiUrl);
}

// Requests

std::string GraphQuery::body(const QueryData& data) { return stage::Json::object({{"query", data.text()}}).write(); }

stage::HttpRequest GraphQuery::PostRequestMessage(const QueryData& data, const std::string& command) {
    if (stage::HttpHeaders& common = state().s_httpHeaders; common.begin() == common.end()) {
        common.set(AppUtil::HEADER_OS_TYPE, AppUtil::osType);
        common.set(AppUtil::HEADER_PKG, AppUtil::packageName());
        common.set(AppUtil::HEADER_APP_VERSION, AppUtil::appVersion());
    }
    stage::HttpRequest request{
        .address = data.m_url, .method = "POST", .headers = headers(data.uiStack), .timeOut = HttpRequestMgr::timeOut};
    stage::append(request.body, stage::asBytes(command));
    return request;
}

// What the backend says to a player who has signed out since then is not for the next one.
stage::Routine<> GraphQuery::exchange(stage::HttpRequest request, Arrived arrived) {
    const int asked = state().signOuts;
    stage::HttpResult result = co_await stage::send(request);
    if (asked != state().signOuts) result = {.failure = "the player has signed out"};
    arrived(std::move(result));
}

stage::Running GraphQuery::send(const QueryData& data, Arrived arrived) {
    return run(exchange(PostRequestMessage(data), std::move(arrived)));
}

stage::Routine<> GraphQuery::WaitForUserInfoFinished(stage::HttpRequest request, std::string userName,
                                                     QueryUserInfoComplete callback) {
    const stage::HttpResult result = co_await stage::send(request);
    if (statusOf(result) == Status::Error) stage::log("There was an error sending request: {0}", result.error());
    if (callback) callback(statusOf(result), textOf(result), userName);
}

// Requests by type

void GraphQuery::RegisterMessage(MessageType type, QueryData data, MessageArriveHandler handler) {
    state().s_messageDeletegatesMap[type] = std::move(handler);
    state().s_requestData[type] = std::move(data);
}

void GraphQuery::UnregisterMessage(MessageType type) {
    state().s_messageDeletegatesMap.erase(type);
    state().s_requestData.erase(type);
}

void GraphQuery::SetVariable(MessageType type, const std::string& name, std::string value) {
    const auto found = state().s_requestData.find(type);
    if (found != state().s_requestData.end()) found->second.m_variables.value()[name] = std::move(value);
}

const QueryData& GraphQuery::registered(MessageType type) {
    const auto found = state().s_requestData.find(type);
    if (found != state().s_requestData.end()) return found->second;
    throw stage::KeyMissing(stage::format("no request is registered as {0}", type));
}

stage::Running GraphQuery::BeginRequest(MessageType type) { return BeginRequest(type, body(registered(type))); }

stage::Running GraphQuery::BeginRequest(MessageType type, const std::string& command) {
    const auto arrived = [type](const stage::HttpResult& result) {
        const auto found = state().s_messageDeletegatesMap.find(type);
        if (found == state().s_messageDeletegatesMap.end()) return;
        const MessageArriveHandler handler = found->second; // it may register another in its own place
        if (handler.m_handler)
            handler.m_handler(statusOf(result), textOf(result));
        else if (handler.m_handler1)
            handler.m_handler1(result);
    };
    return state().s_instance->run(exchange(PostRequestMessage(registered(type), command), arrived));
}

stage::Running GraphQuery::BeginRequest(MessageType type, QueryData data, MessageArriveDeletegate callback) {
    RegisterMessage(type, std::move(data), {std::move(callback), {}});
    return BeginRequest(type);
}

void GraphQuery::QueryUserInfo(const OptText& userID, MessageArriveDeletegate callback) {
    BeginRequest(MessageType::eQueryUserInfo, CreateQueryUserInfo(userID), std::move(callback));
}
void GraphQuery::UserListInGameQuery(const OptText& gameID, const OptText& roomID, int skip, int limit,
                                     MessageArriveDeletegate callback) {
    BeginRequest(MessageType::eQueryUserListInGame, CreateUserListInGame(gameID, roomID, skip, limit),
                 std::move(callback));
}
void GraphQuery::InviteMembersQuery(const OptText& uiStack, const OptText& gameID, InviteType type,
                                    const std::vector<std::string>& userIDs,
                                    GraphQLCallback<records::CodeMessage> callback) {
    SendRequest<records::CodeMessage>(CreateInviteMembers(uiStack, gameID, type, userIDs), std::move(callback));
}
void GraphQuery::squadRejectInviteMutation(const OptText& squadID, const OptText& uiStack,
                                           GraphQLCallback<bool> callback) {
    SendRequest<bool>(CreateSquadRejectInviteMutation(squadID, uiStack), std::move(callback));
}
void GraphQuery::RequestVivoxTeamChannel(VivoxChannelType type, const OptText& squadID,
                                         MessageArriveDeletegate callback) {
    BeginRequest(MessageType::eJoinTeamChannelToken, CreateVivoxTeamChannel(type, squadID), std::move(callback));
}
void GraphQuery::RequestVivoxMatchChannel(VivoxChannelType type, MessageArriveDeletegate callback) {
    BeginRequest(MessageType::eJoinGameChannelToken, CreateVivoxMatchChannel(type), std::move(callback));
}

void GraphQuery::TextScan(const std::string& text, bool showMsg,
                          std::function<void(const records::TextScanReply&)> callback) {
    SendRequest<records::TextScanReply>(CreateTextScan(text), [=](const GraphQLResult<records::TextScanReply>* result) {
        const bool scanned = result && result->data;
        const records::TextScanReply reply = scanned ? *result->data : records::TextScanReply{true, text};
        if (!scanned && showMsg && result && result->hasError()) warn(result->error()->text());
        if (!reply.pass) warn(localized("key_inappropriate_text"));
        if (callback) callback(reply);
    });
}

void GraphQuery::OnDownloadIconImage(const std::string& url, std::function<void()> action) {
    TextureManager::Instance()->StartDownloading(url, [=](const auto&, const stage::Asset<stage::Sprite>& sprite) {
        stage::Texture& texture = *sprite->texture();
        texture.name = stage::format("TextureDownload_{0}_{1}x{2}", texture.name, texture.width(), texture.height());
        state().s_IconMap[url] = sprite;
        if (action) action();
    });
}

// Other requests to the same server

std::string GraphQuery::Combine(std::string_view url, std::string_view path) {
    while (url.ends_with('/')) url.remove_suffix(1);
    while (path.starts_with('/')) path.remove_prefix(1);
    return stage::format("{0}/{1}", url, path);
}

void GraphQuery::HttpGet(const std::string& path, HttpCallback callback) {
    if (!state().s_instance || state().s_apiUrl.empty()) {
        stage::logError("s_instance == null || s_apiUrl == null");
        return callback(0, {});
    }
    const std::string url = Combine(state().s_apiUrl, path);
    stage::log("http get url={0}", url);
    stage::HttpRequest request{.address = url, .headers = headers(), .timeOut = HttpRequestMgr::timeOut};
    state().s_instance->run(exchange(std::move(request), [=](const stage::HttpResult& result) {
        const std::string error = result.error();
        if (error.empty()) return callback(result.status, std::string(result.text()));
        stage::log("url={0} code={1} error={2}", url, result.status, error);
        callback(result.status, {});
    }));
}

// Reports

void ReportGraphql::ReportQuitPlayerHub(GraphQuery::QuitHubReason reason, const OptText& uiStacks,
                                        GraphQuery::MessageArriveDeletegate callback) {
    GraphQuery::BeginRequest(GraphQuery::MessageType::eQuitPlayerHub, GraphQuery::CreateQuitPlayerHub(reason, uiStacks),
                             std::move(callback));
}

void ReportGraphql::ReportXbehaviour(GraphQuery::XBehaviour behaviour) {
    GraphQuery::BeginRequest(GraphQuery::MessageType::eTrackClientXBehaviour,
                             GraphQuery::CreateTrackClientXBehaviour(behaviour),
                             [](GraphQuery::Status, const std::string& text) { stage::log("{0}", text); });
}

} // namespace app
