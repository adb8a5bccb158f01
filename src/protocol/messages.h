// Engine messages, written and read: what the generated tables leave to their users.
//
//     FlatBufferBuilder builder;
//     sendToEngine(builder, CreatesPlayLocalSmap(builder, writeText(builder, mapName)));
#pragma once
#include "engine_api/messages_generated.h"
#include "stage/core/bytes.h"
#include "stage/core/error.h"
#include "stage/core/text.h"

namespace kestrevan::sandbox::fb::async {

// For the log.
inline std::string_view nameOf(sAsyncContent kind) { return EnumNamesAsyncContent(kind); }

} // namespace kestrevan::sandbox::fb::async

namespace protocol {

using namespace kestrevan::sandbox::fb::async;
using flatbuffers::FlatBufferBuilder;
using flatbuffers::Offset;
using stage::OptText;

// An absent text leaves its field out, an empty one does not.
inline Offset<flatbuffers::String> writeText(FlatBufferBuilder& builder, const OptText& text) {
    return text ? builder.CreateString(*text) : 0;
}
// While it is there, the texts that are read may not exceed the message's size many times: thousands of entries can
// point at one long text. More is a format error.
class TextLimit {
public:
    explicit TextLimit(std::size_t messageSize);
    ~TextLimit();
    TextLimit(const TextLimit&) = delete;
};
OptText readText(const flatbuffers::String* text);

// A part that a message cannot do without: absent, it is a null reference.
template <class Optional> auto& needed(Optional& part, const char* name) {
    if (!part) throw stage::NullReference(stage::format("an engine message needs its {0}", name));
    return *part;
}

// Completes a message around its content; without one (0) it is only its kind, as a logout is. The bytes are the
// builder's.
stage::BytesView finish(FlatBufferBuilder& builder, sAsyncContent kind, Offset<void> content);
template <class Content> stage::BytesView finish(FlatBufferBuilder& builder, Offset<Content> content) {
    return finish(builder, sAsyncContentTraits<Content>::enum_value, content.Union());
}

// To the engine, which copies what it keeps.
void sendToEngine(stage::BytesView message);
template <class Content> void sendToEngine(FlatBufferBuilder& builder, Offset<Content> content) {
    sendToEngine(finish(builder, content));
}

// To the host shell: the engine passes it on. Some types carry a parameter.
void sendToHostShell(FlatBufferBuilder& builder, sMessageType type, sUnionParameter kind, Offset<void> parameter);
template <class Parameter>
void sendToHostShell(FlatBufferBuilder& builder, sMessageType type, Offset<Parameter> parameter) {
    sendToHostShell(builder, type, sUnionParameterTraits<Parameter>::enum_value, parameter.Union());
}
void sendToHostShell(sMessageType type);

// Whether everything that a reader may follow lies within the message.
bool sound(stage::BytesView message);

// The content, when the message is of that kind and has one; else a null reference.
template <class Content> const Content& contentOf(const sAsyncProtocol& message) {
    if (const auto* content = message.content_as<Content>()) return *content;
    throw stage::NullReference(
        stage::format("an engine message of kind {0} lacks its content", message.content_type()));
}

// The online game of an event to play, or null. Whatever is no local map counts as one, also under an unknown kind.
const sPlayOnlineGame* onlineGame(const sPlayGameEvent& event);

} // namespace protocol
