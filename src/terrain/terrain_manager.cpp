/*
 * Builds the scene objects for ground and water over volumes in the engine's memory and tracks
 * when their meshes are ready. `CreateTerrain` stores the entity and a root object, then
 * `GenerateTerrain` opens both volumes and hangs them below that root. Ready events lead to
 * `onSolidReady` and `onWaterReady`, and whichever clears the last generating flag raises
 * `busyEnd`. The visibility flags hold the editor's choice, which a running game overrides without
 * changing them.
 */
#include "terrain/terrain_manager.h"
#include "bindings/scene/classes.h"
#include "render_host/objects/sandbox_object_manager.h"
#include "settings/runtime_value.h"
#include "settings/setting.h"
#include "stage/core/log.h"
#include "terrain/volumes/terrain_volume_generator.h"

namespace terrain {
namespace {

struct BusyEnd {
    stage::Event<> event;
};

bool inPlayerMode() { return settings::setting().OnlyPlayer; }
double secondsSinceStart() { return stage::platform().clock.realTime(); }

// Half as far to one side as to the other, or one more. Games choose the numbers.
Region regionOf(int size, int height, int depth) {
    // An odd size puts the extra unit on the upper side: size 5 gives -2 and 3. Both corners
    // belong to the region, so that is 6 voxels along x and z.
    const int lower = -(size / 2), upper = size + lower;
    // The depth is negated as a double because negating the smallest int would overflow.
    return {{lower, stage::toInt(-double(depth)), lower}, {upper, height, upper}};
}

} // namespace

stage::Event<>& TerrainManager::busyEnd() { return stage::ofApp<BusyEnd>().event; }

// Gives an empty component while there is no entity, so callers test the result before using it.
engine::sTerrainComponent TerrainManager::component() const {
    return m_bindingObj ? m_bindingObj._sTerrainComponent() : engine::sTerrainComponent();
}

TerrainManager::Object TerrainManager::CreateTerrain(const engine::cGameEntity& entity, int size, int height,
                                                     int depth) {
    // Both members must be set before `GenerateTerrain`, which returns at once if either is
    // missing.
    m_bindingObj = entity;
    m_terrainObj = stage::newObject("Terrain");
    GenerateTerrain(size, height, depth);
    const auto terrain = component();
    if (terrain && !terrain.isEmptyPlaceholder() && terrain.syncCollisionAfterCreation()) {
        terrain.syncCollision();
        // Clearing the request keeps the next creation from repeating the synchronisation.
        terrain.setSyncCollisionAfterCreation(false);
    }
    return m_terrainObj;
}

void TerrainManager::onReleaseObject(const Object& object) {
    // Releasing an older terrain must leave the current one in place, hence the comparison with
    // `m_terrainObj`.
    if (object && object->component<render_host::SandboxObjectManager>() && object == m_terrainObj)
        m_terrainObj = nullptr;
}

void TerrainManager::GenerateTerrain(int size, int height, int depth) {
    stage::log("TerrainManager GenerateTerrain");
    if (!m_bindingObj || !m_terrainObj) return;
    m_time = secondsSinceStart();
    const auto terrain = component();
    if (!terrain || terrain.isEmptyPlaceholder()) return;
    const Region region = regionOf(size, height, depth);
    showGround(terrain, region);
    showWater(terrain, region);
    if (inPlayerMode()) return;
    activeSolid(m_isSolidActive);
    activeWater(m_isWaterActive);
}

// The library writes into the engine's memory: stored data that are smaller than the region stay untouched. Where
// nothing is stored yet, the engine has made room for the region.
template <class T> stage::Asset<T> TerrainManager::openVolume(const Region& region, void* memory, int stored) const {
    const auto& [lower, upper] = region;
    // Counts both ends, so -2 to 3 gives 6. It works in 64 bits because the difference of two ints
    // may not fit an int.
    const auto side = [](int lower, int upper) { return std::int64_t(upper) - lower + 1; };
    const std::uint64_t needed = native::terrainBytes(side(lower.x, upper.x), side(lower.y, upper.y),
                                                      side(lower.z, upper.z), sizeof(typename T::VoxelType));
    // The stored size is read as unsigned, so one beyond the int range that arrives negative still
    // counts in full: -2147483648 stands for 2147483648 bytes.
    if (stored == 0 || needed <= std::uint32_t(stored))
        return VolumeData::CreateVolumeDataFromMemory<T>(region, memory, WritePermissions::ReadWrite);
    stage::logError("A terrain of {0} bytes is stored in {1}: {2}", needed, stored, region.text());
    return stage::makeAsset<T>();
}

void TerrainManager::showGround(const engine::sTerrainComponent& terrain, const Region& wanted) {
    const int stored = terrain.memoryDataSize();
    const auto data = openVolume<TerrainVolumeData>(wanted, terrain.memoryDataBase(), stored);
    if (const auto handle = data->volumeHandle()) {
        // Size, depth and height come from the opened volume, not from the request. Corners -2 and
        // 3 give back the size 5 from which `regionOf` made them.
        const Region region = data->enclosingRegion();
        terrain.setSize(region.upperCorner.x - region.lowerCorner.x);
        terrain.setDepth(-region.lowerCorner.y);
        terrain.setHeight(region.upperCorner.y);
        terrain.setVolumeHandle(*handle);
        // Only a terrain with nothing stored gets a floor; otherwise the floor would be written
        // over the stored ground.
        if (stored == 0) TerrainVolumeGenerator::GenerateFloor(*data, -1, 1, 1, 0);
    } else {
        stage::log("TerrainManager data invalid");
    }

    const Object object = TerrainVolume::CreateGameObject(data, true, true);
    place(object, terrain);
    terrainVolume = object->component<TerrainVolume>();
    terrainVolume->bindingObject = m_bindingObj;
    const bool running = settings::runtimeValue().isRunning();
    stage::log("TerrainManager isRunning={0}", running);
    if (data->IsVolumeHandleNull()) return;
    // Here the octree is synced at once and no generating flag is raised, so nothing waits for
    // `onSolidReady`.
    if (inPlayerMode() || running) return terrainVolume->SyncMaxOctree();
    // The flags go up before the listener is added, because `onSolidReady` ignores events while
    // `isGeneratingSolid` is false.
    m_isGenerating = isGeneratingSolid = true;
    waitFor(terrainVolume, &TerrainManager::onSolidReady);
}

// Differs from `showGround` in that it waits for the mesh in player mode and in a running game
// too, and leaves the component's size, depth and height alone.
void TerrainManager::showWater(const engine::sTerrainComponent& terrain, const Region& region) {
    const int stored = terrain.waterMemoryDataSize();
    const auto data = openVolume<TerrainWaterVolumeData>(region, terrain.waterMemoryDataBase(), stored);
    if (const auto handle = data->volumeHandle()) {
        terrain.setVolumeWaterHandle(*handle);
        if (stored == 0) TerrainVolumeGenerator::GenerateFloor(*data, 0);
    }

    const Object object = TerrainWaterVolume::CreateGameObject(data, true, true);
    place(object, terrain);
    waterVolume = object->component<TerrainWaterVolume>();
    waterVolume->bindingObject = m_bindingObj;
    if (data->IsVolumeHandleNull()) return;
    m_isGenerating = isGeneratingWater = true;
    waitFor(waterVolume, &TerrainManager::onWaterReady);
}

void TerrainManager::place(const Object& volume, const engine::sTerrainComponent& terrain) const {
    volume->setParent(m_terrainObj, stage::Keep::localPlacement);
    volume->setLocalScale(stage::Vector3::one);
    volume->setLocalPosition({});
    volume->setLocalRotation({});
    volume->component<VolumeRenderer>()->setMinimumLOD(terrain.minimumLodLevel());
}

// The root itself stays, so `GenerateTerrain` can fill it again.
void TerrainManager::ClearTerrain() {
    if (!m_terrainObj) return;
    for (const Object& child : m_terrainObj->children())
        if (child->component<Volume>()) stage::destroy(child);
}

void TerrainManager::waitFor(const stage::Ref<Volume>& volume, void (TerrainManager::*ready)()) {
    // Removing first keeps a repeated wait from registering the same method twice.
    volume->OnMeshSyncCollisionReady.remove({this, ready});
    volume->OnMeshSyncCollisionReady.add({this, ready});
}

void TerrainManager::onSolidReady() {
    // The listener stays registered, so the event may come again. Without this test `busyEnd`
    // could be raised and the changes committed a second time.
    if (!isGeneratingSolid) return;
    isGeneratingSolid = false;
    // While water is still being generated this stays true and `busyEnd` is left to
    // `onWaterReady`. It is lowered before the event, so listeners that ask `isGenerating` get
    // false.
    m_isGenerating = isGeneratingWater;
    if (!m_isGenerating) busyEnd()();
    if (!terrainVolume) return;
    // `updateVolume` has hidden it, and who plays sees all of it.
    if (inPlayerMode() || settings::runtimeValue().isRunning()) return activeSolid(true);
    terrainVolume->data()->CommitChanges();
    activeSolid(m_isSolidActive);
}

// Does not test its own flag, as `onRunningEvent` also calls it directly. `busyEnd` is then raised
// whenever the ground is not being generated.
void TerrainManager::onWaterReady() {
    isGeneratingWater = false;
    m_isGenerating = isGeneratingSolid;
    const double now = secondsSinceStart();
    stage::log("start water ={0},end{1},ss={2:0.00}", stage::toInt(m_time), now, now - m_time);
    if (!m_isGenerating) busyEnd()();
    if (!waterVolume) return;
    if (!inPlayerMode() && !settings::runtimeValue().isRunning()) {
        waterVolume->data()->CommitChanges();
        activeWater(m_isWaterActive);
    }
    waterVolume->OnMeshSyncCollisionReady.remove({this, &TerrainManager::onWaterReady});
}

void TerrainManager::updateVolume(VolumeHandle solidHandle, VolumeHandle waterHandle) {
    if (terrainVolume) {
        terrainVolume->data()->setVolumeHandle(solidHandle);
        terrainVolume->RequestFlushInternalData();
        m_isGenerating = isGeneratingSolid = true;
        activeSolid(true);
        waitFor(terrainVolume, &TerrainManager::onSolidReady);
    }
    if (waterVolume) {
        waterVolume->data()->setVolumeHandle(waterHandle);
        waterVolume->RequestFlushInternalData();
        m_isGenerating = isGeneratingWater = true;
        activeSolid(false); // until its mesh is complete
        waitFor(waterVolume, &TerrainManager::onWaterReady);
    }
}

int TerrainManager::initTerrainUsingMaterial(int layer) const {
    const auto terrain = component();
    return terrain ? terrain.initLoadTerrainMaterial(layer) : -1;
}

void TerrainManager::changeTerrainUsing(int layer, int platformId) {
    // Valid layers run from 0 to `layers` - 1; others are ignored.
    if (layer < 0 || layer >= TerrainVolumeRenderer::layers || !terrainVolume) return;
    terrainVolume->object()->component<TerrainVolumeRenderer>()->changeMaterial_Use_idxOf_I_andJ(layer, platformId);
}

// Leaves the volume's object itself active and switches only its children, renderer and collider.
void TerrainManager::activate(const stage::Ref<Volume>& volume, bool active) {
    if (!volume) return;
    const Object object = volume->object();
    for (const Object& child : object->children()) child->setActive(active);
    if (const auto renderer = object->component<VolumeRenderer>()) renderer->setEnabled(active);
    if (const auto collider = object->component<VolumeCollider>()) collider->setEnabled(active);
}

void TerrainManager::isRunning(bool running) {
    // The game starts, too, when the engine has just deleted a volume.
    if (HasInstance()) stage::guard("the terrain of a game", [&] { Instance()->onRunningEvent(running); });
}

void TerrainManager::onRunningEvent(bool running) {
    if (inPlayerMode()) return;
    // With ground hidden in the editor, the condition is true when a game starts and false when it
    // ends, which brings the editor's choice back.
    activeSolid(running || m_isSolidActive);
    activeWater(running || m_isWaterActive);
    if (!running) return;
    hideAids();
    const auto isOpen = [](const stage::Ref<Volume>& volume) {
        return volume && !volume->data()->IsVolumeHandleNull();
    };
    if (!isOpen(terrainVolume))
        stage::log("TerrainManager terrain volume no value");
    else if (!terrainVolume->isMeshSyncronized())
        terrainVolume->SyncMaxOctree();
    if (!isOpen(waterVolume)) return stage::log("TerrainManager water volume no value");
    waterVolume->SyncMaxOctree();
    // Ends a wait left over from the editor: it lowers the water flag and removes the listener.
    onWaterReady();
}

void TerrainManager::editorSolid(bool solid) {
    m_isEditorSolid = solid;
    m_isEditorWater = !solid;
}
void TerrainManager::setSolidActive(bool active) {
    // Remembered because `onSolidReady` and `onRunningEvent` apply the choice again later.
    m_isSolidActive = active;
    activeSolid(active);
}
void TerrainManager::setWaterActive(bool active) {
    m_isWaterActive = active;
    activeWater(active);
}

} // namespace terrain
