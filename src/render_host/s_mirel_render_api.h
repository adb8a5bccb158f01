// What the engine asks of a renderer: objects, and what they look like. The rooms above serve the rest of the same
// list, each what it carries out.
#pragma once
#include "bridge/callback.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "render_host/objects/rendering_object.h"

namespace render_host {

// Where an object lives; `eSpaceType` and the bits of cameras count otherwise.
enum class eSpace : std::int32_t { WorldSpace, ArchetypeSpace, GizmoSpace, NullSpace };

struct sMirelRenderApi {
    static void createObject(engine::cGameEntity entity, int id, engine::sVector3 position,
                             engine::sQuaternion rotation, engine::sVector3 size);
    static void createObjectFromPrefab(engine::Text prefabPath, engine::sVector3 position,
                                       engine::sQuaternion rotation);
    static void updateObjectName(int objId, engine::Text name);
    static void updateObjectSelectionState(int objId, bool isSelected);
    static void releaseObject(engine::sGuid guid, int objId);

    static bool isCSMScrolling() { return false; } // shadow maps are drawn anew for each picture

    static constexpr const char* SnapShotLayer = "SnapShot"; // where they are alone who have their picture taken
    // Small pictures that the engine gets at once: a number 0xAARRGGBB for each pixel, the bottom row first. Of what is
    // not there, nothing is written.
    static void getMeshSnapshot(int meshId, int width, int height, int* data);
    static void getTextureSnapshot(int texId, int width, int height, int* data);
    static void getObjectsSnapshot(int* objIds, int idCount, int width, int height, int* data, engine::sVector3 center,
                                   engine::sVector3 size);

    static void createPlace(int place);
    static void activePlace(int place);
    static void deactivePlace(int place);

    // Where objects stand, and who sees them.
    static void batchUpdateTransforms(int numObjects, int* ids, float* positions, float* rotations, float* scales);
    static void updateObjectScale(const Object& object); // for the shader
    static void setObjectVisible(int objId, bool visible);
    static void updateObjectCulled(int objId, bool visible, bool shadowVisible);
    static void updateObjectsCulled(int* objId, std::uint8_t* visible, std::uint8_t* shadowVisible, int num);
    static void setObjectSpace(int objId, int space);
    static eSpace getSapceFromLayer(int layer);
    static int ConvertSpaceToLayer(eSpace space);
    // For cameras and lights: the layers of a space, or of several by bits (1 the world, 2, 4 and 8 the others).
    static std::uint32_t cullingMaskFromSpace(eSpace space);
    static std::uint32_t cullingMaskFromSpaceBit(int bits);

    // Mesh entities, with or without levels of detail.
    static void createMeshInstance(engine::sGuid guid, int meshId, int id, bool enableLod, bool receiveDecal,
                                   engine::sVector3 pos, engine::sQuaternion rot, engine::sVector3 size);
    static void setObjectMesh(int objId, int meshId);
    static void enableObjectLOD(int objId, bool enable);
    static void setObjectCastShadows(int objId, engine::eShadowMode mode, bool isStaticMesh);
    static void updateMeshLODRangeScreenSizes(int objId);
    static void calibrateMeshLODBounds(int objId);
    static int getMeshObjectCurrentLODLevel(int objId);
    static bool isEnvLODEnabled();
    // What carries the meshes of an object: one for each level of detail or, with self, the object when it has none.
    static std::vector<Object> getLodMeshObjects(const Object& object);
    static std::vector<Object> getLodMeshObjectsWithSelf(const Object& object);
    static Object getLodMeshObjectFromLodGroupObject(const Object& object, int level);
    static void updateMeshObjectMesh(const Object& object, int meshId);

    // Pictures that lie on other things, unless those refuse them.
    static void createDeferredDecalObject(engine::cGameEntity entity, int id);
    static void updateDeferredDecalSize(int decalID);
    static void updateDeferredDecalSortingOrder(int decalID);
    static void destroyDeferredDecal(int decalPlatformID);
    static void toggleReceiveDecalOnObject(const Object& object, bool toggle);
    static void toggleReceiveDecal(int objId, bool toggle);

