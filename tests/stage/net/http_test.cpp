/*
 * Sends requests to small servers within the test's own process and compares what arrives there
 * with what the caller gets back. The handlers record requests in local variables or hold back
 * their answers, so that a test can look at a call while it is under way. A result tells apart an
 * answer with a bad status, whose body stays readable, and a network error, which has no body.
 * Streams are read piece by piece and throw instead. The last test swaps the platform's network
 * for a function and needs no server.
 */
#include "stage/core/background.h"
#include "stage/core/routine.h"
#include "stage/device/platform.h"
#include "stage/net/http.h"
#include "support/loopback_server.h"
#include <gmock/gmock.h>

using namespace stage;
using testing::HasSubstr;

TEST(Http, SendsRequestsAndGivesTheAnswer) {
    // The length is given because the text contains a zero byte, at which it would otherwise end.
    const std::string body("te\0xt", 5);
    std::string received;
    LoopbackServer server([&](const std::string& request) {
        received = request;
        return LoopbackServer::reply(request.starts_with("GET /broken") ? 500 : 200, body);
    });

    HttpRequest request{.address = server.address("/p?a=1"), .method = "POST"};
    request.headers.set("X-One", "old");
    // Names of headers are compared without regard to case, so this replaces the value above
    // instead of adding a second line.
    request.headers.set("x-one", "new");
    request.headers.set("X-Empty", "");
    append(request.body, asBytes("{}"));
    // Takes the way through co_await, while the requests further down wait with get().
    const auto exchange = [](HttpRequest request) -> Routine<HttpResult> { co_return co_await send(request); };
    HttpResult result = exchange(request).runToEnd();
    EXPECT_EQ(result.status, 200);
    EXPECT_EQ(result.text(), body);
    EXPECT_EQ(result.error(), "");
    EXPECT_THAT(received, testing::AllOf(testing::StartsWith("POST /p?a=1 HTTP/1.1\r\n"), HasSubstr("x-one: new\r\n"),
                                         HasSubstr("X-Empty:\r\n"), testing::EndsWith("\r\n\r\n{}")));
    EXPECT_THAT(received, testing::Not(HasSubstr("old")));

    result = send({.address = server.address("/broken")}).get();
    EXPECT_EQ(result.status, 500);
    EXPECT_EQ(result.text(), body) << "the body stays readable";
    EXPECT_TRUE(result.httpError());
    EXPECT_FALSE(result.networkError());
    EXPECT_NE(result.error(), "");
    EXPECT_EQ(send({.address = server.address("/my picture.png")}).get().status, 200);
    EXPECT_THAT(received, testing::StartsWith("GET /my%20picture.png HTTP"));
    EXPECT_EQ(server.connections(), 1) << "one after the other, they share a connection";

    // A line break in a value or a method would let it add headers of its own, so both are refused
    // with an exception instead of a failed result.
    EXPECT_THROW(request.headers.set("A", "b\r\nCookie: c"), ArgumentError);
    EXPECT_THROW((void)send({.address = server.address("/"), .method = "GET / HTTP/1.1\r\nA: b\r\n\r\nGET"}),
                 ArgumentError);
}

TEST(Http, WithoutAWholeAnswerThereIsANetworkError) {
    LoopbackServer rude([](const std::string&) { return ""; });
    LoopbackServer foreign([](const std::string&) { return LoopbackServer::reply(200, "secret"); },
                           LoopbackServer::Security::selfSigned);
    const LoopbackServer elsewhere([](const std::string& request) { // back to itself, or out of the web
        const bool circle = request.starts_with("GET /circle");
        return "HTTP/1.1 302 x\r\nContent-Length: 0\r\nLocation: " +
               std::string(circle ? "/circle" : "ftp://127.0.0.1/") + "\r\n\r\n";
    });
    // This server is gone by the end of the statement, so nothing listens at the address any more.
    const std::string closed = LoopbackServer([](const std::string&) { return ""; }).address("/");
    // An empty reason matches any message. "rotocol" lacks its first letter so that it fits in
    // either case.
    const std::pair<std::string, const char*> cases[] = {
        {rude.address("/"), ""},
        {closed, ""},
        {foreign.address("/"), "certificate"},
        {"127.0.0.1/x", ""},
        {"file:///etc/hostname", ""},
        {"", ""},
        {elsewhere.address("/circle"), "redirect"},
        {elsewhere.address("/"), "rotocol"},
    };
    for (const auto& [address, why] : cases) {
        const HttpResult result = send({.address = address}).get();
        EXPECT_TRUE(result.networkError()) << address;
        EXPECT_FALSE(result.httpError());
        EXPECT_THAT(result.error(), HasSubstr(why));
        // Nothing of a refused answer is handed on, not even the text of the server whose
        // certificate isn't accepted.
        EXPECT_EQ(result.text(), "");
    }
}

TEST(Http, ADroppedRequestEnds) {
    // Eight bytes are promised and four sent, so the call stays at 4 / 8 = 0.5 until it is dropped
    // at the end of the block. The server then has to see the connection close.
    LoopbackServer server([](const std::string&) { return "HTTP/1.1 200 x\r\nContent-Length: 8\r\n\r\nhalf"; });
    {
        const HttpCall call = send({.address = server.address("/")});
        while (call.received() < 4) std::this_thread::yield();
        EXPECT_EQ(call.progress(), 0.5f);
        EXPECT_FALSE(call.done());
    }
    server.waitUntilAllHungUp();
}

