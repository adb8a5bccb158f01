/*
 * Builds the REST requests of matchmaking and hands the answers on as text. Methods such as
 * CreateGameDetailRequest shape a query or a JSON body; CreateGetRequest and CreatePostRequest put
 * the stored server address in front and start exchange as a routine, which waits and then calls
 * back. Address and token lie in state shared by the whole app, so SetApiSvr has to come before
 * the first request. The token is read when the headers are made, so a request under way keeps the
 * one it began with.
 */
#include "app/backend/http_request_mgr.h"
#include "settings/app_log.h"
#include "stage/core/json.h"
#include "stage/net/address.h"

namespace app {

using stage::Json;

void HttpRequestMgr::onWake() {
    // One that wakes later does not displace the instance already in use.
    if (!state().m_instance) state().m_instance = this;
}

// A path behind the host is cut off, because the request paths bring their own leading slash and
// are simply appended.
void HttpRequestMgr::SetApiSvr(const std::string& url) { state().s_apiUrl = stage::schemeAndAuthority(url); }

stage::HttpHeaders HttpRequestMgr::GetCommonHeaders(bool withToken) {
    stage::HttpHeaders headers;
    if (withToken) headers.set("Authorization", "Bearer " + state().s_userToken);
    headers.set("Content-Type", "application/json;charset= UTF-8");
    return headers;
}

// Request and callback are taken by value: the routine goes on after its caller has returned.
stage::Routine<> HttpRequestMgr::exchange(stage::HttpRequest request, Callback callback) {
    const stage::HttpResult result = co_await stage::send(request);
    const std::string error = result.error();
    if (!error.empty())
        settings::Log::i(settings::Log::DefautChannel, "{0} request {1} : failed : error is {2}",
                         stage::toLower(request.method), request.address, error);
    // An empty error text becomes none, which is how callers tell success.
    if (callback) callback(error.empty() ? OptText() : error, std::string(result.text()));
}

void HttpRequestMgr::CreateGetRequest(const std::string& path, const std::string& query, stage::HttpHeaders headers,
                                      Callback callback) {
    // The query comes without its question mark and with values already escaped: "game_id=7"
    // becomes "?game_id=7", an empty one adds nothing.
    const std::string address = state().s_apiUrl + path + (query.empty() ? "" : "?" + query);
    run(exchange({.address = address, .headers = std::move(headers), .timeOut = timeOut}, std::move(callback)));
}

void HttpRequestMgr::CreatePostRequest(const std::string& path, const std::string& body, stage::HttpHeaders headers,
                                       Callback callback) {
    // Only a default: the type that GetCommonHeaders sets, with its charset, stays.
    if (!headers.find("Content-Type")) headers.set("Content-Type", "application/json");
    stage::HttpRequest request{
        .address = state().s_apiUrl + path, .method = "POST", .headers = std::move(headers), .timeOut = timeOut};
    stage::append(request.body, stage::asBytes(body));
    run(exchange(std::move(request), std::move(callback)));
}

// Matchmaking

void HttpRequestMgr::CreateGameDetailRequest(const std::string& gameId, Callback callback) {
    CreateGetRequest("/p/game/detail", "game_id=" + stage::escaped(gameId), GetCommonHeaders(true),
                     std::move(callback));
}
void HttpRequestMgr::CreateMatchPlayRequest(const std::string& gameId, const std::string& packageId,
                                            const std::string& packageVersion, Callback callback) {
    const Json body = Json::object(
        {{"game_entry_id", gameId}, {"game_package_id", packageId}, {"game_package_version", packageVersion}});
    CreatePostRequest("/p/play/matchplay", body.write(), GetCommonHeaders(true), std::move(callback));
}
void HttpRequestMgr::CreateMatchAssignmentRequest(const std::string& ticketId, Callback callback) {
    CreateGetRequest("/p/play/assignment", "match_ticket_id=" + stage::escaped(ticketId), GetCommonHeaders(true),
                     std::move(callback));
}
void HttpRequestMgr::CreatePlayerReadyRequest(const std::string& assignmentId, Callback callback) {
    CreatePostRequest("/p/play/matchready", Json::object({{"assignment_id", assignmentId}}).write(),
                      GetCommonHeaders(true), std::move(callback));
}
void HttpRequestMgr::CreateLeaveGameRequest(const std::string& ticketId, Callback callback) {
    CreatePostRequest("/p/play/leavegame", Json::object({{"match_ticket_id", ticketId}}).write(),
                      GetCommonHeaders(true), std::move(callback));
}

} // namespace app
