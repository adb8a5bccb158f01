/*
 * Sets plain text: breaks it into lines, and places its characters and their glyphs in pixels,
 * with y going up. layOut and measure each make a typesetter for one call; breakLines fills its
 * lines, which size, truncate and placed then read, so it has to run first. Characters keep the
 * index they have in the text all the way, even markup that isn't shown and letters that are cut
 * off. That lets lineOf and characterAt use the finished layout without the text.
 */
#include "stage/ui/text_layout.h"
#include "stage/core/text.h"
#include "stage/ui/line_breaks.h"
#include "stage/ui/text_markup.h"

namespace stage {
namespace {

constexpr int largestSize = 4096; // in pixels
// Who has made room for exactly this text must not be refused by a rounding error.
constexpr float tolerance = 0.05f;

class PlainTypesetter {
public:
    // The font has to be there. The looks come from the text as given but are read by m_text's
    // indices, so joined must return as many characters as it gets.
    PlainTypesetter(std::u32string_view text, const TextSettings& settings, float pixelsPerUnit)
        : m_text(settings.font->joined(text))
        , m_settings(settings)
        , m_font(*settings.font)
        , m_pixelsPerUnit(pixelsPerUnit > 0 ? pixelsPerUnit : 1)
        , m_wraps(settings.horizontal == HorizontalWrap::wrap)
        , m_looks(settings.markup ? readMarkup(text, settings.style)
                                  : std::vector<TextLook>(text.size(), {.style = settings.style})) {}

    // At a width of 0 nothing is wrapped.
    void breakLines(int fontSize, float width);
    int bestSize(float width, float height);
    void truncate(float height);
    Vector2 size() const {
        return sizeOf(m_lines, [this](const Line& line) { return toNext(line); });
    }
    TextLayout placed(const Rect& rect);

private:
    struct Line {
        std::size_t start, end;
        float width;
        int ascent, descent;
        int height() const { return ascent + descent; }
    };

    int pixels(int fontSize) const { return clamp(toInt(round(fontSize * m_pixelsPerUnit)), 1, largestSize); }
    int sizeAt(std::size_t i) const { return pixels(m_looks[i].size ? m_looks[i].size : m_fontSize); }
    int advance(std::size_t i) const;
    // Whole pixels from line to line: a height of 20 at a spacing of 1.2 gives 24. A negative
    // spacing counts as 0.
    float toNext(const Line& line) const { return round(line.height() * std::max(m_settings.lineSpacing, 0.f)); }
    void endLine(std::size_t start, std::size_t end, float width);
    bool requestGlyphs() const;
    void place(const Line& line, float left, float top, TextLayout& layout) const;

    const std::u32string m_text;
    const TextSettings& m_settings;
    Font& m_font;
    const float m_pixelsPerUnit;
    const bool m_wraps;
    const std::vector<TextLook> m_looks;

