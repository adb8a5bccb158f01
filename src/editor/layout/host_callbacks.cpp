/*
 * Carries out the engine's requests to the layout editor that concern its modes, the view, the
 * selection and what is edited. Ids are turned into widgets through UiRuntime, and the work is
 * then handed to the editor's camera, selection, frame or canvases. Apart from the end of a
 * resource drag, which just clears a flag, a request without an editor does nothing.
 */
#include "bindings/host_api/classes.h"
#include "bindings/render/classes.h"
#include "editor/layout/layout_callbacks.h"
#include "editor/layout/surface_move_camera.h"
#include "editor/layout/ui_drag_operation.h"
#include "editor/layout/ui_editor_manager.h"
#include "render_host/objects/rendering_object.h"
#include "settings/runtime_value.h"
#include "stage/core/log.h"
#include "stage/device/platform.h"
#include "ui/sandbox/ui_runtime.h"
#define ENGINE_LIST "engine_api/classes/host_api.def"
#include "bindings/serve.h"

namespace editor {

using settings::runtimeValue;
using ui::UiRuntime;

// Serves the same struct as serveRenderLayout(), but for the list named above, which is why the
// two cannot share a source file.
void serveHostLayout() { engine::serve<LayoutCallbacks>(); }

// Modes

void LayoutCallbacks::changeToUIEditorMode(bool on) {
    const auto editor = UiEditorManager::Instance();
    if (!editor) return;
    stage::log("[UiEditor] Change To UI Editor Mode: {0}", on);
    editor->setMode(on);
    editor->resetView();
    // Leaving lets go of the edited widget, so that later steps do not move the camera for it.
    if (!on) editor->CurEditUi = nullptr;
}

// Unlike changeToUIEditorMode(), this leaves the view and CurEditUi as they are.
void LayoutCallbacks::changeToScreenUIEditorMode(bool on) {
    const auto editor = UiEditorManager::Instance();
    if (!editor) return;
    stage::log("[UiEditor] Change To ScreenUI Editor Mode: {0}", on);
    editor->setMode(on);
}

void LayoutCallbacks::changeToScreenShowMode(bool on) {
    const auto editor = UiEditorManager::Instance();
    if (!editor) return;
    stage::log("[UiEditor] Change To ScreenUI Show Mode: {0}", on);
    runtimeValue().isScreenUiShowMode = on;
    // The frame is hidden both on entering and on leaving this mode.
    editor->frame->setSelectRectActive(false);
}

void LayoutCallbacks::resetCanvasScale() {
    const auto editor = UiEditorManager::Instance();
    if (!editor || !UiEditorManager::isOn()) return;
    editor->CurEditUiScale = 1;
    // For a UI on the screen the scale above is all there is to reset; otherwise the camera has
    // its own share of the zoom.
    if (!editor->IsEditingScreenUi) editor->camera->resetCanvasScale();
}

void LayoutCallbacks::resetCanvasPosition() {
    const auto editor = UiEditorManager::Instance();
    if (!editor || !UiEditorManager::isOn()) return;
    editor->CurEditUiLocalPosition = {};
    if (!editor->IsEditingScreenUi) editor->camera->resetCanvasPosition();
}

void LayoutCallbacks::uiEdtorModeUpdateSurfaceTransform() {
    if (const auto editor = UiEditorManager::Instance()) editor->camera->onTargetTransformChanged();
}

// The selection

void LayoutCallbacks::uiEditorModeSelectObj(engine::cGameEntity ptr, int objId, bool multiSelect) {
    const auto editor = UiEditorManager::Instance();
    const auto object = render_host::tryGetRenderGameObject(objId);
    if (!editor || !object) return;
    UiSelectManager& selection = *editor->selection;
    const Widget widget = UiRuntime::getControl(objId);
    // An object that exists but is no widget clears the selection, whereas an unknown id has
    // already returned above and leaves it alone.
    if (!ptr || !UiRuntime::isUiWidget(ptr) || !widget) return selection.ClearAllSelected();
    if (multiSelect) {
        stage::log("uiEditorModeSelectObj multi select {0}", object->name);
        selection.forceMultiSelect(widget);
    } else if (selection.single() != widget) {
        // Reached when the widget is not already the single selected one, so a repeated request
        // does not clear and select it anew.
        selection.ClearAllSelected();
        stage::log("uiEditorModeSelectObj select {0}", object->name);
        selection.select(widget);
    }
}

void LayoutCallbacks::uiEditorModeClearSelectObj() {
    const auto editor = UiEditorManager::Instance();
    if (!editor) return;
    stage::log("uiEditorModeClearSelectObj");
    editor->selection->ClearAllSelected();
}

void LayoutCallbacks::uiEditorBeginDragResource(int platformId) {
    const auto editor = UiEditorManager::Instance();
    const Widget widget = UiRuntime::getControl(platformId);
    if (!editor || !widget) return;
    editor->selection->ClearAllSelected();
    stage::log("uiEditorBeginDragResource select {0}", widget->gameObject()->name);
    editor->selection->select(widget);
    // Moves the widget by the distance from its pivot to the pointer. With the pointer at {300,
    // 200} and the pivot at {100, 50} that is {200, 150}, which puts the pivot under the pointer.
    moveOnScreen(widget, stage::platform().input.pointer() - pivotOnScreen(rectOf(widget)));
    runtimeValue().isUiDraggingResource = true;
}

void LayoutCallbacks::uiEditorEndDragResource() { runtimeValue().isUiDraggingResource = false; }

// What is edited

void LayoutCallbacks::setCurrentEditUi(int objId) {
    const auto editor = UiEditorManager::Instance();
    const Widget widget = UiRuntime::getControl(objId);
    if (!editor || !widget) return;
    stage::log("Set Edit Ui: {0}", stage::typeName(typeid(*widget)));
    editor->CurEditUi = widget;
}

void LayoutCallbacks::uiEditorModeSelectEditUi(engine::cGameEntity ptr, int objId) {
    const auto editor = UiEditorManager::Instance();
    const Widget widget = UiRuntime::getControl(objId);
    if (!editor || !ptr || !widget) return;
    const ui::Object object = widget->gameObject();
    editor->EditUiObjId = objId;
    stage::log("uiEditorModeSelectEditUi {0}", object->name);
    const auto type = ptr.type();
    // Only a root decides between screen and world; for a panel or another widget the former
    // answer stays.
    if (UiRuntime::isUiRoot(ptr)) editor->IsEditingScreenUi = type == engine::kType_cUiScreenUiObject;
    // What an earlier panel had hidden comes back before anything new is hidden, or the two lists
    // would mix.
    editor->canvases->showHidden();
    if (type == engine::kType_cUiPanelObject) {
        editor->canvases->showOnlyThisBranch(object);
        widget->update();
    }
    // Comes last, because showHidden() may just have switched this very object off by the engine's
    // data.
    object->setActive(true);
}

} // namespace editor
