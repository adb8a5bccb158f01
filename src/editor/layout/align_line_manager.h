// Compares what is moved or resized with the other widgets and with the screen: where its edges and middles nearly meet
// theirs, it snaps, and lines show what it is in line with.
#pragma once
#include "editor/layout/screen_geometry.h"
#include <map>

namespace editor {

class UiEditorManager;

// The lines of a rectangle. Each is compared with others of its kind alone.
enum class eAlignCheckRect { kBottom, kHorizontalMiddle, kTop, kLeft, kVerticalMiddle, kRight, Count };

class AlignLineManager {
public:
    explicit AlignLineManager(UiEditorManager& editor) : m_editor(editor) {}

    // Slow steps snap, fast ones show nothing.
    void updateAlignLines(const Widgets& widgets, bool fixControlOffset);
    // Before the next step they lie where the pointer has brought them, or a slow one would never get away.
    void undoSnap();
    void keepSnap() { m_snapped.clear(); }
    // While `enableColor` is set: white what is compared, green what is in line.
    void setUiDebugColor(const Widget& widget, const stage::Color& color) const;

private:
    // A line of another widget: how far away it is, and from where to where it goes.
    struct AlignRectUiInfo {
        float absorbOffset, start, end;
    };
    using IntersectResult = std::map<eAlignCheckRect, std::vector<AlignRectUiInfo>>;

    IntersectResult findLines(const stage::Rect& bounds, const Widgets& widgets) const;
    void adsorbAlignLine(const IntersectResult& found, const stage::Rect& bounds, const Widgets& widgets);
    void drawGuides(const IntersectResult& found, const stage::Rect& bounds) const;
    void drawCompared(const stage::Rect& from, const stage::Rect& to, const stage::Color& color) const;

    struct Snapped {
        Widget widget;
        stage::Vector2 way, growth;
    };

    UiEditorManager& m_editor;
    std::vector<Snapped> m_snapped; // by the last step
};

} // namespace editor
