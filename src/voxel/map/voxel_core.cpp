/*
 * Owns the voxel maps of the scene and drives the last of them. Starting up makes the library's
 * context, then the logger and allocator that are built on it, and then a map, which is either
 * stored or new with some ground. A map is appended and announced through anotherMap, and from
 * then on it is the one updated each frame. Earlier maps stay in the list until they are disposed
 * together.
 */
#include "voxel/map/voxel_core.h"
#include "stage/core/log.h"
#include "stage/core/stopwatch.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/voxel_map.h"

namespace voxel {

std::shared_ptr<Logger> VoxelCore::logger;
std::shared_ptr<FfiMemoryAllocator> VoxelCore::memoryAllocator;

void VoxelCore::onStart() {
    const auto generator = object()->component<levelGenerator>();
    if (!generator || !generator->loadVoxelMapOnStartUp) return;
    const stage::Stopwatch stopwatch;
    InitVoxelCore();
    LoadVoxelMap();
    stage::log("[VoxelCore] Load voxel map spent: {0}", stopwatch.seconds());
}

void VoxelCore::onUpdate() {
    if (voxelMaps.empty()) return;
    // A copy of the pointer, so that the map outlives its own update even if the list is emptied
    // or grows meanwhile.
    const auto map = voxelMaps.back();
    map->Update();
}

void VoxelCore::SetCurrentVoxelMap(std::shared_ptr<VoxelMap> map) {
    // Appended before the event fires, so that listeners already find it as the current map.
    voxelMaps.push_back(std::move(map));
    anotherMap();
}
void VoxelCore::DisposeVoxelMaps() {
    // The list is emptied first: while the maps are being disposed, GetCurrentVoxelMap gives null
    // and not a map half gone.
    for (const auto& map : std::exchange(voxelMaps, {})) map->Dispose();
}

void VoxelCore::InitVoxelCore() {
    context = Native::new_context();
    logger = std::make_shared<Logger>(context);
    memoryAllocator = std::make_shared<FfiMemoryAllocator>(context);
}

void VoxelCore::LoadVoxelMap() {
    const auto generator = object()->component<levelGenerator>();
    const FFiVector3_byte chunkSize = generator->GetChunkSize();
    if (generator->voxelMap)
        return SetCurrentVoxelMap(std::make_shared<VoxelMap>(this, *generator->voxelMap, chunkSize));
    const auto map = std::make_shared<VoxelMap>(this, generator->width, generator->height, chunkSize);
    SetCurrentVoxelMap(map);
    // These edits are only queued in the map. The ground reaches the library with the map's next
    // Update.
    InitGround(*map, generator->width);
}

// Grass all over, and two blocks of rock.
void VoxelCore::InitGround(VoxelMap& map, int width) {
    const int grass = map.GetSpotTypeByName("Grass1");
    for (int z = 0; z < width; ++z)
        for (int x = 0; x < width; ++x) map.EnableSpot({x, 0, z}, grass);
    const int rock = map.GetSpotTypeByName("Rock1");
    for (int y = 1; y <= 3; ++y)
        for (int z = 2; z <= 4; ++z)
            for (int x = 2; x <= 4; ++x) {
                map.EnableSpot({x, y, z}, rock);
                // The second block covers 5 to 7 in x and z and touches the first, 2 to 4, along
                // one upright edge. On a map less than 8 wide, the spots outside are logged and
                // left out.
                map.EnableSpot({x + 3, y, z + 3}, rock);
            }
}

stage::Int3 VoxelCore::GetImpactSurfaceNormalBySpotDirection(SpotDirection direction) {
    constexpr stage::Int3 normals[] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}}; // from north on, clockwise
    // As unsigned, a negative direction becomes a huge number, so one comparison rejects both
    // ends.
    return unsigned(direction) < std::size(normals) ? normals[int(direction)] : stage::Int3();
}

SpotDirection VoxelCore::GetOppositeSpotDirection(SpotDirection direction) {
    constexpr int all = int(SpotDirection::NUM_OF_DIRECTIONS);
    // Half the count is half a turn, and the remainder wraps it round: with four directions, 3
    // becomes (3 + 2) % 4 = 1.
    return unsigned(direction) < all ? SpotDirection((int(direction) + all / 2) % all) : SpotDirection::UNDEFINED;
}

} // namespace voxel
