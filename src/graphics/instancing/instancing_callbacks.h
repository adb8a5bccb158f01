// What the engine asks of texture arrays, of groups, and of scenery that is merged.
#pragma once
#include "bridge/callback.h"

namespace graphics {

struct InstancingCallbacks {
    // The slice of the texture in the array of a shader's property, or -1.
    static int addTextureToTextureArray(int platformId, int size, engine::Text texShaderParamName,
                                        engine::Text shaderName);
    // Draws textures side by side into one that is there already. The rectangles are parts of its side.
    static void packTexture(int platformId, int* textureIndex, float* xMin, float* yMin, float* width, float* height,
                            int count, int rtSize);

    // Groups, by ids of ours.
    static int createStaticMeshInstance(int instanceID, int meshId, engine::sMaterialParamSet set,
                                        int maxInstancePerDraw, bool castShadow, engine::sVector4 lodDistances);
    static void removeStaticMeshInstance(int instanceId);
    static int addStaticMeshInstanceData(int instanceId, int instanceDataId, engine::sVector3 pos,
                                         engine::sQuaternion rot, engine::sVector3 scale);
    static void removeStaticMeshInstanceData(int instanceId, int instanceDataId);
    static void setInstanceClusterTree(int instancedId, int* clusterNodes, int* sortedInstances, float* matrices,
                                       int nodesNum, int instancesNum, int bottomLevelStart, int leafLevelStart,
                                       int branchFactor);
    static void updateStaticMeshInstanceMaterial(int instanceId, engine::sMaterialParamSet set,
                                                 bool textureArrayEnable);
    static void setInstancingObjectVisible(int instanceId, bool visible);
    static void enableInstancingClusterDisplay(int instanceId, bool enable);
    static void setInstancingCastShadow(int instanceId, bool castShadow);
    static void setInstancingLOD(int instanceId, engine::sVector4 lods);
    static void setInstancingMesh(int instancedId, int meshId);
    // For the cluster that has the instance: an entry for each of its instances.
    static void setInstancingMaterialParamFloats(int instanceId, int clusterIndex, engine::Text paramName,
                                                 int arraysNum, float* floatParams);
    static void setInstancingMaterialParamVectors(int instanceId, int clusterIndex, engine::Text paramName,
                                                  int arraysNum, float* vectorParams);
    static void setInstancingMaterialParamTextureIndices(int instanceId, int clusterIndex, engine::Text paramName,
                                                         int arraysNum, float* floatParams, float* textureIds);
    static void setInstancingMaterialTexture(int instanceId, int platformId, engine::Text textureParamName,
                                             engine::Text shaderName);

    // Scenery that the engine has merged, in place of the objects that it was. Vertices say which of them they belong
    // to, and lists have an entry for each.
    static int createStaticBatchMeshObject(int numObjects, int* objects, int lodsNum);
    static void updateStaticBatchMesh(int batchObjId, int verticesNum, float* positions, float* uvs, float* normals,
                                      int* colors, float* materials, int indicesNum, int* indices, int texId,
                                      engine::eMaterialType materialType, int uvSpaceType, bool castShadows,
                                      float alphaCutout, int emissionEnable, int lod, int albedoArrayKey,
                                      int normalArrayKey);
    static void updateStaticBatchBakeMesh(int batchObjId, int verticesNum, float* positions, float* uvs, float* normals,
                                          int* colors, float* materials, int indicesNum, int* indices, bool castShadows,
                                          float alphaCutout, int emissionEnable, int lod);
    static void setStaticBatchBakeParams(int batchObjId, int lod, int objectsNum, engine::Text paramName,
                                         float* paramValues, int paramSize);
    static void setStaticBatchBakeTextures(int batchObjId, int lod, int objectsNum, engine::Text paramName,
                                           int* textureIds);
    static void updateStaticBatchUVParam(int batchObjId, int lod, float scaleXParam, float scaleYParam,
                                         float rotationParam, float uvOffsetX, float uvOffsetY);
    static void setStaticBatchObjectVisible(int batchObjId, int visible);
    static void unpackStaticBatchMesh(int batchId);
    static void unpackBakedCombineMeshes();

    // Scenery that we merge for the engine, which keeps what comes of it. Spaces have ids of the engine.
    static void startBatch(engine::sGuid staticSpaceId, engine::sBatchPrepareObject batchPrepareObject, bool bakeOnly);
    static void startBatchByBuffer(engine::sGuid staticSpaceId, unsigned char* buffer, int length, int* bakedTextures,
                                   int texturesLength);
    static void revertBatch(engine::sGuid staticSpaceId);
    static void revertAll(); // when a game ends
};

} // namespace graphics
