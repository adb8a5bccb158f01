/*
 * Carries out the renderer's requests to the layout editor: which widgets are edited and where the
 * camera looks. Ids become widgets through UiRuntime, and requests without an editor are dropped.
 * For roots in the world the camera is given a target or a new distance.
 */
#include "bindings/render_api/classes.h"
#include "editor/layout/layout_callbacks.h"
#include "editor/layout/surface_move_camera.h"
#include "editor/layout/ui_editor_manager.h"
#include "stage/core/log.h"
#include "ui/sandbox/ui_runtime.h"
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace editor {

using ui::UiRuntime;

void serveRenderLayout() { engine::serve<LayoutCallbacks>(); }

void LayoutCallbacks::updateCurEditUi(int platformId) {
    const auto editor = UiEditorManager::Instance();
    const Widget widget = UiRuntime::getControl(platformId);
    if (!editor || !widget || !widget->hasBinding()) return;
    stage::log("updateCurEditUi{0}", widget->gameObject()->name);
    if (widget->bindingObject().type() == engine::kType_cUiSurfaceUiObject)
        editor->camera->setLookAtTarget(widget->gameObject());
}

void LayoutCallbacks::updateCurEditUiDictionary(int size, int* id) {
    const auto editor = UiEditorManager::Instance();
    if (!editor) return;
    Widgets widgets;
    // A negative size counts as an empty list; cast directly it would become a huge length. Ids
    // without a widget are left out.
    for (const int each : std::span(id, std::size_t(std::max(size, 0))))
        if (const Widget widget = UiRuntime::getControl(each)) widgets.push_back(widget);
    editor->edit(std::move(widgets));
}

void LayoutCallbacks::updateEditUIObject(int objId) {
    const auto editor = UiEditorManager::Instance();
    const Widget widget = UiRuntime::getControl(objId);
    if (!editor || !widget) return;
    stage::log("Update Edit UI Object {0}", widget->gameObject()->name);
    // A change to a widget inside a root must not throw the creator's view back, so just roots go
    // on from here.
    if (!widget->hasBinding() || !UiRuntime::isUiRoot(widget->bindingObject())) return;
    editor->resetView();
    editor->camera->resetDistance(widget->bindingObject().type() == engine::kType_cUiSurfaceUiObject);
}

} // namespace editor
