/*
 * Plays the host shell and the backend around signing in and out. Login replies and the logout
 * arrive as flat buffer messages, pass through the login manager and end up in the session and in
 * the tokens of both HTTP clients. The tests follow the order of the login events, the server
 * clock, what happens to requests that are open while the player changes, and the gold that is
 * fetched in the approval environment.
 */
#include "app/backend/http_request_mgr.h"
#include "app/backend/native_login.h"
#include "app/backend/start.h"
#include "app/shell/session.h"
#include "foundation/data_info.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#include "settings/setting.h"
#include "support/backend.h"
#include "support/test_engine.h"

using namespace app;

class LoginTest : public BackendTest {
protected:
    LoginTest() {
        startBackend(app);
        stage::newObject("GraphQuery")->add<GraphQuery>();
    }

    static void receive(stage::BytesView message) {
        protocol::FlatBufferApi::ReceiveFlatBuffer(message.data(), std::uint32_t(message.size()));
    }
    // The reply is encoded and then received like any message of the host shell, so the whole way
    // in is covered. A serverTime of 0 stands for a server that sends no clock.
    static void signIn(const char* token, std::int64_t serverTime = 1'700'000'000) {
        records::LoginReply reply;
        reply.token = token;
        reply.userInfo.emplace().name = "Ann";
        reply.svrInfo.emplace().unixTimestamp = serverTime;
        receive(protocol::FlatBufferApi::CreatesAsyncProtocol(reply));
    }

    const TestEngine engine;
};

TEST_F(LoginTest, BothClientsUseTheConfiguredServer) {
    ServerConfig config;
    config.backend.emplace().apiSvr = "https://api.example.com/graph";
    session().setServerConfig(config);
    // From one address the GraphQL client keeps the path, while the REST client keeps only the
    // server. A configuration without a backend is refused.
    EXPECT_EQ(GraphQuery::state().s_graphqlApiUrl, "https://api.example.com/graph");
    EXPECT_EQ(HttpRequestMgr::state().s_apiUrl, "https://api.example.com");
    EXPECT_THROW(session().setServerConfig({}), stage::FormatError);
}

TEST_F(LoginTest, FromTheHostShellAndBack) {
    std::string heard;
    const auto manager = LoginManager::Instance();
    // The handlers note the token as they find it: already set on signing in, already cleared on
    // signing out. The "over" comes last although its handler was added before the other logout
    // handler.
    manager->loginBase->onPostLogin.add([&] { heard += stage::format("in {0};", GraphQuery::state().s_userToken); });
    manager->onPostLogoutFinishEvent.add([&] { heard += "over;"; });
    manager->onLogoutFinishEvent.add([&] { heard += stage::format("out {0};", GraphQuery::state().s_userToken); });

    platform.clock.setRealTime(100);
    signIn("key");
    EXPECT_TRUE(manager->isLoggedIn());
    EXPECT_EQ(manager->loginBase->token(), "key");
    EXPECT_EQ(HttpRequestMgr::state().s_userToken, "key");
    EXPECT_EQ(session().userInfo()->name, "Ann");
    // 10.7 seconds after signing in, the server time has moved on by 10: the fraction is dropped.
    platform.clock.setRealTime(110.7);
    EXPECT_EQ(session().ServerTimeStamp(), 1'700'000'010);

    signIn("next", 0);
    EXPECT_EQ(session().ServerTimeStamp(), 1'700'000'010) << "a server without a clock changes nothing";
    EXPECT_TRUE(requests.empty());

    std::vector<protocol::sMessageType> asked;
    engine->shell([&](const stage::Bytes& message) {
        const auto* root = protocol::GetsAsyncProtocol(message.data());
        asked.push_back(root->content_as_sFlatBufferMessage()->type());
    });
    // Starting a logout only sends a request to the host shell. The tokens and the state change
    // when its sLogout message comes in below.
    manager->StartLogout("[]");
    EXPECT_EQ(asked, std::vector{protocol::sMessageType::MsgLogOut});
    EXPECT_TRUE(manager->isLoggedIn()) << "until the host shell says otherwise";

    protocol::FlatBufferBuilder builder;
    receive(protocol::finish(builder, protocol::sAsyncContent::sLogout, 0));
    EXPECT_EQ(manager->state, eLoginState::eLoggedOut);
    EXPECT_EQ(HttpRequestMgr::state().s_userToken, "");
    EXPECT_EQ(heard, "in key;in next;out ;over;");
}

TEST_F(LoginTest, LateAnswersAreNotForTheNextPlayer) {
    std::string heard;
    const auto hear = [&](GraphQuery::Status status, const std::string& text) {
        heard += stage::format("{0} {1};", status, text);
    };
    signIn("key");
    GraphQuery::QueryUserInfo("u1", hear);
    // Signing out ends the open query with an error at once, so the answer that comes after the
    // next login finds no handler.
    LoginManager::Instance()->DoLogoutFinish();
    signIn("next");
    answer("of the former one");
    EXPECT_EQ(heard, "Error the player has signed out;");

    // Unlike the query above, this handler hears nothing when the logout finishes first, not even
    // an error.
    LoginManager::Instance()->StartLogoutAvatar(hear, "[]");
    LoginManager::Instance()->DoLogoutFinish(); // by the host shell
    answer("{}");
    EXPECT_EQ(heard, "Error the player has signed out;");
}

TEST_F(LoginTest, GoldIsAskedForWhileTheAppIsExamined) {
    // In this environment each login is followed by a query for the gold; the other tests see no
    // such request.
    settings::setting().STAGE_ENV = "STAGE_ENV_APPROVAL";
    foundation::CurrencyDataInfo::CurrencyData gold;
    auto& purse = foundation::CurrencyDataInfo::Instance();
    signIn("key");
    answer("{}");
    // An answer without gold leaves no entry, rather than one with a count of 0.
    EXPECT_FALSE(purse.TryGetCurrencyData(foundation::ECurrencyType::Glod, gold));
    signIn("key");
    EXPECT_EQ(header("Authorization"), "Bearer key");
    answer(R"({"data":{"queryMyself":{"goldCash":12}}})");
    ASSERT_TRUE(purse.TryGetCurrencyData(foundation::ECurrencyType::Glod, gold));
    EXPECT_EQ(gold.Count, 12);
}
