// What a canvas draws: pictures, text and the like.
#pragma once
#include "stage/graphics/material.h"
#include "stage/graphics/texture.h"
#include "stage/ui/ui_component.h"
#include "stage/ui/vertex_builder.h"

namespace stage {

class CanvasPicture;

// On its own it is a plain rectangle.
class Graphic : public UiComponent {
public:
    const Color& color() const { return m_color; }
    void setColor(const Color& color);
    // Multiplies the colour, for controls that show their state by it.
    const Color& tint() const { return m_tint; }
    void setTint(const Color& tint);
    // Multiplies the alpha, for toggles: their check may have a tint, too.
    float shown() const { return m_shown; }
    void setShown(float alpha);

    static const Asset<Material>& defaultMaterial();
    Asset<Material> material() const { return m_material ? m_material : standardMaterial(); }
    void setMaterial(const Asset<Material>& material); // none: the standard one again
    // What it is drawn with in the end; others may write values into it.
    virtual Asset<Material> materialForRendering() const { return material(); }
    virtual Asset<Texture> mainTexture() const { return Texture::white(); }
    // Whether its mesh is made of whole pixels and has to lie on those of the screen.
    virtual bool keepsToPixels() const { return false; }

    bool raycastTarget() const { return m_raycastTarget; }
    virtual void setRaycastTarget(bool target) { m_raycastTarget = target; }
    bool maskable() const { return m_maskable; }
    void setMaskable(bool maskable);
    // Is not drawn while it cannot be seen through its alpha alone. It is hit all the same.
    bool cullsTransparent() const { return m_cullsTransparent; }
    void setCullsTransparent(bool culls);

    // The mesh, or material and texture, are asked for again before the next picture.
    void setVerticesDirty();
    void setMaterialDirty();

    // After all effects, as it is drawn; in the object's own space.
    const VertexBuilder& mesh();

    void onRectChanged() override { setVerticesDirty(); }
    void onCanvasChanged() override { setVerticesDirty(); }
    Graphic* drawn() override { return this; }

protected:
    // Where none is set.
    virtual Asset<Material> standardMaterial() const { return defaultMaterial(); }
    virtual void buildMesh(VertexBuilder& builder);

private:
    friend class CanvasPicture;

    Color m_color = Color::white, m_tint = Color::white;
    float m_shown = 1;
    Asset<Material> m_material;
    bool m_raycastTarget = true, m_maskable = true, m_cullsTransparent = false;

    VertexBuilder m_mesh;
    bool m_verticesDirty = true;
    Ref<Canvas> m_drawnBy; // the root that knows it, under this number
    int m_number = 0;

    DESCRIBE(Graphic, m_color, m_material, m_raycastTarget, m_maskable, m_cullsTransparent)
};

} // namespace stage