    // What objects look like. One with levels of detail has the look on each.
    static void updateMaterialParamSetForMesh(int objId, engine::sMaterialParamSet set);
    static void updateMaterialParamSetForOthers(int objId, engine::sMaterialParamSet set);
    // The older way: one material for all, and these values for each.
    static void updateMaterialLegacy(int objId, engine::eMaterialType mat, float scaleX, float scaleY, float rotation,
                                     engine::sColor color, float emissionIntensity, float uvOffsetX, float uvOffsetY,
                                     float smoothness, float metallic, int texId, engine::eUVSpreadType uvSpaceType);
    static void setMaterialShape(int objId, engine::ePrimitiveShape shape);
    // 1 cannot be seen through, 0 cannot be seen.
    static void updateCharacterTransparency(int objId, engine::sMaterialParamSet set, float transparency);
    static void updateMeshTransparency(int objId, engine::sMaterialParamSet set, float transparency);
    static void updateWaterMaterial(int objId, engine::sColor shallow, engine::sColor foam, float fadeStrength,
                                    float maxDepth, engine::sColor deep, float shoreDistance, float shoreCutoff,
                                    bool isUnderWater);
    static bool checkMaterialParamSetTextureArrayAvailable(engine::sMaterialParamSet set);
    static bool hasMaterialProperties(engine::Text materialName, engine::Text shaderName, engine::Text property);

    // Basic shapes.
    static void createMatAndMesh(); // when the client starts, so that the first game need not wait
    static void createBasicPrimitive(engine::sGuid guid, int id, engine::ePrimitiveShape shape, engine::sVector3 pos,
                                     engine::sQuaternion rot, engine::sVector3 size);
    static void updatePrimitiveShape(int objId, engine::ePrimitiveShape shape);
    static void updatePrimitiveSize(int objId, engine::sVector3 size);
    static void getMeshInfoFromPrimitive(engine::ePrimitiveShape shape, int* vertexCount, int* indexCount);
    static void getMeshDataFromPrimitive(engine::ePrimitiveShape shape, void* vertices, void* normals, void* uvs,
                                         int* indices);

    // Meshes are kept in meshes/mesh_resource_container.h.
    static int createMesh(engine::sMeshResource resource);
    static void updateMesh(engine::sMeshResource resource, int id);
    static void releaseMesh(int id);
    static void unloadMesh(int id);
    static void updateMeshDebugName(int id, engine::Text debugName);

    // Textures are kept in textures/platform_texture_container.h, targets in textures/render_texture_manager.h.
    static int createTexture(engine::sBaseTextureResource resource, int platformId);
    static void updateTexture(engine::sBaseTextureResource resource, int id, bool forceReconstruct);
    static void releaseTexture(int id);
    static void unloadTexture(int id);
    static void updateTextureDebugName(int id, engine::Text debugName);
    static void createTeleportTexture(engine::sBaseTextureResource resource);
    static int createRenderTexture(engine::sRenderTextureResource resource);
    static void updateRenderTexture(int id, engine::sRenderTextureResource resource);
    static void releaseRenderTexture(int id);

    // Lights. Whatever has none yet gets one.
    static void updateLightObject(const Object& object, const engine::cGameEntity& entity);
    static void updateLight(engine::cGameEntity entity, int objId);
    static void updateLightCullingMask(int objId, int space);
    static void updateLightingGroup(int objID, int group);
    static void updateReflectionProbe(engine::cGameEntity entity, int objId);
    static void updateReflectionProbeObject(const engine::cGameEntity& entity, const Object& object);
    static void bakeReflectionProbe(engine::cGameEntity entity, int objId); // the engine keeps the cube
    static void showStoredCube(const engine::cGameEntity& entity, const Object& object);

    // Screen and light.
    static int getDesktopHeight();
    static void setTargetFrameRate(int frameRate);
    static float getFrameRate();
    static void updateCursorVisible(bool visible);
    static void updateCursorLockState(bool locked);
    static void getLightingLayerState(int lightLayer, int objLayer, std::uint8_t* state);
    static void setLightingLayerState(int lightLayer, int objLayer, bool state);
    static int getLightingLayerMask(int lightLayer);
    static void setLightingLayerMask(int lightLayer, int mask);

    // Textures are grouped by shader property here, not by format.
    static int getTextureArrayKeyIndex(int, int, engine::eTextureFormat, engine::eTextureUsage,
                                       engine::eTextureArrayGroup) {
        return -1;
    }
    // Always ends in a null reference, which is all that the engine expects of it.
    static void UICompileProtection();

    // Objects look the way their material sets, meshes and own levels of detail say, whatever else the engine sends.
    static constexpr engine::Ignored setObjectsVisible{}, setObjectTexture{}, updateMeshBatch{}, setStaticBatchParams{},
        updateStaticMeshInstanceObjectTexture{}, updateStaticMeshInstanceObjectNormal{},
        updateStaticMeshInstanceObjectMaterialParam{};
    static constexpr engine::Ignored updateLODUnit{}, destroyLODUnit{}, addLOD{}, destroyLOD{};
    static constexpr engine::Ignored particleActiveChange{}, updateRenderInfoGizmo{};
    // There is no profiler that takes the engine's samples.
    static constexpr engine::Ignored startSample{}, endSample{}, startThreadSample{}, endThreadSample{};
};

} // namespace render_host
