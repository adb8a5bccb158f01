// Messages from our side. Some only pass through the engine: our side acts on them when they come back.
#include "engine_api/messages_generated.h"
#include "native/engine/object.h"
#include "native/engine/play.h"

using namespace kestrevan::sandbox::fb::async;

namespace {

bool comesBack(sAsyncContent kind) {
    switch (kind) {
    case sAsyncContent::sPlayLocalSmap:
    case sAsyncContent::sOnBackPress:
    case sAsyncContent::sOnLanguageChange:
    case sAsyncContent::sNotchSafeArea:
        return true;
    default:
        // Both ends belong to the range. It rests on the order of the enum, so a kind inserted
        // between the two comes back as well.
        return kind >= sAsyncContent::sInitPlayerHubSandbox && kind <= sAsyncContent::sTickRoom;
    }
}

// A flatbuffers string that the sender left out is a null pointer.
std::string orEmpty(const flatbuffers::String* text) { return text ? text->str() : ""; }

// The message, or null when its bytes are damaged.
const sAsyncProtocol* checked(const standin::Bytes& message) {
    // The verifier checks that the offsets stay within the buffer before a field is read. The
    // result points into `message`, so those bytes must outlive it.
    flatbuffers::Verifier verifier(message.data(), message.size());
    return VerifysAsyncProtocolBuffer(verifier) ? GetsAsyncProtocol(message.data()) : nullptr;
}

} // namespace

extern "C" EXPORT void receiveFlatbuffer(const unsigned char* buffer, unsigned size) {
    // Noted before the check, so a damaged message leaves its bytes in the notes too.
    standin::note("receiveFlatbuffer", buffer, size);
    const standin::Bytes bytes(buffer, buffer + size);
    const auto* const message = checked(bytes);
    if (!message) return standin::note("receiveFlatbuffer: damaged");
    // A content_as_ call gives null unless the message holds that kind, so at most one branch
    // acts. Other kinds are only noted.
    if (comesBack(message->content_type()))
        standin::postMessage(bytes);
    else if (const auto* const game = message->content_as_sAsyncPrepareGame())
        standin::answerRequest("sAsyncPrepareGame", orEmpty(game->game_id()),
                               {{standin::downloading, 0}, {standin::downloading, 100}, {standin::downloaded}});
    else if (const auto* const scene = message->content_as_sAsyncLaunchLocalGameLocalServer())
        standin::playLocalGame("sAsyncLaunchLocalGameLocalServer", orEmpty(scene->asset_path()));
    else if (const auto* const photo = message->content_as_sPhotoSaveInfoMessage())
        standin::postCall([outcome = orEmpty(photo->msg())] {
            // This runs in the next step, when the message's bytes are gone; hence the text is
            // captured as a copy.
            standin::ask(nullptr, "photoSaved", {outcome}, standin::Note::no); // of the game
        });
}

extern "C" EXPORT void sendFlatbufferToNative(const unsigned char* buffer, unsigned size) {
    standin::note("sendFlatbufferToNative", buffer, size);
    const standin::Bytes bytes(buffer, buffer + size);
    // The content is not looked at: what passes the check goes on whole.
    if (!checked(bytes)) return standin::note("sendFlatbufferToNative: damaged");
    standin::tellShell(bytes);
}
