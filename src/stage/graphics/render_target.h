// A texture that is drawn into. Its pixels live on the GPU only; `Texture::readPixels` fetches them.
#pragma once
#include "stage/graphics/texture.h"

namespace stage {

struct RenderTargetDescription {
    int width = 1, height = 1;
    int depthBits = 0;                          // any number; above 16 there is a stencil too
    PixelFormat format = GraphicsFormat::RGBA8; // none: depth alone, which is then what the texture shows
    ColorSpace space = ColorSpace::srgb;
    int samples = 1; // or 4
    int levels = 1;
    TextureKind kind = TextureKind::flat;
    int slices = 1;
    bool randomWrite = false; // by compute kernels

    // What it takes on the device, but for lower levels. Too large a size is no error here.
    double bytes() const;

    bool operator==(const RenderTargetDescription&) const = default;
};

class RenderTarget : public Texture {
public:
    explicit RenderTarget(const RenderTargetDescription& description);
    RenderTarget(int width, int height, int depthBits = 0)
        : RenderTarget(RenderTargetDescription{.width = width, .height = height, .depthBits = depthBits}) {}
    ~RenderTarget() override;

    const RenderTargetDescription& description() const { return m_target; }
    int depthBits() const { return m_target.depthBits; }
    // New storage behind the same handle.
    void setDescription(const RenderTargetDescription& description);
    void setSize(int width, int height);

    // From the pool, with undefined content. One given back stays valid for command lists that name it already.
    static Asset<RenderTarget> temporary(const RenderTargetDescription& description);
    static void giveBack(const Asset<RenderTarget>& target);
    // For each frame: what has lain in the pool for some of them goes.
    static void tidyPool();

    // For whoever lets a game choose the size: answers what is wanted. It is an argument error when that, or all
    // targets together, would take too much.
    static RenderTargetDescription affordable(const RenderTargetDescription& wanted,
                                              const RenderTargetDescription& inPlaceOf = {});

    // What `Texture::readPixels` reads. None means the screen, with the last finished picture.
    static Asset<RenderTarget> active();
    static void setActive(const Asset<RenderTarget>& target);

private:
    RenderTargetDescription m_target;
};

// What a target shows, as a texture with a CPU copy. The active target stays the same.
Asset<Texture> copyOf(const Asset<RenderTarget>& target, PixelFormat format = TextureFormat::RGBA32);
Asset<Texture> copyOf(const Asset<RenderTarget>& target, PixelFormat format, const Rect& part);

} // namespace stage
