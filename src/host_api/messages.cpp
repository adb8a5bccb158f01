/*
 * Passes messages between the engine and the app: flat buffers go to the protocol layer, while
 * engine messages, player cards and reports go out through the app's helpers.
 */
#include "app/shell/native_dialog_helper.h"
#include "app/shell/reporter_manager.h"
#include "app/texts/localization_manager.h"
#include "host_api/ss_mirel_api.h"
#include "protocol/flat_buffer_api.h"
#include "stage/core/log.h"

namespace host_api {

void ssMirelApi::receiveFlatBuffer(const unsigned char* bufferPointer, unsigned size) {
    protocol::FlatBufferApi::ReceiveFlatBuffer(bufferPointer, size);
}

// On both roads: which of them a host shell listens to depends on its age.
void ssMirelApi::engineMessageToNative(Text msg, Text messageInfo) {
    // An absent name is parsed as empty text, and upper and lower case count as the same.
    const auto message = stage::parseEnum<app::eEngineMessage>(msg.value_or(""), stage::Case::ignored);
    const auto sdk = app::SandboxSDK::Instance();
    sdk->EngineMessageToNativeByFlatBuffer(message, {messageInfo});
    sdk->EngineMessageToNative(message, messageInfo);
}

void ssMirelApi::showPlayerCard(Text userId) {
    // A user id without text opens no card.
    if (stage::hasText(userId)) app::NativeDialogHelper::showPlayerDialog(userId);
}

void ssMirelApi::reportJson(Text eventKey, Text eventJson) {
    // Without a reporter, the event's key and content go to the log instead of vanishing.
    if (app::ReporterManager::HasInstance())
        app::ReporterManager::Instance()->ReportJson(eventKey, eventJson.value_or(""));
    else
        stage::log("reportJson : ReporterManager no instance, eventKey : {0}, eventJson : {1}", eventKey, eventJson);
}

std::string ssMirelApi::getSystemLanguage() { return app::LocalizationManager::Instance()->twoLetterISOLanguage; }

} // namespace host_api
