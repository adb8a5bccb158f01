/*
 * Brings up the UI that games lay out themselves. The engine's callbacks are served first, then
 * the main thread is remembered, the property bindings are listed and the two managers are
 * declared as singletons. The two handlers at the end pass the shell's areas to the one
 * SafePaddingPatch.
 */
#include "ui/vorko/start.h"
#include "bindings/render_api/classes.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/safe_padding_patch.h"
#include "ui/vorko/vorko_ui_callbacks.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace ui {

void startVorkoUI(stage::App&) {
    engine::serve<VorkoUICallbacks>();
    VorkoUIManager::rememberMainThread();
    vorkoUIBindings();
    foundation::SingletonCreator::declare<VorkoUIManager, VorkoUIFollowManager>();

    using namespace protocol;
    // This message brings the size of the device with the area, while the one for the app below
    // brings an area alone.
    FlatBufferApi::RegisterAsync(sAsyncContent::sNotchSafeArea, [](const sAsyncProtocol& message) {
        const auto& area = contentOf<sNotchSafeArea>(message);
        SafePaddingPatch::ofApp().ReceiveNotchSafeAreaFromApp(FlatBufferApi::safeArea(area), float(area.deviceWidth()),
                                                              float(area.deviceHeight()));
    });
    FlatBufferApi::RegisterAsync(sAsyncContent::sAppSafeArea, [](const sAsyncProtocol& message) {
        const auto& area = contentOf<sAppSafeArea>(message);
        SafePaddingPatch::ofApp().ReceiveAppSafeAreaFromApp(FlatBufferApi::safeArea(area));
    });
}

} // namespace ui
