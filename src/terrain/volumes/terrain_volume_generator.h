// Fills new volumes.
#pragma once
#include "terrain/volumes/volume_data.h"

namespace terrain::TerrainVolumeGenerator {

// Of one material below the lower height, of another from there to the upper one.
inline void GenerateFloor(const TerrainVolumeData& data, int lowerLayerHeight, std::uint32_t lowerLayerMaterial,
                          int upperLayerHeight, std::uint32_t upperLayerMaterial) {
    TerrafelDLL::GenerateFloor(data.volumeHandle().value(), lowerLayerHeight, lowerLayerMaterial, upperLayerHeight,
                               upperLayerMaterial);
}
inline void GenerateFloor(const TerrainWaterVolumeData& data, int lowerLayerHeight) {
    TerrafelDLL::GenerateWater(data.volumeHandle().value(), lowerLayerHeight);
}
// A ball round the origin, in shells: material 3 within the third radius, 2 and 1 within those before, 0 outside.
void GeneratePlanet(TerrainVolumeData& data, float planetRadius, float radius1, float radius2, float radius3);

} // namespace terrain::TerrainVolumeGenerator
