/*
 * Opens a typeface from bytes in memory, measures and shapes text with it and draws single
 * characters into pictures. The constructor settles whether the face has outlines or colour
 * pictures of one size, and m_pictureSize carries that choice into drawing and glyph lookup.
 * FreeType finds and draws glyphs while HarfBuzz gives widths, kerning and joins, and both read
 * from m_file. Numbers that joined() hands out come back through glyphOf(). Drawing overwrites the
 * face's one glyph slot even in const methods, so a face can draw only one character at a time.
 */
#include "stage/ui/font_face.h"
#include "stage/ui/distance_field.h"
#include <algorithm>
#include <ft2build.h>
#include <harfbuzz/hb.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace stage {
namespace {

// Lives as long as the program.
FT_Library library() {
    // A throw leaves the static unset, so the next call tries to start FreeType again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw Error("FreeType does not start");
        return made;
    }();
    return library;
}

constexpr int pixel = 64; // FreeType counts in parts of a pixel

// What a text becomes in a typeface: glyphs, each with the first of its characters.
class ShapedText {
public:
    // HarfBuzz numbers each character by its index in the text, and that index comes back as the
    // glyph's cluster. Several characters may end in one glyph, or one in several.
    ShapedText(hb_font_t* font, std::u32string_view text, std::span<const hb_feature_t> features)
        : m_buffer(hb_buffer_create()) {
        const auto* const characters = reinterpret_cast<const std::uint32_t*>(text.data());
        hb_buffer_add_utf32(m_buffer, characters, int(text.size()), 0, int(text.size()));
        hb_buffer_set_direction(m_buffer, HB_DIRECTION_LTR);
        hb_buffer_set_script(m_buffer, HB_SCRIPT_LATIN);
        hb_buffer_set_flags(m_buffer, HB_BUFFER_FLAG_REMOVE_DEFAULT_IGNORABLES);
        hb_shape(font, m_buffer, features.data(), unsigned(features.size()));
        unsigned count = 0;
        const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(m_buffer, &count);
        // Both spans run in parallel and point into the buffer, so they are read after shaping and
        // last only as long as this object. A copy would destroy the buffer twice.
        glyphs = {infos, count};
        places = {hb_buffer_get_glyph_positions(m_buffer, nullptr), count};
    }
    ShapedText(const ShapedText&) = delete;
    ~ShapedText() { hb_buffer_destroy(m_buffer); }

    std::span<const hb_glyph_info_t> glyphs;
    std::span<const hb_glyph_position_t> places;

private:
    hb_buffer_t* const m_buffer;
};

} // namespace

