#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace protocol {
namespace {

// What one of the engine's entries is given.
struct Taken {
    Taken(const TestEngine& engine, const char* entry) {
        engine->set(nullptr, entry, [this](const standin::Arguments& arguments) {
            const auto first = arguments[0].as<const unsigned char*>();
            messages.emplace_back(first, first + arguments[1].as<unsigned>());
            return nullptr;
        });
    }
    std::vector<stage::Bytes> messages;
};

} // namespace

TEST(Messages, LogoutHasTheBytesThatPeersKnow) {
    FlatBufferBuilder builder;
    const auto message = finish(builder, sAsyncContent::sLogout, 0);
    // clang-format off
    const stage::Bytes expected{
        0x14, 0, 0, 0, 'A', 'S', 'Y', 'N', 0x0c, 0, 0, 0, 0, 0, // the root, seen from byte 0 and from byte 8
        6, 0, 8, 0, 7, 0,                                       // its one field
        6, 0, 0, 0, 0, 0, 0, 5};
    // clang-format on
    EXPECT_EQ(stage::Bytes(message.begin(), message.end()), expected);
}

TEST(Messages, GoToTheEngineAndComeBackFromIt) {
    const TestEngine engine;
    const Taken toEngine(engine, "receiveFlatbuffer");
    FlatBufferBuilder builder;
    sendToEngine(builder, CreatesExteriorMgr(builder, 0, writeText(builder, "{}")));
    ASSERT_EQ(toEngine.messages.size(), 1u);

    static std::string value;
    engine::ssMirelApi::receiveFlatBuffer = FlatBufferApi::ReceiveFlatBuffer;
    FlatBufferApi::RegisterAsync(sAsyncContent::sExteriorMgr, [](const sAsyncProtocol& message) {
        value = contentOf<sExteriorMgr>(message).value()->str();
    });
    const stage::Bytes& message = toEngine.messages[0];
    engine->callbacks().ssMirelApi.receiveFlatBuffer(engine::ssMirelApi::_instance().__Instance(), message.data(),
                                                     unsigned(message.size()));
    EXPECT_EQ(value, "{}");
}

TEST(Messages, HostShellGetsTypeAndParameter) {
    const TestEngine engine;
    const Taken toHostShell(engine, "sendFlatbufferToNative");
    sendToHostShell(sMessageType::MsgReady);
    FlatBufferBuilder builder;
    sendToHostShell(builder, sMessageType::DialogMessage,
                    CreatesDialogMessage(builder, writeText(builder, "20020000")));

    ASSERT_EQ(toHostShell.messages.size(), 2u);
    const auto& ready = contentOf<sFlatBufferMessage>(*GetsAsyncProtocol(toHostShell.messages[0].data()));
    EXPECT_EQ(ready.type(), sMessageType::MsgReady);
    EXPECT_FALSE(ready.param());
    const auto& dialog = contentOf<sFlatBufferMessage>(*GetsAsyncProtocol(toHostShell.messages[1].data()));
    EXPECT_EQ(dialog.type(), sMessageType::DialogMessage);
    EXPECT_EQ(dialog.param_as_sDialogMessage()->code()->str(), "20020000");
}

} // namespace protocol
