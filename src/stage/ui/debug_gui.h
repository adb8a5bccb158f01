// Text for developers over everything else on the screen, without any objects. Places are pixels from the upper left
// corner, y down.
//
//     stage::debugGui().drawing.add({this, &Statistics::draw});
//
//     void Statistics::draw(DebugGui& gui) {
//         gui.beginArea({10, 6, 500, 214}, "Statistics");
//         gui.label("Graphics:", {.bold = true});
//         gui.label("  SetPass calls: <b>12</b>\tShadow casters: <b>3</b>");
//         gui.endArea();
//     }
#pragma once
#include "stage/core/event.h"
#include "stage/ui/text_layout.h"
#include "stage/ui/vertex_builder.h"

namespace stage {

class CommandList;
class Mesh;

struct DebugStyle {
    int size = 13;
    Color color = Color::white;
    bool bold = false;
    TextAnchor anchor = TextAnchor::upperLeft;
    bool markup = true;
};

class DebugGui : private FontUser {
public:
    ~DebugGui() override;

    // Once a frame; what is drawn then lasts for that frame.
    Event<DebugGui&> drawing;

    // Lines end where the text says so. What is larger than its place goes on beyond it.
    void label(const Rect& place, std::string_view text, const DebugStyle& style = {});

    // A box with a title. Up to its end, places count from its corner.
    void beginArea(const Rect& place, std::string_view title);
    // Below the one before it. Gives its place.
    Rect label(std::string_view text, const DebugStyle& style = {});
    void endArea();

    // Runs the round of this frame.
    void draw(CommandList& list);

private:
    struct Label {
        Rect place; // y up
        std::u32string text;
        DebugStyle style;
    };

    void onGlyphsMoved() override { m_moved = true; }
    TextSettings settingsOf(const DebugStyle& style) const;
    Rect onScreen(const Rect& place) const;
    VertexBuilder build() const;

    Asset<Font> m_font;
    Asset<Mesh> m_mesh;
    std::vector<Rect> m_boxes;
    std::vector<Label> m_labels;
    Rect m_area; // none: the whole screen
    float m_next = 0;
    bool m_moved = false;
};

DebugGui& debugGui();

} // namespace stage
