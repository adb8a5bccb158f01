/*
 * Turns a sprite or a texture into textured quads inside the component's rectangle.
 * Image::buildMesh picks the way: for sliced and tiled pictures, divide cuts each side into
 * stretches, and rows crossed with columns give the quads; the rest is one Patch, fitted first and
 * then drawn whole or in part by fill. Changing the sprite or texture builds nothing at once: it
 * marks vertices and material dirty, and the mesh is made later from the fields as they then
 * stand.
 */
#include "stage/ui/image.h"
#include "stage/ui/canvas.h"
#include <algorithm>

namespace stage {
namespace {

// A place with its part of the picture.
struct Patch {
    Rect place, uv;

    // A point given in parts of both.
    UiVertex at(Vector2 part, ByteColor color) const {
        UiVertex vertex;
        vertex.position = {place.x + part.x * place.width, place.y + part.y * place.height, 0};
        vertex.uv0 = {uv.x + part.x * uv.width, uv.y + part.y * uv.height, 0, 0};
        vertex.color = color;
        return vertex;
    }
};

// A stretch of one side, in the rectangle and in the picture.
struct Stretch {
    float from, to, uvFrom, uvTo;
    bool inner = false;
};

// Where so many tiles would be needed that nobody sees them, they are larger.
Vector2 fewTiles(Vector2 tile, Vector2 room) {
    constexpr float most = 10'000, endless = 1e9f;
    const auto count = [](float room, float tile) { return tile > 0 ? clamp(room / tile, 1, endless) : 1; };
    const float columns = count(room.x, tile.x), rows = count(room.y, tile.y), tooMany = columns * rows / most;
    if (!(tooMany > 1)) return tile;
    // Both sides grow by the root of the excess: 400 by 100 tiles are 4 times too many, so a tile
    // doubles each way and 200 by 50 remain. Where one side has too few to give up, the other
    // takes it all: 40000 by 1 becomes 10000 by 1.
    const float higher = std::min(tooMany / clamp(std::sqrt(tooMany), 1, columns), rows), wider = tooMany / higher;
    return room * Vector2{wider / columns, higher / rows};
}

// Borders keep their size, unless there is no room for both. What lies between is stretched, or laid in tiles of one
// length.
std::vector<Stretch> divide(float start, float length, float uvStart, float uvLength, float pixels, Vector2 border,
                            float unitsPerPixel, float tile) {
    std::vector<Stretch> parts;
    const float borders = (border.x + border.y) * unitsPerPixel;
    // Borders without room shrink alike: 20 and 20 units in a length of 30 get 0.75, so 15 each
    // and no middle. Their parts of the picture are not scaled, so a border is squeezed, not cut.
    const float fit = borders > length ? length / borders : 1;
    const float low = start + border.x * unitsPerPixel * fit, high = start + length - border.y * unitsPerPixel * fit;
    const float uvLow = uvStart + uvLength * border.x / pixels, uvHigh = uvStart + uvLength * (1 - border.y / pixels);
    if (low > start) parts.push_back({start, low, uvStart, uvLow});
    // Without a tile length, one tile covers the whole middle. If there is no middle, this is not
    // above zero and the loop adds nothing.
    if (!(tile > 0)) tile = high - low;
    for (int i = 0; tile > 0; ++i) {
        const float from = low + float(i) * tile, to = std::min(from + tile, high);
        // A remainder this small comes from rounding and would only add a sliver.
        if (!(to - from > tile * 1e-4f)) break;
        // The last tile is cut, not squeezed: a middle of 25 in tiles of 10 ends with one of 5
        // that shows the first half of the picture.
        parts.push_back({from, to, uvLow, uvLow + (uvHigh - uvLow) * (to - from) / tile, true});
    }
    if (high < start + length) parts.push_back({high, start + length, uvHigh, uvStart + uvLength});
    return parts;
}

// Up, right, down, left: each turned clockwise from the one before.
constexpr Vector2 directions[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};

// Turns round a point of the edge or the middle, one quarter after the other, each counted as a square.
void fillRound(VertexBuilder& builder, const Patch& patch, Vector2 center, int quarters, int start, bool clockwise,
               float amount, ByteColor color) {
    const auto toEdge = [&](int direction) {
        const Vector2 d = directions[direction & 3];
        const Vector2 room{d.x > 0 ? 1 - center.x : center.x, d.y > 0 ? 1 - center.y : center.y};
        return d * room;
    };
    const int step = clockwise ? 1 : -1;
    for (int i = 0; i < quarters; ++i) {
        // The quarters fill in order: 0.6 of four is 2.4, so two are full, the third gets 0.4 and
        // the fourth ends the loop.
        const float part = clamp(amount * float(quarters) - float(i), 0, 1);
        if (part <= 0) break;
        const Vector2 from = toEdge(start + i * step), to = toEdge(start + (i + 1) * step);
        // Measured from the nearer side, the angle stays within 45 degrees and the slope within 1.
        // Below half, the ray ends on the side where the quarter starts and the quad folds into a
        // triangle; from half on, the quad takes in the corner and ends on the next side. A full
        // quarter has slope 0 and ends exactly at its second direction.
        const float slope = std::tan(std::min(part, 1 - part) * 90 * degree);
        const Vector2 corner = part < 0.5f ? from + to * slope : from + to;
        const Vector2 last = part < 0.5f ? corner : from * slope + to;
        // Round the quad in the same way, wherever the filling goes.
        const Vector2 first = clockwise ? from : last, third = clockwise ? last : from;
        builder.addQuad({patch.at(center, color), patch.at(center + first, color), patch.at(center + corner, color),
                         patch.at(center + third, color)});
    }
}

void fill(VertexBuilder& builder, const Patch& patch, FillMethod method, int origin, bool clockwise, float amount,
          ByteColor color) {
    if (amount <= 0) return;
    const auto part = [&](Vector2 min, Vector2 max) {
        builder.addQuad({patch.at(min, color), patch.at({min.x, max.y}, color), patch.at(max, color),
                         patch.at({max.x, min.y}, color)});
    };
    if (amount >= 1) return part({0, 0}, {1, 1});
    const int side = origin & 3;
    switch (method) {
    case FillMethod::horizontal:
        return origin == 1 ? part({1 - amount, 0}, {1, 1}) : part({0, 0}, {amount, 1});
    case FillMethod::vertical:
        return origin == 1 ? part({0, 1 - amount}, {1, 1}) : part({0, 0}, {1, amount});
    case FillMethod::radial90: {
        constexpr Vector2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        // Only two directions lead into the picture from a corner. From the lower left, clockwise
        // goes from up to right, and counterclockwise starts at right and goes back.
        return fillRound(builder, patch, corners[side], 1, clockwise ? side : side + 1, clockwise, amount, color);
    }
    case FillMethod::radial180: {
        constexpr Vector2 edges[] = {{0.5f, 0}, {0, 0.5f}, {0.5f, 1}, {1, 0.5f}};
        // The start lies along the edge itself: from the bottom, clockwise passes left, up and
        // right.
        return fillRound(builder, patch, edges[side], 2, side + (clockwise ? 3 : 1), clockwise, amount, color);
    }
    case FillMethod::radial360: {
        constexpr int towards[] = {2, 1, 0, 3};
        return fillRound(builder, patch, {0.5f, 0.5f}, 4, towards[side], clockwise, amount, color);
    }
    }
    part({0, 0}, {1, 1});
}

} // namespace

void Image::setSprite(const Asset<Sprite>& sprite) {
    if (m_sprite == sprite) return;
    m_sprite = sprite;
    setVerticesDirty();
    setMaterialDirty();
    resized();
}

void Image::resized() {
    if (object()) markLayout(rect());
}

// The units for each pixel depend on the canvas, so the size asked for may change with it.
void Image::onCanvasChanged() {
    Graphic::onCanvasChanged();
    resized();
}

// Layouts are not marked, because layoutWish goes by m_sprite alone: a control that shows its
// state this way does not move its neighbours.
void Image::showInstead(const Asset<Sprite>& sprite) {
    if (m_instead == sprite) return;
    m_instead = sprite;
    setVerticesDirty();
    setMaterialDirty();
}

Asset<Texture> Image::mainTexture() const { return shown() ? shown()->texture() : Texture::white(); }

void Image::setNativeSize() {
    if (!m_sprite) return;
    // With both anchors in one place, the size delta is the size itself.
    rect().setAnchorMax(rect().anchorMin());
    rect().setSizeDelta(m_sprite->pixels().size());
}

// As large as its picture; one with borders, or in tiles, no smaller than those.
LayoutWish Image::layoutWish(Axis axis) {
    if (!m_sprite) return {};
    const bool divided = m_type == ImageType::sliced || m_type == ImageType::tiled;
    const Vector4& border = m_sprite->border;
    const Vector2 pixels = divided ? Vector2{border.x + border.z, border.y + border.w} : m_sprite->pixels().size();
    return {0, along(pixels, axis) * m_sprite->unitsPerPixel(canvas().get(), m_pixelsPerUnitMultiplier)};
}

void Image::buildMesh(VertexBuilder& builder) {
    if (!shown()) return Graphic::buildMesh(builder);
    const Sprite& sprite = *shown();
    const ByteColor color = toBytes(this->color());
    const bool bordered = dot(sprite.border, sprite.border) > 0;
    // Sliced without borders is drawn like a simple one and can keep its aspect; tiled goes this
    // way even without borders.
    if (m_type == ImageType::tiled || (m_type == ImageType::sliced && bordered)) return buildDivided(builder, color);

    Patch patch{rect().rect(), sprite.uv()};
    const Vector2 pixels = sprite.pixels().size();
    if (m_preserveAspect && pixels.x > 0 && pixels.y > 0) {
        Rect& place = patch.place;
        const Vector2 room = place.size();
        // The smaller scale fits both sides: 50 by 50 pixels in a room of 200 by 100 get 2, so 100
        // by 100. The pivot shares out what is left: at 0.5, the picture moves 50 to the right.
        const float scale = std::min(room.x / pixels.x, room.y / pixels.y);
        place.width = pixels.x * scale;
        place.height = pixels.y * scale;
        place.x += (room.x - place.width) * rect().pivot().x;
        place.y += (room.y - place.height) * rect().pivot().y;
    }
    if (m_type == ImageType::filled)
        fill(builder, patch, m_fillMethod, m_fillOrigin, m_fillClockwise, m_fillAmount, color);
    else
        builder.addQuad(patch.place, patch.uv, color);
}

// Sliced or tiled.
void Image::buildDivided(VertexBuilder& builder, ByteColor color) const {
    const Sprite& sprite = *shown();
    const Rect place = rect().rect(), uv = sprite.uv();
    const Vector2 pixels = sprite.pixels().size();
    const Vector4 border = sprite.border;
    const float unitsPerPixel = sprite.unitsPerPixel(canvas().get(), m_pixelsPerUnitMultiplier);
    const Vector2 borders{border.x + border.z, border.y + border.w};
    Vector2 tile; // none: what lies between is stretched
    // Only what lies between the borders repeats. Where they take all the pixels of a side, its
    // tile is zero and the middle is stretched.
    if (m_type == ImageType::tiled)
        tile = fewTiles((pixels - borders) * unitsPerPixel, place.size() - borders * unitsPerPixel);
    const auto columns =
        divide(place.x, place.width, uv.x, uv.width, pixels.x, {border.x, border.z}, unitsPerPixel, tile.x);
    const auto rows =
        divide(place.y, place.height, uv.y, uv.height, pixels.y, {border.y, border.w}, unitsPerPixel, tile.y);
    // Without the centre, just the quads that are inner in both directions are left out; sides and
    // corners stay.
    for (const Stretch& row : rows)
        for (const Stretch& column : columns)
            if (m_fillCenter || !row.inner || !column.inner)
                builder.addQuad({column.from, row.from, column.to - column.from, row.to - row.from},
                                {column.uvFrom, row.uvFrom, column.uvTo - column.uvFrom, row.uvTo - row.uvFrom}, color);
}

void RawImage::setTexture(const Asset<Texture>& texture) {
    if (m_texture == texture) return;
    m_texture = texture;
    setVerticesDirty();
    setMaterialDirty();
}

void RawImage::setUvRect(const Rect& rect) {
    if (m_uvRect == rect) return;
    m_uvRect = rect;
    setVerticesDirty();
}

void RawImage::setNativeSize() {
    if (!m_texture) return;
    rect().setAnchorMax(rect().anchorMin());
    // Only the shown part counts: a width of 0.5 on a texture of 256 gives 128.
    rect().setSizeDelta(
        Vector2{m_uvRect.width * float(m_texture->width()), m_uvRect.height * float(m_texture->height())});
}

void RawImage::buildMesh(VertexBuilder& builder) { builder.addQuad(rect().rect(), m_uvRect, toBytes(color())); }

} // namespace stage
