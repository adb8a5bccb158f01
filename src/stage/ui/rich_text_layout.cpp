/*
 * Breaks looks into lines, fits them into a room and gives each character its place. For layOut, a
 * RichTypesetter first sets the lines at one font size or searches for the best, then cut drops
 * what has no room, and placed requests the glyphs and works out places, bars and line bounds. The
 * steps share the looks, the lines, the font size and the squeezing, so they must run in this
 * order, and placed comes last because it gives the looks away. For measure, setting the lines is
 * enough. Heights grow upwards, and lines go down from the top.
 */
#include "stage/ui/rich_text_layout.h"
#include "stage/ui/line_breaks.h"

namespace stage {
namespace {

// Who has made room for exactly this text must not be refused by a rounding error.
constexpr float tolerance = 0.01f;
// Keeps sizes from tags and settings within bounds, also after they are multiplied by a scale.
constexpr float largestSize = 10000;
constexpr float capital = 0.7f; // how high one is, of the letters' size

class RichTypesetter {
public:
    RichTypesetter(std::vector<RichLook> looks, const RichTextSettings& settings)
        : m_looks(std::move(looks))
        , m_settings(settings)
        , m_font(*settings.font) {
        // Kerning reads the characters that joining may have replaced, so joining comes first.
        joinEmoji();
        if (settings.enableKerning && !settings.isRightToLeftText) kern(); // pairs are none the other way round
    }

    // Lines in a room; at a width of 0 nothing is wrapped.
    void set(float fontSize, float width);
    void setBest(Vector2 room);
    void cut(Vector2 room);
    Vector2 size() const {
        return sizeOf(m_lines, [this](const Line& line) { return toNext(line); });
    }
    RichLayout placed(const Rect& room);

private:
    struct Line {
        // Indexes into the looks; end is the one behind the last.
        std::size_t start, end;
        float width;
        float ascent, descent;
        std::size_t first; // that is shown
        float height() const { return ascent + descent; }
    };

    // Blanked characters and line breaks take no room and get no place, but keep their index.
    bool shown(std::size_t i) const { return m_looks[i].character >= U' ' || m_looks[i].character == U'\t'; }
    // Letters that must be closer than that become so.
    float narrowed() const { return 1 - m_squeezed * clamp(m_settings.characterWidthAdjustment, 0, 50) / 100; }
    // A size of its own comes before that of the text, and the scale applies to either: 20 at
    // 150%, raised with 0.6, gives 20 * 1.5 * 0.6 = 18.
    float sizeAt(std::size_t i) const {
        const RichLook& look = m_looks[i];
        return clamp((look.size > 0 ? look.size : m_fontSize) * look.scale, 0, largestSize);
    }
    // Two bits remain, hence the four lists by style in requestGlyphs.
    FontStyle styleAt(std::size_t i) const { return FontStyle(int(m_looks[i].style) & 3); }
    void joinEmoji();
    void kern();
    // How wide it is, and how much farther it stands from the one before.
    float advance(std::size_t i) const;
    float gap(std::size_t i) const;
    // The first shown letter of a line has no neighbour to be kerned with.
    float step(const Line& line, std::size_t i) const { return advance(i) + (i == line.first ? 0 : gap(i)); }
    float toNext(const Line& line) const;
    Line lineOf(std::size_t start, std::size_t end, float width) const;

    bool fits(float fontSize, Vector2 room);
    void cutAfter(std::size_t line, std::size_t end);
    void endWithDots(float width);
    bool requestGlyphs() const;
    const Glyph* glyphAt(std::size_t i) const;
    float lacking(const Line& line, float width) const;
    void place(std::size_t number, float top, const Rect& room, RichLayout& layout) const;
    void addBars(const Line& line, RichLayout& layout) const;

    std::vector<RichLook> m_looks;
    const RichTextSettings& m_settings;
    FieldFont& m_font;

