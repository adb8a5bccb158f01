#include "stage/ui/font.h"
#include "stage/graphics/head_text.h"
#include "stage/scene/resources.h"

namespace stage {
namespace {

constexpr int textureWidth = 1024, firstHeight = 256, mostHeight = 4096;
constexpr int gap = 1; // else a neighbour shows at the edges of what is drawn smaller or larger
constexpr int solidSide = 3;
// Larger ones are drawn from this.
constexpr int largestSize = 256;

// Light is mixed linearly, which makes dark letters thinner than they were designed and light ones bolder. Dark ones
// suffer more from it, so all become a little stronger.
std::uint8_t strengthened(std::uint8_t grey) { return std::uint8_t(round(std::pow(grey / 255.f, 0.75f) * 255)); }

// What only says how its neighbours are to be shown: joiners, directions, selectors of a form.
bool isUnseen(char32_t character) {
    constexpr struct {
        char32_t first, last;
    } ranges[] = {{0, 0x1f},        {0x7f, 0x9f},     {0xad, 0xad},     {0x34f, 0x34f},
                  {0x61c, 0x61c},   {0x180b, 0x180f}, {0x200b, 0x200f}, {0x2028, 0x202e},
                  {0x2060, 0x206f}, {0xfe00, 0xfe0f}, {0xfeff, 0xfeff}, {0xe0000, 0xe0fff}};
    return std::ranges::any_of(ranges,
                               [=](const auto& range) { return character >= range.first && character <= range.last; });
}

// A plain face that has to stand for a bold one.
FontStyle styleFor(const Font::Face& face, FontStyle style) {
    return face.bold ? FontStyle(int(style) | int(FontStyle::bold)) : style;
}

// A line for each face: "face Font/faces/name", and "bold" behind it for want of a bolder one.
template <class Kind> AssetPointer readFont(const std::string& path, BytesView content) {
    std::vector<Font::Face> faces;
    std::string_view text = textOf(content), line;
    while (takeHeadLine(text, line)) {
        if (take(line, ' ') != "face") throw FormatError("the font " + path + " has a line that names no face");
        const std::string file(take(line, ' '));
        if (const auto face = loadAsset<FontFace>(file)) faces.push_back({face, line == "bold"});
    }
    return std::make_shared<Kind>(std::move(faces));
}

} // namespace

Font::Font(std::vector<Face> faces, GlyphKind kind)
    : m_faces(std::move(faces))
    , m_kind(kind)
    , m_texture(makeAsset<Texture>(textureWidth, firstHeight)) {
    if (m_faces.empty()) throw NotFound("a font needs a typeface");
    m_texture->name = "characters";
    m_texture->wrap = Wrap::clamp;
    clear();
}

void Font::clear() {
    m_glyphs.clear();
    m_rows = {{0, solidSide + gap, solidSide + gap}};
    m_texture->setPart(0, 0, solidSide, solidSide, Bytes(solidSide * solidSide * 4, 255));
}

Vector2 Font::solid() const {
    return Vector2{solidSide / 2.f, solidSide / 2.f} / Vector2{textureWidth, float(m_texture->height())};
}

int Font::ascent(int size) const { return int(std::ceil(m_faces[0].face->ascent() * size)); }
int Font::descent(int size) const { return int(std::ceil(m_faces[0].face->descent() * size)); }

const Font::Face* Font::faceOf(char32_t character) const {
    for (const Face& face : m_faces)
        if (face.face->has(character)) return &face;
    return isUnseen(character) ? nullptr : &m_faces[0];
}

int Font::advance(char32_t character, int size, FontStyle style) const {
    return int(round(advance(character, style) * size));
}

float Font::advance(char32_t character, FontStyle style) const {
    const Face* face = faceOf(character);
    if (!face) return 0;
    const float bolder = isBold(styleFor(*face, style)) ? 1 / 24.f : 0;
    return face->face->advance(character) + bolder;
}

const Glyph* Font::glyph(char32_t character, int size, FontStyle style) const {
    const auto found = m_glyphs.find({character, size, style});
    return found == m_glyphs.end() ? nullptr : &found->second;
}

bool Font::request(std::u32string_view characters, int size, FontStyle style) {
    if (size < 1) return true;
    const auto addAll = [&] {
        return std::all_of(characters.begin(), characters.end(),
                           [&](char32_t character) { return add({character, size, style}); });
    };
    if (addAll()) return true;
    clear();
    addAll();
    tellUsers();
    return false;
}

// False when the texture is full.
bool Font::add(const Key& key) {
    if (m_glyphs.contains(key)) return true;
    const Face* face = faceOf(key.character);
    if (!face) return true;
    const int size = std::min(key.size, largestSize);
    const GlyphPicture picture = face->face->draw(key.character, size, styleFor(*face, key.style), m_kind);
    Glyph glyph;
    if (picture.width && picture.height && picture.width < textureWidth) {
        const int width = picture.width + gap, height = picture.height + gap;
        Int2 at;
        if (!findRoom(width, height, at)) return false;
        // White throughout, or filters would mix dark edges in.
        Bytes pixels(std::size_t(width) * height * 4, 255);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const bool inside = x < picture.width && y < picture.height;
                const std::uint8_t grey = inside ? picture.pixels[y * picture.width + x] : 0;
                pixels[(y * width + x) * 4 + 3] = m_kind == GlyphKind::field ? grey : strengthened(grey);
            }
        m_texture->setPart(at.x, at.y, width, height, pixels);

        const float scale = float(key.size) / size;
        const Vector2 whole{textureWidth, float(m_texture->height())};
        glyph.place = {picture.left * scale, picture.bottom * scale, picture.width * scale, picture.height * scale};
        glyph.uv = {at.x / whole.x, at.y / whole.y, picture.width / whole.x, picture.height / whole.y};
    }
    m_glyphs.emplace(key, glyph);
    return true;
}

