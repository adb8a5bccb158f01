// Fonts for text. Each draws its characters into a texture of its own, at the sizes that are asked for.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/texture.h"
#include "stage/ui/font_face.h"
#include <map>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace stage {

// A character at one size, in pixels.
struct Glyph {
    Rect place;             // from the cursor on the base line; without size for blanks
    Rect uv;                // as parts of the font's texture
    bool hasColors = false; // of its own: it is an emoji
};

// Who shows a font's characters.
class FontUser {
public:
    virtual ~FontUser() = default;
    // They lie elsewhere in the texture, or have left it: they have to be requested and drawn again.
    virtual void onGlyphsMoved() = 0;
    // Requests what it shows once more, so that the font learns what nobody needs any longer.
    virtual void requestGlyphs() {}
};

class Font : public SharedAsset, public std::enable_shared_from_this<Font> {
public:
    std::unordered_set<FontUser*> users;

    // What the first face lacks is taken from the next, and what they all lack from a face with emoji.
    struct Face {
        Asset<FontFace> face;
        bool bold = false; // for want of a bolder one
    };
    explicit Font(std::vector<Face> faces, GlyphKind kind = GlyphKind::shape);

    // In whole pixels, so that every character starts on one. A missing one is shown by the first face's box.
    int ascent(int size) const;
    int descent(int size) const; // above 0
    int advance(char32_t character, int size, FontStyle style = FontStyle::normal) const;
    // As parts of the size.
    float ascent() const { return m_faces[0].face->ascent(); }
    float descent() const { return m_faces[0].face->descent(); }
    float advance(char32_t character, FontStyle style) const;

    // See FontFace.
    std::vector<float> kerning(std::u32string_view text) const;
    static std::u32string joined(std::u32string_view text);
    bool hasColors(char32_t character) const;

    // None where it is missing, or has not been asked for.
    const Glyph* glyph(char32_t character, int size, FontStyle style = FontStyle::normal) const;
    // Draws what the texture has not got yet. False when all others had to leave it to make room. If what is shown has
    // no room together, the largest letters are drawn from smaller ones.
    bool request(std::u32string_view characters, int size, FontStyle style = FontStyle::normal);

    // White, with the characters in its alpha, but for emoji; of distance fields, it has the red channel alone.
    const Asset<Texture>& texture() const { return m_texture; }
    // Where it is solid: for lines that are drawn with the text.
    Vector2 solid() const;

protected:
    void tellUsers() const;

private:
    struct Key {
        char32_t character;
        int size;
        FontStyle style;
        auto operator<=>(const Key&) const = default;
    };
    struct Drawn {
        Glyph glyph;
        int size;               // at which it was drawn
        std::int64_t requested; // in which frame, last
    };
    // Characters side by side.
    struct Row {
        int bottom, height, used;
    };

    const Face* faceOf(char32_t character) const;
    Key drawnFor(const Key& key, const Face& face) const;
    bool add(const Key& key);
    template <class Pixel> void draw(Int2 at, Int2 size, std::vector<Pixel> pixels);
    bool findRoom(Int2 size, Int2& place);
    void clear();
    bool drawSmaller();
    void lookForRoomLater();
    bool hasRoomAgain();
    bool grow();

    const std::vector<Face> m_faces;
    const GlyphKind m_kind;
    const Asset<Texture> m_texture;
    std::map<Key, Drawn> m_glyphs;
    std::vector<Row> m_rows;
    int m_largest;             // that is drawn; larger ones are shown from it
    std::int64_t m_fullAt = 0; // in which frame, or when it last looked whether it still is
};

// Its characters are distance fields, drawn at one size for all. Emoji are none: they lie in a texture that all such
// fonts share, and every material for their texts knows it.
class FieldFont : public Font, private FontUser {
public:
    static constexpr int drawnSize = 48, emojiSize = 128;

    explicit FieldFont(std::vector<Face> faces);
    ~FieldFont() override;

    const Asset<Font> emoji;
    // For all texts that have none of their own.
    const Asset<Material> material;
    static Asset<Material> makeMaterial();

private:
    void onGlyphsMoved() override { tellUsers(); }
    void requestGlyphs() override;
};

// Lets resources find fonts: "Font/Poppins-Regular", "Arial.ttf".
void addFonts();

} // namespace stage
