#include "stage/effects/vertices.h"
#include "stage/scene/of_app.h"

namespace stage {

EffectVertices& EffectVertices::ofSize(std::size_t count) {
    auto& vertices = ofApp<EffectVertices>();
    vertices.positions.resize(count);
    vertices.colors.resize(count);
    vertices.uv.resize(count);
    vertices.normals.clear();
    for (auto& stream : vertices.custom) stream.clear();
    return vertices;
}

void EffectVertices::fill(Mesh& mesh, std::span<const std::uint32_t> triangles) const {
    const int count = int(triangles.empty() ? positions.size() : triangles.size());
    const Topology topology = triangles.empty() ? Topology::quads : Topology::triangles;
    const SubMesh& last = mesh.subMesh(0);
    if (!triangles.empty() || last.topology != topology || last.indexCount != count) {
        static std::vector<std::uint32_t> inOrder;
        while (triangles.empty() && int(inOrder.size()) < count) inOrder.push_back(std::uint32_t(inOrder.size()));
        const SubMesh part{topology, 0, count, 0, int(positions.size())};
        mesh.setRawIndices(triangles.empty() ? std::span(inOrder).first(count) : triangles, {&part, 1});
    }
    mesh.setPositions(positions);
    mesh.setColors(colors);
    mesh.setUv(0, uv);
    mesh.setNormals(normals);
    for (int i = 0; i < 2; ++i) mesh.setUv(i + 1, custom[i]);
}

} // namespace stage
