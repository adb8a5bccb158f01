// Working out what a mesh lacks, and making one of several. Winding is never touched.
#pragma once
#include "stage/graphics/mesh.h"

namespace stage {

// Of each triangle (p0, p1, p2) along cross(p1 - p0, p2 - p0); vertices that triangles share get what lies between.
void recalculateNormals(Mesh& mesh);
// Along uv0; w is -1 where the texture is mirrored.
void recalculateTangents(Mesh& mesh);

struct MeshPart {
    Asset<Mesh> mesh;
    int subMesh = 0;
    Matrix4 placement{};
};
enum class Combine {
    merged,   // one sub-mesh, each part at its placement
    separate, // a sub-mesh each, without the placements
};
// Takes the vertex range of each sub-mesh, in the order of the list. Parts without a mesh are left out.
void combineMeshes(Mesh& into, std::span<const MeshPart> parts, Combine how);

} // namespace stage
