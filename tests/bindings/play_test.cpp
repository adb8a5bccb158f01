// How requests to play lead to a game: the events that our side gets, and the game's beginning and end between them.
#include "bindings/host_api/classes.h"
#include "bindings/render_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "engine_api/messages_generated.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace engine {
namespace {

using namespace kestrevan::sandbox::fb::async;
using Request = std::function<void()>;

// What the callbacks reported since the last clear. They capture nothing, so they share this
// variable with whatFollows().
std::string seen;

// Steps until nothing happens any more. Each step that brings something gives a line.
std::string whatFollows() {
    std::string lines;
    // Ends after three quiet steps in a row. An event sets the count back to 0, so a pause of one
    // or two steps between events does not cut the answer short.
    for (int quiet = 0; quiet < 3;) {
        // Also drops whatever was reported during the request itself, so the expected lines hold
        // just what the steps bring.
        seen.clear();
        SandboxDLL::updateSandboxes();
        quiet = seen.empty() ? quiet + 1 : 0;
        if (!seen.empty()) lines += seen + "\n";
    }
    return lines;
}

// Makes a request that builds its message afresh at each call, so it can be repeated. T is deduced
// from a function pointer, which is why the callers put a + before their lambdas. The bytes belong
// to the builder and are gone once the request returns.
template <class T> Request message(sAsyncContent kind, T (*build)(flatbuffers::FlatBufferBuilder&)) {
    return [=] {
        flatbuffers::FlatBufferBuilder builder;
        builder.Finish(CreatesAsyncProtocol(builder, kind, build(builder).Union()), "ASYN");
        SandboxDLL::receiveFlatbuffer(builder.GetBufferPointer(), builder.GetSize());
    };
}

const Request prepare = message(
    sAsyncContent::sAsyncPrepareGame,
    +[](flatbuffers::FlatBufferBuilder& builder) { return CreatesAsyncPrepareGameDirect(builder, "7"); });
const Request launchWithServer = message(
    sAsyncContent::sAsyncLaunchLocalGameLocalServer, +[](flatbuffers::FlatBufferBuilder& builder) {
        return CreatesAsyncLaunchLocalGameLocalServerDirect(builder, "maps/7.scene");
    });
const Request load = [] { SandboxDLL::postLoadGame("7", "", "", false, {}, {}, 0); };
// Differs from load in the fourth argument alone. With true the game begins by itself after
// loading; with false the events end at 4(0).
const Request loadAlone = [] { SandboxDLL::postLoadGame("7", "", "", true, {}, {}, 0); };
const Request playInRoom = [] { SandboxDLL::postPlayGameInRoom("7", "", "", {}, {}, "1", "host", 80, "token", false); };
const Request reconnect = [] { SandboxDLL::postLANReconnectPlayGame(); };
const Request launch = [] { SandboxDLL::launchLocalGame("maps/7.scene", "maps/common.scene"); };
const Request quit = [] { ssMirelApi::_instance().quitCurrentGame(); };
const Request cancel = [] { SandboxDLL::cancelPlayGame(); };

class Play : public testing::Test {
protected:
    // Each hook adds a word and a space, so that things which happen in one step stand in one
    // line, in their order.
    Play() {
        ssMirelApi::startGame = [] { seen += "start "; };
        ssMirelApi::stopGame = [] { seen += "stop "; };
        ssMirelApi::QuitGame = [] { seen += "asked to quit "; };
        sMirelRenderApi::activePlace = [](int) { seen += "world "; };
        sMirelRenderApi::deactivePlace = [](int) { seen += "no world "; };
        // An event reads as code, argument in brackets, and game: "9(12) of 7".
        SandboxDLL::setPlayGameCallback([](int code, int argument, const char* gameId) {
            seen += std::to_string(code) + '(' + std::to_string(argument) + ") of " + gameId;
        });
    }

