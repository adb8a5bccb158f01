// The client of the backend's matchmaking, which speaks REST. It moves texts; whoever asks reads the answers.
#pragma once
#include "stage/core/text.h"
#include "stage/net/http.h"
#include "stage/scene/of_app.h"
#include "stage/scene/script.h"

namespace app {

using stage::OptText;

class HttpRequestMgr : public stage::Script {
public:
    // No error when all went well. The body comes with an error too.
    using Callback = std::function<void(const OptText& error, const std::string& body)>;

    struct State {
        stage::Ref<HttpRequestMgr> m_instance;
        std::string s_apiUrl;    // scheme and host
        std::string s_userToken; // from login to logout
    };
    static State& state() { return stage::ofApp<State>(); }
    static stage::Ref<HttpRequestMgr> Instance() { return state().m_instance; }
    static void SetApiSvr(const std::string& url);

    // Seconds in which the backend's services begin to answer. One that doesn't is as good as cut off.
    static constexpr double timeOut = 10;

    static stage::HttpHeaders GetCommonHeaders(bool withToken);
    void CreateGetRequest(const std::string& path, const std::string& query, stage::HttpHeaders headers,
                          Callback callback);
    void CreatePostRequest(const std::string& path, const std::string& body, stage::HttpHeaders headers,
                           Callback callback);

    void CreateGameDetailRequest(const std::string& gameId, Callback callback);
    void CreateMatchPlayRequest(const std::string& gameId, const std::string& packageId,
                                const std::string& packageVersion, Callback callback);
    void CreateMatchAssignmentRequest(const std::string& ticketId, Callback callback);
    void CreatePlayerReadyRequest(const std::string& assignmentId, Callback callback);
    void CreateLeaveGameRequest(const std::string& ticketId, Callback callback);

    void onWake() override;

private:
    static stage::Routine<> exchange(stage::HttpRequest request, Callback callback);
};

} // namespace app
