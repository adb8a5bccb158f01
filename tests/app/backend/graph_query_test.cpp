/*
 * Drives the GraphQL client against a fake backend: a test sends, looks at the recorded request,
 * then supplies the answer or a failure by hand. It covers the headers and body that go out, how
 * data and errors come back in one result, and what reaches the callback after a cancel or without
 * a client. Typed messages, text scanning and plain GET requests go through the same client. The
 * client's state is static, so the tests reach it through GraphQuery::state().
 */
#include "app/backend/graph_query.h"
#include "stage/scene/scene_object.h"
#include "support/backend.h"
#include "support/log_recorder.h"
#include <gmock/gmock.h>

using namespace app;
using records::GameInfo;
using testing::Contains;
using testing::HasSubstr;

class GraphQueryTest : public BackendTest {
protected:
    using Status = GraphQuery::Status;

    GraphQueryTest() {
        platform.facts.appId = "client";
        platform.facts.appVersion = "1.2";
        GraphQuery::setApiSvr("https://api.example.com:8/graph/v1");
        stage::newObject("GraphQuery")->add<GraphQuery>();
    }

    // Stays empty until the callback runs, which tells "not answered" from "answered without
    // data". The callback dereferences its argument, so it only fits requests that are answered
    // with a result, not with null.
    std::optional<GraphQLResult<GameInfo>> result;
    const GraphQLCallback<GameInfo> keep = [this](const auto* answer) { result = *answer; };
};

TEST_F(GraphQueryTest, RequestsSayWhoAsks) {
    GraphQuery::state().s_userToken = "key";
    // The key "a" does not travel: the body holds nothing but the query, its quotes escaped for
    // JSON. The last argument turns up as the m-a-ui-stack header.
    const QueryData data = GraphQuery::CreateQuery("query { \"a\" }", {}, "a", "[1]");
    GraphQuery::SendRequest<GameInfo>(data, keep);
    EXPECT_EQ(requests.back().address, "https://api.example.com:8/graph/v1");
    EXPECT_EQ(requests.back().method, "POST");
    EXPECT_EQ(body(), R"({"query":"query { \"a\" }"})");
    EXPECT_EQ(header("Authorization"), "Bearer key");
    EXPECT_EQ(header("m-a-ui-stack"), "[1]");
    EXPECT_EQ(header("m-a-app-v") + header("m-a-pack-name") + header("m-a-s-t"), "1.2clientandroid");

    // The new common headers replace the former ones instead of being merged with them, so
    // m-a-app-v is gone afterwards. The stack is absent too, because this query was created
    // without one.
    stage::HttpHeaders common;
    common.set("m-a-s-t", "phone");
    common.set("authorization", "other");
    GraphQuery::SetHttpHeader(common);
    GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateIsOnline(), keep);
    EXPECT_EQ(header("m-a-s-t") + header("m-a-app-v") + header("m-a-ui-stack"), "phonenonenone");
    EXPECT_EQ(header("Authorization"), "Bearer key") << "a request's own headers win";
}

TEST_F(GraphQueryTest, WhateverIsAnsweredIsHandedOverOnce) {
    // An empty name or error means that the result holds none. An empty line means that nothing at
    // all may be logged.
    struct Case {
        const char* body;
        int status;
        const char *name, *error;
        const char* line;
    };
    // Unknown members are skipped, and a game that is null or of the wrong kind gives no name but
    // no error either. Data and errors can arrive together; of several errors the first one is
    // reported. An unreadable body yields neither, only a line in the log.
    const Case cases[] = {
        {R"({"data":{"game":{"name":"Hill","more":1}}})", 200, "Hill", "", ""},
        {R"({"data":{"game":null}})", 200, "", "", ""},
        {R"({"data":null,"errors":[]})", 200, "", "", ""},
        {R"({"data":{"game":5}})", 200, "", "", ""},
        {R"({"data":{"game":{"name":"Hill"}},"errors":[{"message":"late","path":["list",0]},{"message":"x"}]})", 200,
         "Hill", "late", ""},
        {R"({"errors":[{"message":"down","extensions":{"errcode":1006}}]})", 500, "", "down", "request error"},
        {"<html>", 502, "", "", "reply of the backend"},
        {"", 200, "", "", "reply of the backend"},
    };
    for (const Case& given : cases) {
        const LogRecorder log;
        // Without the reset the former case's result would pass for an answer to this one.
        result.reset();
        GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery("g1"), keep);
        EXPECT_FALSE(result);
        answer(given.body, given.status);
        ASSERT_TRUE(result) << given.body;
        EXPECT_EQ(result->data ? result->data->name : "", given.name) << given.body;
        EXPECT_EQ(result->hasError() ? result->error()->message : "", given.error) << given.body;
        // The HTTP status is kept even where the body could not be read, as with the 502.
        EXPECT_EQ(result->mirelWebRequest.status, given.status);
        if (*given.line)
            EXPECT_THAT(log.lines, Contains(HasSubstr(given.line))) << given.body;
        else
            EXPECT_THAT(log.lines, testing::IsEmpty()) << given.body;
    }
}

