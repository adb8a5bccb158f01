/*
 * Finds one picture and how it lies on the mask's rectangle, and uses that twice. cut makes this
 * description, describe packs it for shaders, and shownAt does the same lookup on the CPU so that
 * admits can decide about pointers. What is drawn and what can be touched agree as long as shownAt
 * and the shader do the same sums. readable gives shownAt pixels to read and keeps one copy in
 * m_copied and m_copy between calls.
 */
#include "stage/ui/soft_mask.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/render_target.h"
#include "stage/scene/placement.h"
#include "stage/ui/canvas.h"
#include "stage/ui/canvas_picture.h"

namespace stage {

// The state has room for one soft mask, so this one takes the place of any set further up.
void SoftMask::enterChildren(CanvasState& state) { state.softMask = this; }

bool SoftMask::admits(Vector2 screenPoint, const Camera* camera) const {
    const auto point = screenToLocal(area(), screenPoint, camera);
    const Rect place = area().rect();
    // A point that cannot be brought onto the rectangle counts as outside, where invertOutsides
    // alone decides and the threshold has no say.
    if (!point || !place.contains(*point)) return invertOutsides;
    // Without a threshold above 0 the picture is not looked up, which spares the copy that
    // readable may have to make.
    return !(raycastThreshold > 0) || shownAt((*point - place.min()) / place.size()) >= raycastThreshold;
}

// As the shader has it.
float SoftMask::shownAt(Vector2 part) const {
    const Cut cut = this->cut(Canvas::rootOf(*object()));
    if (!cut.texture) return 1;
    // Stretches three stretches of the side onto three of the picture. With borders ending at 0.25
    // on the side and 0.1 in the picture, 0.125 gives 0.05. For parts from 0 to 1 the outer
    // divisions are never by zero, since at < low needs low > 0 and at > high needs high < 1.
    const auto inPicture = [](float at, float low, float high, float pictureLow, float pictureHigh, float tiles) {
        if (at < low) return at / low * pictureLow;
        if (at > high) return pictureHigh + (at - high) / (1 - high) * (1 - pictureHigh);
        const float tile = (at - low) / std::max(high - low, 1e-6f) * tiles;
        // A single tile is not wrapped, or its far end, at exactly 1, would jump back to the
        // start.
        return lerp(pictureLow, pictureHigh, tiles == 1 ? tile : tile - std::floor(tile));
    };
    const auto& [texture, uv, sides, picture, tiles] = cut;
    const Vector2 in{inPicture(part.x, sides.x, sides.z, picture.x, picture.z, tiles.x),
                     inPicture(part.y, sides.y, sides.w, picture.y, picture.w, tiles.y)};
    const Texture& pixels = readable(texture);
    const Vector2 at = (uv.min() + in * uv.size()) * Vector2{float(pixels.width()), float(pixels.height())};
    const Color shown = pixels.pixel(toInt(std::floor(at.x)), toInt(std::floor(at.y))) * channelWeights;
    const float all = clamp(shown.r + shown.g + shown.b + shown.a, 0, 1);
    return invertMask ? 1 - all : all;
}

const Texture& SoftMask::readable(const Asset<Texture>& texture) const {
    if (texture->readable() && !texture->format().compressed() && !texture.as<RenderTarget>()) return *texture;
    // The copy stays until another texture is asked for. Its size need not match, because shownAt
    // multiplies parts by the size of whatever it gets.
    if (m_copied != texture) {
        constexpr int side = 128; // is enough for fingers
        const auto small = makeAsset<RenderTarget>(side, side);
        CommandList list;
        list.blit(texture, small);
        list.execute();
        m_copy = copyOf(small);
        m_copied = texture;
    }
    return *m_copy;
}

// With no picture found the texture stays null, and shownAt then lets everything through.
SoftMask::Cut SoftMask::cut(const Canvas* canvas) const {
    Cut cut;
    auto& [texture, uv, sides, picture, tiles] = cut;
    Asset<Sprite> sprite;
    ImageType type = ImageType::simple;
    float multiplier = 1;
    if (source == SoftMaskSource::sprite) {
        sprite = this->sprite;
        type = spriteBorderMode;
        multiplier = spritePixelsPerUnitMultiplier;
    } else if (source == SoftMaskSource::texture) {
        texture = this->texture;
        uv = textureUvRect;
    } else if (const auto image = object()->component<Image>()) {
        sprite = image->sprite();
        type = image->type();
        multiplier = image->pixelsPerUnitMultiplier();
    } else if (const auto raw = object()->component<RawImage>()) {
        texture = raw->texture();
        uv = raw->uvRect();
    }

    const Rect place = area().rect();
    if (sprite) {
        texture = sprite->texture();
        uv = sprite->uv();
        const Vector4 border = sprite->border;
        const Vector2 pixels = sprite->pixels().size();
        if (type == ImageType::sliced || type == ImageType::tiled) {
            const float unit = sprite->unitsPerPixel(canvas, multiplier);
            // At most half a side, so that opposite borders meet but never cross. A border of 30
            // in 96 pixels ends at 0.3125, and at 0.6875 from the other side.
            const auto part = [](float a, float b) { return b > 0 ? clamp(a / b, 0, 0.5f) : 0; };
            picture = {part(border.x, pixels.x), part(border.y, pixels.y), 1 - part(border.z, pixels.x),
                       1 - part(border.w, pixels.y)};
            sides = {part(border.x * unit, place.width), part(border.y * unit, place.height),
                     1 - part(border.z * unit, place.width), 1 - part(border.w * unit, place.height)};
            const auto count = [&](float from, float to, float length, float uvFrom, float uvTo, float pixels) {
                // The size of one tile in units. A middle of 36 pixels at a third of a unit is 12
                // units, so 60 units between the borders hold 5 tiles.
                const float tile = (uvTo - uvFrom) * pixels * unit;
                return tile > 0 ? std::max((to - from) * length / tile, 1e-3f) : 1;
            };
            if (type == ImageType::tiled)
                tiles = {count(sides.x, sides.z, place.width, picture.x, picture.z, pixels.x),
                         count(sides.y, sides.w, place.height, picture.y, picture.w, pixels.y)};
        }
    }
    return cut;
}

void SoftMask::describe(PropertyBlock& block, const SceneObject& canvas) const {
    const auto [texture, uv, sides, picture, tiles] = cut(canvas.component<Canvas>().get());
    const Rect place = area().rect();
    block.set("_SoftMask", texture);
    block.set("_SoftMaskUv", Vector4{uv.x, uv.y, uv.width, uv.height});
    block.set("_SoftMaskSides", sides);
    block.set("_SoftMaskPicture", picture);
    block.set("_SoftMaskTiles", Vector4{tiles.x, tiles.y, invertMask ? 1.f : 0.f, invertOutsides ? 1.f : 0.f});
    block.set("_SoftMaskWeights", Vector4{channelWeights.r, channelWeights.g, channelWeights.b, channelWeights.a});
    // From the canvas's plane to parts of the rectangle, which may be turned out of that plane.
    const Matrix4 flatten = Matrix4::trs({}, {}, {1, 1, 0});
    const Matrix4 inner = (flatten * placementIn(canvas, *area().object()) * flatten).inverse();
    // Moves the start to 0 and the length to 1: from -50 with length 100, a place of 0 becomes
    // 0.5. A rectangle without length gives a row of zeros in place of a division by zero.
    const auto row = [&](int i, float start, float length) {
        const float scale = length > 0 ? 1 / length : 0;
        return Vector4{inner(i, 0) * scale, inner(i, 1) * scale, 0, (inner(i, 3) - start) * scale};
    };
    block.set("_SoftMaskX", row(0, place.x, place.width));
    block.set("_SoftMaskY", row(1, place.y, place.height));
}

} // namespace stage
