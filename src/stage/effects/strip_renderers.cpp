#include "stage/effects/strip_renderers.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include <algorithm>

namespace stage {
namespace {

constexpr std::size_t mostPoints = 10'000; // of a trail, whatever a game asks for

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

void StripRenderer::draw(DrawQueue& queue) const {
    const std::vector<Knot> knots = this->knots();
    if (knots.size() < 2) return;
    const Vector3 eye = queue.camera().object()->position(), broadSide = object()->forward();
    EffectVertices& vertices = EffectVertices::empty();
    std::vector<std::uint32_t> triangles;
    Vector3 across;
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const Knot& knot = knots[i];
        const Vector3 way = knots[std::min(i + 1, knots.size() - 1)].position - knots[i ? i - 1 : 0].position;
        const Vector3 side = cross(way, alignment == StripAlignment::view ? knot.position - eye : broadSide);
        if (const Vector3 straight = normalized(side); !(straight == Vector3())) across = straight; // else as before
        const auto first = std::uint32_t(vertices.positions.size());
        const ByteColor color = EffectVertices::colorOf(colorGradient.at(knot.share));
        for (const float at : {0.f, 1.f}) {
            vertices.positions.push_back(knot.position + across * (knot.width * (at - 0.5f)));
            vertices.uv.push_back({knot.share, at});
            vertices.colors.push_back(color);
        }
        if (i)
            for (const int corner : {-2, -1, 1, -2, 1, 0}) triangles.push_back(first + corner);
    }
    vertices.fill(*m_drawn, triangles);
    queue.add(m_drawn, 0, sharedMaterial(), Matrix4(), &block());
}

void TrailRenderer::step(float seconds) {
    for (Point& point : m_points) point.age += seconds;
    std::erase_if(m_points, [this](const Point& point) { return !(point.age < time); });
    const Vector3 position = object()->position();
    if (!m_points.empty() && distance(m_points.back().position, position) < minVertexDistance) return;
    if (m_points.size() >= mostPoints) m_points.erase(m_points.begin(), m_points.begin() + mostPoints / 10);
    m_points.push_back({position, 0});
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
