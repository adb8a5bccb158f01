#include "ui/sandbox/vertical_text.h"
#include "stage/ui/text.h"

namespace ui {
namespace {

constexpr float margin = 8;

// By whole pixels, or the letter would blur.
void modifyText(stage::Vector3 target, stage::UiVertex* quad, float pixelsPerUnit) {
    const auto whole = [=](float way, float) { return stage::round(way * pixelsPerUnit) / pixelsPerUnit; };
    const stage::Vector3 way = target - (quad[0].position + quad[2].position) / 2, by = way.merged(way, whole);
    for (int i = 0; i < 4; ++i) quad[i].position += by;
}

} // namespace

void VerticalText::modifyMesh(stage::VertexBuilder& builder) {
    const auto text = object()->component<stage::Text>();
    if (!text) return;
    const stage::TextLayout& layout = text->layout();
    const stage::TextSettings& settings = text->settings();
    const float lineSpacing = settings.lineSpacing * layout.fontSize, textSpacing = spacing * layout.fontSize;
    if (!(textSpacing > 0) || builder.vertices.size() != layout.pictures.size() * 4) return;

    const float pixelsPerUnit = text->pixelsPerUnit();
    const stage::Rect room = rect().rect();
    const int row = int(settings.anchor) / 3, column = int(settings.anchor) % 3;
    const float middle = room.max().y - margin - room.height * 0.5f * row + (row == 2 ? margin : 0);
    const bool isWarp = settings.vertical == stage::VerticalWrap::truncate;
    const auto verLineMaxNum = std::size_t(std::max(1, stage::toInt((room.height - margin) / textSpacing)));

    std::vector<std::vector<int>> columns; // the letters of each
    for (std::size_t line = 0; line < layout.lines.size(); ++line) {
        const int end = line + 1 < layout.lines.size() ? layout.lines[line + 1].start : layout.visible;
        if (!isWarp) columns.emplace_back(); // for an empty line too
        std::size_t count = 0;
        for (int i = layout.lines[line].start; i < end; ++i) {
            if (!(layout.characters[i].width > 0)) continue; // markup and line feeds
            if (isWarp && count++ % verLineMaxNum == 0) columns.emplace_back();
            columns.back().push_back(i);
        }
    }

    float xOffset =
        room.x + margin + (room.width - lineSpacing * columns.size()) * 0.5f * column - (column == 2 ? margin : 0);
    for (const auto& letters : columns) {
        float yOffset = middle + textSpacing * letters.size() * row * 0.5f;
        for (const int letter : letters) {
            modifyText({xOffset, yOffset, 0}, &builder.vertices[letter * 4], pixelsPerUnit);
            yOffset -= textSpacing;
        }
        xOffset += lineSpacing;
    }
}

} // namespace ui
