/*
 * Moves the letters of a text that was laid out in rows to their places in columns. rooms() works
 * out a rectangle for each character from the text's layout and settings, first by sharing the
 * letters out among columns and then by turning column and row into a position. modifyMesh calls
 * it while the mesh is built and shifts each visible letter's quad to the middle of its rectangle.
 */
#include "ui/sandbox/vertical_text.h"
#include "stage/ui/text.h"

namespace ui {
namespace {

constexpr float margin = 8;

// By whole pixels, or the letter would blur.
void modifyText(stage::Vector2 target, stage::UiVertex* quad, float pixelsPerUnit) {
    // The distance is rounded, not the target: at 2 pixels per unit, 3.4 becomes 7 pixels, or 3.5.
    const auto whole = [=](float way, float) { return stage::round(way * pixelsPerUnit) / pixelsPerUnit; };
    const stage::Vector2 way = target - ((quad[0].position + quad[2].position) / 2).xy(), by = way.merged(way, whole);
    for (int i = 0; i < 4; ++i) quad[i].position += stage::Vector3{by.x, by.y, 0};
}

} // namespace

void VerticalText::modifyMesh(stage::VertexBuilder& builder) {
    const auto text = object()->component<stage::Text>();
    if (!text) return;
    const stage::TextLayout& layout = text->layout();
    // Each picture has four vertices, and the loop below finds a letter's quad by its index. If
    // the counts differ, the mesh is left as it is.
    if (builder.vertices.size() != layout.pictures.size() * 4) return;
    const std::vector<stage::Rect> rooms = this->rooms();
    if (rooms.empty()) return;
    for (std::size_t i = 0; i < std::size_t(layout.visible); ++i)
        if (layout.characters[i].width > 0) // not markup and line feeds
            modifyText(rooms[i].center(), &builder.vertices[i * 4], text->pixelsPerUnit());
}

std::vector<stage::Rect> VerticalText::rooms() const {
    const auto text = object()->component<stage::Text>();
    if (!text) return {};
    const stage::TextLayout& layout = text->layout();
    const stage::TextSettings& settings = text->settings();
    const float lineSpacing = settings.lineSpacing * layout.fontSize, textSpacing = spacing * layout.fontSize;
    // Written this way round to turn away NaN as well; the spacing is a divisor below.
    if (!(textSpacing > 0)) return {};

    const stage::Rect room = rect().rect();
    // The anchors count row by row, three to a row: 5 is row 1, column 2, the middle of the right
    // edge.
    const int row = int(settings.anchor) / 3, column = int(settings.anchor) % 3;
    const float middle = room.max().y - margin - room.height * 0.5f * row + (row == 2 ? margin : 0);
    const bool isWarp = settings.vertical == stage::VerticalWrap::truncate;
    // With a height of 108 and a spacing of 20, five letters fit. At least 1, as it divides the
    // count below.
    const int verLineMaxNum = std::max(1, stage::toInt((room.height - margin) / textSpacing));

    std::vector<int> letters; // of each column
    struct Place {
        std::size_t column;
        int row;
    };
    std::vector<Place> places; // behind which letters of its column each character stands
    const auto next = [&] { return letters.empty() ? Place{0, 0} : Place{letters.size() - 1, letters.back()}; };
    for (std::size_t line = 0; line < layout.lines.size(); ++line) {
        const int end = line + 1 < layout.lines.size() ? layout.lines[line + 1].start : layout.visible;
        if (!isWarp) letters.push_back(0); // for an empty line too
        int count = 0;
        for (int i = layout.lines[line].start; i < end; ++i) {
            const bool isLetter = layout.characters[i].width > 0; // not markup and line feeds
            // With room for five, a line of 12 letters opens columns of 5, 5 and 2. An empty line
            // opens none here.
            if (isLetter && isWarp && count++ % verLineMaxNum == 0) letters.push_back(0);
            places.push_back(next());
            if (isLetter) ++letters.back();
        }
    }
    // Characters past the visible ones get the place behind the last letter, so the result has one
    // rectangle for each character.
    places.resize(layout.characters.size(), next());

    const float xOffset =
        room.x + margin + (room.width - lineSpacing * letters.size()) * 0.5f * column - (column == 2 ? margin : 0);
    std::vector<stage::Rect> rooms;
    for (const Place& place : places) {
        const float inColumn = letters.empty() ? 0 : float(letters[place.column]);
        const stage::Vector2 at{xOffset + lineSpacing * place.column,
                                middle + textSpacing * (inColumn * row * 0.5f - place.row)};
        const stage::Vector2 size{float(layout.fontSize), textSpacing};
        rooms.push_back({at.x - size.x / 2, at.y - size.y / 2, size.x, size.y});
    }
    return rooms;
}

} // namespace ui
