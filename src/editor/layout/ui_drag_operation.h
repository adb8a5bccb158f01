// The frame round what is selected. Dragged by its middle it moves the widgets, by its handles it resizes or turns
// them; four more handles are the anchors of a single one. The engine hears of each step.
#pragma once
#include "editor/layout/cursor_manager.h"
#include "editor/layout/screen_geometry.h"
#include "stage/ui/pointer_events.h"

namespace editor {

class UiDragOperation;
class UiEditorManager;

enum class MouseDragMode { DragNone, DragMove, DragResize, DragRotate };

// On a handle: what a drag from there does.
class MouseOver : public stage::Script,
                  public stage::PointerEnterHandler,
                  public stage::PointerExitHandler,
                  public stage::PointerDownHandler {
public:
    stage::Ref<UiDragOperation> dragComp;
    MouseDragMode mode = MouseDragMode::DragNone;
    stage::Vector2 side; // of the frame, that it resizes: -1, 0 or 1 on each axis
    CursorLook look{};

    void onPointerEnter(stage::PointerData&) override;
    void onPointerExit(stage::PointerData&) override;
    void onPointerDown(stage::PointerData&) override {} // is not for the frame's middle
};

// On a handle: a corner of the rectangle between the anchors.
class Anchor : public stage::Script,
               public stage::PointerEnterHandler,
               public stage::PointerExitHandler,
               public stage::PointerDownHandler {
public:
    stage::Ref<UiDragOperation> dragComp;
    stage::Vector2 corner; // 0 or 1 on each axis

    void onPointerEnter(stage::PointerData&) override;
    void onPointerExit(stage::PointerData&) override;
    void onPointerDown(stage::PointerData& data) override;
};

class UiDragOperation : public stage::Script,
                        public stage::PointerEnterHandler,
                        public stage::PointerExitHandler,
                        public stage::PointerDownHandler,
                        public stage::PointerUpHandler {
public:
    // With its handles, below the editor's panel.
    static stage::Ref<UiDragOperation> create(UiEditorManager& editor, const ui::Object& panel);

    void update();
    void initializeMultiSelect(); // fits the frame to the selection
    void setSelectRectActive(bool active);
    void grab(); // the selection, which was pressed

    bool IsDraging() const { return m_isDraging; }
    bool IsResizing() const { return m_moveMode == MouseDragMode::DragResize; }
    bool isHandling() const; // the pointer is on a handle
    // At the start of the next frame's work.
    void addUpdateDelegate(std::function<void()> step) { m_pendingUpdate.push_back(std::move(step)); }

    void onPointerEnter(stage::PointerData&) override;
    void onPointerExit(stage::PointerData&) override;
    void onPointerDown(stage::PointerData& data) override;
    void onPointerUp(stage::PointerData& data) override;

private:
    friend class MouseOver;
    friend class Anchor;

    void createButton();
    void createAnchors();
    void arm(const MouseOver* handle); // null: a drag does nothing

    bool looksThrough() const;
    void setDragState(bool dragging);
    void endDrag();
    void doDragOperation();
    void doMoveOperation(stage::Vector2 way);
    void doResizeOperation(stage::Vector2 way);
    void doRotateOperation(stage::Vector2 way);
    void finishStep(const Widgets& changed, bool slow);
    static engine::sUiWidgetComponent componentOf(const Widget& widget); // none once the entity is gone
    void setBindObject(const Widget& widget, bool endDrag) const;

    void updateAnchors();
    void dragAnchors(const Widget& widget, stage::Vector2& min, stage::Vector2& max);
    void pressAnchor(const stage::Ref<Anchor>& anchor);
    void releaseAnchor();

    UiEditorManager* m_editor = nullptr;
    std::vector<std::function<void()>> m_pendingUpdate;

    bool m_isDraging = false; // the engine knows
    MouseDragMode m_moveMode = MouseDragMode::DragNone;
    stage::Vector2 m_side;
    bool m_canRotate = true;
    bool m_pointerInside = false, m_cursorInObject = false; // the second until the next frame
    stage::Vector2 m_leftButtonLastRefreshPos, m_mouseDelta;
    std::optional<stage::Axis> m_firstShiftClickDir; // the only way that it goes
    stage::Vector2 m_middle;                         // of the selection, when the drag began; like the next
    float m_aspectRatio = 1;

    ui::Object m_pivotImage;
    std::vector<stage::Ref<Anchor>> m_anchors;
    stage::Ref<Anchor> m_selectedAnchor, m_hoveredAnchor;
    Widget m_anchored; // whose anchors are dragged
};

} // namespace editor
