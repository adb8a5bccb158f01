// The layout editor for a game's UI: creators select its widgets, move, resize, turn and anchor them, and the engine
// hears what has become of them. The engine decides when it is on, and which root is edited.
//
// It lives on an object of its own, and never in a player's client (Setting::OnlyPlayer). Its parts act once in each
// frame of the engine, in the order of `SandboxUpdate`.
#pragma once
#include "editor/layout/align_line_manager.h"
#include "editor/layout/screen_editor_manager.h"
#include "editor/layout/ui_box_select.h"
#include "editor/layout/ui_render_line_manager.h"
#include "editor/layout/ui_select_manager.h"
#include "foundation/sandbox_behaviour.h"

namespace editor {

class CursorManager;
class SurfaceMoveCamera;
class UiDragOperation;

class UiEditorManager : public foundation::SandboxBehaviour {
public:
    // None in a player's client, and before the engine's first frame.
    static stage::Ref<UiEditorManager> Instance();

    // What is edited: a root of widgets, and those of its widgets that can be selected.
    Widget CurEditUi;
    int EditUiObjId = 0;
    bool IsEditingScreenUi = false; // else one in the world
    Widgets curEditUiObjectChildren;
    void edit(Widgets children);
    // How it is looked at.
    float CurEditUiScale = 1;
    stage::Vector2 CurEditUiLocalPosition;
    void resetView();
    // Pixels of the screen for each unit in which creators count.
    float pixelsPerUnit() const;

    // Also ends what is being done.
    void setMode(bool on);
    static bool isOn();
    // The canvas is being moved: the pointer is not for widgets.
    static bool isOtherUiEditorLogicProcessing();
    static bool handleClickShift();
    static bool handleClickCtrl();

    // Its parts. They need the scene, and are made when it wakes.
    std::optional<UiRenderLineManager> lines;
    std::optional<UiSelectManager> selection;
    std::optional<AlignLineManager> alignment;
    std::optional<UiBoxSelect> band;
    std::optional<ScreenEditorManager> canvases;
    stage::Ref<UiDragOperation> frame; // round what is selected
    stage::Ref<SurfaceMoveCamera> camera;
    stage::Ref<CursorManager> cursor;

    void SandboxAwake() override;
    void SandboxUpdate() override;

private:
    void onLeftPress(std::vector<stage::PointerHit>& hits) { selection->onLeftPress(hits); }
    void onReleasing(ui::UiBase& widget);
    void veilHollowWidgets(bool shown) const;
};

} // namespace editor
