/*
 * Connects the engine to the client at the start. Nothing is handled here yet: the registered
 * functions run when the engine gives back a message, and each unpacks its content and calls
 * SandboxSDK or LocalizationManager, whose instances are looked up only then.
 */
#include "app/shell/start.h"
#include "app/shell/sandbox_sdk.h"
#include "app/shell/shell_callbacks.h"
#include "app/texts/localization_manager.h"
#include "bindings/host_api/classes.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
// Defined ahead of the include below, as a header sees only macros that exist when it is read.
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace app {

using namespace protocol;
using FlatBufferApi::RegisterAsync;

void startShell(stage::App&) {
    engine::serve<ShellCallbacks>();
    serveAlbum();
    // The type of the content picks the overload of postInited, here and for the editor.
    RegisterAsync(sAsyncContent::sInitPlayerHubSandbox, [](const sAsyncProtocol& message) {
        SandboxSDK::Instance()->postInited(contentOf<sInitPlayerHubSandbox>(message));
    });
    RegisterAsync(sAsyncContent::sInitEditorSandbox, [](const sAsyncProtocol& message) {
        SandboxSDK::Instance()->postInited(contentOf<sInitEditorSandbox>(message));
    });
    RegisterAsync(sAsyncContent::sCommonHeaders, [](const sAsyncProtocol& message) {
        SandboxSDK::Instance()->setCommonHeaders(FlatBufferApi::commonHeaders(contentOf<sCommonHeaders>(message)));
    });
    RegisterAsync(sAsyncContent::sOnLanguageChange, [](const sAsyncProtocol& message) {
        const auto& change = contentOf<sOnLanguageChange>(message);
        // Set first, so that it is up to date when the app's language is applied.
        LocalizationManager::Instance()->osLanguage = readText(change.osLanguage());
        LocalizationManager::Instance()->OnNativeSetLanguage(readText(change.appLanguage()));
    });
}

} // namespace app
