/*
 * Carries a world ray into a volume's own space, asks the terrain library what it meets there, and
 * returns the place in both spaces. Each public function pairs one library entry with one result
 * type; pick moves the ray and calls the entry, and result builds the answer. Nothing is kept
 * between calls.
 */
#include "terrain/editing/picking.h"
#include "stage/core/log.h"

namespace terrain::Picking {
namespace {

using stage::Ray;
using Entry = TerrafelDLL::Hit(VolumeHandle, const stage::Vector3&, const stage::Vector3&);

// In the volume's own space.
TerrafelDLL::Hit pick(Entry entry, const Volume& volume, const Ray& ray, float distance) {
    // A long distance only brings a warning; the pick still goes on.
    if (distance > 10000)
        stage::logWarning("Provided picking distance of {0}is very large and may cause performance problems", distance);
    if (!volume.data() || volume.data()->IsVolumeHandleNull()) return {};
    const stage::Matrix4 toVolume = volume.object()->worldToLocal();
    // Both ends are moved as points, and their difference carries the length. So a turned or
    // scaled volume is searched over just the stretch that the world distance covers.
    const stage::Vector3 start = toVolume.point(ray.origin), end = toVolume.point(ray.at(distance));
    return entry(*volume.data()->volumeHandle(), start, end - start);
}

template <class Result> std::optional<Result> result(const Volume& volume, const TerrafelDLL::Hit& hit) {
    if (!hit) return {};
    // The cast yields a cell or a point, as the result type asks, while the world place comes from
    // the uncast hit.
    return Result{decltype(Result::volumeSpacePos)(*hit), volume.object()->localToWorld().point(*hit)};
}

} // namespace

std::optional<PickSurfaceResult> PickSurface(const Volume& volume, const Ray& ray, float distance) {
    return result<PickSurfaceResult>(volume, pick(TerrafelDLL::PickTerrainSurface, volume, ray, distance));
}
std::optional<PickSurfaceResult> PickVoxel(const TerrainVolume& volume, const Ray& ray, float distance) {
    return result<PickSurfaceResult>(volume, pick(TerrafelDLL::PickTerrainVoxel, volume, ray, distance));
}
std::optional<PickVoxelResult> PickFirstSolidVoxel(const ColoredCubesVolume& volume, const Ray& ray, float distance) {
    return result<PickVoxelResult>(volume, pick(TerrafelDLL::PickFirstSolidVoxel, volume, ray, distance));
}
std::optional<PickVoxelResult> PickLastEmptyVoxel(const ColoredCubesVolume& volume, const Ray& ray, float distance) {
    return result<PickVoxelResult>(volume, pick(TerrafelDLL::PickLastEmptyVoxel, volume, ray, distance));
}

} // namespace terrain::Picking
