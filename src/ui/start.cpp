/*
 * Starts both families of game UI, one after the other: the sandbox's widgets, then the Vorko
 * pages. Each half first serves its calls from the engine and later declares its factories or
 * singletons. Control comes back to the Vorko half when the app sends a safe area, which the
 * handlers registered here pass on to the app's SafePaddingPatch.
 */
#include "ui/start.h"
#include "bindings/render_api/classes.h"
#include "protocol/conversions.h"
#include "protocol/flat_buffer_api.h"
#include "ui/sandbox/s_mirel_render_api.h"
#include "ui/sandbox/templates.h"
#include "ui/sandbox/ui_button.h"
#include "ui/sandbox/ui_figure.h"
#include "ui/sandbox/ui_image.h"
#include "ui/sandbox/ui_input_field.h"
#include "ui/sandbox/ui_joystick.h"
#include "ui/sandbox/ui_mesh_ui.h"
#include "ui/sandbox/ui_monitor.h"
#include "ui/sandbox/ui_panel.h"
#include "ui/sandbox/ui_roots.h"
#include "ui/sandbox/ui_scroller.h"
#include "ui/sandbox/ui_text.h"
#include "ui/sandbox/ui_video.h"
#include "ui/vorko/binding_list.h"
#include "ui/vorko/safe_padding_patch.h"
#include "ui/vorko/vorko_ui_callbacks.h"
#include "ui/vorko/vorko_ui_follow_manager.h"
#include "ui/vorko/vorko_ui_manager.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace ui {

namespace {

void startSandboxWidgets() {
    engine::serve<sMirelRenderApi>();
    render_host::objectNews().shownOrHidden.add(sMirelRenderApi::updateUiWidgetOverrideSortingIfNeeded);
    addTemplates();
    addControlTemplates();
    using render_host::BindingObjectFactory;
    BindingObjectFactory::declare<cUiScreenFactory, cUiSurfaceUiObjectFactory, cUiEmptyNodeFactory>();
    BindingObjectFactory::declare<cUiImageFactory, cUiFigureFactory, cUiTextFactory>();
    BindingObjectFactory::declare<cUiVideoPlayerFactory, cUiMonitorFactory, cUiMeshUiFactory>();
    BindingObjectFactory::declare<cUiPanelFactory, cUiScrollerObjectFactory, cUiButtonObjectFactory>();
    BindingObjectFactory::declare<cUiInputFieldFactory, cUiJoystickFactory>();
}

void startVorkoUI() {
    engine::serve<VorkoUICallbacks>();
    VorkoUIManager::rememberMainThread();
    // Called for its effect; the result is dropped. The first call builds the bindings, and their
    // constructors put functions into the engine's setter callbacks. Without it, changes of
    // properties would have no binding to go to until something else asked for the list.
    vorkoUIBindings();
    foundation::SingletonCreator::declare<VorkoUIManager, VorkoUIFollowManager>();

    using namespace protocol;
    // The notch area comes with the width and height of the device, which go along as floats; the
    // app's own area below comes alone.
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

} // namespace

void startWidgets(stage::App&) {
    startSandboxWidgets();
    startVorkoUI();
}

} // namespace ui
