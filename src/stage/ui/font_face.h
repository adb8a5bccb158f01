// A typeface as its file gives it. The one place that knows FreeType and HarfBuzz.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include "stage/graphics/formats.h"
#include <string>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace stage {

enum class FontStyle : std::int32_t { normal, bold, italic, boldAndItalic };
constexpr bool isBold(FontStyle style) { return int(style) & 1; }
constexpr bool isItalic(FontStyle style) { return int(style) & 2; }

// A character as it is seen, or as a distance field: from 0 to 1 through 0.5 at its edge, over as many pixels as the
// field reaches to both sides of it: an eighth of the letter's size. That stays sharp at any size, and can be drawn
// bolder or with a rim.
enum class GlyphKind { shape, field };
constexpr float fieldReach(int size) { return float(size) / 8; }

// A character in pixels of grey, or in colours of its own. Row 0 is the bottom row.
struct GlyphPicture {
    int width = 0, height = 0;
    int left = 0, bottom = 0; // from the cursor on the base line
    Bytes pixels;
    std::vector<ByteColor> colors{};
};

// Emoji are often written with several characters, as a family or a flag. What they show together has no character: it
// is named by a number behind them all.
constexpr char32_t firstJoined = 0x110000;
constexpr bool canJoin(char32_t character) {
    return character == U'\u200d' || character == U'\u20e3' || character == U'\ufe0f' || character > 0x1f1e5;
}

class FontFace : public SharedAsset {
public:
    // What is no typeface is a format error.
    explicit FontFace(BytesView file);
    ~FontFace() override;

    bool has(char32_t character) const;
    // Its characters are pictures, and have no more pixels than at this size.
    bool hasColors() const { return m_pictureSize; }
    int largestSize() const { return m_pictureSize; }
    // As parts of the font's size.
    float ascent() const { return m_ascent; }
    float descent() const { return m_descent; } // below the base line, above 0
    float advance(char32_t character) const;
    // By how much each character stands farther from the one before it than their advance says.
    std::vector<float> kerning(std::u32string_view text) const;
    // The first of several characters that have one picture stands for it, and the others are 0.
    std::u32string joined(std::u32string_view text) const;

    // Bold and slanted letters are made from the plain ones.
    GlyphPicture draw(char32_t character, int size, FontStyle style, GlyphKind kind = GlyphKind::shape) const;

private:
    unsigned glyphOf(char32_t character) const;
    GlyphPicture drawColors(char32_t character, int size) const;

    const Bytes m_file;
    FT_FaceRec_* m_face = nullptr;
    hb_font_t* m_shaper = nullptr;
    float m_unitsPerSize = 1; // in which its widths are told
    float m_ascent = 0, m_descent = 0;
    int m_pictureSize = 0; // in which its file has them; 0: it has outlines
};

} // namespace stage
