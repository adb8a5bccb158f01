/*
 * Spaces out the letters of a text and draws a line under or through them, by rewriting the
 * finished mesh. The layout tells how far each letter moves and where each line of text begins and
 * ends; the mesh is then rebuilt letter by letter, and the drawn line is added last. Layout and
 * mesh must match: six vertices for each character, possibly repeated by other effects.
 */
#include "ui/sandbox/text_mesh_modifier.h"
#include "stage/ui/text.h"

namespace ui {
namespace {

// From its first letter to its last, widened.
struct Line {
    // In the units of the mesh, not in pixels.
    float left, right, bottom, middle;
};

// Corner 0 to 1 is the upper edge and 1 to 2 the right one, so a quad without width or height is
// not seen.
bool isSeen(std::span<const stage::UiVertex> quad) {
    return quad[0].position.x != quad[1].position.x && quad[1].position.y != quad[2].position.y;
}

} // namespace

void TextMeshModifier::modifyMesh(stage::VertexBuilder& builder) {
    const auto text = object()->component<stage::Text>();
    if (!text) return;
    const stage::TextLayout& layout = text->layout();
    // A copy, since the builder is cleared before the letters are added again.
    const std::vector<stage::UiVertex> stream = builder.stream();
    // Other effects may have added copies of the whole text.
    const std::size_t count = layout.pictures.size();
    // With 3 characters, 18 or 36 vertices fit and 20 do not. A mesh that doesn't fit is left as
    // it is, because its quads can't be matched to letters.
    if (!count || stream.size() % (count * 6)) return;

    prop_characterSpace = std::max(prop_characterSpace, 0.f);
    // The layout counts in pixels and is converted, while the spacing is used as it is.
    const float unitsPerPixel = 1 / text->pixelsPerUnit();
    std::vector<float> shifts(count);
    std::vector<Line> lines;
    for (std::size_t i = 0; i < layout.lines.size(); ++i) {
        // A line ends where the next begins, the last one at the end of what is visible.
        const int end = i + 1 < layout.lines.size() ? layout.lines[i + 1].start : layout.visible;
        const auto [start, height, top] = layout.lines[i];
        Line line{0, 0, (top - height) * unitsPerPixel, (top - height / 2) * unitsPerPixel};
        int place = 0;
        for (int letter = start; letter < end; ++letter) {
            const auto& [cursor, width] = layout.characters[letter];
            if (!(width > 0)) continue; // markup and line feeds take no place
            // Counts only letters that have a width: with a spacing of 2 the third one moves by 4,
            // and each line starts again at 0.
            shifts[letter] = prop_characterSpace * place;
            if (!place++) line.left = cursor.x * unitsPerPixel;
            line.right = (cursor.x + width) * unitsPerPixel + shifts[letter];
        }
        if (place) lines.push_back(line);
    }

    builder.clear();
    for (std::size_t quad = 0; quad * 6 < stream.size(); ++quad) {
        const auto letter = std::span(stream).subspan(quad * 6, 6);
        if (!isSeen(letter)) continue;
        builder.addStream(letter);
        // The six vertices just added are the last ones. The remainder finds the letter within a
        // copy: of 3 characters, quad 4 is letter 1 of the second copy.
        for (auto vertex = builder.vertices.end() - 6; vertex != builder.vertices.end(); ++vertex)
            vertex->position.x += shifts[quad % count];
    }
    if (!prop_drawLine) return;
    prop_lineLengthRatio = stage::clamp(prop_lineLengthRatio, 0, 1);
    float rest = 0;
    for (const Line& line : lines) rest += line.right - line.left;
    // The share is of all lines together and is used up from the first on. Lines of 100 and 60 at
    // 0.75 give 120: the first is drawn whole, the second for 20.
    rest *= prop_lineLengthRatio;
    for (const Line& line : lines) {
        const float right = std::min(line.right, line.left + rest);
        if (right > line.left) drawLine(line.left, right, prop_lineMiddle ? line.middle : line.bottom, *text, builder);
        rest -= right - line.left;
    }
}

void TextMeshModifier::drawLine(float left, float right, float y, const stage::Text& text,
                                stage::VertexBuilder& builder) const {
    const float top = y + prop_lineOffset, bottom = top - prop_lineWidth;
    // A filled spot of the font's texture, so the line can be part of the text's own mesh.
    const stage::Vector2 uv = text.settings().font->solid();
    stage::UiVertex vertex;
    vertex.color = stage::toBytes(prop_lineColor);
    vertex.uv0 = {uv.x, uv.y, 0, 0};
    std::vector<stage::UiVertex> stream;
    // Two triangles with the corners in the order that isSeen expects of a letter.
    for (const auto& [x, height] :
         {stage::Vector2{left, top}, {right, top}, {right, bottom}, {left, top}, {right, bottom}, {left, bottom}}) {
        vertex.position = {x, height, 0};
        stream.push_back(vertex);
    }
    builder.addStream(stream);
}

} // namespace ui
