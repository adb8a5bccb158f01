#include "ui/vorko/start.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/safe_padding_patch.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"

namespace ui {

void startVorkoUI(stage::App&) {
    VorkoUIManager::isMainThread(); // this one is
    vorkoUIBindings();
    foundation::SingletonCreator::declare<VorkoUIManager, VorkoUIFollowManager>();

    using namespace protocol;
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
