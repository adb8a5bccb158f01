// A typeface as its file gives it. The one place that knows FreeType.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/maths.h"
#include "stage/core/ref.h"

struct FT_FaceRec_;

namespace stage {

enum class FontStyle : std::int32_t { normal, bold, italic, boldAndItalic };
constexpr bool isBold(FontStyle style) { return int(style) & 1; }
constexpr bool isItalic(FontStyle style) { return int(style) & 2; }

// A character as it is seen, or as a distance field: from 0 to 1 through 0.5 at its edge, over as many pixels as the
// field reaches to both sides of it: an eighth of the letter's size. That stays sharp at any size, and can be drawn
// bolder or with a rim.
enum class GlyphKind { shape, field };
constexpr float fieldReach(int size) { return float(size) / 8; }

// A character in pixels of grey. Row 0 is the bottom row.
struct GlyphPicture {
    int width = 0, height = 0;
    int left = 0, bottom = 0; // from the cursor on the base line
    Bytes pixels;
};

class FontFace : public SharedAsset {
public:
    // What is no typeface is a format error.
    explicit FontFace(BytesView file);
    ~FontFace() override;

    bool has(char32_t character) const;
    // As parts of the font's size.
    float ascent() const;
    float descent() const; // below the base line, above 0
    float advance(char32_t character) const;

    // Bold and slanted letters are made from the plain ones.
    GlyphPicture draw(char32_t character, int size, FontStyle style, GlyphKind kind = GlyphKind::shape) const;

private:
    const Bytes m_file;
    FT_FaceRec_* m_face = nullptr;
};

} // namespace stage