    float m_fontSize = 0;
    float m_squeezed = 0; // 1: letters and lines are as close as they may be
    std::vector<Line> m_lines;
    bool m_wordBroken = false; // one that is wider than the text
    // m_end is the index of the first character that has no more room, or the number of all. A
    // linked text goes on from there.
    int m_end = 0, m_pages = 1;
};

// ---- Letters that belong together

void RichTypesetter::joinEmoji() {
    std::u32string text;
    for (const RichLook& look : m_looks) text += look.character;
    // Most texts have nothing to join and are left as they are.
    if (std::ranges::none_of(text, canJoin)) return;
    text = m_font.joined(text);
    // This relies on joined keeping one character for each index, since the looks are addressed by
    // it. Blanked characters are in the text for the same reason.
    for (std::size_t i = 0; i < text.size(); ++i) m_looks[i].character = text[i];
}

// Those of one look.
void RichTypesetter::kern() {
    std::u32string text;
    // Only shown characters are handed over, so two letters with a tag between them are still a
    // pair. A sprite counts as a space.
    for (std::size_t i = 0; i < m_looks.size(); ++i)
        if (shown(i)) text += m_looks[i].sprite < 0 ? m_looks[i].character : U' ';
    const std::vector<float> kerning = m_font.kerning(text);
    const RichLook* before = nullptr;
    auto next = kerning.begin();
    for (std::size_t i = 0; i < m_looks.size(); ++i) {
        if (!shown(i)) continue;
        RichLook& look = m_looks[i];
        const bool alike = before && before->size == look.size && before->scale == look.scale;
        // There is one value for each shown character, the distance from the one before. The first
        // has none before it, and letters of different size or scale get 0.
        look.kerning = alike ? *next : 0;
        before = &look;
        ++next;
    }
}

// ---- Lines

float RichTypesetter::advance(std::size_t i) const {
    if (!shown(i)) return 0;
    const RichLook& look = m_looks[i];
    const float size = sizeAt(i);
    if (look.sprite >= 0) return size;
    const float width = look.character == U'\t' ? 4 * m_font.advance(U' ', FontStyle::normal)
                                                : m_font.advance(look.character, styleAt(i));
    // Spacings are hundredths of the letter's size and are not narrowed: at size 20, a width of
    // 0.5 and a spacing of 10 give 20 * (0.5 + 0.1) = 12.
    const float spacing = m_settings.characterSpacing + (isBlank(look.character) ? m_settings.wordSpacing : 0);
    return size * (width * narrowed() + spacing / 100);
}
float RichTypesetter::gap(std::size_t i) const { return sizeAt(i) * m_looks[i].kerning * narrowed(); }

RichTypesetter::Line RichTypesetter::lineOf(std::size_t start, std::size_t end, float width) const {
    float largest = 0;
    std::size_t first = end;
    for (std::size_t i = start; i < end; ++i) {
        if (!shown(i)) continue;
        largest = std::max(largest, sizeAt(i));
        first = std::min(first, i);
    }
    // An empty line is as high as one in the text's own size.
    if (largest == 0) largest = m_fontSize;
    return {start, end, width, m_font.ascent() * largest, m_font.descent() * largest, first};
}

// The distance from this line's top to the next one's. Spacings are hundredths of the font size:
// at 20, with a height of 24, a line spacing of 10 and a paragraph spacing of 50, it is 26 within
// a paragraph and 36 after a line break. It doesn't go below 0, so no line rises above the one
// before.
float RichTypesetter::toNext(const Line& line) const {
    const bool endsParagraph = line.end > line.start && m_looks[line.end - 1].character == U'\n';
    const float closer = m_squeezed * std::min(m_settings.lineSpacingAdjustment, 0.f);
    const float spacing = m_settings.lineSpacing + closer + (endsParagraph ? m_settings.paragraphSpacing : 0);
    return std::max(line.height() + spacing / 100 * m_fontSize, 0.f);
}

void RichTypesetter::set(float fontSize, float width) {
    // Must be set before the lines are broken, because advance and gap work with it.
    m_fontSize = clamp(fontSize, 0, largestSize);
    m_lines.clear();
    m_wordBroken = breakLines(
        m_looks.size(), [&](std::size_t i) { return m_looks[i].character; },
        [&](std::size_t i, bool first) { return advance(i) + (first ? 0 : gap(i)); },
        width > 0 ? width + tolerance : infinity, m_settings.enableWordWrapping,
        [&](std::size_t start, std::size_t end, float seen) { m_lines.push_back(lineOf(start, end, seen)); });
    // Until cut says otherwise, everything is shown.
    m_end = int(m_looks.size());
}

bool RichTypesetter::fits(float fontSize, Vector2 room) {
    const bool canSqueeze = m_settings.characterWidthAdjustment > 0 || m_settings.lineSpacingAdjustment < 0;
    // Tries the normal spacing first, then the closest one if the settings allow any. Each try
    // leaves its lines in m_lines.
    for (m_squeezed = 0; m_squeezed <= float(canSqueeze); ++m_squeezed) {
        set(fontSize, room.x);
        const Vector2 taken = size();
        if (!m_wordBroken && taken.x <= room.x + tolerance && taken.y <= room.y + tolerance) return true;
    }
    // The loop has counted one too far. The value has to be that of the last try, since the widths
    // in m_lines were worked out with it.
    m_squeezed = float(canSqueeze);
    return false;
}

// Halves the range until it is at most 0.25 wide: from 10 to 72 that takes 8 tries after the
// first. low is the largest size known to fit, or the smallest allowed; a maximum below the
// minimum counts as the minimum.
void RichTypesetter::setBest(Vector2 room) {
    float low = clamp(m_settings.fontSizeMin, 1, largestSize), high = clamp(m_settings.fontSizeMax, low, largestSize);
    if (fits(high, room)) return;
    constexpr float exact = 0.25f;
    while (high - low > exact) {
        const float middle = (low + high) / 2;
        (fits(middle, room) ? low : high) = middle;
    }
    // The last try may have been a size that was too large, so the lines are set once more. If
    // even the smallest does not fit, its lines stay and cut deals with the rest.
    fits(low, room);
}

// ---- What is not shown

void RichTypesetter::cut(Vector2 room) {
    const RichOverflow mode = m_settings.overflowMode;
    const bool pages = mode == RichOverflow::page;
    if (!pages && mode != RichOverflow::ellipsis && mode != RichOverflow::truncate && mode != RichOverflow::linked)
        return;
    std::vector<std::size_t> pageStarts{0};
    float used = 0;
    for (std::size_t line = 0; line < m_lines.size(); ++line) {
        // Only the line's own height has to fit, not the spacing behind it.
        if (used + m_lines[line].height() > room.y + tolerance) {
            if (!pages) {
                // The line goes with all that follow. If it is the first, nothing is shown and
                // m_end is 0.
                cutAfter(line, m_lines[line].start);
                break;
            }
            // A line higher than the room gets a page to itself, and no empty page arises before
            // it. In a room of 50, five lines of 20 start pages at 0, 2 and 4.
            if (line > pageStarts.back()) pageStarts.push_back(line);
            used = 0;
        }
        used += toNext(m_lines[line]);
        // A page is divided by height alone. In the other modes a line can be too wide when
        // nothing is wrapped.
        if (pages || m_lines[line].width <= room.x + tolerance) continue;
        std::size_t end = m_lines[line].start;
        // Stops at the first character that crosses the edge: with letters of 30 in a room of 100
        // the sum reaches 120 at the fourth, so three stay.
        for (float x = 0; end < m_lines[line].end; ++end) {
            x += step(m_lines[line], end);
            if (x > room.x + tolerance) break;
        }
        // Later lines go too, even if they had room, because what is shown has a single end.
        cutAfter(line + 1, end);
        break;
    }
    if (pages) {
        m_pages = int(pageStarts.size());
        // The number of lines closes the last page, so each page reaches from its own start to the
        // next one.
        pageStarts.push_back(m_lines.size());
        const int page = clamp(m_settings.pageToDisplay, 1, m_pages);
        m_lines = {m_lines.begin() + std::ptrdiff_t(pageStarts[page - 1]),
                   m_lines.begin() + std::ptrdiff_t(pageStarts[page])};
        m_end = m_lines.empty() ? 0 : int(m_lines.back().end);
    }
    // Without anything cut off there are no dots. It also means that there is at least one
    // character for them to replace.
    if (mode == RichOverflow::ellipsis && m_end < int(m_looks.size())) endWithDots(room.x);
}

// Of so many lines, the last one up to a character.
void RichTypesetter::cutAfter(std::size_t lines, std::size_t end) {
    m_end = int(end);
    m_lines.resize(lines);
    if (m_lines.empty()) return;
    Line& last = m_lines.back();
    // When whole lines were dropped, the last one ends here anyway and keeps its width.
    if (end >= last.end) return;
    last.end = end;
    last.width = 0;
    for (std::size_t i = last.start; i < end; ++i) last.width += step(last, i);
}

// They stand for the first character that has gone, and look like the letter before.
void RichTypesetter::endWithDots(float width) {
    if (m_lines.empty()) return;
    Line& last = m_lines.back();
    std::size_t at = std::min(last.end, m_looks.size() - 1);
    float x = 0;
    for (std::size_t i = last.start; i < at; ++i) x += step(last, i);
    // Tries the dots at this index, overwriting the look there but not adding one, so all indexes
    // stay valid. At the start of the line they are accepted even if they are too wide.
    const auto fit = [&] {
        if (at > last.start) m_looks[at] = m_looks[at - 1];
        m_looks[at].character = U'…';
        m_looks[at].sprite = -1;
        m_looks[at].kerning = 0;
        return at == last.start || x + advance(at) <= width + tolerance;
    };
    while ((at > last.start && isBlank(m_looks[at - 1].character)) || !fit()) x -= step(last, --at);
    // With letters and dots of 10 each and a width of 100, ten letters leave no room for the dots;
    // they step back once and stand after nine. m_end is then 9, since the dots show no character
    // of the text.
    last.end = at + 1;
    last.width = x + advance(at);
    m_end = int(at);
}

// ---- Places

// False when some letters have left the font's texture again.
bool RichTypesetter::requestGlyphs() const {
    std::u32string characters[4], emoji; // by style
    // Works on the lines that are left after cut, so hidden text takes no room in the font's
    // texture.
    for (const Line& line : m_lines)
        for (std::size_t i = line.start; i < line.end; ++i) {
            const char32_t character = m_looks[i].character;
            if (!shown(i) || m_looks[i].sprite >= 0) continue;
            (m_font.hasColors(character) ? emoji : characters[int(styleAt(i))]) += character;
        }
    bool complete = emoji.empty() || m_font.emoji->request(emoji, FieldFont::emojiSize);
    // Each style is requested even if one before it has failed, so that a second call finds as
    // much as possible already there.
    for (int style = 0; style < 4; ++style)
        complete &= m_font.request(characters[style], FieldFont::drawnSize, FontStyle(style));
    return complete;
}

// Asks with the sizes that requestGlyphs has used, first the font and then its emoji. If neither
// has the character, it is null: the character keeps its room but has no picture.
const Glyph* RichTypesetter::glyphAt(std::size_t i) const {
    const Glyph* const letter = m_font.glyph(m_looks[i].character, FieldFont::drawnSize, styleAt(i));
    return letter ? letter : m_font.emoji->glyph(m_looks[i].character, FieldFont::emojiSize);
}

// Along one axis.
std::pair<float, float> seenEdges(std::span<const RichCharacter> characters, float Rect::* start,
                                  float Rect::* length) {
    // If nothing has a width, low stays above high, which is how callers see that there is nothing
    // to move.
    float low = infinity, high = -infinity;
    for (const RichCharacter& character : characters) {
        const Rect& place = character.place;
        if (!(place.width > 0)) continue;
        low = std::min(low, place.*start);
        high = std::max(high, place.*start + place.*length);
    }
    return {low, high};
}

// The room moves along with the picture, so that clicks still meet the letter.
void move(std::span<RichCharacter> characters, Vector2 by) {
    for (RichCharacter& character : characters)
        for (Rect* const rect : {&character.room, &character.place}) {
            rect->x += by.x;
            rect->y += by.y;
        }
}

// What lies beyond the room.
void cutOff(Rect& place, Rect& uv, const Rect& room) {
    if (!(place.width > 0 && place.height > 0)) return;
    // The second maximum keeps the size from becoming negative when the place lies wholly outside;
    // it is then 0.
    const Vector2 min = stage::max(place.min(), room.min()), max = stage::max(min, stage::min(place.max(), room.max()));
    // The texture is cut in the same proportion: of a letter from 90 to 110 in a room that ends at
    // 100, half stays, and uv from 0.2 to 0.3 becomes 0.2 to 0.25.
    const auto part = [&](Vector2 point) { return (point - place.min()) / place.size() * uv.size() + uv.min(); };
    const Vector2 size = max - min, uvMin = part(min), uvSize = part(max) - uvMin;
    uv = {uvMin.x, uvMin.y, uvSize.x, uvSize.y};
    place = {min.x, min.y, size.x, size.y};
}

// What a line needs to fill the width.
float RichTypesetter::lacking(const Line& line, float width) const {
    // The last line of a paragraph isn't stretched when justified, but it is when flush. A line
    // that is already too wide lacks nothing.
    const bool last = line.end == m_looks.size() || (line.end > 0 && m_looks[line.end - 1].character == U'\n');
    const bool fills =
        has(m_settings.alignment, RichAlign::flush) || (has(m_settings.alignment, RichAlign::justified) && !last);
    return fills ? std::max(width - line.width, 0.f) : 0;
}

void RichTypesetter::place(std::size_t number, float top, const Rect& room, RichLayout& layout) const {
    const Line& line = m_lines[number];
    std::size_t end = line.end;
    while (end > line.start && (!shown(end - 1) || isBlank(m_looks[end - 1].character))) --end;
    // Starts at -1 because there is one gap fewer than letters.
    int letters = -1, blanks = 0; // gaps between letters
    for (std::size_t i = line.start; i < end; ++i) {
        letters += shown(i);
        blanks += shown(i) && isBlank(m_looks[i].character);
    }
    const float lacks = lacking(line, room.width);
    // The ratio is the part that goes between all letters; the rest goes to the blanks. With 30
    // lacking, a ratio of 0.4, 10 gaps and 2 blanks, each gap grows by 1.2 and each blank by 9
    // more. Without blanks the letters take it all.
    const float betweenLetters = lacks * (blanks ? clamp(m_settings.wordWrappingRatios, 0, 1) : 1);
    const float atLetter = letters > 0 ? betweenLetters / float(letters) : 0;
    const float atBlank = blanks ? (lacks - betweenLetters) / float(blanks) : 0;
    // A single letter has no gap to widen, so the line keeps its width and is aligned like any
    // other.
    const float width = line.width + (letters > 0 ? lacks : 0);

    const RichAlign align = m_settings.alignment;
    // The share of the free width that lies on the left: 0.5 in the centre, 1 on the right,
    // otherwise 0.
    const float part = has(align, RichAlign::center | RichAlign::centerOfSeen) ? 0.5f : has(align, RichAlign::right);
    const float left = room.x + (room.width - width) * part;
    float x = 0;
    for (std::size_t i = line.start; i < line.end; ++i) {
        RichCharacter& character = layout.characters[i];
        const RichLook& look = m_looks[i];
        if (!shown(i)) continue;
        if (i != line.first) x += gap(i);
        const float own = advance(i), size = sizeAt(i);
        // From right to left the positions are mirrored within the line: in a width of 100, a
        // first letter of 10 starts at 90.
        const float start = left + (m_settings.isRightToLeftText ? width - x - own : x);
        // The size already has the smaller scale of raised letters: in a text of 20 it is 12, and
        // 0.55 of that lifts them by 6.6.
        const float baseline = top - line.ascent + look.raise * size;
        character.line = int(number);
        // As high as the line, not the letter, so a click above a small letter still meets it.
        character.room = {start, top - line.height(), own, line.height()};
        if (look.sprite >= 0) {
            // Centred on the capitals: the square reaches from 0.15 of its size below the base
            // line to 0.85 above, so its middle is at 0.35, half of a capital.
            character.place = {start, baseline + (capital - 1) / 2 * size, size, size};
        } else if (const Glyph* glyph = glyphAt(i)) {
            const Rect& place = glyph->place;
            // Places in the font hold for the size at which it was drawn, which differs between
            // letters and emoji.
            const float scale = size / (glyph->hasColors ? FieldFont::emojiSize : FieldFont::drawnSize);
            character.hasColors = glyph->hasColors;
            character.uv = glyph->uv;
            character.place = {start + place.x * scale, baseline + place.y * scale, place.width * scale,
                               place.height * scale};
        }
        x += own + (i < end ? atLetter + (isBlank(look.character) ? atBlank : 0) : 0);
    }
    // Centres what can be seen instead of the advances, which also count the empty space beside
    // the letters.
    if (has(align, RichAlign::centerOfSeen)) {
        const auto characters = std::span(layout.characters).subspan(line.start, line.end - line.start);
        const auto [low, high] = seenEdges(characters, &Rect::x, &Rect::width);
        if (low < high) move(characters, {room.center().x - (low + high) / 2, 0});
    }
}

// One for letters side by side.
void RichTypesetter::addBars(const Line& line, RichLayout& layout) const {
    struct Kind {
        RichStyle style;
        float low, high; // from the base line, in parts of the size
    };
    const Kind kinds[] = {{RichStyle::underline, -0.14f, -0.08f},
                          {RichStyle::strikethrough, 0.24f, 0.3f},
                          {RichStyle::highlight, -m_font.descent(), m_font.ascent()}};
    for (const Kind& kind : kinds) {
        // Starts anew for each line and kind, so no bar crosses a line end. Characters that are
        // not shown are skipped and do not break one.
        bool goesOn = false;
        for (std::size_t i = line.start; i < line.end; ++i) {
            if (!shown(i)) continue;
            const bool wanted = has(m_looks[i].style, kind.style);
            const Rect& room = layout.characters[i].room;
            // The base line lies at the line's descent above its lower edge. At size 20 an
            // underline reaches from 2.8 to 1.6 below it.
            const float size = sizeAt(i), low = room.y + line.descent + kind.low * size;
            const Rect own{room.x, low, room.width, (kind.high - kind.low) * size};
            if (wanted && !goesOn) layout.bars.push_back({own, int(i), int(i), kind.style == RichStyle::highlight});
            // The bar grows to enclose each letter's own piece, so it gets thicker where larger
            // letters join in, and it works in either direction of writing.
            if (wanted) layout.bars.back().place = joined(layout.bars.back().place, own);
            if (wanted) layout.bars.back().last = int(i);
            goesOn = wanted;
        }
    }
}

RichLayout RichTypesetter::placed(const Rect& room) {
    // The second request brings back letters that were pushed out during the first. Both come
    // before any place is worked out, because a glyph's uv is read there.
    if (!requestGlyphs()) requestGlyphs();
    RichLayout layout;
    layout.characters.resize(m_looks.size());
    layout.fontSize = m_fontSize;
    layout.size = size();
    layout.end = m_end;
    layout.pages = m_pages;

    const RichAlign align = m_settings.alignment;
    const float middle = room.center().y, firstAscent = m_lines.empty() ? 0 : m_lines.front().ascent;
    // Of the alignments below, a later one wins; without any, the text starts at the top.
    float top = room.max().y;
    if (has(align, RichAlign::middle | RichAlign::middleOfSeen)) top = middle + layout.size.y / 2;
    if (has(align, RichAlign::bottom)) top = room.y + layout.size.y;
    // The first line's base line then lies in the middle of the room.
    if (has(align, RichAlign::baseline)) top = middle + firstAscent;
    // The base line goes half a capital below the middle: at size 20 a capital is 14 high and
    // starts 7 below.
    if (has(align, RichAlign::capitals)) top = middle + firstAscent - capital * m_fontSize / 2;

    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        place(i, top, room, layout);
        top -= toNext(m_lines[i]);
    }
    // Needs the places of all lines, so it comes after them; line bounds and bars come later
    // still, since they are read from the rooms moved here.
    if (has(align, RichAlign::middleOfSeen)) {
        const auto [low, high] = seenEdges(layout.characters, &Rect::y, &Rect::height);
        if (low < high) move(layout.characters, {0, middle - (low + high) / 2});
    }
    layout.lines.resize(m_lines.size());
    // Characters that were cut off or are not shown belong to no line and are left out.
    for (const RichCharacter& character : layout.characters)
        if (character.line >= 0) layout.lines[character.line] = joined(layout.lines[character.line], character.room);
    for (const Line& line : m_lines) addBars(line, layout);
    if (m_settings.overflowMode == RichOverflow::masking) {
        // Bars show a single point of the texture, so there is no uv of theirs to cut, and this
        // one is thrown away.
        Rect plain;
        for (RichCharacter& character : layout.characters) cutOff(character.place, character.uv, room);
        for (RichBar& bar : layout.bars) cutOff(bar.place, plain, room);
    }
    // From here on the typesetter has no looks left, so this has to be the last step.
    layout.looks = std::move(m_looks);
    return layout;
}

// A layout in the room that is left between the margins.
Rect roomIn(const Rect& rect, const Vector4& margin) {
    // The margin's x, y, z and w are left, top, right and bottom.
    return {rect.x + margin.x, rect.y + margin.w, rect.width - margin.x - margin.z, rect.height - margin.y - margin.w};
}

} // namespace

