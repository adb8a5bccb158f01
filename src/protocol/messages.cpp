/*
 * Builds messages for the engine and the host shell, and checks and reads those that come in.
 * Outgoing content is put into the root table by `finish`, whose bytes go straight to the engine.
 * For incoming ones, `sound` verifies the same table that `onlineGame` hands out, and `readText`
 * draws on a budget of text that a `TextLimit` sets for the current thread.
 */
#include "protocol/messages.h"
#include "bridge/sandbox_dll.h"
#include "stage/core/error.h"
#include <limits>

namespace protocol {
namespace {

thread_local std::size_t textLeft = std::numeric_limits<std::size_t>::max();

} // namespace

// A message of 1000 bytes may yield 16000 bytes of text. Have one limit at a time in a thread: the
// end of any of them sets the count back to unlimited, not to an earlier value.
TextLimit::TextLimit(std::size_t messageSize) { textLeft = 16 * messageSize; }
TextLimit::~TextLimit() { textLeft = std::numeric_limits<std::size_t>::max(); }

OptText readText(const flatbuffers::String* text) {
    if (!text) return {};
    // Compared before the subtraction, as the unsigned count would otherwise wrap round to a huge
    // budget.
    if (text->size() > textLeft) throw stage::FormatError("an engine message repeats its texts too often");
    textLeft -= text->size();
    return text->str();
}

stage::BytesView finish(FlatBufferBuilder& builder, sAsyncContent kind, Offset<void> content) {
    const auto root = CreatesAsyncProtocol(builder, kind, content);
    // Peers know a head of 12 bytes: a plain one behind the one with the identifier.
    builder.Finish(root);
    FinishsAsyncProtocolBuffer(builder, root);
    return {builder.GetBufferPointer(), builder.GetSize()};
}

void sendToEngine(stage::BytesView message) {
    engine::SandboxDLL::receiveFlatbuffer(message.data(), unsigned(message.size()));
}

void sendToHostShell(FlatBufferBuilder& builder, sMessageType type, sUnionParameter kind, Offset<void> parameter) {
    const auto message = finish(builder, CreatesFlatBufferMessage(builder, type, kind, parameter));
    engine::SandboxDLL::sendFlatbufferToNative(message.data(), unsigned(message.size()));
}

void sendToHostShell(sMessageType type) {
    FlatBufferBuilder builder;
    sendToHostShell(builder, type, sUnionParameter::NONE, 0);
}

bool sound(stage::BytesView message) {
    flatbuffers::Verifier verifier(message.data(), message.size());
    // This has to come first: the lines below follow offsets inside the message, which may point
    // anywhere until they are verified.
    if (!VerifysAsyncProtocolBuffer(verifier)) return false;
    // The generated check passes over data of a kind that it does not know.
    const auto* event = GetsAsyncProtocol(message.data())->content_as_sPlayGameEvent();
    // Absent data gives a null table, which the verifier accepts.
    return !event || verifier.VerifyTable(onlineGame(*event));
}

const sPlayOnlineGame* onlineGame(const sPlayGameEvent& event) {
    if (event.playGameData_type() == sPlayGameEventData::sPlayLocalSmap) return nullptr;
    return static_cast<const sPlayOnlineGame*>(event.playGameData());
}

} // namespace protocol
