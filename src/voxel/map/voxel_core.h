// Holds the voxel map of the scene, on the object that says how it is to be and what its pieces look like.
#pragma once
#include "stage/core/event.h"
#include "stage/scene/script.h"
#include "voxel/map/native.h"

namespace voxel {

class VoxelMap;

class VoxelCore : public stage::Script {
public:
    void onStart() override;
    void onUpdate() override;
    void onDestroy() override { DisposeVoxelMaps(); }

    VoxelMap* GetCurrentVoxelMap() const { return voxelMaps.empty() ? nullptr : voxelMaps.back().get(); }
    // Those before it stay as they are until all go together.
    void SetCurrentVoxelMap(std::shared_ptr<VoxelMap> map);
    stage::Event<> anotherMap; // is the current one
    void DisposeVoxelMaps();

    void InitVoxelCore();
    // The stored one of the level generator, or a new one with some ground.
    void LoadVoxelMap();

    // As a step to the next cell; none for what is no direction.
    static stage::Int3 GetImpactSurfaceNormalBySpotDirection(SpotDirection direction);
    static SpotDirection GetOppositeSpotDirection(SpotDirection direction);

private:
    static void InitGround(VoxelMap& map, int width);

    Native::Context context;
    std::vector<std::shared_ptr<VoxelMap>> voxelMaps; // the last is the current one
    // The library may call them as long as the program runs.
    static std::shared_ptr<Logger> logger;
    static std::shared_ptr<FfiMemoryAllocator> memoryAllocator;
};

} // namespace voxel