Rect joined(const Rect& a, const Rect& b) {
    // An empty first rectangle counts as none yet, so bounds can be gathered from a default one
    // without taking in the origin.
    if (a == Rect()) return b;
    const Vector2 min = stage::min(a.min(), b.min()), size = stage::max(a.max(), b.max()) - min;
    return {min.x, min.y, size.x, size.y};
}

RichLayout layOut(std::vector<RichLook> looks, const RichTextSettings& settings, const Rect& rect) {
    const Rect room = roomIn(rect, settings.margin);
    RichTypesetter typesetter(std::move(looks), settings);
    if (settings.enableAutoSizing)
        typesetter.setBest(room.size());
    else
        typesetter.set(settings.fontSize, room.width);
    typesetter.cut(room.size());
    return typesetter.placed(room);
}

Vector2 measure(std::vector<RichLook> looks, const RichTextSettings& settings, float width) {
    const Vector2 margins{settings.margin.x + settings.margin.z, settings.margin.y + settings.margin.w};
    RichTypesetter typesetter(std::move(looks), settings);
    // At least 1 has to remain when the margins take up the whole width, since 0 would switch
    // wrapping off.
    typesetter.set(settings.fontSize, width > 0 ? std::max(width - margins.x, 1.f) : 0);
    return typesetter.size() + margins;
}

int RichLayout::characterAt(Vector2 point) const {
    const auto at = std::find_if(characters.begin(), characters.end(),
                                 [&](const RichCharacter& character) { return character.room.contains(point); });
    // The index is also that in the looks and in the text; -1 if no character's room has the
    // point.
    return at == characters.end() ? -1 : int(at - characters.begin());
}

} // namespace stage
