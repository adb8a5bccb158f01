/*
 * Lays the triangles, lines and points of an edited mesh over its object, each kind as a child
 * object with a mesh and material of its own. Draw replaces one part and leaves its colours at
 * zero, and SetColors fills them in afterwards. Meshes and materials are kept from one Draw to the
 * next, while the child objects are made and destroyed.
 */
#include "editor/lowpoly/wire_frame.h"
#include "render_host/objects/hanging.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/resources.h"
#include <numeric>

namespace editor {
namespace {

// The order must be that of Part, which indexes both this table and m_parts.
constexpr struct {
    const char* name;
    stage::Topology topology;
    float offset; // so that corners lie on edges, and both on faces
} looks[] = {{"LowPoly_WireFrameFace", stage::Topology::triangles, 0.001f},
             {"LowPoly_WireFrameLine", stage::Topology::lines, 0.0015f},
             {"LowPoly_WireFramePoint", stage::Topology::points, 0.002f}};

} // namespace

WireFrame::WireFrame() {
    for (std::size_t i = 0; i < m_parts.size(); ++i) {
        // Each part needs its own copy because the offsets differ.
        m_parts[i].material = stage::loadAsset<stage::Material>("Materials/LowPolyEditor/WireFrame")->copy();
        m_parts[i].material->set("ZOffset", looks[i].offset);
    }
}

void WireFrame::Draw(Part part, const render_host::Object& object, std::int64_t vertices, const void* data) {
    Shown& shown = m_parts[part];
    // The old part goes before the input is checked, so a call without vertices simply removes it.
    if (shown.object) stage::destroy(shown.object);
    if (!object || vertices <= 0 || !data) return;

    const std::span points(static_cast<const stage::Vector3*>(data), std::size_t(vertices));
    std::vector<std::uint32_t> indices(points.size());
    std::iota(indices.begin(), indices.end(), 0);
    // Indices that make no whole triangle are cut off: 8 vertices give 6 indices. The mesh still
    // holds all 8, and SetColors reads 8 colours.
    if (part == Face) indices.resize(indices.size() / 3 * 3);
    shown.mesh->clear();
    shown.mesh->setPositions(points);
    shown.mesh->setColors(std::vector(points.size(), stage::ByteColor{0, 0, 0, 0}));
    shown.mesh->setIndices(indices, looks[part].topology);

    shown.object = stage::newObject(looks[part].name, object);
    shown.object->layer = object->layer;
    shown.object->add<render_host::Hanging>();
    shown.object->add<stage::MeshHolder>()->setSharedMesh(shown.mesh);
    const auto renderer = shown.object->add<stage::MeshRenderer>();
    renderer->setSharedMaterial(shown.material);
    renderer->setShadowCasting(stage::ShadowCasting::off);
    shown.object->setActive(m_visible);
}

void WireFrame::SetColors(Part part, const void* colors) {
    const Shown& shown = m_parts[part];
    // The number of colours read comes from the last Draw. The mesh keeps its vertices after
    // Clear, which is why the object is tested instead.
    if (shown.object && colors)
        shown.mesh->setColors(
            std::span(static_cast<const stage::ByteColor*>(colors), std::size_t(shown.mesh->vertexCount())));
}

void WireFrame::Clear() {
    for (const Shown& shown : m_parts)
        if (shown.object) stage::destroy(shown.object);
}

void WireFrame::SetVisible(bool visible) {
    m_visible = visible;
    for (const Shown& shown : m_parts)
        if (shown.object) shown.object->setActive(visible);
}

} // namespace editor
