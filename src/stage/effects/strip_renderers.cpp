/*
 * Turns rows of points into ribbon meshes. A derived class gives its `line` in the world, `knots`
 * drops what cannot be drawn and sets the widths, and both `bounds` and `draw` work from that,
 * anew at each call. A trail gathers its points in `step`; its line starts at the object, so share
 * 0 is the newest end.
 */
#include "stage/effects/strip_renderers.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/draw_queue.h"
#include <algorithm>
#include <ranges>

namespace stage {

// Whatever a game asks for.
constexpr int mostPoints = 10'000; // of a trail
constexpr int mostRounding = 90;   // vertices of a corner or an end

std::vector<StripKnot> StripRenderer::knots() const {
    const std::vector<Vector3> line = this->line();
    std::vector<StripKnot> knots;
    tieKnots(knots, line.size(), [&](std::size_t i) { return line[i]; });
    for (StripKnot& knot : knots) knot.width = widthMultiplier * widthCurve.at(knot.share);
    // `tieKnots` has sifted the positions only; a width can still be endless or NaN. The shares
    // stay as they were worked out.
    std::erase_if(knots, [](const StripKnot& knot) { return !std::isfinite(knot.width); });
    return knots;
}

Bounds StripRenderer::bounds() const {
    const std::vector<StripKnot> knots = this->knots();
    if (knots.empty()) return {object()->position(), {}};
    Bounds all{knots[0].position, {}};
    float widest = 0;
    for (const StripKnot& knot : knots) {
        all = all.with(knot.position);
        widest = std::max(widest, std::abs(knot.width));
    }
    return {all.center, all.extents + Vector3::one * (widest / 2)};
}

void StripRenderer::draw(DrawQueue& queue) const {
    std::vector<StripKnot> knots = this->knots();
    if (knots.size() < 2) return;
    const Vector3 origin = EffectVertices::originNear(knots[0].position);
    for (StripKnot& knot : knots) {
        knot.position -= origin;
        knot.texture = knot.share;
        knot.color = EffectVertices::colorOf(colorGradient.at(knot.share));
    }
    Strips strips(queue.camera().object()->position() - origin);
    if (alignment == StripAlignment::transformZ) strips.broadSide = object()->forward();
    // Long strips get fewer corner vertices: 5,000 knots allow 100,000 / 5,000 = 20, and up to
    // 1,111 knots allow the full 90.
    strips.corners = clamp(numCornerVertices, 0, std::min(mostRounding, mostPoints * 10 / int(knots.size())));
    strips.caps = clamp(numCapVertices, 0, mostRounding);
    strips.add(knots);
    strips.fill(*m_drawn);
    queue.add(m_drawn, 0, sharedMaterial(), Matrix4::trs(origin, {}), &block());
}

void TrailRenderer::step(float seconds) {
    // Ageing comes first, so that a point added now starts at age 0; cutting comes last, to judge
    // by the new ages.
    m_points.grow(seconds);
    m_points.follow(object()->position(), minVertexDistance, mostPoints);
    m_points.cut(time);
}

void TrailRenderer::turnedOff() {
    clear();
    Stepped::turnedOff();
}

std::vector<Vector3> TrailRenderer::line() const {
    // Right after a step the newest point is often in this same place; `tieKnots` skips the second
    // of the two.
    std::vector<Vector3> line{object()->position()};
    for (const TrailPoints::Point& point : std::views::reverse(m_points.all())) line.push_back(point.position);
    return line;
}

std::vector<Vector3> LineRenderer::line() const {
    std::vector<Vector3> line = points;
    if (!useWorldSpace)
        for (Vector3& point : line) point = object()->localToWorld().point(point);
    return line;
}

} // namespace stage
