/*
 * Empties one shared set of vertex lists for the next effect and later passes them to a mesh.
 */
#include "stage/effects/vertices.h"
#include "stage/scene/of_app.h"

namespace stage {

EffectVertices& EffectVertices::empty() {
    auto& vertices = ofApp<EffectVertices>();
    // Clearing keeps the vectors' capacity, so refilling seldom allocates.
    vertices.positions.clear();
    vertices.colors.clear();
    vertices.uv.clear();
    vertices.normals.clear();
    vertices.triangles.clear();
    return vertices;
}

void EffectVertices::fill(Mesh& mesh) const {
    // One part spans everything: a quad with 4 positions and 6 indices gives 0, 6, 0, 4.
    const SubMesh part{Topology::triangles, 0, int(triangles.size()), 0, int(positions.size())};
    mesh.setRawIndices(triangles, {&part, 1});
    mesh.setPositions(positions);
    mesh.setColors(colors);
    mesh.setUv(0, uv);
    mesh.setNormals(normals);
}

} // namespace stage
