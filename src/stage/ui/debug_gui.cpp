/*
 * Gathers boxes and labels from the listeners of the drawing event, and draws them as one mesh
 * with the font's texture. draw() empties both lists, lets the listeners refill them, and lays out
 * the letters only afterwards. Places are turned from y down to y up as they are recorded, so the
 * area must be set before the labels in it.
 */
#include "stage/ui/debug_gui.h"
#include "stage/device/platform.h"
#include "stage/graphics/command_list.h"
#include "stage/scene/resources.h"
#include "stage/ui/canvas_frame.h"
#include "stage/ui/text.h"

namespace stage {
namespace {

constexpr Color boxColor{0.1f, 0.1f, 0.1f, 0.8f};
constexpr float titleHeight = 22, padding = 6;

} // namespace

DebugGui& debugGui() { return ofApp<DebugGui>(); }

DebugGui::~DebugGui() {
    // The font holds a plain pointer to this object from the first drawing on.
    if (m_font) m_font->users.erase(this);
}

void DebugGui::label(const Rect& place, std::string_view text, const DebugStyle& style) {
    // Keeps its own copy of the text, so the caller's may be gone by the time of build().
    m_labels.push_back({onScreen(place), codePoints(text), style});
}

void DebugGui::beginArea(const Rect& place, std::string_view title) {
    m_area = place;
    m_next = titleHeight;
    m_boxes.push_back(onScreen({0, 0, place.width, place.height}));
    label({0, 0, place.width, titleHeight}, title, {.anchor = TextAnchor::middleCenter});
}

void DebugGui::endArea() { m_area = {}; }

Rect DebugGui::label(std::string_view text, const DebugStyle& style) {
    const float height = measure(codePoints(text), settingsOf(style), 0).y;
    const Rect place{padding, m_next, m_area.width - 2 * padding, height};
    label(place, text, style);
    // Moves on by the measured height, so a text of two lines pushes the next label down by both.
    m_next += height;
    return place;
}

Rect DebugGui::onScreen(const Rect& place) const {
    const float top = m_area.y + place.y;
    // On a screen 1080 high, a box 214 high and 6 from the top gets y = 1080 - 6 - 214 = 860.
    return {m_area.x + place.x, float(platform().screen.size().y) - top - place.height, place.width, place.height};
}

TextSettings DebugGui::settingsOf(const DebugStyle& style) const {
    return {.font = m_font,
            .size = style.size,
            .style = style.bold ? FontStyle::bold : FontStyle::normal,
            .anchor = style.anchor,
            .horizontal = HorizontalWrap::overflow,
            .vertical = VerticalWrap::overflow,
            .markup = style.markup};
}

VertexBuilder DebugGui::build() const {
    VertexBuilder builder;
    const Vector2 solid = m_font->solid();
    // All corners share one point of the font's texture, so boxes need no texture of their own.
    for (const Rect& box : m_boxes) builder.addQuad(box, {solid.x, solid.y, 0, 0}, toBytes(boxColor));
    for (const Label& label : m_labels)
        addLetters(builder, layOut(label.text, settingsOf(label.style), label.place), label.style.color);
    return builder;
}

void DebugGui::draw(CommandList& list) {
    if (drawing.empty()) return;
    if (!m_font) {
        m_font = loadAsset<Font>("Arial.ttf");
        m_mesh = makeAsset<Mesh>();
        m_font->users.insert(this);
    }
    m_boxes.clear();
    m_labels.clear();
    // An area left open in the last frame must not shift this one.
    m_area = {};
    drawing(*this);

    // Cleared just before the layout, which may make the font move its glyphs and so spoil texture
    // places already written.
    m_moved = false;
    VertexBuilder builder = build();
    if (m_moved) builder = build(); // new letters have moved others
    if (builder.vertices.empty()) return;
    std::vector<Vector3> positions;
    std::vector<Vector2> uvs;
    std::vector<ByteColor> colors;
    for (const UiVertex& vertex : builder.vertices) {
        positions.push_back(vertex.position);
        uvs.push_back({vertex.uv0.x, vertex.uv0.y});
        colors.push_back(vertex.color);
    }
    m_mesh->clear();
    m_mesh->setPositions(positions);
    m_mesh->setUv(0, uvs);
    m_mesh->setColors(colors);
    m_mesh->setTriangles(builder.triangles);
    PropertyBlock block;
    block.set("_MainTex", m_font->texture());
    lookAtScreen(list);
    list.drawMesh(m_mesh, Matrix4{}, Graphic::defaultMaterial(), 0, -1, block);
}

} // namespace stage
