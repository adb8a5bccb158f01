/*
 * Stands between the library's map and the chunks that show it. Edits gather in a table by
 * coordinate. Update hands them over, asks which chunks are dirty, fetches their pieces and puts
 * them in a queue, from which a limited number is built per frame. Questions about spots go
 * straight to the library, so they do not see edits that still wait. Without a library map, Update
 * does nothing.
 */
#include "voxel/map/voxel_map.h"
#include "stage/core/log.h"
#include "stage/core/stopwatch.h"
#include "stage/graphics/camera.h"
#include "stage/scene/scenes.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/map/voxel_core.h"

namespace voxel {
namespace {

stage::Ref<stage::SceneObject> generatorRoot() { return levelGenerator::instance()->GetVoxelMapRoot(); }

// The definitions must sit on the same object as the core. Their order in this text decides the
// numbers of the spot types.
std::string definitionsOf(const stage::Ref<VoxelCore>& core) {
    return core->object()->component<SpotDefinitions>()->SerializeAsJson();
}

Native::Map newMap(const std::string& json, std::int16_t width, std::int16_t height, FFiVector3_byte chunkSize) {
    return Native::new_voxel_map(width, height, chunkSize, json.data(), std::uint32_t(json.size()));
}
Native::Map loadMap(const std::string& json, const std::string& stored, FFiVector3_byte chunkSize) {
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(stored.data());
    return Native::load_voxel_map(bytes, std::uint32_t(stored.size()), json.data(), std::uint32_t(json.size()),
                                  chunkSize);
}

// The one that looks at the camera most.
SpotDirection GetSpotFowardDirectionByCamera() {
    const auto camera = stage::Camera::main();
    const stage::Vector3 view = camera ? camera->object()->forward() : stage::Vector3::forward;
    // The smallest dot product with the view marks the side that faces the viewer. For a view
    // along (0, 0, 1), north gives 1, east and west 0 and south -1, so south is taken. On a tie
    // the earlier one stays, so looking straight down gives north.
    auto best = SpotDirection::NORTH;
    const auto along = [&](SpotDirection direction) {
        const stage::Int3 way = VoxelCore::GetImpactSurfaceNormalBySpotDirection(direction);
        return float(way.x) * view.x + float(way.z) * view.z;
    };
    for (const auto direction : {SpotDirection::EAST, SpotDirection::SOUTH, SpotDirection::WEST})
        if (along(direction) < along(best)) best = direction;
    return best;
}

SpotDirection GetSpotForwardDirectionByImpactSurfaceNormal(stage::Int3 normal) {
    // A normal that points up or down matches none of the four. That includes (0, 1, 0), the
    // default of EnableSpot, which leaves the direction undefined.
    for (const auto direction : {SpotDirection::NORTH, SpotDirection::EAST, SpotDirection::SOUTH, SpotDirection::WEST})
        if (VoxelCore::GetImpactSurfaceNormalBySpotDirection(direction) == normal) return direction;
    return SpotDirection::UNDEFINED;
}

} // namespace

// Width and height are read from the parameter before it is moved into the handle. Members are
// initialized in the order of their declaration, so both must stay declared above voxelMapHandle.
VoxelMap::VoxelMap(const stage::Ref<VoxelCore>& voxelCore, Native::Map map, stage::Ref<stage::SceneObject> root)
    : width(Native::get_voxel_map_width(map))
    , height(Native::get_voxel_map_height(map))
    , voxelCore(voxelCore)
    , voxelMapHandle(std::move(map))
    , voxelMapRoot(std::move(root)) {}

VoxelMap::VoxelMap(const stage::Ref<VoxelCore>& voxelCore, std::int16_t width, std::int16_t height,
                   FFiVector3_byte chunkSize)
    : VoxelMap(voxelCore, newMap(definitionsOf(voxelCore), width, height, chunkSize), generatorRoot()) {}

VoxelMap::VoxelMap(const stage::Ref<VoxelCore>& voxelCore, const stage::TextAsset& stored, FFiVector3_byte chunkSize)
    : VoxelMap(voxelCore, loadMap(definitionsOf(voxelCore), stored.text, chunkSize), generatorRoot()) {}

// The root is null at first and made once "Art" has been found, so a failure leaves no stray
// object in the scene.
VoxelMap::VoxelMap(const stage::Ref<VoxelCore>& voxelCore, native::VoxelCoreMap* map)
    : VoxelMap(voxelCore, std::make_shared<VoxelMapHandle>(map), nullptr) {
    const auto art = stage::findObject("/Art");
    if (!art) throw stage::NullReference("there is no 'Art' to show a voxel map in");
    voxelMapRoot = stage::newObject(levelGenerator::VOXEL_MAP_ROOT_NAME, art);
}

void VoxelMap::Dispose() {
    stage::destroy(voxelMapRoot);
    // The queue points into the chunks, whose root is going away, so nothing in it may be built
    // any more. The empty handle then stops later calls of Update.
    updateChunkList.clear();
    voxelMapHandle = nullptr;
}

// Spots

bool VoxelMap::IsInBounds(stage::Int3 coord) const {
    const auto within = [](int at, int end) { return at >= 0 && at < end; };
    // z is measured against the width too, since the ground plan is square.
    return within(coord.x, width) && within(coord.y, height) && within(coord.z, width);
}

int VoxelMap::GetSpotIdBySpotCoord(int x, int y, int z) const {
    // Counts along x, then z, then y. With a width of 10, the spot (3, 2, 4) gets 3 + 10 * (4 + 10
    // * 2) = 243.
    if (IsInBounds(x, y, z)) return std::int32_t(x + std::int64_t(width) * (z + width * y));
    stage::logError("Spot coord: ({0}, {1}, {2} is out of voxel map bounds!", x, y, z);
    return -1;
}

void VoxelMap::EnableSpot(stage::Int3 coord, int spotType, stage::Int3 impactSurfaceNormal, int subtypeId) {
    if (!IsInBounds(coord)) return stage::logError("Failed to EnabledSpot(): spot coord is out of bounds!");
    if (spotType == -1) return DisableSpot(coord);
    // Checked before the cast to a byte, which would turn 256 into 0. A type of -1 has left by
    // then, so its subtype is not looked at.
    if (subtypeId < 0 || subtypeId > 255) throw stage::OverflowError("a subtype is one byte");
    // Worked out now and not when the edit is handed over, so the camera counts as it stands
    // during this call.
    const SpotDirection forward = forwardDirectionOf(spotType, impactSurfaceNormal);
    // Keyed by coordinate: a later edit of the same spot in the same frame replaces the earlier
    // one.
    spotIdToSpotChanges[FFiVector3_short::from(coord)] = {spotType, forward, std::uint8_t(subtypeId)};
}

void VoxelMap::DisableSpot(stage::Int3 coord) {
    if (!IsInBounds(coord)) return stage::logError("Failed to DisableSpot(): spot coord is out of bounds!");
    // Also changes the type of an edit that still waits, so a spot enabled and then disabled
    // within one frame ends up empty.
    spotIdToSpotChanges[FFiVector3_short::from(coord)].spotType = -1;
}

SpotDirection VoxelMap::forwardDirectionOf(int spotType, stage::Int3 impactSurfaceNormal) const {
    if (GetSpotDefinitionType(spotType) != SpotDefinitionType::CENTER) return SpotDirection::UNDEFINED;
    // The first group turns towards the camera. The second is put against a side of another cell
    // and takes its direction from that side's normal. A new center type has to join one of them,
    // or it is logged and gets no direction.
    switch (GetCenterType(spotType)) {
    case CenterType::GUARDRAILS:
    case CenterType::STAIRS:
    case CenterType::BUILDING_ROOF_BASE:
    case CenterType::BUILDING:
    case CenterType::ONE_SIDED_GUARDRAILS:
        return GetSpotFowardDirectionByCamera();
    case CenterType::SUNSHADES:
    case CenterType::BILLBOARDS:
    case CenterType::ROLL_UP_DOORS:
        return GetSpotForwardDirectionByImpactSurfaceNormal(impactSurfaceNormal);
    }
    stage::logError("Found unknown center type, don't know how to calculate forward direction!");
    return SpotDirection::UNDEFINED;
}

int VoxelMap::GetSpotTypeBySpotCoord(stage::Int3 coord) const {
    // Outside the map this gives -1 without an error in the log, so callers may ask about any
    // coordinate.
    return IsInBounds(coord) ? Native::get_spot_type_by_spot_coord(voxelMapHandle, FFiVector3_short::from(coord)) : -1;
}
int VoxelMap::GetSpotTypeByName(const std::string& name) const {
    const int type = Native::get_spot_type_by_name(voxelMapHandle, name.data(), std::uint32_t(name.size()));
    stage::log("[VoxelCore] GetSpotTypeByName(), name: {0}, type: {1}", name, type);
    return type;
}
SpotDefinitionType VoxelMap::GetSpotDefinitionType(int spotType) const {
    return SpotDefinitionType(Native::get_spot_definition_type(voxelMapHandle, spotType));
}
CenterType VoxelMap::GetCenterType(int spotType) const {
    return CenterType(Native::get_center_type(voxelMapHandle, spotType));
}

void VoxelMap::SetOrigin(stage::Int3 origin) {
    const auto spot = FFiVector3_short::from(origin);
    // The root and the library's map get the same origin. Moving just one would part what is seen
    // from what a ray hits.
    voxelMapRoot->setPosition(spot.ToVector3());
    Native::set_voxel_map_origin(voxelMapHandle, spot);
}

RaycastResult VoxelMap::Raycast(stage::Vector3 startPosition, stage::Vector3 forwardDirection, float maxDistance,
                                int spotTypeLayer, bool invertLayer) const {
    // Starts zeroed, so that whatever the library does not write has a defined value.
    RaycastResult result{};
    Native::raycast(voxelMapHandle, &result, startPosition, forwardDirection, maxDistance, spotTypeLayer, invertLayer);
    return result;
}

// Each frame

void VoxelMap::Update() {
    if (!voxelMapHandle) return;
    // Edits go first: the library can then report the chunks they touch in this same frame.
    UpdateSpotChanges();
    UpdateChunks();
    // Spreads the work over frames. With a count of 1, ten waiting chunks take ten frames. A turn
    // with an empty queue returns at once.
    for (int i = 0; i < updateChunkCountFrame; ++i) RegenerateRenderDataIfNeeded();
    if (levelGenerator::instance()->renderMode == VoxelRenderMode::Instanced)
        for (const auto& [place, chunk] : chunks) chunk.DrawInstancesInsideChunk();
    // An empty queue is enough, so a map with nothing dirty lets go in its first Update.
    if (autoReleaseAfterUpdateChunk && updateChunkList.empty()) voxelMapHandle = nullptr;
}

void VoxelMap::UpdateSpotChanges() {
    // Four parallel arrays: the same index in each belongs to the same spot, so they must grow
    // together.
    std::vector<FFiVector3_short> spots;
    std::vector<std::int32_t> types, directions;
    std::vector<std::uint8_t> subtypes;
    for (const auto& [spot, change] : spotIdToSpotChanges) {
        spots.push_back(spot);
        types.push_back(change.spotType);
        directions.push_back(std::int32_t(change.forwardDirection));
        subtypes.push_back(change.subtypeId);
    }
    spotIdToSpotChanges.clear();
    if (!spots.empty())
        Native::set_voxel_map_spots(voxelMapHandle, std::uint32_t(spots.size()), spots.data(), types.data(),
                                    directions.data(), subtypes.data());
}

void VoxelMap::UpdateChunks() {
    // Where nobody looks yet, chunks are built from the middle outwards.
    const auto camera = stage::Camera::main();
    const stage::Vector3 middle = stage::Vector3{float(width), float(height), float(width)} / 2;
    const FfiMemoryHandle dirty = Native::get_dirty_chunk_positions_from_map(
        voxelMapHandle, camera ? camera->object()->position() : voxelMapRoot->position() + middle);
    if (dirty.IsInvalid()) return;
    const auto dirtyChunkArray = dirty.ToList<ChunkTransform>();
    if (!dirtyChunkArray.empty()) stage::log("UpdateChunks() dirtyChunkArray.Count: {0}", dirtyChunkArray.size());
    for (const ChunkTransform& place : dirtyChunkArray) {
        // Makes a chunk the first time its place turns up and finds the same one afterwards. The
        // queue may keep its address because elements of a std::map do not move when others are
        // added.
        Chunk& chunk = chunks.try_emplace(place, voxelCore, place, voxelMapRoot).first->second;
        // A chunk that gets dirty again while it waits keeps its place in the queue. It just
        // receives newer pieces below and is built once with the latest.
        if (!chunk.needsRefreshRenderData) updateChunkList.push_back(&chunk); // else it waits already
        UpdateChunkMeshInfos(chunk);
    }
}

void VoxelMap::UpdateChunkMeshInfos(Chunk& chunk) const {
    const auto& [x, y, z] = chunk.chunkPos.coordinate;
    const FfiMemoryHandle pieces = Native::get_mesh_infos_from_chunk(voxelMapHandle, x, y, z);
    const auto infos =
        pieces.IsInvalid() ? std::vector<MeshInfo>() : pieces.ToList<MeshInfo>(); // none once it is empty
    // An empty list is passed on and not skipped, or a chunk that has lost its last piece would
    // keep the old ones.
    chunk.SetMeshInfos(infos);
    stage::log("UpdateChunkMeshInfos() Chunk: {0}, MeshInfo count: {1}", chunk.place(), infos.size());
}

void VoxelMap::RegenerateRenderDataIfNeeded() {
    if (updateChunkList.empty()) return;
    Chunk& chunk = *updateChunkList.front();
    // Taken off before the work begins, so that a chunk that throws does not hold up those behind
    // it.
    updateChunkList.pop_front();
    chunk.needsRefreshRenderData = false; // also if building it fails, or it would never have another turn
    const stage::Stopwatch stopwatch;
    // The mode is read as each chunk gets its turn, and decides whether instances are cached or a
    // mesh is built.
    if (levelGenerator::instance()->renderMode == VoxelRenderMode::Instanced)
        chunk.UpdateInstanceCache();
    else
        chunk.RegenerateMesh();
    stage::log("Chunk: {0} RegenerateMesh() spent {1}", chunk.place(), stopwatch.seconds());
}

} // namespace voxel
