// Where the characters of a rich text go, and what they look like. A character is a code point, markup included. Of
// several that are one emoji, the first has its picture and the others are markup. All places are units from the pivot
// of the text's rectangle, y up.
#pragma once
#include "stage/core/describe.h"
#include "stage/ui/font.h"
#include <optional>

namespace stage {

// Each is one bit.
enum class RichStyle : std::int32_t {
    bold = 1,
    italic = 2,
    underline = 4,
    lowerCase = 8,
    upperCase = 16,
    smallCaps = 32,
    strikethrough = 64,
    superscript = 128,
    subscript = 256,
    highlight = 512
};
// One for the lines, one for the whole. Justified lines fill the width but for the last of a paragraph, flush ones all.
enum class RichAlign : std::int32_t {
    left = 1,
    center = 2,
    right = 4,
    justified = 8,
    flush = 16,
    centerOfSeen = 32, // what is seen of the letters, not the room that they take
    top = 256,
    middle = 512,
    bottom = 1024,
    baseline = 2048, // of the first line, in the middle
    middleOfSeen = 4096,
    capitals = 8192 // of the first line, in the middle
};
template <class T>
concept RichFlag = std::is_same_v<T, RichStyle> || std::is_same_v<T, RichAlign>;
template <RichFlag T> constexpr T operator|(T a, T b) { return T(int(a) | int(b)); }
template <RichFlag T> constexpr bool has(T all, T one) { return int(all) & int(one); }

// Over what the textures of face and outline are spread.
enum class RichMapping : std::int32_t { character, line, paragraph, matchAspect };
enum class RichOverflow : std::int32_t { overflow, ellipsis, masking, truncate, scrollRect, page, linked };
enum class RichOrder : std::int32_t { normal, reverse };

// Spacings are hundredths of the letters' size.
struct RichTextSettings {
    Asset<FieldFont> font{};
    RichStyle fontStyles{};
    float fontSize = 36;
    // The largest size between these at which the whole text fits. Before that makes the letters smaller, they may
    // become narrower by so many hundredths, and the lines closer by so much.
    bool enableAutoSizing = false;
    float fontSizeMin = 18, fontSizeMax = 72;
    float characterWidthAdjustment = 0, lineSpacingAdjustment = 0;

    bool overrideColorTags = false;
    bool enableVertexGradient = false;
    Color colorGradientTopLeft = Color::white, colorGradientTopRight = Color::white;
    Color colorGradientBottomLeft = Color::white, colorGradientBottomRight = Color::white;
    RichMapping horizontalMapping{}, verticalMapping{};
    float mappingUvLineOffset = 0; // each line begins so much farther into the textures

    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;
    RichAlign alignment = RichAlign::left | RichAlign::top;
    bool enableWordWrapping = true;
    float wordWrappingRatios = 0.4f; // of what justified lines lack: between letters, the rest between words
    RichOverflow overflowMode{};
    std::int32_t pageToDisplay = 1;
    Vector4 margin{}; // left, top, right, bottom

    bool isRightToLeftText = false;   // each line from its right end
    bool richText = true;             // markup, see rich_markup.h
    bool parseCtrlCharacters = true;  // "\n" and "\t", written as two characters
    RichOrder geometrySortingOrder{}; // which of the letters lies on top
    bool enableKerning = true;        // pairs such as "To" stand closer
    bool extraPadding = false;        // letters have as much room as outlines need anyway

    DESCRIBE(RichTextSettings, font, fontStyles, fontSize, enableAutoSizing, fontSizeMin, fontSizeMax,
             characterWidthAdjustment, lineSpacingAdjustment, overrideColorTags, enableVertexGradient,
             colorGradientTopLeft, colorGradientTopRight, colorGradientBottomLeft, colorGradientBottomRight,
             horizontalMapping, verticalMapping, mappingUvLineOffset, characterSpacing, wordSpacing, lineSpacing,
             paragraphSpacing, alignment, enableWordWrapping, wordWrappingRatios, overflowMode, pageToDisplay, margin,
             isRightToLeftText, richText, parseCtrlCharacters, geometrySortingOrder, enableKerning, extraPadding)
};

// How a character is shown.
struct RichLook {
    char32_t character = 0; // itself or another one; 0 for markup
    RichStyle style{};
    float size = 0;    // 0: as large as the rest
    float scale = 1;   // of that
    float raise = 0;   // in parts of what comes out
    float kerning = 0; // the same: how much farther it stands from the one before it on its line
    std::optional<Color> color{};
    int link = -1, sprite = -1; // by number
};

// Without size for blanks, markup and what is cut off.
struct RichCharacter {
    Rect room;              // on its line, of which it takes the whole height
    Rect place, uv;         // of its picture; of a sprite, the place alone
    int line = -1;          // -1: not shown
    bool hasColors = false; // of its own, and lies in the texture for emoji
};
// Under letters, through them or over them.
struct RichBar {
    Rect place;
    int first, last; // its characters; the first one's colour is its own
    bool highlight;  // over the letters, as a marker leaves it
};

struct RichLayout {
    std::vector<RichLook> looks;
    std::vector<RichCharacter> characters; // as many
    std::vector<RichBar> bars;
    std::vector<Rect> lines;
    float fontSize = 0;
    Vector2 size; // of the whole text
    int end = 0;  // the first character that is cut off
    int pages = 1;

    // The character at a point, or -1.
    int characterAt(Vector2 point) const;
};

// The smallest one around both; an empty one does not count.
Rect joined(const Rect& a, const Rect& b);

RichLayout layOut(std::vector<RichLook> looks, const RichTextSettings& settings, const Rect& rect);
// The size alone, with margins. At width 0 nothing is wrapped.
Vector2 measure(std::vector<RichLook> looks, const RichTextSettings& settings, float width);

} // namespace stage
