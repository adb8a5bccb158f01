// From the library's packed vertices to meshes.
#pragma once
#include "stage/graphics/mesh.h"
#include "terrain/volumes/terrafel_dll.h"

namespace terrain {

struct ColoredCubesVertex {
    std::uint8_t x, y, z, normal;
    QuantizedColor color;
};
static_assert(sizeof(ColoredCubesVertex) == 8);

namespace MeshConversion {

enum class Channels { all, positions };

// Replaces what the mesh held. A node of the height has cells of 2^height voxels.
void convert(const TerrafelDLL::RawMesh& from, eVolumeType kind, int height, stage::Mesh& mesh,
             Channels channels = Channels::all);
// From two bytes, the first number in the high one. Its length is not 1.
stage::Vector3 decodeNormal(std::uint16_t packed);

} // namespace MeshConversion

} // namespace terrain