// In a row that is hardly higher than need be, or in a new one.
bool Font::findRoom(int width, int height, Int2& place) {
    for (Row& row : m_rows) {
        if (row.height < height || row.height > height + height / 4 + 1 || row.used + width > textureWidth) continue;
        place = {row.used, row.bottom};
        row.used += width;
        return true;
    }
    const int bottom = m_rows.back().bottom + m_rows.back().height;
    while (bottom + height > m_texture->height())
        if (!grow()) return false;
    m_rows.push_back({bottom, height, width});
    place = {0, bottom};
    return true;
}

bool Font::grow() {
    TextureDescription description = m_texture->description();
    if (description.height >= mostHeight) return false;
    const BytesView before = m_texture->bytes();
    Bytes pixels(before.begin(), before.end());
    description.height *= 2;
    pixels.resize(description.bytes());
    m_texture->reset(description);
    m_texture->setBytes(pixels);
    for (auto& [key, glyph] : m_glyphs) {
        glyph.uv.y /= 2;
        glyph.uv.height /= 2;
    }
    tellUsers();
    return true;
}

void Font::tellUsers() const {
    for (FontUser* user : users) user->onGlyphsMoved();
}

FieldFont::FieldFont(std::vector<Face> faces) : Font(std::move(faces), GlyphKind::field), material(makeMaterial()) {}

Asset<Material> FieldFont::makeMaterial() {
    const auto standard = loadAsset<Material>("Materials/UI/Text");
    return standard ? standard->copy() : makeAsset<Material>();
}

void addFonts() {
    addAssetKind(typeid(FontFace), {".ttf", ".ttc", ".otf"},
                 [](const std::string&, BytesView content) { return std::make_shared<FontFace>(content); });
    addAssetKind(typeid(Font), {".font"}, readFont<Font>);
    addAssetKind(typeid(FieldFont), {".font"}, readFont<FieldFont>);
}

} // namespace stage
