/*
 * Static entry points that pass messages on to SandboxSDK, player cards to the dialog helper and
 * events to the reporter.
 */
#include "app/shell/shell_callbacks.h"
#include "app/shell/native_dialog_helper.h"
#include "app/shell/reporter_manager.h"
#include "stage/core/log.h"

namespace app {

// On both roads: which of them a host shell listens to depends on its age.
void ShellCallbacks::engineMessageToNative(engine::Text msg, engine::Text messageInfo) {
    // Names are matched without regard to case.
    const auto message = stage::parseEnum<eEngineMessage>(msg.value_or(""), stage::Case::ignored);
    const auto sdk = SandboxSDK::Instance();
    // The buffer leaves at once and the text at the frame's end, so a shell that hears both gets
    // the buffer first.
    sdk->EngineMessageToNativeByFlatBuffer(message, {messageInfo});
    sdk->EngineMessageToNative(message, messageInfo);
}

void ShellCallbacks::showPlayerCard(engine::Text userId) {
    if (stage::hasText(userId)) NativeDialogHelper::showPlayerDialog(userId);
}

void ShellCallbacks::reportJson(engine::Text eventKey, engine::Text eventJson) {
    // Without a reporter the event ends up in the log and is not reported later.
    if (ReporterManager::HasInstance())
        ReporterManager::Instance()->ReportJson(eventKey, eventJson.value_or(""));
    else
        stage::log("reportJson : ReporterManager no instance, eventKey : {0}, eventJson : {1}", eventKey, eventJson);
}

} // namespace app
