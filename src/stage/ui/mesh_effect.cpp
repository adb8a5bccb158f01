/*
 * Alters a graphic's mesh by repeating it. The setters and switching on or off only mark the
 * vertices dirty; the change shows when modifyMesh runs as the mesh is next made. Shadow and
 * Outline differ just in the distances they hand to addCopies.
 */
#include "stage/ui/mesh_effect.h"
#include "stage/ui/graphic.h"

namespace stage {

Ref<Graphic> MeshEffect::graphic() const { return object()->component<Graphic>(); }

void MeshEffect::setVerticesDirty() {
    if (const auto graphic = object() ? this->graphic() : nullptr) graphic->setVerticesDirty();
}

void Shadow::setColor(const Color& color) {
    m_color = color;
    setVerticesDirty();
}

void Shadow::setDistance(Vector2 distance) {
    m_distance = distance;
    setVerticesDirty();
}

void Shadow::setUseGraphicAlpha(bool use) {
    m_useGraphicAlpha = use;
    setVerticesDirty();
}

void Shadow::paint(UiVertex& vertex) const {
    ByteColor color = toBytes(m_color);
    // The product is an int, so it does not overflow: 128 and 128 give 16384 / 255 = 64.
    if (m_useGraphicAlpha) color.a = std::uint8_t(color.a * vertex.color.a / 255);
    vertex.color = color;
    vertex.uv0.z = vertex.uv0.w;
}

void Shadow::addCopies(VertexBuilder& builder, std::span<const Vector2> distances) const {
    // The copies are read from here while builder grows. What was moved from holds nothing
    // certain, hence the clear.
    const VertexBuilder original = std::move(builder);
    builder.clear();
    builder.vertices.reserve(original.vertices.size() * (distances.size() + 1));
    builder.triangles.reserve(original.triangles.size() * (distances.size() + 1));
    const auto add = [&](Vector2 distance, bool shadow) {
        // Indices count from here: after one shadow of 4 vertices, the graphic's index 0 becomes
        // 4.
        const auto first = std::uint32_t(builder.vertices.size());
        for (UiVertex vertex : original.vertices) {
            if (shadow) paint(vertex);
            vertex.position += Vector3{distance.x, distance.y, 0};
            builder.vertices.push_back(vertex);
        }
        for (const std::uint32_t index : original.triangles) builder.triangles.push_back(first + index);
    };
    for (const Vector2 distance : distances) add(distance, true);
    // Last, so that it is drawn over its shadows.
    add({}, false);
}

void Shadow::modifyMesh(VertexBuilder& builder) { addCopies(builder, {&m_distance, 1}); }

void Outline::modifyMesh(VertexBuilder& builder) {
    const auto [x, y] = m_distance;
    const Vector2 corners[] = {{x, y}, {x, -y}, {-x, y}, {-x, -y}};
    addCopies(builder, corners);
}

} // namespace stage
