// Messages from the engine. Each is checked and goes to the one handler of its kind; the room that acts on a kind puts
// its handler here when it starts.
#pragma once
#include <cstdint>
#include <functional>

namespace kestrevan::sandbox::fb::async {
struct sAsyncProtocol;
enum class sAsyncContent : std::uint8_t;
} // namespace kestrevan::sandbox::fb::async

namespace protocol::FlatBufferApi {

using namespace kestrevan::sandbox::fb::async;

// The message is valid during the call.
using sAsyncHandler = std::function<void(const sAsyncProtocol& message)>;

// Takes the place of the kind's former handler.
void RegisterAsync(sAsyncContent content, sAsyncHandler handler);

// What the handler throws comes through.
void ReceiveFlatBuffer(const std::uint8_t* bufferPointer, std::uint32_t size);

} // namespace protocol::FlatBufferApi
