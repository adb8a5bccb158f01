#include "stage/ui/soft_mask.h"
#include "stage/ui/canvas_picture.h"

namespace stage {

void SoftMask::enterChildren(CanvasState& state) { state.softMask = this; }

bool SoftMask::admits(Vector2 screenPoint, const Camera* camera) const {
    return invertOutsides || containsScreenPoint(area(), screenPoint, camera);
}

void SoftMask::describe(PropertyBlock& block, const SceneObject& canvas) const {
    Asset<Sprite> sprite;
    Asset<Texture> texture;
    Rect uv{0, 0, 1, 1};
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

    // Of each side of the rectangle and of the picture: where the borders end. Between them lie so many tiles.
    const Rect place = area().rect();
    Vector4 sides{0, 0, 1, 1}, picture = sides;
    Vector2 tiles{1, 1};
    if (sprite) {
        texture = sprite->texture();
        uv = sprite->uv();
        const Vector4 border = sprite->border;
        const Vector2 pixels = sprite->pixels().size();
        if (type == ImageType::sliced || type == ImageType::tiled) {
            const float unit = sprite->unitsPerPixel(canvas.component<Canvas>().get(), multiplier);
            const auto part = [](float a, float b) { return b > 0 ? clamp(a / b, 0, 0.5f) : 0; };
            picture = {part(border.x, pixels.x), part(border.y, pixels.y), 1 - part(border.z, pixels.x),
                       1 - part(border.w, pixels.y)};
            sides = {part(border.x * unit, place.width), part(border.y * unit, place.height),
                     1 - part(border.z * unit, place.width), 1 - part(border.w * unit, place.height)};
            const auto count = [&](float from, float to, float length, float uvFrom, float uvTo, float pixels) {
                const float tile = (uvTo - uvFrom) * pixels * unit;
                return tile > 0 ? std::max((to - from) * length / tile, 1e-3f) : 1;
            };
            if (type == ImageType::tiled)
                tiles = {count(sides.x, sides.z, place.width, picture.x, picture.z, pixels.x),
                         count(sides.y, sides.w, place.height, picture.y, picture.w, pixels.y)};
        }
    }
    block.set("_SoftMask", texture);
    block.set("_SoftMaskUv", Vector4{uv.x, uv.y, uv.width, uv.height});
    block.set("_SoftMaskSides", sides);
    block.set("_SoftMaskPicture", picture);
    block.set("_SoftMaskTiles", Vector4{tiles.x, tiles.y, invertMask ? 1.f : 0.f, invertOutsides ? 1.f : 0.f});
    block.set("_SoftMaskWeights", Vector4{channelWeights.r, channelWeights.g, channelWeights.b, channelWeights.a});
    // From the canvas's space to parts of the rectangle.
    const Matrix4 inner = area().object()->worldToLocal() * canvas.localToWorld();
    const auto row = [&](int i, float start, float length) {
        const float scale = length > 0 ? 1 / length : 0;
        return Vector4{inner(i, 0) * scale, inner(i, 1) * scale, 0, (inner(i, 3) - start) * scale};
    };
    block.set("_SoftMaskX", row(0, place.x, place.width));
    block.set("_SoftMaskY", row(1, place.y, place.height));
}

} // namespace stage
