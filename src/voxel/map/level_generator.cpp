/*
 * Keeps the root objects of the voxel map in the scene tree and converts cell coordinates into ids
 * and chunk coordinates. The roots are looked up or created on waking and again through their
 * getters, as long as the map root is missing. On start, the text of the map data becomes the
 * current map. The conversions depend only on the sizes set in the component and check no bounds,
 * so callers that need a check use IsInBounds first.
 */
#include "voxel/map/level_generator.h"
#include "stage/scene/scenes.h"
#include <algorithm>

namespace voxel {
namespace {

using Object = stage::Ref<stage::SceneObject>;

// Reuses a child of that name, so that repeated calls do not pile up roots.
Object childOf(const Object& parent, const char* name) {
    const Object present = parent->find(name);
    return present ? present : stage::newObject(name, parent);
}

// Whole-number division: with chunks of 6 by 6, cell (13, 7, 5) lies in chunk (2, 1, 0). It rounds
// toward zero, so it suits coordinates from 0 up.
stage::Int3 chunkOf(stage::Int3 coord, int width, int height) {
    return {coord.x / width, coord.y / height, coord.z / width};
}

} // namespace

void levelGenerator::onWake() {
    OnlyInstance::onWake();
    findRoots();
    if (const Object art = stage::findObject("/Art")) {
        const auto children = art->children();
        // Looks at direct children only, and only the first with the tag goes.
        const auto old = std::ranges::find(children, voxelMapTag, [](const Object& child) { return child->tag; });
        if (old != children.end()) stage::destroy(*old);
    }
}

void levelGenerator::findRoots() {
    // The map root stands for all three, since they are set together below.
    if (voxelMapRoot) return;
    const Object art = stage::findObject("/Art"), parent = art ? art : object()->parent();
    if (!parent) return stage::logError("VoxelMapRoot is not initialized!");
    voxelMapRoot = childOf(parent, VOXEL_MAP_ROOT_NAME);
    combinedMeshesRoot = childOf(voxelMapRoot, COMBINED_MESHES_ROOT_NAME);
    voxelObjectsRoot = childOf(voxelMapRoot, VOXEL_OBJECTS_ROOT_NAME);
}

void levelGenerator::onStart() {
    if (voxelMapData) SetVoxelMap();
}

FFiVector3_byte levelGenerator::GetChunkSize() const {
    // The casts keep the low eight bits, so sizes must stay below 256.
    return {std::uint8_t(chunkWidth), std::uint8_t(chunkHeight), std::uint8_t(chunkWidth)};
}
stage::Vector3 levelGenerator::GetChunkSizeFloat() const {
    return {float(chunkWidth), float(chunkHeight), float(chunkWidth)};
}

bool levelGenerator::IsInBounds(stage::Int3 coords) const {
    const auto within = [](int at, int end) { return at >= 0 && at < end; };
    return within(coords.x, width) && within(coords.y, height) && within(coords.z, width);
}
int levelGenerator::GetSpotIdByCoords(stage::Int3 coords) const {
    // x runs fastest, then z, then y. With a width of 5, cell (1, 2, 3) gets 1 + 5 * (3 + 5 * 2) =
    // 66.
    return coords.x + width * (coords.z + width * coords.y);
}
int levelGenerator::GetVPointIdByCoords(stage::Int3 coords) const {
    // The same order with one more point per row: at width 5, point (1, 2, 3) gets 1 + 6 * (3 + 2
    // * 6) = 91.
    return coords.x + (width + 1) * (coords.z + coords.y * (width + 1));
}
stage::Int3 levelGenerator::GetChunkCoordBySpotCoord(stage::Int3 spotCoord) const {
    return chunkOf(spotCoord, chunkWidth, chunkHeight);
}
stage::Int3 levelGenerator::GetChunkCoordByVPointCoord(stage::Int3 vpointCoord) const {
    return chunkOf(vpointCoord, chunkWidth + 1, chunkHeight + 1);
}

void levelGenerator::DestoryVoxelMap() {
    for (const Object& shown : stage::findAllTagged(voxelMapTag)) stage::destroy(shown);
}

} // namespace voxel
