// A part of a texture, with what images need to know of it.
#pragma once
#include "stage/graphics/texture.h"

namespace stage {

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

private:
    Asset<Texture> m_texture;
    Rect m_pixels;
};

} // namespace stage
