/*
 * Builds three closed rings of line points in the object's local planes, then keeps line width and
 * colour up to date. Points are laid once at the start; later updates only compare the object's
 * scale with the last one seen. Colours set before the start are stored and shown when the rings
 * are ready.
 */
#include "foundation/round_line_renderer.h"

namespace foundation {

void RoundLineRenderer::onStart() {
    if (!m_LineX || !m_LineY || !m_LineZ) return;
    m_PointCount = 30;
    for (const auto& line : {m_LineX, m_LineY, m_LineZ}) {
        line->points.clear();
        // Each ring needs its own material, since showColors writes a different "_Color" to each.
        line->setSharedMaterial(m_Material->copy());
    }
    const stage::Vector3 r = m_Radius;
    for (int i = 0; i <= m_PointCount; ++i) { // the last closes the ring
        // With 30 points the step is 12 degrees; index 30 comes to a full turn and lands on the
        // first point again.
        const float angle = float(i) * 2 * stage::pi / float(m_PointCount), s = std::sin(angle), c = std::cos(angle);
        m_LineX->points.push_back({0, r.y * s, r.z * c});
        m_LineY->points.push_back({r.x * s, 0, r.z * c});
        m_LineZ->points.push_back({r.x * s, r.y * c, 0});
    }
    m_Initialized = true;
    showColors();
}

void RoundLineRenderer::onUpdate() {
    const stage::Vector3& scale = object()->localScale();
    if (scale == m_Radius) return;
    m_Radius = scale;
    // The rings grow with their object; only their lines must keep up.
    if (m_LineX) m_LineX->widthMultiplier = 0.01f * scale.x;
    if (m_LineY) m_LineY->widthMultiplier = 0.01f * scale.y;
    if (m_LineZ) m_LineZ->widthMultiplier = 0.01f * scale.z;
}

void RoundLineRenderer::UpdateColor(const stage::Color& x, const stage::Color& y, const stage::Color& z) {
    m_LineColorX = x;
    m_LineColorY = y;
    m_LineColorZ = z;
    if (m_Initialized) showColors();
}

void RoundLineRenderer::showColors() const {
    if (m_LineX) m_LineX->sharedMaterial()->set("_Color", m_LineColorX);
    if (m_LineY) m_LineY->sharedMaterial()->set("_Color", m_LineColorY);
    if (m_LineZ) m_LineZ->sharedMaterial()->set("_Color", m_LineColorZ);
}

} // namespace foundation
