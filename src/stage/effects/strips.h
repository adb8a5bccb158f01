// Ribbons along rows of points, as one camera sees them: trails, lines, and what particles leave behind.
#pragma once
#include "stage/effects/vertices.h"
#include <array>
#include <optional>

namespace stage {

// Where something has been lately, the oldest point first.
class TrailPoints {
public:
    struct Point {
        Vector3 position;
        float age;
    };

    const std::vector<Point>& all() const { return m_points; }
    void clear() { m_points.clear(); }
    void grow(float seconds) {
        for (Point& point : m_points) point.age += seconds;
    }
    // The last point goes along until it is far enough from the one before it. Where there are too many, every other
    // one goes.
    void follow(const Vector3& position, float minDistance, int most);
    // It begins where that something was so long ago.
    void cut(float time);

private:
    std::vector<Point> m_points;
};

struct StripKnot {
    Vector3 position;
    std::uint32_t point; // its number in the row
    float way;           // up to there, along the strip
    float share = 0;     // of the whole way
    float width = 0;
    float texture = 0; // its x there
    ByteColor color{};
};

// One for each point that can be drawn. `place` knows where they are.
void tieKnots(std::vector<StripKnot>& knots, std::size_t points, auto place) {
    knots.clear();
    float way = 0;
    for (std::uint32_t i = 0; i < points; ++i) {
        const Vector3 position = place(i);
        if (!std::isfinite(position.sum())) continue;
        if (!knots.empty()) {
            const float step = distance(knots.back().position, position);
            if (!(step > 0)) continue;
            way += step;
        }
        knots.push_back({position, i, way});
    }
    for (StripKnot& knot : knots) knot.share = way > 0 ? knot.way / way : 0;
}

// All places are given from an origin near them, see `EffectVertices::originNear`.
class Strips {
public:
    explicit Strips(const Vector3& eye) : m_eye(eye) {}

    std::optional<Vector3> broadSide; // what they turn it to, in place of the eye
    // The more there are, the rounder are its corners and ends. Without any, each knot has two vertices.
    int corners = 0, caps = 0;
    bool withNormals = false;

    void add(std::span<const StripKnot> knots);
    void fill(Mesh& mesh) const { m_vertices.fill(mesh); }

private:
    Vector3 lookAt(const StripKnot& knot) const { return broadSide ? *broadSide : knot.position - m_eye; }
    Vector3 wayAt(std::span<const StripKnot> knots, std::size_t i) const;
    void addPair(std::array<Vector3, 2> points, const StripKnot& knot);
    void addCap(const StripKnot& knot, const Vector3& side, bool first);
    const Vector3& last(std::size_t side) const { return m_vertices.positions[m_vertices.positions.size() - 2 + side]; }

    const Vector3 m_eye;
    std::size_t m_start = 0; // of the newest one
    EffectVertices& m_vertices = EffectVertices::empty();
};

} // namespace stage
