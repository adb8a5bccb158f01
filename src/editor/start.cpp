/*
 * Hooks the editor into the app: drawing in the effects moment, the callbacks served to the
 * engine, the gizmo templates and the wireframe pass. Objects that depend on the settings wait for
 * the start callback.
 */
#include "editor/start.h"
#include "bindings/render_api/classes.h"
#include "editor/layout/layout_callbacks.h"
#include "editor/layout/ui_editor_manager.h"
#include "editor/lod_manager.h"
#include "editor/lowpoly/low_poly_callbacks.h"
#include "editor/marks/draw_utility.h"
#include "editor/marks/gizmo_parts.h"
#include "editor/marks/marks_callbacks.h"
#include "editor/marks/wire_frames.h"
#include "host/sandbox_manager.h"
#include "settings/setting.h"
#include "ui/sandbox/ui_runtime.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace editor {

void startEditor(stage::App& app) {
    app.at(stage::Moment::effects, [] {
        // The host is looked up at each turn; without one, or while its update is off, nothing is
        // drawn.
        const auto host = host::SandboxManager::instance();
        if (host && host->enableSandboxUpdate) DrawUtility::Instance().Draw();
    });
    engine::serve<LowPolyCallbacks>();
    serveHostLayout();
    serveRenderLayout();
    serveHostMarks();
    serveRenderMarks();
    serveDrawerMarks();
    addGizmoTemplates();
    // Only the first renderer gets the feature, and it has to exist by now.
    stage::pipelineRenderers()[0].features.push_back(std::make_shared<WireFrameFeature>());
    render_host::objectNews().released.add([](int id) { WireFrames::Instance().objectReleased(id); });
    // By the engine's first frame it is decided what this client is.
    foundation::SandboxBehaviourManager::Instance().RegisterStart([] {
        if (settings::setting().OnlyPlayer) return;
        stage::newObject("LodManager")->add<LodManager>();
        // Without a UiRuntime there is a LodManager but no layout editor.
        if (ui::UiRuntime::Instance()) stage::newObject("LayoutEditor")->add<UiEditorManager>();
    });
}

} // namespace editor
