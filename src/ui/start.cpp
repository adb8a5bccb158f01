#include "ui/start.h"
#include "bindings/render_api/classes.h"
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
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace ui {

void startSandboxUi(stage::App&) {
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

} // namespace ui
