// Lines on a canvas.
#pragma once
#include "stage/ui/graphic.h"

namespace stage {

class LineGraphic : public Graphic {
public:
    // In the object's own space: one line through all of them, or one for each pair.
    const std::vector<Vector2>& points() const { return m_points; }
    bool segments() const { return m_segments; }
    void setPoints(std::vector<Vector2> points);
    void setSegments(std::vector<Vector2> pairs);
    float thickness() const { return m_thickness; }
    void setThickness(float thickness);

protected:
    void buildMesh(VertexBuilder& builder) override;

private:
    void set(std::vector<Vector2> points, bool segments);

    std::vector<Vector2> m_points;
    bool m_segments = false;
    float m_thickness = 1;

    DESCRIBE(LineGraphic, base(Graphic), m_points, m_segments, m_thickness)
};

} // namespace stage
