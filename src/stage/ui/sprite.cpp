/*
 * Ties a rectangle of pixels to its texture and converts it to parts of the texture, and pixels to
 * units. The rectangle is checked once, in the constructor.
 */
#include "stage/ui/sprite.h"
#include "stage/ui/canvas.h"

namespace stage {

Sprite::Sprite(Asset<Texture> texture, const Rect& pixels, const SpriteValues& values)
    : SpriteValues(values)
    , m_texture(std::move(texture))
    , m_pixels(pixels) {
    const Vector2 end = pixels.max();
    // Asks what must hold and negates it, so that NaN is refused too.
    if (!(pixels.x >= 0 && pixels.y >= 0 && pixels.width >= 0 && pixels.height >= 0 && end.x <= m_texture->width() &&
          end.y <= m_texture->height()))
        throw ArgumentError("a sprite lies inside its texture");
}

Sprite::Sprite(const Asset<Texture>& texture, const SpriteValues& values)
    : Sprite(texture, {0, 0, float(texture->width()), float(texture->height())}, values) {}

Rect Sprite::uv() const {
    if (!m_texture) return {0, 0, 1, 1};
    const float width = float(m_texture->width()), height = float(m_texture->height());
    return {m_pixels.x / width, m_pixels.y / height, m_pixels.width / width, m_pixels.height / height};
}

float Sprite::unitsPerPixel(const Canvas* canvas, float multiplier) const {
    // With 100 on the canvas and 300 in the sprite, a pixel is a third of a unit. A zero divisor
    // ends in the fallback of 1.
    const float units = (canvas ? canvas->referencePixelsPerUnit() : pixelsPerUnit) / (pixelsPerUnit * multiplier);
    return units > 0 && units < infinity ? units : 1;
}

} // namespace stage
