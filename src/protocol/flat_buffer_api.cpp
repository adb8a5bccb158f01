#include "protocol/flat_buffer_api.h"
#include "protocol/messages.h"
#include "stage/core/log.h"
#include "stage/scene/of_app.h"
#include <map>

namespace protocol::FlatBufferApi {

namespace {

struct Handlers {
    std::map<sAsyncContent, sAsyncHandler> all{
        // Comes back from the engine, but local maps are started by an event to play.
        {sAsyncContent::sPlayLocalSmap, [](const sAsyncProtocol&) {}},
    };
};
auto& handlers() { return stage::ofApp<Handlers>().all; }

} // namespace

void RegisterAsync(sAsyncContent content, sAsyncHandler handler) { handlers()[content] = std::move(handler); }

void ReceiveFlatBuffer(const std::uint8_t* bufferPointer, std::uint32_t size) {
    const stage::Bytes bytes(bufferPointer, bufferPointer + size); // the engine's own may change under our hands
    if (size < 8 || !sAsyncProtocolBufferHasIdentifier(bytes.data())) return stage::logWarning("not find ASYN");
    if (!sound(bytes)) return stage::logWarning("An engine message of {0} bytes is damaged.", size);

    const sAsyncProtocol& message = *GetsAsyncProtocol(bytes.data());
    const auto found = handlers().find(message.content_type());
    if (found == handlers().end()) return stage::log("Not find handler for ContentType : {0}.", message.content_type());
    const sAsyncHandler handler = found->second; // it may register another in its own place
    const TextLimit limit(size);
    handler(message);
}

} // namespace protocol::FlatBufferApi