TEST_F(GraphQueryTest, OtherMembersOfAnAnswerCanBeRead) {
    GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery("g1"), keep);
    answer(R"({"data":{"room":{"roomID":"r1"},"count":3,"ok":true,"text":"a","half":0.5}})");
    // Get reads any member of the data by name, although the request was made for a GameInfo and
    // the answer has no "game".
    EXPECT_EQ(result->Get<records::RoomInfo>("room").roomID, "r1");
    EXPECT_EQ(result->Get<std::int32_t>("count"), 3);
    EXPECT_TRUE(result->Get<bool>("ok"));
    EXPECT_EQ(result->Get<std::string>("text"), "a");
    // What does not fit becomes the type's default or is cut: 0.5 read as an integer is 0, the
    // number 3 read as text is empty rather than "3", and an absent record has no roomID.
    EXPECT_EQ(result->Get<std::int32_t>("half"), 0);
    EXPECT_EQ(result->Get<std::string>("count"), "");
    EXPECT_FALSE(result->Get<records::RoomInfo>("missing").roomID);
}

TEST_F(GraphQueryTest, CancelledRequestsStaySilent) {
    const auto request = GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery("g1"), keep);
    GraphQuery::CancelRequest(request);
    answer("{}");
    EXPECT_FALSE(result);

    // With the component gone the callback runs inside SendRequest and gets null, so this part
    // needs its own lambda; keep would dereference the null.
    stage::destroy(GraphQuery::state().s_instance->object());
    step();
    bool none = false;
    GraphQuery::SendRequest<GameInfo>(GraphQuery::CreateGameQuery("g1"), [&](const auto* answer) { none = !answer; });
    EXPECT_TRUE(none) << "without a client it answers at once";
}

TEST_F(GraphQueryTest, AnswersGoToTheHandlerOfTheirType) {
    std::string heard;
    // The name is captured by value because the returned handler outlives this call.
    const auto hear = [&](std::string name) {
        return [&heard, name](Status status, const std::string& text) {
            heard += stage::format("{0} {1} {2};", name, status, text);
        };
    };
    GraphQuery::QueryUserInfo("u1", hear("first"));
    const auto type = GraphQuery::MessageType::eQueryUserInfo;
    // Registering the type again replaces its handler while the request for u1 is still open. Its
    // answer "old" therefore goes to "second", and "first" never hears anything.
    GraphQuery::RegisterMessage(type, GraphQuery::CreateQueryUserInfo("u2"), {hear("second"), {}});
    answer("old");
    GraphQuery::BeginRequest(type);
    EXPECT_THAT(body(), HasSubstr("u2"));
    answer("", 500);
    GraphQuery::BeginRequest(type);
    // Unregistered with a request open: "late" reaches nobody, and a further BeginRequest throws
    // because the type has no entry.
    GraphQuery::UnregisterMessage(type);
    answer("late");
    EXPECT_THAT(heard, testing::MatchesRegex("second Complete old;second Error .+;"));
    EXPECT_THROW(GraphQuery::BeginRequest(type), stage::KeyMissing);
}

TEST_F(GraphQueryTest, ATextThatCannotBeScannedPasses) {
    // Each warning throws here, and a failed scan must still reach its callback.
    GraphQuery::state().onWarning.add([](const std::string&) { throw stage::NullReference("nothing shows it"); });
    std::string passed;
    const auto scan = [&](const char* reply, int status = 200) {
        GraphQuery::TextScan("hey", true, [&](const records::TextScanReply& scanned) {
            passed = scanned.pass ? *scanned.replaced : "refused";
        });
        answer(reply, status);
        return passed;
    };
    // A scan that succeeds decides by its "pass" and hands over the replaced text. One that fails,
    // by an error or by status 500, lets the original "hey" through.
    EXPECT_EQ(scan(R"({"data":{"textScan":{"pass":true,"replaced":"***"}}})"), "***");
    EXPECT_EQ(scan(R"({"data":{"textScan":{"pass":false,"replaced":"***"}}})"), "refused");
    EXPECT_EQ(scan(R"({"errors":[{"message":"x"}]})"), "hey");
    EXPECT_EQ(scan("", 500), "hey");
}

TEST_F(GraphQueryTest, GetsPathsOfTheSameServer) {
    std::string got;
    const auto callback = [&](std::int64_t status, const OptText& text) {
        got = stage::format("{0} {1}", status, text.value_or("none"));
    };
    // The path takes the place of /graph/v1, while scheme, host and port stay.
    GraphQuery::HttpGet("/v1/nodes", callback);
    EXPECT_EQ(requests.back().address, "https://api.example.com:8/v1/nodes");
    answer("[]");
    EXPECT_EQ(got, "200 []");
    // A failure passes on the status but not the body, so "why" is dropped and the text has no
    // value.
    GraphQuery::HttpGet("v1/nodes", callback);
    answer("why", 404);
    EXPECT_EQ(got, "404 none");
}