FontFace::FontFace(BytesView file) : m_file(file.begin(), file.end()) {
    // FreeType does not copy the bytes: m_file must stay unchanged for as long as the face is
    // open.
    if (FT_New_Memory_Face(library(), m_file.data(), FT_Long(m_file.size()), 0, &m_face))
        throw FormatError("this is no typeface");
    if (FT_IS_SCALABLE(m_face) && m_face->units_per_EM) {
        m_ascent = float(m_face->ascender) / m_face->units_per_EM;
        // FreeType counts the descender upwards from the base line, mostly below 0, hence the
        // minus.
        m_descent = -float(m_face->descender) / m_face->units_per_EM;
    } else if (FT_HAS_COLOR(m_face) && !FT_Select_Size(m_face, 0) && m_face->size->metrics.y_ppem) {
        // A face of pictures measures in 64ths of a pixel at its own size: with a y_ppem of 109,
        // an ascender of 6464 is 101 pixels, or about 0.93 of the size.
        const FT_Size_Metrics& metrics = m_face->size->metrics;
        m_pictureSize = metrics.y_ppem;
        m_ascent = float(metrics.ascender) / float(pixel * m_pictureSize);
        m_descent = -float(metrics.descender) / float(pixel * m_pictureSize);
    } else {
        // The destructor does not run when a constructor throws, so the face is closed here.
        FT_Done_Face(m_face);
        throw FormatError("a typeface of pixels has no other sizes");
    }
    hb_blob_t* const blob = hb_blob_create(reinterpret_cast<const char*>(m_file.data()), unsigned(m_file.size()),
                                           HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* const face = hb_face_create(blob, 0);
    m_shaper = hb_font_create(face); // keeps both
    // The shaper's scale is left at the face's units per em, so dividing its widths by this number
    // gives parts of the size.
    m_unitsPerSize = float(hb_face_get_upem(face));
    hb_face_destroy(face);
    hb_blob_destroy(blob);
}

FontFace::~FontFace() {
    hb_font_destroy(m_shaper);
    FT_Done_Face(m_face);
}

// Returns 0, the glyph for missing characters, when the face lacks one. Joined pictures carry
// their glyph's index: firstJoined + 1500 is glyph 1500, but only in a face with colours, since
// other faces never hand out such numbers.
unsigned FontFace::glyphOf(char32_t character) const {
    if (character < firstJoined) return FT_Get_Char_Index(m_face, character);
    return hasColors() ? character - firstJoined : 0;
}

bool FontFace::has(char32_t character) const { return glyphOf(character); }

float FontFace::advance(char32_t character) const {
    return float(hb_font_get_glyph_h_advance(m_shaper, glyphOf(character))) / m_unitsPerSize;
}

std::vector<float> FontFace::kerning(std::u32string_view text) const {
    constexpr auto without = [](hb_tag_t feature) {
        return hb_feature_t{feature, 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    };
    // Each character is drawn by itself, not with its neighbours.
    constexpr hb_feature_t off[] = {without(HB_TAG('l', 'i', 'g', 'a')), without(HB_TAG('c', 'l', 'i', 'g')),
                                    without(HB_TAG('c', 'a', 'l', 't'))};
    const ShapedText shaped(m_shaper, text, off);
    // One entry for each character, and 0 where nothing moves. A glyph's change of width is booked
    // on the glyph after it: if A is 700 units wide alone and 620 before V, with 1000 units to the
    // size, V gets -0.08.
    std::vector<float> kerning(text.size());
    for (std::size_t i = 0; i + 1 < shaped.glyphs.size(); ++i) {
        const int advance = shaped.places[i].x_advance; // accents have none
        const int alone = hb_font_get_glyph_h_advance(m_shaper, shaped.glyphs[i].codepoint);
        if (advance) kerning[shaped.glyphs[i + 1].cluster] += float(advance - alone) / m_unitsPerSize;
    }
    return kerning;
}

std::u32string FontFace::joined(std::u32string_view text) const {
    constexpr char32_t asLetter = U'\ufe0e', keycap = U'\u20e3';
    std::u32string joined(text);
    const ShapedText shaped(m_shaper, text, {});
    // A glyph covers the characters from its own cluster up to the next glyph's; behind the last
    // glyph, the text's end closes the range.
    const auto startOf = [&](std::size_t glyph) {
        return glyph < shaped.glyphs.size() ? shaped.glyphs[glyph].cluster : text.size();
    };
    for (std::size_t i = 0; i < shaped.glyphs.size(); ++i) {
        const std::size_t start = startOf(i), end = startOf(i + 1);
        const unsigned glyph = shaped.glyphs[i].codepoint;
        // The glyph must exist, cover at least two characters and be the only one of its cluster.
        // With clusters 0 and 2 in a text of three, the first glyph stands for characters 0 and 1.
        // This also keeps start + 1 within the text.
        const bool together = glyph && end > start + 1 && (i == 0 || startOf(i - 1) < start);
        if (!together || text[start + 1] == asLetter) continue;
        if (text[start] < 128 && text[end - 1] != keycap) continue; // a digit stays one
        joined[start] = firstJoined + glyph;
        // Zeros instead of erasing keep the length, so indices still match the original text.
        std::fill(joined.begin() + std::ptrdiff_t(start) + 1, joined.begin() + std::ptrdiff_t(end), U'\0');
    }
    return joined;
}

// Its file has them in one size, from which they are made smaller.
GlyphPicture FontFace::drawColors(char32_t character, int size) const {
    const FT_GlyphSlot glyph = m_face->glyph;
    const FT_Bitmap& whole = glyph->bitmap;
    // The slot is filled only here; the references above then show the new glyph. The size
    // selected in the constructor still holds, because draw() never sets another for a face with
    // colours.
    if (FT_Load_Glyph(m_face, glyphOf(character), FT_LOAD_COLOR) || whole.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
    const float scale = float(size) / float(m_pictureSize);
    const auto scaled = [=](int length) { return toInt(round(float(length) * scale)); };
    const int width = int(whole.width), height = int(whole.rows);
    GlyphPicture picture{
        scaled(width), scaled(height), scaled(glyph->bitmap_left), scaled(glyph->bitmap_top - height), {}};
    picture.colors.reserve(std::size_t(picture.width) * picture.height);

    // What lies under a pixel, in parts.
    const float across = float(width) / float(picture.width), up = float(height) / float(picture.height);
    // The length that pixel `at` shares with the range: pixel 2 and the range from 2.5 to 3.75
    // share 0.5.
    const auto covered = [](int at, float from, float to) {
        return std::min(to, at + 1.f) - std::max(from, float(at));
    };
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            const float left = float(x) * across, right = left + across, low = float(y) * up, high = low + up;
            Vector4 sum; // the colours are multiplied with their opacity
            // Bounded by the bitmap too, since rounding in the floats could push the range just
            // past its last row or column.
            for (int row = int(low); row < std::min(high, float(height)); ++row)
                for (int column = int(left); column < std::min(right, float(width)); ++column) {
                    // FreeType's first row is the top one, while row 0 here is the bottom, so rows
                    // are counted from the end.
                    const std::uint8_t* const bgra = whole.buffer + (height - 1 - row) * whole.pitch + column * 4;
                    sum += Vector4{float(bgra[2]), float(bgra[1]), float(bgra[0]), float(bgra[3])} *
                           (covered(row, low, high) * covered(column, left, right));
                }
            const auto byte = [](float value) { return std::uint8_t(clamp(value, 0, 255) + 0.5f); };
            // Divides the opacity out of the colours again: a red of 128 at an opacity of 128
            // becomes 255. Where nothing is opaque, the colour is black instead of a division by
            // 0.
            const float opaque = sum.w > 0 ? 255 / sum.w : 0;
            picture.colors.push_back(
                {byte(sum.x * opaque), byte(sum.y * opaque), byte(sum.z * opaque), byte(sum.w / (across * up))});
        }
    return picture;
}

GlyphPicture FontFace::draw(char32_t character, int size, FontStyle style, GlyphKind kind) const {
    if (hasColors()) return drawColors(character, size);
    // Light hinting puts stems and bars onto whole rows of pixels and leaves the letters' widths alone.
    const bool field = kind == GlyphKind::field;
    const auto hinting = (field ? FT_LOAD_NO_HINTING : FT_LOAD_TARGET_LIGHT) | FT_LOAD_NO_BITMAP;
    // A field is measured from a larger drawing, so the outline is loaded at a multiple of the
    // size asked for.
    const int drawnSize = field ? size * finerThanField : size;
    FT_GlyphSlot glyph = m_face->glyph;
    if (FT_Set_Pixel_Sizes(m_face, 0, FT_UInt(drawnSize)) || FT_Load_Glyph(m_face, glyphOf(character), hinting))
        return {};
    // Upwards in whole pixels only, so that the bars stay sharp.
    const int bolder = isBold(style) ? drawnSize * pixel / 24 : 0;
    FT_Outline_EmboldenXY(&glyph->outline, bolder, bolder / pixel * pixel);
    if (isItalic(style)) {
        const FT_Matrix slant{0x10000, 0x366a, 0, 0x10000}; // 12 degrees
        FT_Outline_Transform(&glyph->outline, &slant);
    }
    // Rendering comes after the outline is changed, so that the bitmap's size and its offsets
    // include the added weight and slant.
    if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL)) return {};

    const FT_Bitmap& bitmap = glyph->bitmap;
    const int width = int(bitmap.width), height = int(bitmap.rows);
    GlyphPicture picture{width, height, glyph->bitmap_left, glyph->bitmap_top - height, Bytes(width * height)};
    for (int row = 0; row < height; ++row)
        std::copy_n(bitmap.buffer + (height - 1 - row) * bitmap.pitch, width, &picture.pixels[row * width]);
    // A blank such as a space has no pixels to measure and is returned as an empty picture.
    return field && width && height ? distanceField(picture, fieldReach(size)) : picture;
}

} // namespace stage
