// How the roots of a game's UI are shown while one of them is edited: that one at the engine's zoom, moved by the
// creator, before a dark ground; one in the world above all else.
#pragma once
#include "editor/layout/screen_geometry.h"
#include "ui/sandbox/ui_roots.h"

namespace editor {

class UiEditorManager;

class ScreenEditorManager {
public:
    // Makes the ground, which lies behind the canvases of games.
    explicit ScreenEditorManager(UiEditorManager& editor);

    // What a root cuts off can be edited all the same.
    static void setRectMask(const ui::UiBase& root, bool cuts);

    void update();
    void leave(); // all are as the game has them

    // Beside an edited panel, and beside all that it lies in, nothing else is shown.
    void showOnlyThisBranch(const ui::Object& panel);
    void showHidden();

private:
    void showScreen(ui::UiScreen& screen);
    void showSurface(ui::UiSurface& surface);
    void setBlackBackground(const stage::Rect& edited); // round it
    void dealCanvasPosition();

    UiEditorManager& m_editor;
    Widgets m_hidden;
    ui::Object m_defaultPanel;
    std::array<stage::Ref<stage::RectTransform>, 4> m_bands;
};

} // namespace editor
