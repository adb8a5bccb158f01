// Records of the library of smooth terrain, `TerrafelC`.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

inline constexpr std::uint32_t noOctreeNode = 0xFFFFFFFF;

// A cube of voxels with a surface, or with smaller cubes below it. Times are those of the library's counter.
struct TfOctreeNode {
    std::int32_t posX, posY, posZ; // lower corner, in voxels of the volume
    std::uint32_t structureLastChanged, propertiesLastChanged, meshLastChanged;
    std::uint32_t nodeOrChildrenLastChanged;
    std::uint32_t children[8]; // at 4x + 2y + z
    std::uint8_t hasMesh, renderThisNode;
    std::uint8_t height; // 0 for the finest
    std::uint8_t cornerID;
    std::uint8_t transitionCode; // which of the six sides meets a coarser neighbour
    std::int16_t cppIndex;
};

// A position is number / 256 - 32 from the node's corner, in voxels of its level.
struct TerrainVertex {
    std::uint16_t x, y, z;
    std::uint16_t x2, y2, z2; // a second place, for shaders that move vertices
    std::uint16_t normal;     // octahedral, the first number in the high byte
    std::uint8_t faces, padding;
    std::uint8_t m[8]; // how much there is of each material
};
struct TerrainWaterVertex {
    std::uint16_t x, y, z;
    std::uint16_t x2, y2, z2;
    std::uint16_t normal;
    std::uint8_t faces, padding;
    std::uint8_t m0, padding2;
};

// How much memory voxels take: 8 bytes each of ground, 1 of water. The greatest number when there are too many to
// count, or a side has none.
constexpr std::uint64_t terrainBytes(std::int64_t width, std::int64_t height, std::int64_t depth, int voxelBytes) {
    constexpr std::int64_t most = 1 << 20;
    if (width < 1 || height < 1 || depth < 1 || width > most || height > most || depth > most) return ~std::uint64_t(0);
    return std::uint64_t(width * height * depth) * std::uint64_t(voxelBytes);
}

static_assert(sizeof(TfOctreeNode) == 68 && sizeof(TerrainVertex) == 24 && sizeof(TerrainWaterVertex) == 18);

} // namespace kestrevan::sandbox::binding

namespace native = kestrevan::sandbox::binding;
