/*
 * Runs the matchmaking requests of the REST client through a fake backend and checks method,
 * address and body, then what the callback hears on success and on failure. Server address and
 * user token are static state, set once before the first request.
 */
#include "app/backend/http_request_mgr.h"
#include "stage/scene/scene_object.h"
#include "support/backend.h"

using namespace app;

class HttpRequestMgrTest : public BackendTest {};

TEST_F(HttpRequestMgrTest, MatchmakingRequests) {
    const auto client = stage::newObject("HttpRequestMgr")->add<HttpRequestMgr>();
    // A second component does not take over: the first one stays the instance.
    stage::newObject("another")->add<HttpRequestMgr>();
    EXPECT_EQ(HttpRequestMgr::Instance(), client);
    // Only scheme, host and port are kept; /graph?x is cut off before the paths are added.
    HttpRequestMgr::SetApiSvr("https://api.example.com:8/graph?x");
    HttpRequestMgr::state().s_userToken = "key";

    struct Case {
        std::function<void(HttpRequestMgr::Callback)> ask;
        std::string request;
    };
    const std::string server = "https://api.example.com:8/p/";
    // Values are encoded for where they go: & becomes %26 in an address, and a quote is escaped in
    // JSON. The GET lines end in a blank because their body is empty.
    const Case cases[] = {
        {[&](auto callback) { client->CreateGameDetailRequest("a&b", callback); },
         "GET " + server + "game/detail?game_id=a%26b "},
        {[&](auto callback) { client->CreateMatchPlayRequest("g", "p\"", "3", callback); },
         "POST " + server +
             R"(play/matchplay {"game_entry_id":"g","game_package_id":"p\"","game_package_version":"3"})"},
        {[&](auto callback) { client->CreateMatchAssignmentRequest("t", callback); },
         "GET " + server + "play/assignment?match_ticket_id=t "},
        {[&](auto callback) { client->CreatePlayerReadyRequest("a", callback); },
         "POST " + server + R"(play/matchready {"assignment_id":"a"})"},
        {[&](auto callback) { client->CreateLeaveGameRequest("t", callback); },
         "POST " + server + R"(play/leavegame {"match_ticket_id":"t"})"},
        {[&](auto callback) { client->CreateGetRequest("/p/x", "", {}, callback); }, "GET " + server + "x "},
    };
    // Each request is made twice, answered once with success and once with status 500.
    for (const Case& given : cases) {
        std::string got;
        given.ask([&](const OptText& error, const std::string& text) { got = (error ? "failed " : "well ") + text; });
        EXPECT_EQ(requests.back().method + " " + requests.back().address + " " + body(), given.request);
        answer("{}");
        EXPECT_EQ(got, "well {}");
        given.ask([&](const OptText& error, const std::string& text) { got = (error ? "failed " : "well ") + text; });
        answer("why", 500);
        EXPECT_EQ(got, "failed why") << "the body comes with the error";
    }
    // Without a callback the failure below must pass quietly.
    client->CreateLeaveGameRequest("t", {});
    EXPECT_EQ(header("Authorization") + header("Content-Type"), "Bearer keyapplication/json;charset= UTF-8");
    fail();
}
