/*
 * Draws each stretch between two points as one quad, with its corners half the thickness to either
 * side. Changed points or thickness mark the vertices dirty, and buildMesh makes them anew from
 * the stored values.
 */
#include "stage/ui/line_graphic.h"

namespace stage {

void LineGraphic::setPoints(std::vector<Vector2> points) { set(std::move(points), false); }
void LineGraphic::setSegments(std::vector<Vector2> pairs) { set(std::move(pairs), true); }

void LineGraphic::set(std::vector<Vector2> points, bool segments) {
    m_points = std::move(points);
    m_segments = segments;
    setVerticesDirty();
}

void LineGraphic::setThickness(float thickness) {
    if (m_thickness == thickness) return;
    m_thickness = thickness;
    setVerticesDirty();
}

void LineGraphic::buildMesh(VertexBuilder& builder) {
    const int count = int(m_points.size()), step = m_segments ? 2 : 1;
    const auto point = [&](int i) { return m_points[std::size_t(i)]; };
    const auto across = [&](int from) { // to the left of the way to the next point
        const Vector2 way = point(from + 1) - point(from);
        const float size = length(way);
        // Equal points have no direction; zero avoids dividing by their distance.
        return size > 0 ? Vector2{-way.y, way.x} / size : Vector2();
    };
    // Where two parts meet, both end on the line that halves their angle. Sharp corners are cut off.
    const auto edge = [&](int part, int other) {
        const Vector2 own = across(part);
        // Pairs and the ends of a line are cut off squarely. The range test also keeps across from
        // reading past the last point.
        if (m_segments || other < 0 || other + 1 >= count) return own * (m_thickness / 2);
        const Vector2 both = own + across(other);
        constexpr float sharpest = 0.5f;
        // Going straight on, the sum is twice own and the dot product 2, which leaves half the
        // thickness. At a right angle the corner reaches out about 0.71 times the thickness.
        return both * (m_thickness / 2 / std::max(dot(both, own), sharpest));
    };
    // A single point, or an odd one after the last pair, draws nothing.
    for (int i = 0; i + 1 < count; i += step) {
        const Vector2 start = edge(i, i - 1), end = edge(i, i + 1);
        const auto vertex = [&](Vector2 place) {
            UiVertex vertex;
            vertex.position = {place.x, place.y, 0};
            vertex.color = toBytes(color());
            return vertex;
        };
        builder.addQuad({vertex(point(i) + start), vertex(point(i + 1) + end), vertex(point(i + 1) - end),
                         vertex(point(i) - start)});
    }
}

} // namespace stage
