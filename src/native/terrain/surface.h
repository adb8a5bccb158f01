// The mesh of a leaf.
#pragma once
#include "native/terrain/volume.h"

namespace terrafel {

struct Surface {
    std::vector<native::TerrainVertex> ground;
    std::vector<native::TerrainWaterVertex> water; // either of them
    std::vector<std::uint16_t> indices;
};
// Has one vertex for each cell between eight voxels that the surface crosses, as cells on either side of a border give
// the same one: neighbours meet without a gap.
void makeSurface(const Volume& volume, const Node& leaf, Surface& surface);

} // namespace terrafel