TEST(Http, WorkersReadInPieces) {
    const std::string body(3'000'000, 'x');
    LoopbackServer server([&](const std::string& request) {
        if (request.starts_with("GET /missing")) return LoopbackServer::reply(404, "x");
        if (request.starts_with("GET /endless")) return std::string("HTTP/1.1 200 x\r\nContent-Length: 8\r\n\r\nhalf");
        return LoopbackServer::reply(206, body);
    });
    HttpStream stream({.address = server.address("/")});
    EXPECT_EQ(stream.length(), std::int64_t(body.size()));
    std::size_t total = 0;
    int pieces = 0;
    // An empty piece marks the end. More than one piece shows that the body isn't gathered whole
    // before it is handed out.
    for (Bytes piece; !(piece = stream.read()).empty(); ++pieces) total += piece.size();
    EXPECT_EQ(total, body.size());
    EXPECT_GT(pieces, 1);
    EXPECT_THROW(HttpStream({.address = server.address("/missing")}).read(), Error);

    HttpStream endless({.address = server.address("/endless")});
    EXPECT_EQ(endless.read().size(), 4u);
    // The second read waits for bytes that don't come. Aborting from this thread must end it with
    // an error, whether the worker has begun to read or not, and get() passes that error on.
    auto waiting = background([&] { endless.read(); });
    endless.abort();
    EXPECT_THROW(waiting.get(), Error);
}

TEST(Http, EndlessAnswersFail) {
    const std::string line = "X: " + std::string(3000, 'x') + "\r\n";
    LoopbackServer server([&](const std::string& request) {
        if (request.starts_with("GET /body")) return LoopbackServer::reply(200, std::string(5000, 'x'));
        // After the last chunk come 400 headers of 3005 bytes, about 1.2 MB, and no empty line to
        // close them. A limit on the body alone wouldn't stop this.
        std::string answer = "HTTP/1.1 200 x\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n"; // headers behind the body
        for (int i = 0; i < 400; ++i) answer += line;
        return answer;
    });
    HttpRequest request{.address = server.address("/body")};
    // The limit includes its own value: a body of 5000 bytes fails at 4999 and passes at 5000.
    request.mostBytes = 4999;
    EXPECT_THAT(send(request).get().failure, HasSubstr("longer than 4999 bytes"));
    ++request.mostBytes;
    EXPECT_EQ(send(request).get().failure, "");
    EXPECT_THAT(send({.address = server.address("/trailer")}).get().failure, HasSubstr("do not end"));
}

TEST(Http, LongBodiesGoOutAtOnceAndCountAsProgress) {
    std::atomic<bool> received = false, seen = false;
    LoopbackServer server([&](const std::string& request) {
        // With that header a client waits for the server's consent before it sends the body, which
        // costs time.
        EXPECT_THAT(request.substr(0, 500), testing::Not(HasSubstr("100-continue")));
        received = true;
        while (!seen) std::this_thread::yield();
        return LoopbackServer::reply(200, "");
    });
    const HttpCall call = send({.address = server.address("/"), .method = "POST", .body = Bytes(2'000'000, 'x')});
    while (!received) std::this_thread::yield();
    // The server holds its answer until "seen" is set, so this progress can come from the sent
    // body alone. The check must not leave the test early, or the server would wait without end.
    EXPECT_GT(call.progress(), 0);
    seen = true;
}

TEST(Http, AnotherServerDoesNotLearnWhoAsks) {
    std::string asked, askedElsewhere;
    LoopbackServer other([&](const std::string& request) {
        askedElsewhere = request;
        return LoopbackServer::reply(200, "");
    });
    LoopbackServer server([&](const std::string& request) {
        asked = request;
        // The path leads from /first to /second on the same server and from there to the other
        // one. As "asked" is overwritten each time, it ends with /second, which still gets the
        // player's header; the other server gets the harmless Accept alone.
        const std::string to = request.starts_with("GET /first") ? "/second" : other.address("/");
        return "HTTP/1.1 302 x\r\nContent-Length: 0\r\nLocation: " + to + "\r\n\r\n";
    });
    HttpRequest request{.address = server.address("/first")};
    request.headers.set("X-Player", "ann");
    request.headers.set("Accept", "a/b");
    EXPECT_EQ(send(request).get().status, 200);
    EXPECT_THAT(asked, testing::AllOf(testing::StartsWith("GET /second"), HasSubstr("ann")));
    EXPECT_THAT(askedElsewhere, testing::AllOf(testing::Not(HasSubstr("ann")), HasSubstr("Accept: a/b")));
}

TEST(HttpDeathTest, ARequestOnItsWayDoesNotHoldUpTheEnd) {
    // This style starts the test program afresh for the child, as forking a process with running
    // threads is unreliable.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto quit = [] {
        LoopbackServer server([](const std::string&) { return "HTTP/1.1 200 x\r\n"; });
        // It is left undeleted, so the request is still open when the process exits. The exit code
        // is 0 just if the call isn't done by then.
        static HttpCall* forgotten = new HttpCall(send({.address = server.address("/")}));
        while (!server.connections()) std::this_thread::yield();
        std::exit(forgotten->done());
    };
    EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "");
}

TEST(Http, TestsAnswerInPlaceOfTheNetwork) {
    Platform phone;
    Platform& former = usePlatform(phone);
    std::function<void(const HttpResult&)> answerLater;
    // One request is answered within send itself, the other when the test chooses to, by keeping
    // the function that takes the answer.
    phone.network = [&](const HttpRequest& request, auto answer) {
        if (request.address == "later")
            answerLater = answer;
        else
            answer({.status = 404});
    };
    EXPECT_TRUE(send({.address = "now"}).get().httpError());
    HttpCall call = send({.address = "later"});
    EXPECT_FALSE(call.done());
    answerLater({.status = 200});
    EXPECT_TRUE(call.done());
    EXPECT_EQ(call.get().status, 200);
    usePlatform(former);
}
