/*
 * Copies the grass values between the manager and its settings asset, and turns positions in the
 * grass list into templates and voxel object types. On waking, the asset's values replace the
 * manager's own; SaveSettings goes the other way.
 */
#include "voxel/map/grass_manager.h"
#include "voxel/editor/voxel_objects.h"

namespace voxel {

void GrassManager::onWake() {
    OnlyInstance::onWake();
    RestoreSettings();
}

bool GrassManager::hasSettings() const {
    if (!settings) stage::log("GrassManagerSettings is null!");
    return bool(settings);
}
void GrassManager::RestoreSettings() {
    if (hasSettings()) static_cast<GrassValues&>(*this) = *settings;
}
void GrassManager::SaveSettings() {
    // The cast limits the assignment to the shared values, so the rest of the asset keeps its
    // state.
    if (hasSettings()) static_cast<GrassValues&>(*settings) = *this;
}

stage::Asset<stage::Template> GrassManager::GetGrassPrefab(int index) const {
    if (index >= 0 && index < int(grassList.size())) return grassList[std::size_t(index)];
    stage::logError("Call to GrassManager:GetGrassPrefab() error - invalid index: {0}", index);
    return nullptr;
}

void GrassManager::RemoveGrassVoxelObjects(int spotId) {
    // Positions count from 0 but type names from 1: two templates mean "VoxelObject_Grass_1" and
    // "VoxelObject_Grass_2".
    for (int i = 0; i < int(grassList.size()); ++i)
        VoxelObjectManager::Instance()->DeleteVoxelObjectsOfType(spotId, GetVoxelObjectType(i));
}

} // namespace voxel
