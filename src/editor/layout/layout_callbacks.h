// What the engine asks of the layout editor. Without one, in a player's client, nothing happens.
#pragma once
#include "bridge/callback.h"

namespace editor {

struct LayoutCallbacks {
    // Of its host.
    static void changeToUIEditorMode(bool on);
    static void changeToScreenUIEditorMode(bool on);
    static void changeToScreenShowMode(bool on); // as players see it
    static void resetCanvasScale();
    static void resetCanvasPosition();
    static void uiEditorModeSelectObj(engine::cGameEntity ptr, int objId, bool multiSelect);
    static void uiEditorModeClearSelectObj();
    static void uiEditorBeginDragResource(int platformId); // a new widget, below the pointer
    static void uiEditorEndDragResource();
    static void uiEditorModeSelectEditUi(engine::cGameEntity ptr, int objId);
    static void uiEdtorModeUpdateSurfaceTransform();
    static void setCurrentEditUi(int objId);

    // Of a renderer.
    static void updateCurEditUi(int platformId);
    static void updateCurEditUiDictionary(int size, int* id);
    static void updateEditUIObject(int objId);
};

// Two lists of the engine's, each in a source file of its own.
void serveHostLayout();
void serveRenderLayout();

} // namespace editor
