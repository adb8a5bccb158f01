// Messages from our side. Some only pass through the engine: our side acts on them when they come back.
#include "engine_api/messages_generated.h"
#include "native/engine/object.h"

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
        return kind >= sAsyncContent::sInitPlayerHubSandbox && kind <= sAsyncContent::sTickRoom;
    }
}

} // namespace

extern "C" EXPORT void receiveFlatbuffer(const unsigned char* buffer, unsigned size) {
    standin::note("receiveFlatbuffer", buffer, size);
    const standin::Bytes message(buffer, buffer + size);
    flatbuffers::Verifier verifier(message.data(), message.size());
    if (!VerifysAsyncProtocolBuffer(verifier)) return standin::note("receiveFlatbuffer: damaged");
    if (comesBack(GetsAsyncProtocol(message.data())->content_type())) standin::postMessage(message);
}
