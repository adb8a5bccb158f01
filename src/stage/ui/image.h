// Pictures: a sprite in one of several ways, or any texture.
#pragma once
#include "stage/ui/graphic.h"
#include "stage/ui/layout.h"
#include "stage/ui/sprite.h"

namespace stage {

enum class ImageType : std::int32_t { simple, sliced, tiled, filled };
enum class FillMethod : std::int32_t { horizontal, vertical, radial90, radial180, radial360 };

class Image : public Graphic, public LayoutPart {
public:
    // None: a plain colour.
    const Asset<Sprite>& sprite() const { return m_sprite; }
    void setSprite(const Asset<Sprite>& sprite);
    // In its place, for controls that show their state by it. None: its own again.
    void showInstead(const Asset<Sprite>& sprite);
    ImageType type() const { return m_type; }
    void setType(ImageType type) {
        if (set(m_type, type)) resized();
    }
    // Of a simple or filled one.
    void setPreserveAspect(bool preserve) { set(m_preserveAspect, preserve); }

    // Of a filled one, how much shows and from where. The origin's meaning goes by the method: left, right; bottom,
    // top; the corners lower left, upper left, upper right, lower right; the edges bottom, left, top, right; the edges
    // bottom, right, top, left.
    float fillAmount() const { return m_fillAmount; } // 0 to 1
    void setFillMethod(FillMethod method) { set(m_fillMethod, method); }
    void setFillOrigin(int origin) { set(m_fillOrigin, origin); }
    void setFillAmount(float amount) { set(m_fillAmount, clamp(amount, 0, 1)); }
    void setFillClockwise(bool clockwise) { set(m_fillClockwise, clockwise); }

    // Of a sliced or tiled one.
    float pixelsPerUnitMultiplier() const { return m_pixelsPerUnitMultiplier; }
    void setFillCenter(bool fill) { set(m_fillCenter, fill); }
    void setPixelsPerUnitMultiplier(float multiplier) {
        if (set(m_pixelsPerUnitMultiplier, multiplier)) resized();
    }

    // Stored only: every sprite is drawn as a rectangle.
    void setUseSpriteMesh(bool use) { m_useSpriteMesh = use; }

    // As large as the sprite's pixels.
    void setNativeSize();

    Asset<Texture> mainTexture() const override;
    void onCanvasChanged() override;
    LayoutPart* layoutPart() override { return this; }
    LayoutWish layoutWish(Axis axis) override;

protected:
    void buildMesh(VertexBuilder& builder) override;

private:
    template <class T> bool set(T& value, T to) {
        if (value == to) return false;
        value = to;
        setVerticesDirty();
        return true;
    }
    void resized(); // what it asks for in layouts
    void buildDivided(VertexBuilder& builder, ByteColor color) const;

    const Asset<Sprite>& shown() const { return m_instead ? m_instead : m_sprite; }

    Asset<Sprite> m_sprite, m_instead;
    ImageType m_type = ImageType::simple;
    FillMethod m_fillMethod = FillMethod::radial360;
    std::int32_t m_fillOrigin = 0;
    float m_fillAmount = 1;
    bool m_fillClockwise = true, m_fillCenter = true, m_preserveAspect = false, m_useSpriteMesh = false;
    float m_pixelsPerUnitMultiplier = 1;

    DESCRIBE(Image, base(Graphic), m_sprite, m_type, m_fillMethod, m_fillOrigin, m_fillAmount, m_fillClockwise,
             m_fillCenter, m_preserveAspect, m_useSpriteMesh, m_pixelsPerUnitMultiplier)
};

class RawImage : public Graphic {
public:
    // None shows the plain colour, a destroyed one nothing.
    const Asset<Texture>& texture() const { return m_texture; }
    void setTexture(const Asset<Texture>& texture);
    // As parts of the texture; beyond it, the texture's wrap decides.
    const Rect& uvRect() const { return m_uvRect; }
    void setUvRect(const Rect& rect);
    void setNativeSize();

    Asset<Texture> mainTexture() const override { return m_texture == Asset<Texture>() ? Texture::white() : m_texture; }

protected:
    void buildMesh(VertexBuilder& builder) override;

private:
    Asset<Texture> m_texture;
    Rect m_uvRect{0, 0, 1, 1};

    DESCRIBE(RawImage, base(Graphic), m_texture, m_uvRect)
};

} // namespace stage
