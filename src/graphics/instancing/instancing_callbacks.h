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
};

} // namespace graphics
