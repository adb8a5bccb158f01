/*
 * Checks the bytes of messages and the ways they travel: sendToEngine hands them to the engine,
 * from which some return through ReceiveFlatBuffer to a registered handler, and sendToHostShell
 * hands them to a native function. TestEngine takes the engine's part and records the calls. The
 * receiver and the handlers have to be in place before anything is sent.
 */
#include "bindings/host_api/classes.h"
#include "bridge/sandbox_dll.h"
#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"
#include "support/app.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

namespace protocol {

class Messages : public AppTest {};

TEST_F(Messages, LogoutHasTheBytesThatPeersKnow) {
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

TEST_F(Messages, SomeComeBackFromTheEngine) {
    const TestEngine engine;
    engine::ssMirelApi::receiveFlatBuffer = FlatBufferApi::ReceiveFlatBuffer;
    // The handlers below are not taken back at the end of the test and may be called later, so
    // what they write to must outlive it. For the same reason it is cleared at the start.
    static std::string back;
    back.clear();
    FlatBufferApi::RegisterAsync(sAsyncContent::sOnLanguageChange, [](const sAsyncProtocol& message) {
        back += contentOf<sOnLanguageChange>(message).appLanguage()->str();
    });
    // Would add "exterior" if this kind came back too. The check for "de" alone shows that it does
    // not.
    FlatBufferApi::RegisterAsync(sAsyncContent::sExteriorMgr, [](const sAsyncProtocol&) { back += "exterior"; });

    FlatBufferBuilder change, request;
    sendToEngine(change, CreatesOnLanguageChange(change, writeText(change, "de")));
    sendToEngine(request, CreatesExteriorMgr(request, 0, writeText(request, "{}")));
    engine::SandboxDLL::updateSandboxes();
    EXPECT_EQ(back, "de");

    // Even an empty message is passed on as a call, and it is the engine's side that reports the
    // damage.
    sendToEngine(stage::BytesView());
    EXPECT_EQ(engine.lastCall(), "receiveFlatbuffer: damaged");
}

TEST_F(Messages, HostShellGetsTypeAndParameter) {
    const TestEngine engine;
    std::vector<stage::Bytes> messages;
    engine->set(nullptr, "sendFlatbufferToNative", [&](const standin::Arguments& arguments) {
        const auto first = arguments[0].as<const unsigned char*>();
        // Copies the bytes during the call, so the checks below do not depend on how long the
        // sender keeps its buffer.
        messages.emplace_back(first, first + arguments[1].as<unsigned>());
        return nullptr;
    });
    sendToHostShell(sMessageType::MsgReady);
    FlatBufferBuilder builder;
    sendToHostShell(builder, sMessageType::DialogMessage,
                    CreatesDialogMessage(builder, writeText(builder, "20020000")));

    ASSERT_EQ(messages.size(), 2u);
    // Read in place: ready and dialog refer to the bytes in messages, which must not change from
    // here on.
    const auto& ready = contentOf<sFlatBufferMessage>(*GetsAsyncProtocol(messages[0].data()));
    EXPECT_EQ(ready.type(), sMessageType::MsgReady);
    // The call without a builder sends the type alone, so its parameter is absent rather than
    // empty.
    EXPECT_FALSE(ready.param());
    const auto& dialog = contentOf<sFlatBufferMessage>(*GetsAsyncProtocol(messages[1].data()));
    EXPECT_EQ(dialog.type(), sMessageType::DialogMessage);
    EXPECT_EQ(dialog.param_as_sDialogMessage()->code()->str(), "20020000");
}

} // namespace protocol
