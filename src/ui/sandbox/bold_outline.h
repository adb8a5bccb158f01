// An outline of even thickness around an image whose picture is a simple shape. Both together stay inside the image's
// rectangle.
#pragma once
#include "stage/ui/mesh_effect.h"

namespace ui {

ENUMERATION(SharpType, Square, Circle, EquilateralTriangle, RightTriangle, Sector)

// The thickness is the effect's distance. It is cut down, for good, to what the image has room for.
class BoldOutline : public stage::Shadow {
public:
    SharpType sharpType() const { return m_sharpType; }
    void setSharpType(SharpType type);

    void modifyMesh(stage::VertexBuilder& builder) override;

private:
    using List = std::vector<stage::UiVertex>; // three for each triangle

    void fit(stage::Vector2 size);
    void shrink(List& list, stage::Vector2 pivot, stage::Vector2 size) const;
    // Makes the outline of the first vertices, up to `end`, and puts what they were behind all others: that is drawn on
    // top.
    void ExpandVerts(List& list, std::size_t end) const;
    void handleSquareOrCircleVerts(List& list, std::size_t end) const;
    void handleEquilateralTriangleVerts(List& list) const;
    void handleRightTriangleVects(List& list) const;

    SharpType m_sharpType = SharpType::Square;
    // Corners go outwards by the thickness over the tangent of half their angle: that at the isosceles triangle's base,
    // at the right triangle's top and at its right.
    float scale = 1, scale2 = 1, scale3 = 1;
    float yExpand = 0; // what the isosceles triangle's top moves

    DESCRIBE(BoldOutline, base(stage::Shadow), m_sharpType)
};

} // namespace ui
