// Cuts what is drawn below an object by a picture, which may let it shine through in part.
#pragma once
#include "stage/graphics/property_block.h"
#include "stage/ui/image.h"

namespace stage {

enum class SoftMaskSource : std::int32_t { graphic, sprite, texture };

// Changes show in the next picture.
struct SoftMaskValues {
    SoftMaskSource source = SoftMaskSource::graphic; // the one on the same object, be it off
    bool invertMask = false;                         // within the rectangle
    bool invertOutsides = false;                     // beyond it, where nothing shows otherwise
    Ref<RectTransform> separateMask;                 // whose rectangle counts in place of the object's own

    Asset<Sprite> sprite;
    ImageType spriteBorderMode = ImageType::simple; // simple, sliced or tiled
    float spritePixelsPerUnitMultiplier = 1;
    Asset<Texture> texture;
    Rect textureUvRect{0, 0, 1, 1};
    Color channelWeights{0, 0, 0, 1};

    float raycastThreshold = 0; // where it lets less through, pointers do not reach what lies below
};

class SoftMask : public UiComponent, public SoftMaskValues {
public:
    // What shaders with the keyword _SOFT_MASK need, when they draw in the space of this canvas.
    void describe(PropertyBlock& block, const SceneObject& canvas) const;

    void enterChildren(CanvasState& state) override;
    bool admits(Vector2 screenPoint, const Camera* camera) const override;

private:
    // Where the picture lies in its texture. Of each side of the rectangle and of the picture: where the borders end.
    // Between them lie so many tiles.
    struct Cut {
        Asset<Texture> texture;
        Rect uv{0, 0, 1, 1};
        Vector4 sides{0, 0, 1, 1}, picture{0, 0, 1, 1};
        Vector2 tiles{1, 1};
    };
    Cut cut(const Canvas* canvas) const;
    float shownAt(Vector2 part) const; // of the rectangle
    const Texture& readable(const Asset<Texture>& texture) const;
    const RectTransform& area() const { return separateMask ? *separateMask : rect(); }

    mutable Asset<Texture> m_copied, m_copy; // of a texture that is on the GPU alone

    DESCRIBE(SoftMask, source, invertMask, invertOutsides, separateMask, sprite, spriteBorderMode,
             spritePixelsPerUnitMultiplier, texture, textureUvRect, channelWeights, raycastThreshold)
};

// Marks graphics that a soft mask cuts. The mask adds it by itself; without one it does nothing.
class SoftMaskable : public Component {};

} // namespace stage
