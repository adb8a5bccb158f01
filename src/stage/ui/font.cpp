#include "stage/ui/font.h"
#include "stage/core/background.h"
#include "stage/device/platform.h"
#include "stage/graphics/head_text.h"
#include "stage/scene/resources.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

constexpr int firstHeight = 256, mostHeight = 4096;
constexpr int largestSize = 256, smallestSize = 8; // drawn

// On signs in the world, letters are seen much smaller than they are drawn. Each has a place that begins and ends with
// a whole pixel of the lowest level, and ends with an empty one, as the texture begins with one: else a neighbour would
// show at its edges.
constexpr int levels = 4, block = 1 << (levels - 1);
constexpr int withGap(int length) { return (length + block - 1) / block * block + block; }

// Light is mixed linearly, which makes dark letters thinner than they were designed and light ones bolder. Dark ones
// suffer more from it, so all become a little stronger.
std::uint8_t strengthened(std::uint8_t grey) {
    static const auto all = [] {
        std::array<std::uint8_t, 256> all;
        for (int i = 0; i < 256; ++i) all[i] = std::uint8_t(round(std::pow(i / 255.f, 0.75f) * 255));
        return all;
    }();
    return all[grey];
}

// Fields are large, and a page of Chinese has more than a thousand of them: they get four times the room in the same
// memory.
TextureDescription descriptionFor(GlyphKind kind) {
    if (kind == GlyphKind::shape) return {.width = 1024, .height = firstHeight, .levels = levels};
    return {.width = 4096, .height = firstHeight, .format = GraphicsFormat::R8, .levels = levels};
}

// Shapes are white throughout, or filters would mix dark edges in.
Bytes pixelsOf(GlyphKind kind, BytesView grey) {
    if (kind == GlyphKind::field) return {grey.begin(), grey.end()};
    Bytes pixels(grey.size() * 4, 255);
    for (std::size_t i = 0; i < grey.size(); ++i) pixels[i * 4 + 3] = grey[i];
    return pixels;
}
Bytes pixelsOf(GlyphKind, std::span<const ByteColor> colors) {
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(colors.data());
    return {bytes, bytes + colors.size_bytes()};
}

std::uint8_t mean(const std::array<std::uint8_t, 4>& grey) {
    return std::uint8_t((grey[0] + grey[1] + grey[2] + grey[3] + 2) / 4);
}
// What is hardly seen has hardly a say in the colour.
ByteColor mean(std::span<const ByteColor> colors) {
    double red = 0, green = 0, blue = 0, alpha = 0;
    const double least = 1e-3;
    for (const ByteColor& color : colors) {
        const double weight = color.a + least;
        red += color.r * weight;
        green += color.g * weight;
        blue += color.b * weight;
        alpha += weight;
    }
    const auto byte = [=](double sum) { return std::uint8_t(sum / alpha + 0.5); };
    return {byte(red), byte(green), byte(blue), std::uint8_t(alpha / double(colors.size()) + 0.5)};
}

void makeEmpty(Texture& texture, GlyphKind kind, int height) {
    TextureDescription description = texture.description();
    description.height = height;
    texture.reset(description);
    for (int level = 0; level < levels; ++level)
        texture.setBytes(pixelsOf(kind, Bytes(std::size_t(description.width >> level) * (height >> level))), level);
}

// Each pixel from four.
template <class Pixel> std::vector<Pixel> halved(const std::vector<Pixel>& all, Int2 size) {
    std::vector<Pixel> pixels;
    pixels.reserve(all.size() / 4);
    for (int y = 0; y < size.y; y += 2)
        for (int x = 0; x < size.x; x += 2) {
            const Pixel* const at = &all[y * size.x + x];
            pixels.push_back(mean(std::array{at[0], at[1], at[size.x], at[size.x + 1]}));
        }
    return pixels;
}

// With a gap behind each row and above the last.
template <class Pixel>
std::vector<Pixel> withGaps(const std::vector<Pixel>& picture, Int2 size, Int2 room, const Pixel& gap) {
    std::vector<Pixel> pixels(std::size_t(room.x) * room.y, gap);
    for (int y = 0; y < size.y; ++y) std::copy_n(&picture[y * size.x], size.x, &pixels[y * room.x]);
    return pixels;
}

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

