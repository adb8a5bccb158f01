// Changes the mesh of the graphic on its object each time that mesh is made.
#pragma once
#include "stage/ui/ui_component.h"
#include "stage/ui/vertex_builder.h"

namespace stage {

class Graphic;

class MeshEffect : public UiComponent {
public:
    // Of each enabled effect, in the order of the components.
    virtual void modifyMesh(VertexBuilder& builder) = 0;

    Ref<Graphic> graphic() const;
    void onEnable() override { setVerticesDirty(); }
    void onDisable() override { setVerticesDirty(); }

protected:
    // After a change of what the effect does.
    void setVerticesDirty();
};

// Draws the graphic in one colour behind itself.
class Shadow : public MeshEffect {
public:
    Vector2 distance() const { return m_distance; }
    void setColor(const Color& color);
    void setDistance(Vector2 distance);
    void setUseGraphicAlpha(bool use);

    void modifyMesh(VertexBuilder& builder) override;

protected:
    // Gives it the effect's colour, with its own alpha if that is wanted.
    void paint(UiVertex& vertex) const;
    // One behind the graphic for each distance.
    void addCopies(VertexBuilder& builder, std::span<const Vector2> distances) const;
    // For effects that put their values right while the mesh is made.
    Vector2 m_distance{1, -1};

private:
    Color m_color{0, 0, 0, 0.5f};
    bool m_useGraphicAlpha = true;

    DESCRIBE(Shadow, m_color, m_distance, m_useGraphicAlpha)
};

// Four shadows, one to each corner.
class Outline : public Shadow {
public:
    void modifyMesh(VertexBuilder& builder) override;
};

} // namespace stage
