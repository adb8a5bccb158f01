// Makes combined meshes smaller. What one sees stays as it is.
#pragma once
#include "stage/graphics/mesh.h"

namespace voxel {

// Vertices at one place with one tangent become one, the first of them. Those that no triangle uses go.
void removeOverlapedVertex(stage::Mesh& mesh, const std::string& logName);

// A new mesh without the vertices that make no difference. Borders stay, and seams of the texture with them.
stage::Asset<stage::Mesh> simplifyMesh(const stage::Mesh& mesh, const std::string& logName);

} // namespace voxel
