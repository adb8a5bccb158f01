// Meshes made by code, within -0.5 to 0.5 on each axis, readable, with one sub-mesh.
#pragma once
#include "stage/graphics/mesh.h"
#include <string_view>

namespace stage {

// "Box", "Sphere", "Cylinder", "Cone", "Wedge" or "CornerWedge"; none for another name.
Asset<Mesh> builtinMesh(std::string_view name);

// Covers the picture when nothing is projected: from -1 to 1, uv0 from 0 to 1.
const Asset<Mesh>& wholePictureMesh();

} // namespace stage
