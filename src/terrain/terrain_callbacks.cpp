/*
 * Passes the engine's calls on to the one TerrainManager, turning plain numbers into shapes and
 * handles on the way. Nothing is kept here, and most calls only set a field that the manager's
 * next editor frame reads. The manager is looked up anew for each call and used without a test, so
 * it must exist before the engine calls.
 */
#include "terrain/terrain_callbacks.h"
#include "terrain/terrain_manager.h"

namespace terrain {
namespace {

stage::Ref<TerrainManager> terrains() { return TerrainManager::Instance(); }

} // namespace

void TerrainCallbacks::editorSelectGizmoMode(int gizmoMode) { terrains()->updateGizmoMode(gizmoMode); }
void TerrainCallbacks::editorTerrainGenerate(int size, int height, int depth) {
    terrains()->GenerateTerrain(size, height, depth);
}
void TerrainCallbacks::editorTerrainClear() { terrains()->ClearTerrain(); }
void TerrainCallbacks::editorTerrainBrush(float height, float outerRadius, float opacity) {
    terrains()->updateBrushParams(height, outerRadius, opacity);
}
// The number is cast as it comes: 0 is the sphere, 1 the cube, 2 the cylinder.
void TerrainCallbacks::editorTerrainBrushShape(int shape) { terrains()->mBrushType = eBrushShape(shape); }
void TerrainCallbacks::editorTerrainMaterial(int texture) { terrains()->selectedTexture = texture; }
void TerrainCallbacks::editorTerrainPlaneLock(bool locked) { terrains()->mPlaneLockEnable = locked; }
// The caller owns the array, which must have room for three floats; they are written in the order
// x, y, z.
void TerrainCallbacks::editorTerrainHitPos(float* vector3) {
    const stage::Vector3& hit = terrains()->hitPosition();
    vector3[0] = hit.x;
    vector3[1] = hit.y;
    vector3[2] = hit.z;
}
// The engine's numbers become handles here, solid first and water second.
void TerrainCallbacks::editorUpdateVolume(int solidHandle, int waterHandle) {
    terrains()->updateVolume(VolumeHandle(solidHandle), VolumeHandle(waterHandle));
}
void TerrainCallbacks::editorTerrainSolid(bool solid) { terrains()->editorSolid(solid); }
void TerrainCallbacks::editorTerrainSolidActive(bool active) { terrains()->setSolidActive(active); }
void TerrainCallbacks::editorTerrainWaterActive(bool active) { terrains()->setWaterActive(active); }
void TerrainCallbacks::editorTerrainApplyBrush() { terrains()->sandboxVoxelWriterThreadApplyBrush(); }
void TerrainCallbacks::initTerrainUsingMaterial(int idx_of_MaterialPalette, int platformId) {
    terrains()->changeTerrainUsing(idx_of_MaterialPalette, platformId);
}

} // namespace terrain