// Long texts are shaped in parts: some characters, if they never end, would take the square of their time.
constexpr std::size_t mostShaped = 1000;

// Whether both may belong to one emoji.
bool goesOn(char32_t before, char32_t character) {
    const bool isFlag = character < 0x1f200, isTone = character >= 0x1f3fb && character <= 0x1f3ff;
    return before == U'\u200d' || (canJoin(character) && (isFlag || isTone || character >= 0xe0000));
}

// A plain face that has to stand for a bold one.
FontStyle styleFor(const Font::Face& face, FontStyle style) {
    if (face.face->hasColors()) return FontStyle::normal;
    return face.bold ? FontStyle(int(style) | int(FontStyle::bold)) : style;
}

// They are in a large file, which is read when somebody needs the first one.
const Font::Face& emojiFace() {
    struct Emoji {
        Font::Face face{loadAsset<FontFace>("Font/faces/NotoColorEmoji")};
    };
    return ofApp<Emoji>().face;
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
    , m_texture(makeAsset<Texture>(descriptionFor(kind)))
    , m_largest(largestSize) {
    if (m_faces.empty()) throw NotFound("a font needs a typeface");
    m_texture->name = "characters";
    m_texture->wrap = Wrap::clamp;
    m_texture->filter = Filter::trilinear;
    clear();
}

void Font::clear() {
    m_glyphs.clear();
    makeEmpty(*m_texture, m_kind, m_texture->height());
    m_rows = {{block, withGap(block), block + withGap(block)}};
    draw({block, block}, {block, block}, Bytes(block * block, 255));
}

Vector2 Font::solid() const {
    return Vector2{block * 1.5f, block * 1.5f} / Vector2{float(m_texture->width()), float(m_texture->height())};
}

int Font::ascent(int size) const { return int(std::ceil(m_faces[0].face->ascent() * size)); }
int Font::descent(int size) const { return int(std::ceil(m_faces[0].face->descent() * size)); }

const Font::Face* Font::faceOf(char32_t character) const {
    if (!character) return nullptr; // it belongs to the emoji before it
    for (const Face& face : m_faces)
        if (face.face->has(character)) return &face;
    if (isUnseen(character)) return nullptr;
    const Face& emoji = emojiFace();
    return emoji.face && emoji.face->has(character) ? &emoji : &m_faces[0];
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

std::vector<float> Font::kerning(std::u32string_view text) const {
    std::vector<float> kerning;
    while (kerning.size() < text.size()) {
        const std::u32string_view rest = text.substr(kerning.size(), mostShaped);
        const Face* const face = faceOf(rest[0]);
        const auto end = std::ranges::find_if(rest, [&](char32_t character) { return faceOf(character) != face; });
        const std::u32string_view part(rest.begin(), end);
        const auto found =
            face && !face->face->hasColors() ? face->face->kerning(part) : std::vector<float>(part.size());
        kerning.insert(kerning.end(), found.begin(), found.end());
    }
    return kerning;
}

std::u32string Font::joined(std::u32string_view text) {
    if (std::ranges::none_of(text, canJoin) || !emojiFace().face) return std::u32string(text);
    std::u32string joined;
    while (joined.size() < text.size()) {
        const std::u32string_view rest = text.substr(joined.size());
        std::size_t end = std::min(rest.size(), mostShaped);
        while (end > 0 && end < rest.size() && goesOn(rest[end - 1], rest[end])) --end;
        joined += emojiFace().face->joined(rest.substr(0, end > 0 ? end : mostShaped));
    }
    return joined;
}

bool Font::hasColors(char32_t character) const {
    const Face* const face = faceOf(character);
    return face && face->face->hasColors();
}

const Glyph* Font::glyph(char32_t character, int size, FontStyle style) const {
    const auto found = m_glyphs.find({character, size, style});
    return found == m_glyphs.end() ? nullptr : &found->second.glyph;
}

bool Font::request(std::u32string_view characters, int size, FontStyle style) {
    if (size < 1) return true;
    const auto addAll = [&] {
        return std::all_of(characters.begin(), characters.end(),
                           [&](char32_t character) { return add({character, size, style}); });
    };
    if (addAll()) return true;
    // What is shown is requested anew in the next frame. If that fills the texture again, it is too much.
    const std::int64_t frame = platform().clock.frame;
    if (frame > std::exchange(m_fullAt, frame) + 1)
        m_largest = largestSize;
    else if (!drawSmaller())
        return true;
    for (clear(); !addAll() && drawSmaller();) clear();
    tellUsers();
    return false;
}

// False when that would be too small to be read: some letters are missing then.
bool Font::drawSmaller() {
    lookForRoomLater();
    int largest = smallestSize;
    for (const auto& [key, drawn] : m_glyphs) largest = std::max(largest, drawn.size);
    m_largest = std::max(largest * 3 / 4, smallestSize);
    return largest > smallestSize;
}

// Whoever took the room may be gone after a while, like the texts of the last game. Texts that stand still do not ask.
void Font::lookForRoomLater() {
    toMainThread([self = weak_from_this(), since = m_fullAt] {
        constexpr std::int64_t patience = 1000; // frames
        const auto font = self.lock();
        if (!font || font->m_fullAt != since) return; // it has been full again, and looks later
        if (platform().clock.frame <= since + patience || !font->hasRoomAgain()) return font->lookForRoomLater();
        font->m_largest = largestSize;
        font->clear();
        font->tellUsers();
    });
}

// For all letters at their own size.
bool Font::hasRoomAgain() {
    m_fullAt = platform().clock.frame;
    for (FontUser* const user : std::vector(users.begin(), users.end())) user->requestGlyphs();
    double taken = 0;
    for (const auto& [key, drawn] : m_glyphs) {
        if (drawn.requested < m_fullAt) continue;
        const float scale = std::min(float(largestSize) / float(key.size), 1.f);
        const Vector2 size = drawn.glyph.place.size() * scale;
        taken += double(withGap(toInt(size.x))) * withGap(toInt(size.y));
    }
    constexpr double usable = 0.8; // in rows
    return taken < usable * m_texture->width() * mostHeight;
}

// From which other one it is shown, or itself. Emoji that grow need not be drawn for each of their sizes.
Font::Key Font::drawnFor(const Key& key, const Face& face) const {
    constexpr int exact = 40, step = 8;
    if (!face.face->hasColors()) return {key.character, std::min(key.size, m_largest), key.style};
    const int size = key.size > exact ? (key.size + step - 1) / step * step : key.size;
    return {key.character, std::min({size, m_largest, face.face->largestSize()}), FontStyle::normal};
}

// False when the texture is full.
bool Font::add(const Key& key) {
    const std::int64_t frame = platform().clock.frame;
    if (const auto known = m_glyphs.find(key); known != m_glyphs.end()) {
        known->second.requested = frame;
        return true;
    }
    const Face* face = faceOf(key.character);
    if (!face || (m_kind == GlyphKind::field && face->face->hasColors())) return true;
    if (const Key other = drawnFor(key, *face); other != key) {
        if (!add(other)) return false;
        Drawn drawn = m_glyphs.at(other);
        const float scale = float(key.size) / float(other.size);
        const Rect place = drawn.glyph.place;
        drawn.glyph.place = {place.x * scale, place.y * scale, place.width * scale, place.height * scale};
        m_glyphs.emplace(key, drawn);
        return true;
    }
    GlyphPicture picture = face->face->draw(key.character, key.size, styleFor(*face, key.style), m_kind);
    const Int2 room{withGap(picture.width), withGap(picture.height)};
    Glyph glyph;
    if (picture.width && picture.height && block + room.x <= m_texture->width()) {
        Int2 at;
        if (!findRoom(room, at)) return false;
        const Int2 seen{picture.width, picture.height};
        glyph.hasColors = !picture.colors.empty();
        if (glyph.hasColors) {
            // Where it is transparent it has its mean colour, or filters would mix another one into its edge.
            ByteColor gap = mean(picture.colors);
            gap.a = 0;
            for (ByteColor& color : picture.colors)
                if (color.a == 0) color = gap;
            draw(at, room, withGaps(picture.colors, seen, room, gap));
        } else {
            if (m_kind == GlyphKind::shape)
                std::ranges::transform(picture.pixels, picture.pixels.begin(), strengthened);
            draw(at, room, withGaps(picture.pixels, seen, room, std::uint8_t(0)));
        }

        const Vector2 whole{float(m_texture->width()), float(m_texture->height())};
        glyph.place = {float(picture.left), float(picture.bottom), float(picture.width), float(picture.height)};
        glyph.uv = {at.x / whole.x, at.y / whole.y, picture.width / whole.x, picture.height / whole.y};
    }
    m_glyphs.emplace(key, Drawn{glyph, key.size, frame});
    return true;
}

// On all levels.
template <class Pixel> void Font::draw(Int2 at, Int2 size, std::vector<Pixel> pixels) {
    for (int level = 0; level < levels; ++level) {
        const Int2 part{size.x >> level, size.y >> level};
        m_texture->setPart(at.x >> level, at.y >> level, part.x, part.y, pixelsOf(m_kind, pixels), level);
        if (level + 1 < levels) pixels = halved(pixels, part);
    }
}

// In a row that is hardly higher than need be, or in a new one.
bool Font::findRoom(Int2 size, Int2& place) {
    const auto [width, height] = size;
    for (Row& row : m_rows) {
        if (row.height < height || row.height > height + height / 4 + 1 || row.used + width > m_texture->width())
            continue;
        place = {row.used, row.bottom};
        row.used += width;
        return true;
    }
    const int bottom = m_rows.back().bottom + m_rows.back().height;
    while (bottom + height > m_texture->height())
        if (!grow()) return false;
    m_rows.push_back({bottom, height, block + width});
    place = {block, bottom};
    return true;
}

bool Font::grow() {
    const int width = m_texture->width(), height = m_texture->height();
    if (height >= mostHeight) return false;
    std::vector<Bytes> before;
    for (int level = 0; level < levels; ++level) {
        const BytesView pixels = m_texture->bytes(level);
        before.emplace_back(pixels.begin(), pixels.end());
    }
    makeEmpty(*m_texture, m_kind, height * 2);
    for (int level = 0; level < levels; ++level)
        m_texture->setPart(0, 0, width >> level, height >> level, before[level], level);
    for (auto& [key, drawn] : m_glyphs) {
        drawn.glyph.uv.y /= 2;
        drawn.glyph.uv.height /= 2;
    }
    tellUsers();
    return true;
}

void Font::tellUsers() const {
    for (FontUser* user : users) user->onGlyphsMoved();
}

FieldFont::FieldFont(std::vector<Face> faces)
    : Font(std::move(faces), GlyphKind::field)
    , emoji(loadAsset<Font>("Emoji"))
    , material(makeMaterial()) {
    if (emoji) emoji->users.insert(this);
}
FieldFont::~FieldFont() {
    if (emoji) emoji->users.erase(this);
}

void FieldFont::requestGlyphs() {
    for (FontUser* const user : std::vector(users.begin(), users.end())) user->requestGlyphs();
}

Asset<Material> FieldFont::makeMaterial() {
    const auto standard = loadAsset<Material>("Materials/UI/Text");
    const auto material = standard ? standard->copy() : makeAsset<Material>();
    if (const auto emoji = loadAsset<Font>("Emoji")) material->set("_Emoji", emoji->texture());
    return material;
}

void addFonts() {
    addAssetKind(typeid(FontFace), {".ttf", ".ttc", ".otf"},
                 [](const std::string&, BytesView content) { return std::make_shared<FontFace>(content); });
    addAssetKind(typeid(Font), {".font"}, readFont<Font>);
    addAssetKind(typeid(FieldFont), {".font"}, readFont<FieldFont>);
}

} // namespace stage
