// The kinds of grass that a map may have, and the spots that have some. A tuft is a voxel object whose type names its
// template: "VoxelObject_Grass_1" is the first.
#pragma once
#include "stage/scene/resources.h"
#include "voxel/only_instance.h"
#include <set>

namespace voxel {

// How grass is to be strewn. Nothing is strewn yet.
struct GrassValues {
    std::string grassSpotType = "Grass";
    std::vector<stage::Asset<stage::Template>> grassList;
    float grassSpawnChance = 0;
    int minGrassCount = 1, maxGrassCount = 1;
    float grassOffsetY = 0.67f, grassOffsetRangeX = 0, grassOffsetRangeZ = 0;
    bool enableRandomRotation = true;
};

class GrassManagerSettings : public stage::SharedAsset, public GrassValues {};

class GrassManager : public OnlyInstance<GrassManager>, public GrassValues {
public:
    static constexpr const char* GRASS_PREFIX = "VoxelObject_Grass_";

    stage::Asset<GrassManagerSettings> settings;

    void onWake() override;
    void RestoreSettings();
    void SaveSettings();

    // None, and an error in the log, past the list's ends.
    stage::Asset<stage::Template> GetGrassPrefab(int index) const;
    static std::string GetVoxelObjectType(int index) { return GRASS_PREFIX + std::to_string(index + 1); }

    void AddGrassSpotID(int spotId) { grassSpotIDs.insert(spotId); }
    void RemoveGrassSpotID(int spotId) { grassSpotIDs.erase(spotId); }
    const std::set<int>& GetGrassSpotIDs() const { return grassSpotIDs; }
    void RemoveGrassVoxelObjects(int spotId);

private:
    bool hasSettings() const;

    std::set<int> grassSpotIDs;
};

} // namespace voxel
