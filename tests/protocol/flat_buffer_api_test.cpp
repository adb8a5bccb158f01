/*
 * Feeds whole, cut and damaged engine messages to ReceiveFlatBuffer and checks which of them reach
 * a handler, what is logged and which errors come out. The tests build bytes with a
 * FlatBufferBuilder or CreatesAsyncProtocol, pass them through receive and watch the handler
 * registered for that sAsyncContent. The registry outlives a test, so Handler puts an empty
 * function in place of its own when it goes. Log lines start with a level number and are counted
 * to tell how many messages were refused.
 */
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#include "support/app.h"
#include "support/log_recorder.h"
#include <cstring>
#include <gtest/gtest.h>

namespace protocol::FlatBufferApi {
namespace {

void receive(stage::BytesView message) { ReceiveFlatBuffer(message.data(), std::uint32_t(message.size())); }

records::LoginReply login() {
    records::LoginReply login;
    login.token = "key";
    login.svrInfo = {1'700'000'000, "im"};
    login.userInfo.emplace().name = "Ann";
    return login;
}

// A handler for the length of a test.
struct Handler {
    Handler(sAsyncContent kind, sAsyncHandler handler) : kind(kind) { RegisterAsync(kind, std::move(handler)); }
    ~Handler() {
        // The lambdas of the tests capture locals. An empty handler in their place keeps a later
        // message from calling one whose locals are gone.
        RegisterAsync(kind, [](const sAsyncProtocol&) {});
    }
    const sAsyncContent kind;
};

// Reads all of a login message and counts them.
struct LoginReader {
    int calls = 0;
    // Declared after calls, so the count is ready before messages can arrive and outlives the
    // registration. The lambda holds this, so a reader must stay where it was made.
    const Handler handler{sAsyncContent::sLoginInfo, [this](const sAsyncProtocol& message) {
                              ++calls;
                              // Unpacks the whole table, so every offset in the message gets
                              // followed and not only the ones a test looks at.
                              Create(contentOf<sLoginInfo>(message));
                          }};
};

} // namespace

class FlatBufferApi : public AppTest {};

TEST_F(FlatBufferApi, CutMessagesReachNoHandler) {
    const LogRecorder log;
    const LoginReader reader;
    const stage::Bytes message = CreatesAsyncProtocol(login());
    receive(message);
    // Without this the cut messages below would prove nothing, since an unreadable message would
    // also reach no handler.
    ASSERT_EQ(reader.calls, 1);

    // The name ends the message, without a byte to fill up.
    for (std::size_t size = 0; size < message.size(); ++size)
        receive(stage::Bytes(message.begin(), message.begin() + size));
    EXPECT_EQ(reader.calls, 1);
    // One line for each cut, of the sizes 0 to size - 1. The first, empty one fails at the
    // identifier, the last lacks a single byte and is refused as damaged.
    EXPECT_EQ(log.lines.size(), message.size());
    EXPECT_EQ(log.lines.front(), "2 not find ASYN");
    EXPECT_EQ(log.lines.back(), stage::format("2 An engine message of {0} bytes is damaged.", message.size() - 1));
}

TEST_F(FlatBufferApi, NoWildOffsetLeadsOutOfTheMessage) {
    const LogRecorder log;
    const LoginReader reader;
    const stage::Bytes message = CreatesAsyncProtocol(login());
    // Zero, an odd number, and values around the limits of 16 bits, of signed and of unsigned 32
    // bits, where adding an offset to a position could overflow.
    for (const std::uint32_t wild : {0u, 1u, 0x7fffu, 0x7fffffffu, 0x80000000u, 0xfffffff0u, 0xffffffffu})
        for (std::size_t at = 0; at + sizeof wild <= message.size(); at += 2) {
            stage::Bytes damaged = message;
            std::memcpy(&damaged[at], &wild, sizeof wild);
            receive(damaged);
        }
    // Seven values at about size / 2 places make some 3.5 messages per byte. Not all can be
    // refused: a value that lands in a number or a text leaves a readable message, which
    // LoginReader then unpacks in full.
    EXPECT_GT(log.lines.size(), message.size()) << "most of them must be refused";
}

TEST_F(FlatBufferApi, EventToPlayIsReadAsOnlineGameWhereThatIsSafe) {
    const LogRecorder log;
    std::string games;
    const Handler handler(sAsyncContent::sPlayGameEvent, [&](const sAsyncProtocol& message) {
        const auto* online = onlineGame(contentOf<sPlayGameEvent>(message));
        games += online ? online->onlineGameInfo()->gameId()->str() + ' ' : "local ";
    });
    // The kind is a plain number here, so that it need not agree with the table that makeData
    // builds.
    const auto play = [](int kind, auto makeData) {
        FlatBufferBuilder builder;
        // The data must be finished before the event is begun, as a FlatBufferBuilder cannot build
        // one table inside another.
        const Offset<void> data = makeData(builder).Union();
        receive(finish(builder, CreatesPlayGameEvent(builder, sPlayGameEventData(kind), data)));
    };
    const auto online = [](FlatBufferBuilder& builder) {
        return CreatesPlayOnlineGame(builder, CreatesOnlineGame(builder, builder.CreateString("g1")));
    };
    // Where an online game has an offset, this one has a number.
    const auto wild = [](FlatBufferBuilder& builder) { return CreatesSvrInfo(builder, 0x7fffffff7fffffff); };

    for (const int kind : {0, 2, 7}) play(kind, online);
    play(1, [](FlatBufferBuilder& builder) { return CreatesPlayLocalSmapDirect(builder, "avatar_setting"); });
    EXPECT_TRUE(log.lines.empty());
    // The same kinds that were read as an online game above are now refused before the handler
    // runs: each adds a log line and nothing to games.
    for (const int kind : {0, 2, 7}) play(kind, wild);
    EXPECT_EQ(games, "g1 g1 g1 local ");
    EXPECT_EQ(log.lines.size(), 3u);
}

TEST_F(FlatBufferApi, OneTextCannotFillTheMemory) {
    FlatBufferBuilder builder;
    const auto text = builder.CreateString(std::string(50'000, 'x'));
    // All 5,000 entries point to one place, and both of its fields to one text. The message takes
    // some 70 KB, but unpacked it would be 5,000 * 2 * 50,000 bytes, which is 500 MB.
    const std::vector places(5'000, CreatesPlaceInfo(builder, text, text));
    const auto game = CreatesGameInfo(builder, 0, 0, 0, 0, 0, builder.CreateVector(places));
    // Only a view of the builder's memory, so the builder has to live until receive is done.
    const stage::BytesView message = finish(builder, CreatesPlayTeamGame(builder, game));
    const Handler handler(sAsyncContent::sPlayTeamGame,
                          [](const sAsyncProtocol& message) { Create(contentOf<sPlayTeamGame>(message)); });
    EXPECT_THROW(receive(message), stage::FormatError);
}

TEST_F(FlatBufferApi, LogsKindsWithoutHandlerByName) {
    const LogRecorder log;
    // Four kinds give three lines: one of 11 and 15 adds none, and 40, which has no name, is
    // logged as its number.
    for (const int kind : {0, 11, 15, 40}) {
        FlatBufferBuilder builder;
        receive(finish(builder, sAsyncContent(kind), 0));
    }
    EXPECT_EQ(log.lines, (std::vector<std::string>{"3 Not find handler for ContentType : NONE.",
                                                   "3 Not find handler for ContentType : sAsyncPrepareGame.",
                                                   "3 Not find handler for ContentType : 40."}));
}

TEST_F(FlatBufferApi, NewestHandlerRunsAndItsErrorsComeThrough) {
    const auto logout = [] {
        FlatBufferBuilder builder;
        receive(finish(builder, sAsyncContent::sLogout, 0));
    };
    int former = 0, later = 0;
    const Handler handler(sAsyncContent::sLogout, [&](const sAsyncProtocol&) {
        ++former;
        // Replaces the handler that is running at this moment. The first logout therefore still
        // counts as former, and only the second one reaches the new function.
        RegisterAsync(sAsyncContent::sLogout, [&](const sAsyncProtocol& message) {
            // Counted before contentOf throws on the missing content, so later tells that the
            // handler did run.
            ++later;
            contentOf<sLogout>(message);
        });
    });
    logout();
    EXPECT_THROW(logout(), stage::NullReference) << "this message has no content";
    EXPECT_EQ(former, 1);
    EXPECT_EQ(later, 1);
}

} // namespace protocol::FlatBufferApi
