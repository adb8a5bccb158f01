// Lines and texts that the layout editor draws over the edited UI, on a canvas whose units are pixels.
#pragma once
#include "editor/layout/screen_geometry.h"
#include "stage/ui/line_graphic.h"
#include "stage/ui/text.h"

namespace editor {

class UiEditorManager;

// Objects that are drawn anew together: hidden all at once, and used again in the same order.
template <class Graphic> class Overlay {
public:
    Overlay() = default;
    Overlay(const char* name, const ui::Object& parent, std::function<stage::Ref<Graphic>(const ui::Object&)> make);

    void hide() {
        for (; m_used > 0; --m_used) m_all[m_used - 1]->object()->setActive(false);
    }
    Graphic& next() {
        if (m_used == m_all.size()) m_all.push_back(m_make(m_root));
        m_all[m_used]->object()->setActive(true);
        return *m_all[m_used++];
    }

private:
    ui::Object m_root;
    std::function<stage::Ref<Graphic>(const ui::Object&)> m_make;
    std::vector<stage::Ref<Graphic>> m_all;
    std::size_t m_used = 0;
};
using Lines = Overlay<stage::LineGraphic>;
using Texts = Overlay<stage::Text>;

class UiRenderLineManager {
public:
    UiRenderLineManager(UiEditorManager& editor, const ui::Object& panel);

    // While something is moved or resized.
    bool enableMoveUpdate = true;                                   // it is aligned with others
    bool enableScreenAbsorb = true;                                 // and with the edges of the screen
    bool enableNormalAbsorb = true;                                 // it snaps there
    bool enableAnchorLine = false;                                  // lines lead from it to its anchor
    bool enableDrawCheckRects = false, enableDrawSelfRects = false; // what is compared can be seen
    bool enableColor = false; // widgets are painted by what becomes of them, and lose their own colours
    float collsionSize = 2;   // pixels from which on it snaps
    float renderSize = 2;     // of alignment lines

    stage::Color DefaultPanelColor{0, 0, 0, 120 / 255.f};
    stage::Color SelectedLineColor{18 / 255.f, 183 / 255.f, 1}, BoxSelectedLineColor = SelectedLineColor;
    stage::Color AlignLineColor{1, 200 / 255.f, 0};
    stage::Color DraggingOffsetLineColor{0.526f, 0.792f, 1};
    stage::Color CornorLineColor{1, 151 / 255.f, 8 / 255.f};
    stage::Color DraggingAnchorColor{231 / 255.f, 231 / 255.f, 231 / 255.f},
        DraggingAnchorTextColor = stage::Color::white;
    int DraggingAnchorTextFontSize = 18;

    // What is selected, what is edited, and where a sliced picture is divided: once a frame.
    void update();
    void hideAll();

    // Of the selection, until they are drawn anew or hidden.
    void drawAlignLine(stage::Vector2 from, stage::Vector2 to);
    void drawCheckLine(stage::Vector2 from, stage::Vector2 to, const stage::Color& color); // as thick as it catches
    void drawAnchorLine();          // how a widget stands to its anchor
    void drawAnchorDraggingLines(); // where its anchors lie in its parent
    void hideAlignment();
    void hideAnchors();
    void drawBand(const stage::Rect& band);
    void hideBand() { m_band.hide(); }

private:
    void drawOutline(const stage::RectTransform& rect);
    void drawImageCornerLine();

    UiEditorManager& m_editor;
    Lines m_outlines, m_corners, m_alignment, m_anchors, m_band;
    Texts m_alignmentTexts, m_anchorTexts;
};

} // namespace editor
