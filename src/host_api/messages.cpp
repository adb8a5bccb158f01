#include "app/shell/native_dialog_helper.h"
#include "host_api/ss_mirel_api.h"
#include "protocol/flat_buffer_api.h"

namespace host_api {

void ssMirelApi::receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size) {
    protocol::FlatBufferApi::ReceiveFlatBuffer(bufferPointer, size);
}

// On both roads: which of them a host shell listens to depends on its age.
void ssMirelApi::engineMessageToNative(Text msg, Text messageInfo) {
    const auto message = stage::parseEnum<app::eEngineMessage>(msg.value_or(""), stage::Case::ignored);
    const auto sdk = app::SandboxSDK::Instance();
    sdk->EngineMessageToNativeByFlatBuffer(message, {messageInfo});
    sdk->EngineMessageToNative(message, messageInfo);
}

void ssMirelApi::showPlayerCard(Text userId) {
    if (stage::hasText(userId)) app::NativeDialogHelper::showPlayerDialog(userId);
}

} // namespace host_api
