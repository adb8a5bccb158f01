#include "stage/effects/strip_renderers.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include <algorithm>
#include <array>

namespace stage {
namespace {

// Whatever a game asks for.
constexpr std::size_t mostPoints = 10'000; // of a trail
constexpr int mostRounding = 90;           // vertices of a corner or an end

bool finite(const Vector3& v) { return std::isfinite(v.sum()); }

} // namespace

// Those that can be drawn.
std::vector<StripRenderer::Knot> StripRenderer::knots() const {
    std::vector<Knot> knots;
    float way = 0;
    for (const Vector3& position : line()) {
        if (!finite(position)) continue;
        if (!knots.empty()) {
            const float step = distance(knots.back().position, position);
            if (!(step > 0)) continue;
            way += step;
        }
        knots.push_back({position, way, 0});
    }
    for (Knot& knot : knots) {
        knot.share = way > 0 ? knot.share / way : 0;
        knot.width = widthMultiplier * widthCurve.at(knot.share);
    }
    std::erase_if(knots, [](const Knot& knot) { return !std::isfinite(knot.width); });
    return knots;
}

Bounds StripRenderer::bounds() const {
    const std::vector<Knot> knots = this->knots();
    if (knots.empty()) return {object()->position(), {}};
    Bounds all{knots[0].position, {}};
    float widest = 0;
    for (const Knot& knot : knots) {
        all = all.with(knot.position);
        widest = std::max(widest, std::abs(knot.width));
    }
    return {all.center, all.extents + Vector3::one * (widest / 2)};
}

namespace {

// The two edges of a strip, as they are drawn.
class Edges {
public:
    // `look` goes from the camera to there.
    void add(std::array<Vector3, 2> points, const Vector3& look, float share, ByteColor color) {
        const std::size_t first = m_vertices.positions.size();
        if (first) {
            // On the inside of a bend an edge would run back over what is there: it stays where it is.
            const Vector3 ahead = cross(look, last(1) - last(0));
            const auto runsBack = [&](std::size_t side) { return dot(points[side] - last(side), ahead) < 0; };
            if (const bool left = runsBack(0); left != runsBack(1)) points[left ? 0 : 1] = last(left ? 0 : 1);
        }
        for (const std::size_t side : {0, 1}) {
            m_vertices.uv.push_back({share, float(side)});
            m_vertices.colors.push_back(color);
        }
        m_vertices.positions.insert(m_vertices.positions.end(), points.begin(), points.end());
        if (first)
            for (const int corner : {-2, -1, 1, -2, 1, 0}) m_triangles.push_back(std::uint32_t(first) + corner);
    }
    const Vector3& last(std::size_t side) const { return m_vertices.positions[m_vertices.positions.size() - 2 + side]; }
    void fill(Mesh& mesh) const { m_vertices.fill(mesh, m_triangles); }

private:
    EffectVertices& m_vertices = EffectVertices::empty();
    std::vector<std::uint32_t> m_triangles;
};

} // namespace

void StripRenderer::draw(DrawQueue& queue) const {
    std::vector<Knot> knots = this->knots();
    if (knots.size() < 2) return;
    const Vector3 origin = EffectVertices::originNear(knots[0].position), broadSide = object()->forward();
    const Vector3 eye = queue.camera().object()->position() - origin;
    for (Knot& knot : knots) knot.position -= origin;
    const auto lookAt = [&](const Knot& knot) {
        return alignment == StripAlignment::view ? knot.position - eye : broadSide;
    };
    const auto colorOf = [&](const Knot& knot) { return EffectVertices::colorOf(colorGradient.at(knot.share)); };
    const int corners = clamp(numCornerVertices, 0, std::min(mostRounding, int(mostPoints * 10 / knots.size())));
    const int caps = clamp(numCapVertices, 0, mostRounding);

    Edges edges;
    Vector3 across;
    const auto turnTo = [&](const Knot& knot, const Vector3& way) { // half its width
        const Vector3 side = normalized(cross(way, lookAt(knot)));
        if (!(side == Vector3())) across = side; // else as before
        return across * (knot.width / 2);
    };
    // Half a circle beyond an end, in pairs of points from its diameter on.
    const auto addCap = [&](const Knot& knot, const Vector3& side, bool first) {
        const Vector3 beyond = normalized(cross(lookAt(knot), side)) * (length(side) * (first ? -1.f : 1.f));
        const int pairs = (caps + 1) / 2;
        for (int i = 1; i <= pairs; ++i) {
            const float angle = pi * float(first ? pairs + 1 - i : i) / float(caps + 1);
            const Vector3 middle = knot.position + beyond * std::sin(angle), across = side * std::cos(angle);
            edges.add({middle - across, middle + across}, lookAt(knot), knot.share, colorOf(knot));
        }
    };
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const Knot &knot = knots[i], &before = knots[i ? i - 1 : 0], &after = knots[std::min(i + 1, knots.size() - 1)];
        const Vector3 coming = knot.position - before.position, going = after.position - knot.position;
        const bool isFirst = !i, isLast = i + 1 == knots.size();
        if (isFirst || isLast || !corners) {
            const Vector3 side = turnTo(knot, coming + going);
            if (isFirst) addCap(knot, side, true);
            edges.add({knot.position - side, knot.position + side}, lookAt(knot), knot.share, colorOf(knot));
            if (isLast) addCap(knot, side, false);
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
            const Vector3 fixed = step ? edges.last(inside > 0) : inner;
            edges.add(inside > 0 ? std::array{outer, fixed} : std::array{fixed, outer}, lookAt(knot), knot.share,
                      colorOf(knot));
        }
    }
    edges.fill(*m_drawn);
    queue.add(m_drawn, 0, sharedMaterial(), Matrix4::trs(origin, {}), &block());
}

void TrailRenderer::step(float seconds) {
    for (Point& point : m_points) point.age += seconds;
    const Vector3 position = object()->position();
    // The last point goes along until it is far enough from the one before it. Where the object rests, it stays and
    // grows as old as the rest.
    if (m_points.empty() || !(m_points.back().position == position)) {
        const std::size_t count = m_points.size();
        if (count > 1 && distance(m_points[count - 2].position, m_points.back().position) < minVertexDistance)
            m_points.pop_back();
        if (m_points.size() >= mostPoints) m_points.erase(m_points.begin(), m_points.begin() + mostPoints / 10);
        m_points.push_back({position, 0});
    }
    // It begins where the object was that long ago: between the last point that is too old and the next one.
    const auto young = std::ranges::find_if(m_points, [this](const Point& point) { return point.age < time; });
    if (young == m_points.end()) return clear();
    if (young == m_points.begin()) return;
    Point& first = *std::prev(young);
    first = {lerp(first.position, young->position, (first.age - time) / (first.age - young->age)), time};
    m_points.erase(m_points.begin(), std::prev(young));
}

void TrailRenderer::turnedOff() {
    clear();
    Stepped::turnedOff();
}

std::vector<Vector3> TrailRenderer::line() const {
    std::vector<Vector3> line{object()->position()};
    for (auto point = m_points.rbegin(); point != m_points.rend(); ++point) line.push_back(point->position);
    return line;
}

std::vector<Vector3> LineRenderer::line() const {
    std::vector<Vector3> line = points;
    if (!useWorldSpace)
        for (Vector3& point : line) point = object()->localToWorld().point(point);
    return line;
}

} // namespace stage
