#include "stage/effects/strips.h"
#include <algorithm>

namespace stage {

void TrailPoints::follow(const Vector3& position, float minDistance, int most) {
    // Where the object rests, the last point stays and grows as old as the rest.
    if (!m_points.empty() && m_points.back().position == position) return;
    const std::size_t count = m_points.size();
    if (count > 1 && distance(m_points[count - 2].position, m_points.back().position) < minDistance)
        m_points.pop_back();
    if (int(m_points.size()) >= std::max(most, 2)) {
        std::size_t kept = 0;
        for (std::size_t i = 0; i < m_points.size(); i += 2) m_points[kept++] = m_points[i];
        m_points.resize(kept);
    }
    m_points.push_back({position, 0});
}

void TrailPoints::cut(float time) {
    // Between the last point that is too old and the next one.
    const auto young = std::ranges::find_if(m_points, [=](const Point& point) { return point.age < time; });
    if (young == m_points.end()) return clear();
    if (young == m_points.begin()) return;
    Point& first = *std::prev(young);
    first = {lerp(first.position, young->position, (first.age - time) / (first.age - young->age)), time};
    m_points.erase(m_points.begin(), std::prev(young));
}

void Strips::addPair(std::array<Vector3, 2> points, const StripKnot& knot) {
    const std::size_t first = m_vertices.positions.size();
    const Vector3 look = lookAt(knot);
    if (first > m_start) {
        // On the inside of a bend an edge would run back over what is there: it stays where it is.
        const Vector3 ahead = cross(look, last(1) - last(0));
        const auto runsBack = [&](std::size_t side) { return dot(points[side] - last(side), ahead) < 0; };
        if (const bool left = runsBack(0); left != runsBack(1)) points[left ? 0 : 1] = last(left ? 0 : 1);
        for (const int corner : {-2, -1, 1, -2, 1, 0}) m_vertices.triangles.push_back(std::uint32_t(first) + corner);
    }
    for (const std::size_t side : {0, 1}) {
        m_vertices.positions.push_back(points[side]);
        m_vertices.uv.push_back({knot.texture, float(side)});
        m_vertices.colors.push_back(knot.color);
    }
    if (withNormals) m_vertices.normals.insert(m_vertices.normals.end(), 2, normalized(look) * -1);
}

// Half a circle beyond an end, in pairs of points from its diameter on.
void Strips::addCap(const StripKnot& knot, const Vector3& side, bool first) {
    const Vector3 beyond = normalized(cross(lookAt(knot), side)) * (length(side) * (first ? -1.f : 1.f));
    const int pairs = (caps + 1) / 2;
    for (int i = 1; i <= pairs; ++i) {
        const float angle = pi * float(first ? pairs + 1 - i : i) / float(caps + 1);
        const Vector3 middle = knot.position + beyond * std::sin(angle), across = side * std::cos(angle);
        addPair({middle - across, middle + across}, knot);
    }
}

// Single steps of what flies towards the eye go to all sides. They tell the way only together, where the eye sees them
// apart; there is none where it does not.
Vector3 Strips::wayAt(std::span<const StripKnot> knots, std::size_t i) const {
    constexpr std::size_t most = 32; // steps
    const Vector3 look = normalized(lookAt(knots[i]));
    const auto apart = [&](std::size_t a, std::size_t b) {
        return length(cross(knots[b].position - knots[a].position, look)) > std::abs(knots[i].width) / 4;
    };
    std::size_t before = i, after = i;
    while (before > 0 && i - before < most && !apart(before, i)) --before;
    while (after + 1 < knots.size() && after - i < most && !apart(i, after)) ++after;
    return i == 0 || apart(before, after) ? knots[after].position - knots[before].position : Vector3();
}

void Strips::add(std::span<const StripKnot> knots) {
    if (knots.size() < 2) return;
    m_start = m_vertices.positions.size();
    Vector3 across;
    const auto turnTo = [&](const StripKnot& knot, const Vector3& way) { // half its width
        const Vector3 side = normalized(cross(way, lookAt(knot)));
        if (!(side == Vector3())) across = side; // else as before
        return across * (knot.width / 2);
    };
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const StripKnot &knot = knots[i], &before = knots[i ? i - 1 : 0],
                        &after = knots[std::min(i + 1, knots.size() - 1)];
        const Vector3 coming = knot.position - before.position, going = after.position - knot.position;
        const bool isFirst = !i, isLast = i + 1 == knots.size();
        if (isFirst || isLast || !corners) {
            const Vector3 side = turnTo(knot, corners ? coming + going : wayAt(knots, i));
            if (isFirst && caps) addCap(knot, side, true);
            addPair({knot.position - side, knot.position + side}, knot);
            if (isLast && caps) addCap(knot, side, false);
            continue;
        }
        // The outside goes round the knot, the inside stays where both edges meet.
        const Vector3 from = turnTo(knot, coming), to = turnTo(knot, going);
        const float inside = dot(from, going) > 0 ? 1.f : -1.f, width = length(from);
        const float bend = angle(from, to) * degree;
        const Vector3 middle = bend < 3 ? normalized(from + to) : Vector3();
        const float reach =
            std::min(width / std::cos(bend / 2), std::hypot(width, std::min(length(coming), length(going))));
        const Vector3 inner = knot.position + middle * (reach * inside);
        Vector3 ahead = normalized(to - from * (dot(from, to) / (width * width))) * width;
        if (ahead == Vector3()) ahead = normalized(coming) * (-inside * width);
        for (int step = 0; step <= corners + 1; ++step) {
            const float turned = bend * float(step) / float(corners + 1);
            const Vector3 outer = knot.position - (from * std::cos(turned) + ahead * std::sin(turned)) * inside;
            const Vector3 fixed = step ? last(inside > 0) : inner;
            addPair(inside > 0 ? std::array{outer, fixed} : std::array{fixed, outer}, knot);
        }
    }
}

} // namespace stage