    int m_fontSize = 0;
    std::vector<Line> m_lines;
    bool m_wordBroken = false; // one that is wider than the text
};

int PlainTypesetter::advance(std::size_t i) const {
    const char32_t character = m_text[i];
    // Hidden markup and control characters such as a newline keep their index but take no room.
    if (!m_looks[i].shown || (character < U' ' && character != U'\t')) return 0;
    if (character == U'\t') return 4 * m_font.advance(U' ', sizeAt(i));
    return m_font.advance(character, sizeAt(i), m_looks[i].style);
}

void PlainTypesetter::breakLines(int fontSize, float width) {
    m_fontSize = fontSize;
    m_lines.clear();
    m_wordBroken = stage::breakLines(
        m_text.size(), [&](std::size_t i) { return m_looks[i].shown ? m_text[i] : noCharacter; },
        [&](std::size_t i, bool) { return float(advance(i)); }, width > 0 ? width + tolerance : infinity, m_wraps,
        [&](std::size_t start, std::size_t end, float lineWidth) { endLine(start, end, lineWidth); });
}

void PlainTypesetter::endLine(std::size_t start, std::size_t end, float width) {
    // Starting from the text's own size gives an empty line its height. Larger letters raise it;
    // smaller ones don't lower it.
    Line line{start, end, width, m_font.ascent(pixels(m_fontSize)), m_font.descent(pixels(m_fontSize))};
    for (std::size_t i = start; i < end; ++i)
        if (m_looks[i].size && m_looks[i].shown) {
            line.ascent = std::max(line.ascent, m_font.ascent(sizeAt(i)));
            line.descent = std::max(line.descent, m_font.descent(sizeAt(i)));
        }
    m_lines.push_back(line);
}

int PlainTypesetter::bestSize(float width, float height) {
    // fits is the best size so far and tooLarge the smallest one ruled out, hence the + 1 that
    // lets maxSize win. With 10 and 40 the search begins between 10 and 41 and tries 25, then 33
    // if that fits or 17 if not.
    int fits = clamp(m_settings.minSize, 1, largestSize), tooLarge = clamp(m_settings.maxSize, fits, largestSize) + 1;
    while (fits + 1 < tooLarge) {
        const int middle = (fits + tooLarge) / 2;
        breakLines(middle, width);
        const Vector2 room = size();
        const bool good = !m_wordBroken && room.x <= width + tolerance && room.y <= height + tolerance;
        (good ? fits : tooLarge) = middle;
    }
    // minSize is given back untried when nothing larger fits. The lines are still those of the
    // last size tried, so the caller has to break them again.
    return fits;
}

void PlainTypesetter::truncate(float height) {
    float used = 0;
    for (auto line = m_lines.begin(); line != m_lines.end(); ++line) {
        // A line stays only when its whole height fits: with heights of 20, steps of 24 and room
        // for 50, the second ends at 44 and stays, while the third would end at 68. Even the first
        // may go.
        if (used + line->height() > height + tolerance) {
            m_lines.erase(line, m_lines.end());
            return;
        }
        used += toNext(*line);
    }
}

// Characters of one look together. False when some of them have left the font's texture again.
bool PlainTypesetter::requestGlyphs() const {
    bool complete = true;
    const std::size_t end = m_lines.empty() ? 0 : m_lines.back().end;
    // i goes one past the last character, to send off the final run. Characters that truncate has
    // cut off aren't asked for.
    for (std::size_t start = 0, i = 1; i <= end; ++i) {
        if (i < end && m_looks[i].size == m_looks[start].size && m_looks[i].style == m_looks[start].style) continue;
        complete &=
            m_font.request(std::u32string_view(m_text).substr(start, i - start), sizeAt(start), m_looks[start].style);
        start = i;
    }
    return complete;
}

void PlainTypesetter::place(const Line& line, float left, float top, TextLayout& layout) const {
    for (std::size_t i = line.start; i < line.end; ++i) {
        const int width = advance(i);
        // Both lists get an entry here, glyph or not, so that characters[i] and pictures[i] belong
        // to m_text[i]. This holds as long as the lines follow each other without gaps.
        layout.characters.push_back({{left, top}, float(width)});
        TextPicture picture{{left, top, 0, 0}, {}, {}};
        if (const Glyph* glyph = width ? m_font.glyph(m_text[i], sizeAt(i), m_looks[i].style) : nullptr) {
            picture = {glyph->place, glyph->uv, m_looks[i].color, glyph->hasColors};
            picture.place.x += left;
            // The glyph's place counts from the baseline, which lies the line's ascent below its
            // top, so letters of different sizes stand on one line.
            picture.place.y += top - line.ascent;
        }
        layout.pictures.push_back(picture);
        left += width;
    }
}

// From the first letter's left edge to the last one's right edge, beginning with this character.
std::pair<float, float> seenEdges(const TextLayout& layout, std::size_t first) {
    // If nothing is seen, left stays above right, and the caller moves nothing.
    float left = infinity, right = -infinity;
    for (auto i = first; i < layout.pictures.size(); ++i) {
        const Rect& place = layout.pictures[i].place;
        if (!place.width) continue;
        left = std::min(left, place.x);
        right = std::max(right, place.x + place.width);
    }
    return {left, right};
}

TextLayout PlainTypesetter::placed(const Rect& rect) {
    // The first request may have pushed glyphs out of the texture, so they are asked for once
    // more. A character without a glyph after that gets an empty picture.
    if (!requestGlyphs()) requestGlyphs();
    TextLayout layout;
    layout.fontSize = m_fontSize;
    layout.size = size();
    layout.characters.reserve(m_text.size() + 1);
    layout.pictures.reserve(m_text.size());

    // An unknown anchor is the first.
    const int anchor = int(m_settings.anchor) >= 0 && int(m_settings.anchor) < 9 ? int(m_settings.anchor) : 0;
    // Anchors run row by row from the upper left: 5 gives 5 % 3 = 2, so 1 for the right edge, and
    // 5 / 3 = 1, so 0.5 for the middle row.
    const float columnPart = anchor % 3 * 0.5f, rowPart = anchor / 3 * 0.5f;
    const Vector2 min = rect.min() * m_pixelsPerUnit, room = rect.size() * m_pixelsPerUnit;
    const auto leftFor = [&](float width) { return min.x + (room.x - width) * columnPart; };
    float top = round(min.y + room.y - (room.y - layout.size.y) * rowPart);
    for (const Line& line : m_lines) {
        const std::size_t first = layout.pictures.size();
        layout.lines.push_back({int(line.start), line.height(), top});
        place(line, round(leftFor(line.width)), top, layout);
        if (m_settings.alignByGeometry) {
            const auto [left, right] = seenEdges(layout, first);
            const float by = left < right ? round(leftFor(right - left) - left) : 0;
            for (auto i = first; i < layout.pictures.size(); ++i) {
                // Letters and cursors move by the same whole pixels, so a caret stays beside its
                // letter.
                layout.pictures[i].place.x += by;
                layout.characters[i].cursor.x += by;
            }
        }
        top -= toNext(line);
    }

    // The end, and all that is cut off, stand behind the last character.
    layout.visible = int(layout.pictures.size());
    // With no text, or an empty last line, the end stands where a line of width 0 would begin.
    TextCharacter end{{round(leftFor(0)), layout.lines.empty() ? top : layout.lines.back().top}, 0};
    if (!layout.lines.empty() && layout.lines.back().start < layout.visible)
        end.cursor.x = layout.characters.back().cursor.x + layout.characters.back().width;
    layout.characters.resize(m_text.size() + 1, end);
    layout.pictures.resize(m_text.size(), {{end.cursor.x, end.cursor.y, 0, 0}, {}, {}});
    return layout;
}

} // namespace

std::u32string codePoints(std::string_view text) {
    std::u32string characters;
    while (!text.empty()) characters += takeCodePoint(text);
    return characters;
}

TextLayout layOut(std::u32string_view text, const TextSettings& settings, const Rect& rect, float pixelsPerUnit) {
    const Vector2 room = rect.size() * pixelsPerUnit;
    PlainTypesetter typesetter(text, settings, pixelsPerUnit);
    const int size = settings.bestFit ? typesetter.bestSize(room.x, room.y) : settings.size;
    typesetter.breakLines(size, room.x);
    if (settings.vertical == VerticalWrap::truncate && !settings.inColumns) typesetter.truncate(room.y);
    return typesetter.placed(rect);
}

Vector2 measure(std::u32string_view text, const TextSettings& settings, float width, float pixelsPerUnit) {
    // This comes before the typesetter is made, so an empty text needs no font. Any other result
    // is in pixels, at the set size even with bestFit.
    if (text.empty()) return {};
    PlainTypesetter typesetter(text, settings, pixelsPerUnit);
    typesetter.breakLines(settings.size, width * pixelsPerUnit);
    return typesetter.size();
}

int TextLayout::lineOf(int character) const {
    // The search stops at the last line that starts at or before the character; past the end that
    // is the last one, and without lines it is 0.
    int line = 0;
    while (line + 1 < int(lines.size()) && lines[line + 1].start <= character) ++line;
    return line;
}

int TextLayout::characterAt(Vector2 point) const {
    if (lines.empty()) return 0;
    std::size_t line = 0;
    while (line + 1 < lines.size() && point.y < lines[line + 1].top) ++line;
    // The next line's first place is behind this one's last character.
    const int end = line + 1 < lines.size() ? lines[line + 1].start - 1 : visible;
    // A point past a character's middle means the place behind it: with the cursor at 10 and a
    // width of 8, 13 finds this character and 15 the next.
    int character = lines[line].start;
    while (character < end && point.x > characters[character].cursor.x + characters[character].width / 2) ++character;
    return character;
}

} // namespace stage
