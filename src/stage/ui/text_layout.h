// Where the characters of a text go. A character is a code point, markup included: text, records and pictures share its
// index. Of several that are one emoji, the first has its picture and the others are nothing. All places are whole
// pixels from the pivot of the text's rectangle, y up.
#pragma once
#include "stage/core/describe.h"
#include "stage/ui/font.h"
#include <optional>

namespace stage {

// By rows from the upper left.
enum class TextAnchor : std::int32_t {
    upperLeft,
    upperCenter,
    upperRight,
    middleLeft,
    middleCenter,
    middleRight,
    lowerLeft,
    lowerCenter,
    lowerRight
};
enum class HorizontalWrap : std::int32_t { wrap, overflow };
enum class VerticalWrap : std::int32_t { truncate, overflow };

struct TextSettings {
    Asset<Font> font;
    std::int32_t size = 14;
    FontStyle style = FontStyle::normal;
    TextAnchor anchor = TextAnchor::upperLeft;
    HorizontalWrap horizontal = HorizontalWrap::wrap;
    VerticalWrap vertical = VerticalWrap::truncate;
    float lineSpacing = 1;
    bool alignByGeometry = false; // by what is seen of the letters, not by the room that they take
    // The largest size between these at which the whole text fits.
    bool bestFit = false;
    std::int32_t minSize = 10, maxSize = 40;
    // <b>, <i>, <size=20>, <color=#RRGGBBAA> or <color=red>, each until its </b>.
    bool markup = true;
    bool inColumns = false; // an effect sets its lines beside each other: none is too low

    bool operator==(const TextSettings&) const = default;
    DESCRIBE(TextSettings, font, size, style, anchor, horizontal, vertical, lineSpacing, alignByGeometry, bestFit,
             minSize, maxSize, markup, inColumns)
};

struct TextCharacter {
    Vector2 cursor; // the upper left corner of its room
    float width = 0;
};
struct TextLine {
    int start = 0;  // its first character
    int height = 0; // without the space to the next line
    float top = 0;
};
// Without size for blanks, markup and what is cut off.
struct TextPicture {
    Rect place, uv;
    std::optional<Color> color; // from markup
    bool hasColors = false;     // of its own: the text's fades it, but does not tint it
};

struct TextLayout {
    std::vector<TextCharacter> characters; // one more than the text has: the end
    std::vector<TextLine> lines;           // those that are not cut off
    std::vector<TextPicture> pictures;
    int visible = 0;  // characters before what is cut off
    int fontSize = 0; // in units, after best fit
    Vector2 size;     // of the whole text

    // Which character a point belongs to, or the one before which the cursor stands there.
    int characterAt(Vector2 point) const;
    int lineOf(int character) const;
};

std::u32string codePoints(std::string_view text);

// In a rectangle in units, of which each has so many pixels.
TextLayout layOut(std::u32string_view text, const TextSettings& settings, const Rect& rect, float pixelsPerUnit = 1);
// The size alone, in pixels. At width 0 nothing is wrapped.
Vector2 measure(std::u32string_view text, const TextSettings& settings, float width, float pixelsPerUnit = 1);

} // namespace stage
