/*
 * Computes a planet voxel by voxel over the whole enclosing region of the data, both corners
 * included, and writes each result through SetVoxel.
 */
#include "terrain/volumes/terrain_volume_generator.h"

namespace terrain::TerrainVolumeGenerator {

void GeneratePlanet(TerrainVolumeData& data, float planetRadius, float radius1, float radius2, float radius3) {
    const auto [lower, upper] = data.enclosingRegion();
    for (int z = lower.z; z <= upper.z; ++z)
        for (int y = lower.y; y <= upper.y; ++y)
            for (int x = lower.x; x <= upper.x; ++x) {
                const float distance = length(stage::Vector3{float(x), float(y), float(z)});
                // The surface lies where the weight is 127, and a unit of distance changes it by
                // 50: with radius 10, distance 9 gives 177 and distance 13 is clamped from -23 to
                // 0.
                const auto weight = std::uint8_t(stage::clamp((planetRadius - distance) * 50 + 127, 0, 255));
                const unsigned material = distance < radius3 ? 3 : distance < radius2 ? 2 : distance < radius1 ? 1 : 0;
                MaterialSet voxel;
                voxel.weights.set(material, weight);
                data.SetVoxel(x, y, z, voxel);
            }
}

} // namespace terrain::TerrainVolumeGenerator
