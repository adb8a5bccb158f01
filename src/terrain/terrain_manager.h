// Shows the engine's smooth terrain: its volumes of ground and water, which lie in the engine's memory. For an editor
// it also turns the pointer into strokes of a brush.
#pragma once
#include "bindings/audio_voxel_gizmo/classes.h"
#include "foundation/singleton.h"
#include "terrain/editing/brush_shape_renderer.h"
#include "terrain/editing/plane_lock.h"
#include "terrain/editing/terrain_handle.h"
#include "terrain/volumes/volume.h"

namespace stage {
class Camera;
}

namespace terrain {

// From `kCreate` on, the engine's mode for an operation has the bit operation + 2.
enum class eTerrainOperation : std::int32_t {
    kNone,
    kCreate,
    kAdd,
    kSubtract,
    kPaint,
    kGrow,
    kErode,
    kSmooth,
    kBulldoze,
    kCount
};

class TerrainManager : public foundation::BehaviourSingleton<TerrainManager> {
public:
    using Object = stage::Ref<stage::SceneObject>;

    // Shows the entity's terrain from now on; what was shown before stays until it is released.
    Object CreateTerrain(const engine::cGameEntity& entity, int size, int height, int depth);
    void onReleaseObject(const Object& object);
    const Object& terrainObj() const { return m_terrainObj; }

    // New volumes, beside those that are there.
    void GenerateTerrain(int size, int height, int depth);
    void ClearTerrain();
    // The engine has put other volumes in place of its own.
    void updateVolume(VolumeHandle solidHandle, VolumeHandle waterHandle);
    bool isGenerating() const { return m_isGenerating; }
    static stage::Event<>& busyEnd(); // nothing is generated any more

    // The texture id of a layer of ground, as the engine says first ...
    int initTerrainUsingMaterial(int layer) const;
    // ... and as it changes it later.
    void changeTerrainUsing(int layer, int platformId);

    // A game has started or ended.
    static void isRunning(bool running);

    // The editor: what is edited ...
    void editorSolid(bool solid);
    void setSolidActive(bool active);
    void setWaterActive(bool active);
    bool isEditorSolid() const { return m_isEditorSolid; }
    bool isEditorWater() const { return m_isEditorWater; }
    stage::Ref<Volume> currentVolume() const;
    // ... with what ...
    void updateGizmoMode(int mode);
    eTerrainOperation Operation() const { return mOperation; }
    void setOperation(eTerrainOperation operation) { mOperation = operation; }
    void updateBrushParams(float height, float outerRadius, float opacity);
    eBrushShape mBrushType = eBrushShape::kSphere;
    int selectedTexture = 0;
    bool bTest = false; // leaves the marker as it is
    // ... and where.
    bool mPlaneLockEnable = true;
    bool planeLockVisible() const;
    bool planeLocked() const;
    const stage::Vector3& hitPosition() const { return mouseHitPosition; }
    void sandboxVoxelWriterThreadApplyBrush();

    void onEnable() override;
    void onDisable() override;

protected:
    void OnInitialize() override;

private:
    template <class T> stage::Asset<T> openVolume(const Region& region, void* memory, int stored) const;
    void showGround(const engine::sTerrainComponent& terrain, const Region& region);
    void showWater(const engine::sTerrainComponent& terrain, const Region& region);
    void place(const Object& volume, const engine::sTerrainComponent& terrain) const;
    void onSolidReady();
    void onWaterReady();
    void waitFor(const stage::Ref<Volume>& volume, void (TerrainManager::*ready)());
    void activeSolid(bool active) const { activate(terrainVolume, active); }
    void activeWater(bool active) const { activate(waterVolume, active); }
    static void activate(const stage::Ref<Volume>& volume, bool active);
    void onRunningEvent(bool running);
    engine::sTerrainComponent component() const;

    // The editor's frame, see terrain_editing.cpp.
    void onEditorFrame();
    void hideAids() const;
    void onBeginDrag();
    void onDrag() {}
    void onDrop();
    stage::Vector3 GetMouseHitPosition();
    void findMouseHit(const stage::Ref<stage::Camera>& camera);
    stage::Vector3 GetMouseHitPositionInVolumeSpace();
    void handleOperator(const stage::Vector3& position);
    void doHandleOperator(const stage::Vector3& position, float sizeXZ, float sizeY);
    void SnapshotTerrainVolume(const stage::Vector3& position, float sizeXZ, float sizeY, bool before) const;
    void updateBrushMaterial(const stage::Vector3& position);
    void disableBrush(bool force) const;
    void UpdatePlane(const stage::Vector3& hit);
    bool keepsToPlane() const; // a stroke, on that where it began
    void makePlaneLock();
    stage::Ref<Volume> editedVolume() const;

    stage::Ref<TerrainVolume> terrainVolume;
    stage::Ref<TerrainWaterVolume> waterVolume;
    Object m_terrainObj;
    engine::cGameEntity m_bindingObj;

    bool m_isEditorSolid = true, m_isEditorWater = false;
    bool m_isSolidActive = true, m_isWaterActive = true;

    bool isGeneratingSolid = false, isGeneratingWater = false, m_isGenerating = false;
    double m_time = 0; // when it was generated last

    eTerrainOperation mOperation = eTerrainOperation::kNone;
    float brushOuterRadius = 5;
    float mBrushHeight = 5; // half the height of cubes and cylinders
    float brushOpacity = 1;
    float brushAlpha = 0.3f; // of the marker
    double mLastOperationTime = 0;
    float mPerOperationTimeStep = 0.1f;
    stage::Ref<BrushShapeRenderer> m_brushShape;

    stage::Ray m_ray;                // through the pointer
    stage::Vector3 mouseHitPosition; // in the world
    float lastHitDistance = 100000;
    stage::Vector3 lastHitPosInVolumeSpace; // of the last dab, or where the next stroke would begin
    bool beginDrag = false;                 // the first dab is still to come
    stage::Ref<TerrainHandle> m_terrainHandle;
    // What a stroke is done to, and with what. All is none while nobody can edit.
    struct Work {
        engine::sTerrainComponent terrain;
        std::optional<VolumeHandle> volume;
        eTerrainOperation operation = eTerrainOperation::kNone;
        bool operator==(const Work&) const = default;
    } m_work;

    stage::Ref<PlaneLock> m_planeLock;
    stage::Vector3 mInNormal; // frozen during a stroke, like the next one
    stage::Quaternion mPlaneRotation;
};

} // namespace terrain
