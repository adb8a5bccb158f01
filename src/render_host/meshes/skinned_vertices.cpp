/*
 * Copies positions, normals and packed weights out of meshes into one list a mesh, and raises a
 * flag when these lists change. Both methods do nothing while the copies are not wanted.
 */
#include "render_host/meshes/skinned_vertices.h"
#include "stage/scene/of_app.h"

namespace render_host {

SkinnedVertices& skinnedVertices() { return stage::ofApp<SkinnedVertices>(); }

void SkinnedVertices::AddMesh(const stage::Asset<stage::Mesh>& mesh) {
    if (!wanted) return;
    std::vector<Geometry>& known = m_Meshes[mesh];
    // Drops what an earlier call left, so a mesh that was filled anew is read from scratch.
    known.assign(mesh->vertexCount(), {});
    using stage::VertexChannel;
    // Each channel is read into a list of its own and then spread over the vertices through the
    // member pointer.
    for (const auto& [channel, member] : {std::pair(VertexChannel::position, &Geometry::position),
                                          {VertexChannel::normal, &Geometry::normal},
                                          {VertexChannel::uv4, &Geometry::weight}}) {
        std::vector<stage::Vector4> values(known.size());
        mesh->read(channel, 0, std::span(values));
        for (std::size_t i = 0; i < known.size(); ++i) known[i].*member = values[i];
    }
    m_IsGeometryDirty = true;
}

void SkinnedVertices::RemoveMesh(const stage::Asset<stage::Mesh>& mesh) {
    // The flag is raised only if the mesh was known.
    if (wanted && m_Meshes.erase(mesh)) m_IsGeometryDirty = true;
}

} // namespace render_host
