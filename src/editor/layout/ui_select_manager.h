// Which widgets of the edited root are selected: by a click, by clicks on a stack of them, with Control, by a band, or
// by the engine.
#pragma once
#include "editor/layout/screen_geometry.h"
#include "stage/core/event.h"
#include "stage/ui/pointer_events.h"

namespace editor {

class UiEditorManager;

class UiSelectManager {
public:
    explicit UiSelectManager(UiEditorManager& editor) : m_editor(editor) {}

    // In the order of selection.
    const Widgets& selectGameObjects() const { return m_selected; }
    std::size_t SelectedCount() const { return m_selected.size(); }
    bool IsMultiSelected() const { return m_selected.size() > 1; }
    bool isSelectedObject(const Widget& widget) const;
    Widget single() const { return m_selected.size() == 1 ? m_selected[0] : nullptr; }
    // Without those that move along with another one.
    Widgets movable() const;
    stage::Event<> selectChangeAction; // once a frame, after a change

    // By the engine, which does not hear of it again.
    void select(const Widget& widget);
    void forceMultiSelect(const Widget& widget); // one more
    void ClearAllSelected();

    // By the creator.
    void onLeftPress(std::vector<stage::PointerHit>& hits);
    void cycle();                                     // to the next widget below the pointer
    void checkIsSelectAnyOne(stage::Vector2 pointer); // a press on nothing ends the selection
    void updateBoxSelect(const stage::Rect& band);

    void update();
    void sendSelectionToSandbox() const;

private:
    bool isEdited(const Widget& widget) const; // it can be selected
    void press(const Widget& widget);
    void doSelect(const Widget& widget);
    void doUnSelect(const Widget& widget);
    void reportClick();

    UiEditorManager& m_editor;
    Widgets m_selected;
    bool bDirty = false;

    Widgets m_curOverLapObjs;     // below the pointer when it was last pressed, the topmost first
    int m_idxOfOverlapLists = -1; // of the one among them that was selected last

    Widget m_clicked; // while nothing is edited: on a sign in the world, not yet reported
    double m_clickedTime = 0;
};

} // namespace editor
