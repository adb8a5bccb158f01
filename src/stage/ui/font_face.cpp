#include "stage/ui/font_face.h"
#include "stage/ui/distance_field.h"
#include <algorithm>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H

namespace stage {
namespace {

// Lives as long as the program.
FT_Library library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw Error("FreeType does not start");
        return made;
    }();
    return library;
}

constexpr int pixel = 64; // FreeType counts in parts of a pixel

} // namespace

FontFace::FontFace(BytesView file) : m_file(file.begin(), file.end()) {
    if (FT_New_Memory_Face(library(), m_file.data(), FT_Long(m_file.size()), 0, &m_face))
        throw FormatError("this is no typeface");
    if (!FT_IS_SCALABLE(m_face) || !m_face->units_per_EM) {
        FT_Done_Face(m_face);
        throw FormatError("a typeface of pixels has no other sizes");
    }
}

FontFace::~FontFace() { FT_Done_Face(m_face); }

bool FontFace::has(char32_t character) const { return FT_Get_Char_Index(m_face, character); }

float FontFace::ascent() const { return float(m_face->ascender) / m_face->units_per_EM; }
float FontFace::descent() const { return -float(m_face->descender) / m_face->units_per_EM; }

float FontFace::advance(char32_t character) const {
    FT_Fixed advance = 0;
    FT_Get_Advance(m_face, FT_Get_Char_Index(m_face, character), FT_LOAD_NO_SCALE, &advance);
    return float(advance) / m_face->units_per_EM;
}

GlyphPicture FontFace::draw(char32_t character, int size, FontStyle style, GlyphKind kind) const {
    // Light hinting puts stems and bars onto whole rows of pixels and leaves the letters' widths alone.
    const bool field = kind == GlyphKind::field;
    const auto hinting = (field ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT) | FT_LOAD_NO_BITMAP;
    const int drawnSize = field ? size * finerThanField : size;
    FT_GlyphSlot glyph = m_face->glyph;
    if (FT_Set_Pixel_Sizes(m_face, 0, FT_UInt(drawnSize)) || FT_Load_Char(m_face, character, hinting)) return {};
    // Upwards in whole pixels only, so that the bars stay sharp.
    const int bolder = isBold(style) ? drawnSize * pixel / 24 : 0;
    FT_Outline_EmboldenXY(&glyph->outline, bolder, bolder / pixel * pixel);
    if (isItalic(style)) {
        const FT_Matrix slant{0x10000, 0x366a, 0, 0x10000}; // 12 degrees
        FT_Outline_Transform(&glyph->outline, &slant);
    }
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL)) return {};

    const FT_Bitmap& bitmap = glyph->bitmap;
    const int width = int(bitmap.width), height = int(bitmap.rows);
    GlyphPicture picture{width, height, glyph->bitmap_left, glyph->bitmap_top - height, Bytes(width * height)};
    for (int row = 0; row < height; ++row)
        std::copy_n(bitmap.buffer + (height - 1 - row) * bitmap.pitch, width, &picture.pixels[row * width]);
    return field && width && height ? distanceField(picture, fieldReach(size)) : picture;
}

} // namespace stage
