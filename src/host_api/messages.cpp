#include "host_api/ss_mirel_api.h"
#include "protocol/flat_buffer_api.h"

namespace host_api {

void ssMirelApi::receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size) {
    protocol::FlatBufferApi::ReceiveFlatBuffer(bufferPointer, size);
}

} // namespace host_api
