/*
 * Shows a picture without stretching it: a change of the rectangle or the picture picks the part
 * of the texture to show, and the mesh spreads that part over strips that fade towards the bottom.
 */
#include "client/demo/cover.h"
#include <cmath>

namespace client {

using namespace stage;

void Cover::show(const Asset<Texture>& picture, float focus) {
    m_focus = focus;
    setTexture(picture);
    // The cut depends on the picture too, not just on the rectangle.
    onRectChanged();
}

void Cover::darken(const Color& bottom, float from) {
    m_bottom = bottom;
    m_from = from;
    setVerticesDirty();
}

void Cover::onRectChanged() {
    RawImage::onRectChanged();
    const auto [width, height] = rect().size();
    if (!texture() || width <= 0 || height <= 0) return;
    const float shape = width / height * float(texture()->height()) / float(texture()->width());
    // In a square, a picture of 2:1 has shape 0.5, so half its width shows. A focus of 0.9 would
    // begin at 0.65 and is held at 0.5, where the last half starts.
    const Vector2 part{std::min(shape, 1.0f), std::min(1 / shape, 1.0f)};
    setUvRect({clamp(m_focus - part.x / 2, 0, 1 - part.x), (1 - part.y) / 2, part.x, part.y});
}

void Cover::buildMesh(VertexBuilder& builder) {
    constexpr int strips = 8; // of the part that grows dark, slowly at first
    const auto add = [&, place = rect().rect(), uv = uvRect()](float from, float to, float lightBelow, float light) {
        const auto corner = [&](float x, float y, float light) {
            UiVertex vertex;
            vertex.position = {place.x + x * place.width, place.y + y * place.height, 0};
            vertex.uv0 = {uv.x + x * uv.width, uv.y + y * uv.height, 0, 0};
            vertex.color = toBytes(color() * lerp(m_bottom, Color::white, light));
            return vertex;
        };
        builder.addQuad(
            {corner(0, from, lightBelow), corner(0, to, light), corner(1, to, light), corner(1, from, lightBelow)});
    };
    // Strip 4 gets about 0.33 and strip 8 gets 1, so the plain quad above joins without an edge.
    const auto light = [](int strip) { return std::pow(float(strip) / strips, 1.6f); };
    for (int i = 0; i < strips; ++i)
        add(m_from * float(i) / strips, m_from * float(i + 1) / strips, light(i), light(i + 1));
    add(m_from, 1, 1, 1);
}

} // namespace client
