// What a ray through the world meets of a volume.
#pragma once
#include "terrain/volumes/volume.h"

namespace terrain {

struct PickSurfaceResult {
    stage::Vector3 volumeSpacePos, worldSpacePos;
};
struct PickVoxelResult {
    Vector3i volumeSpacePos;
    stage::Vector3 worldSpacePos;
};

namespace Picking {

// None on a miss, and of a volume that is not open.
std::optional<PickSurfaceResult> PickSurface(const Volume& volume, const stage::Ray& ray, float distance);
std::optional<PickSurfaceResult> PickVoxel(const TerrainVolume& volume, const stage::Ray& ray, float distance);
std::optional<PickVoxelResult> PickFirstSolidVoxel(const ColoredCubesVolume& volume, const stage::Ray& ray,
                                                   float distance);
std::optional<PickVoxelResult> PickLastEmptyVoxel(const ColoredCubesVolume& volume, const stage::Ray& ray,
                                                  float distance);

} // namespace Picking

} // namespace terrain
