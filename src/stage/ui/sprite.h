// A part of a texture, with what images need to know of it.
#pragma once
#include "stage/graphics/texture.h"

namespace stage {

class Canvas;

struct SpriteValues {
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    // Pixels that keep their size when the sprite is stretched: left, bottom, right, top.
    Vector4 border;
};

class Sprite : public SharedAsset, public SpriteValues {
public:
    std::string name;

    // A rectangle outside the texture is an argument error.
    Sprite(Asset<Texture> texture, const Rect& pixels, const SpriteValues& values = {});
    // The whole texture.
    explicit Sprite(const Asset<Texture>& texture, const SpriteValues& values = {});

    const Asset<Texture>& texture() const { return m_texture; }
    const Rect& pixels() const { return m_pixels; }
    // As parts of the texture.
    Rect uv() const;
    // Where borders and tiles keep their size: on a canvas, or without one.
    float unitsPerPixel(const Canvas* canvas, float multiplier) const;

private:
    Asset<Texture> m_texture;
    Rect m_pixels;
};

} // namespace stage
