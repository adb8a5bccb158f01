// Meshes made by code.
#pragma once
#include "stage/graphics/mesh.h"

namespace stage {

// Lets resources find "Models/Primitive_" Box, Sphere, Cylinder, Cone, Wedge and CornerWedge: within -0.5 to 0.5 on
// each axis, readable, with one sub-mesh.
void addBuiltinMeshes();

// Covers the picture when nothing is projected: from -1 to 1, uv0 from 0 to 1.
const Asset<Mesh>& wholePictureMesh();

} // namespace stage