    // Members are built before the constructor's body runs, so the engine is there when the
    // callback is set.
    TestEngine engine;
};

TEST_F(Play, EachRequestHasItsEvents) {
    // Each line is one step. Loading takes three, while start, world and 9(12) must all come in
    // the same step.
    const std::string loaded = "5(100) of 7\n6(100) of 7\n4(0) of 7\n", entered = "start world 9(12) of 7\n",
                      left = "no world stop 11(0) of 7\n";
    // The rows build on each other: each starts in the state that the one before left, so their
    // order matters. Playing again while in the room brings nothing, and quitting before the game
    // has begun gives 11(0) without "stop". Another game launched meanwhile ends the old one in
    // the very step in which the new one starts, without an 11(0).
    const struct {
        const char* name;
        Request request;
        std::string events;
    } rows[] = {
        {"prepare", prepare, "0(0) of 7\n0(100) of 7\n2(0) of 7\n"},
        {"load", load, loaded},
        {"play in a room", playInRoom, "7(0) of 7\n" + entered},
        {"play there again", playInRoom, ""},
        {"back button", [] { SandboxDLL::triggerBackButtonLuaEvent(); }, "asked to quit \n"},
        {"answered dialog", [this] { engine->askToLeave(); }, "asked to quit \n"},
        {"quit", quit, left},
        {"quit without a game", quit, ""},
        {"cancel without a game", cancel, ""},
        {"reconnect", reconnect, "7(0) of 7\n" + entered},
        {"cancel", cancel, left},
        {"load for one player", loadAlone, loaded + entered},
        {"another game meanwhile", launch, loaded + "no world stop " + entered},
        {"quit it", quit, left},
        {"launch with a server", launchWithServer, loaded + entered},
        {"quit that", quit, left},
        {"quit on the way in", [] { playInRoom(), quit(); }, "11(0) of 7\n"},
        {"and play after all", playInRoom, "7(0) of 7\n" + entered},
        {"leave and come back at once", [] { quit(), playInRoom(), playInRoom(); }, left + "7(0) of 7\n" + entered},
    };
    for (const auto& [name, request, events] : rows) {
        request();
        // Steps until all is quiet, which also keeps late events out of the next row.
        EXPECT_EQ(whatFollows(), events) << name;
    }
}

TEST_F(Play, ARequestCanFailAndBeMadeAgain) {
    const struct {
        const char* name;
        Request request;
        // The event with which the engine answers instead of the usual ones. {10, 102} is expected
        // as "10(102) of 7".
        standin::PlayEvent failure;
    } rows[] = {
        {"sAsyncPrepareGame", prepare, {1}},
        {"postLoadGame", load, {3}},
        {"launchLocalGame", launch, {3}},
        {"sAsyncLaunchLocalGameLocalServer", launchWithServer, {3}},
        {"postPlayGameInRoom", playInRoom, {8}},
        {"postLANReconnectPlayGame", reconnect, {8}},
        {"postPlayGameInRoom", playInRoom, {10, 102}},
    };
    for (const auto& [name, request, failure] : rows) {
        engine->answer(name, {failure});
        request();
        const std::string code = std::to_string(failure.code) + '(' + std::to_string(failure.argument) + ")";
        // The failure must be the whole story: no start, no world and no further event.
        EXPECT_EQ(whatFollows(), code + " of 7\n") << name;
        // The same request once more, now without a prepared failure. It must bring events again,
        // so a failure may not leave the game marked as busy.
        request();
        EXPECT_NE(whatFollows(), "") << name;
        // Some rows end inside a game and some do not. Quitting and stepping until quiet lets the
        // next row begin without one.
        quit();
        whatFollows();
    }
}

TEST_F(Play, ALostConnectionLeavesTheWorldUntilTheGameIsPlayedAgain) {
    playInRoom();
    whatFollows();
    engine->post({10, 102, "7"});
    // Neither "no world" nor "stop" appears: the event is passed on, but the world stays.
    EXPECT_EQ(whatFollows(), "10(102) of 7\n");
    playInRoom();
    // The old world goes only now, after 7(0) and in the same step in which the new one starts.
    EXPECT_EQ(whatFollows(), "7(0) of 7\nno world stop start world 9(12) of 7\n");
}

TEST_F(Play, TheEngineMayBeQuitAtAnyEvent) {
    // Static because the callback below captures nothing.
    static int stepsLeft;
    ssMirelApi::mirelLateUpdate = [] { seen += "late "; };
    for (const Request& request : {prepare, loadAlone, playInRoom}) {
        // The round before has quit the engine, so it is started again and the callback is set
        // anew.
        SandboxDLL::initializeSandboxBinding(eApplicationMode::kPlayer);
        SandboxDLL::setPlayGameCallback([](int code, int, const char*) {
            seen += std::to_string(code) + ' ';
            // Quits from inside the callback, in the middle of a step, at the second event: for
            // playInRoom that is 9, after 7. Later events would count below 0 and not quit again.
            if (!--stepsLeft) SandboxDLL::quitPlayerSandbox();
        });
        stepsLeft = 2;
        request();
        // More steps than needed, so some come after the quit and must do no harm. No block may be
        // left then.
        for (int i = 0; i < 5; ++i) SandboxDLL::updateSandboxes();
        EXPECT_EQ(engine->liveBlocks(), 0);
    }
}

TEST_F(Play, TheHostShellGetsItsMessagesAtOnce) {
    static standin::Bytes got;
    // A static keeps its value when the test is repeated in one run.
    got.clear();
    engine->shell([](const standin::Bytes& bytes) { got = bytes; });
    flatbuffers::FlatBufferBuilder builder;
    const auto content = CreatesFlatBufferMessage(builder, sMessageType::MsgReady);
    builder.Finish(CreatesAsyncProtocol(builder, sAsyncContent::sFlatBufferMessage, content.Union()), "ASYN");
    SandboxDLL::sendFlatbufferToNative(builder.GetBufferPointer(), builder.GetSize());
    // No step was made in between, so the message must have reached the shell during the call,
    // byte for byte.
    EXPECT_EQ(got, standin::Bytes(builder.GetBufferPointer(), builder.GetBufferPointer() + builder.GetSize()));

    got.clear();
    // Nine bytes cut the message short. The shell must get nothing, and the engine records the
    // call as damaged.
    SandboxDLL::sendFlatbufferToNative(builder.GetBufferPointer(), 9);
    EXPECT_TRUE(got.empty());
    EXPECT_EQ(engine.lastCall(), "sendFlatbufferToNative: damaged");
}

} // namespace
} // namespace engine
