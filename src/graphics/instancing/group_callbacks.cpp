/*
 * Carries calls that name things by plain numbers and raw arrays over to the instance groups. A
 * group is created and removed through the manager itself; the other calls find theirs with
 * groupOf, and change nothing when there is none. Creation first turns a mesh id and a parameter
 * set into meshes and a material, and gives -1 if either fails. The setters for lists of material
 * values share setParams, which checks the count and the group before it hands over to their own
 * lambda. Arrays are read by the counts that come with them, so these must match the memory behind
 * the pointers.
 */
#include "bindings/convert.h"
#include "bindings/render/classes.h"
#include "graphics/instancing/avatar_instance_manager.h"
#include "graphics/instancing/instancing_callbacks.h"
#include "render_host/materials/material_manager.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "stage/core/log.h"
#include <cstring>

namespace graphics {
namespace {

AvatarInstanceManager::Group groupOf(int id) { return AvatarInstanceManager::Instance().getHISMInstance(id); }

LODDistances distancesOf(const engine::sVector4& lods) { return {lods.x, lods.y, lods.z, lods.w}; }

// Only the order of m_lodMeshes counts here, as its level keys are dropped: meshes with the keys 0
// and 2 become levels 0 and 1. An unknown id gives an empty list, which createStaticMeshInstance
// takes as a failure.
AvatarHISMInstance::Meshes meshesOf(int id) {
    AvatarHISMInstance::Meshes meshes;
    if (const auto entry = render_host::findMesh(id))
        for (const auto& [level, mesh] : entry->m_lodMeshes) meshes.push_back(mesh);
    return meshes;
}

// A list for a cluster. Without entries it is an error of the game.
void setParams(const char* callback, int instanceId, const engine::Text& name, int count, auto set) {
    // This comes before the search for the group, so an empty list is logged even for an unknown
    // id. It also keeps a negative count from turning into a huge one in the cast below.
    if (count <= 0) return stage::logError("{0} arraysNum == 0 error occur paramName = {1}", callback, name);
    if (const auto group = groupOf(instanceId)) set(*group, name.value_or(""), std::size_t(count));
}

} // namespace

int InstancingCallbacks::createStaticMeshInstance(int instanceID, int meshId, engine::sMaterialParamSet set,
                                                  int maxInstancePerDraw, bool castShadow,
                                                  engine::sVector4 lodDistances) {
    auto meshes = meshesOf(meshId);
    // Nothing is logged in these cases; the caller has only the -1 to go by.
    if (meshes.empty() || !set) return -1;
    const auto material = render_host::MaterialManager::Instance().GetMaterialByShader(set);
    if (!material) {
        stage::logError("HISM Material is null, shaderName = {0}", set.shaderName());
        return -1;
    }
    // The meshes are moved away here, so nothing may use them afterwards. What goes back is the
    // platformId of the new group, not the instanceID that was passed in.
    return AvatarInstanceManager::Instance()
        .createHISMInstance(instanceID, maxInstancePerDraw, castShadow, distancesOf(lodDistances), material,
                            std::move(meshes))
        ->platformId;
}

void InstancingCallbacks::removeStaticMeshInstance(int instanceId) {
    AvatarInstanceManager::Instance().removeHISMInstance(instanceId);
}

int InstancingCallbacks::addStaticMeshInstanceData(int instanceId, int instanceDataId, engine::sVector3 pos,
                                                   engine::sQuaternion rot, engine::sVector3 scale) {
    const auto group = groupOf(instanceId);
    if (!group) return -1;
    // The parts are converted one by one to the stage's own types before they are joined into one
    // matrix.
    return group->AddInstanceData(
        instanceDataId, stage::Matrix4::trs(engine::convert(pos), engine::convert(rot), engine::convert(scale)));
}
void InstancingCallbacks::removeStaticMeshInstanceData(int instanceId, int instanceDataId) {
    if (const auto group = groupOf(instanceId)) group->RemoveInstanceData(instanceDataId);
}

// Copies all three arrays before it returns. There must be nodesNum nodes, and instancesNum
// entries in both of the others, with the matrices in the order of sortedInstances. The last
// number is not used.
void InstancingCallbacks::setInstanceClusterTree(int instancedId, int* clusterNodes, int* sortedInstances,
                                                 float* matrices, int nodesNum, int instancesNum, int bottomLevelStart,
                                                 int leafLevelStart, int) {
    const auto group = groupOf(instancedId);
    // Negative counts would become huge sizes in the casts below. Zero is let through on purpose:
    // without matrices SetClusterTree makes no clusters, which empties the group.
    if (!group || nodesNum < 0 || instancesNum < 0) return;
    HISMClusterTree tree{std::vector<HISMClusterNode>(std::size_t(nodesNum)),
                         {sortedInstances, sortedInstances + instancesNum},
                         bottomLevelStart,
                         leafLevelStart};
    std::vector<stage::Matrix4> places;
    places.resize(std::size_t(instancesNum));
    // These are raw bytes despite the int pointer, so the layout must be that of HISMClusterNode.
    // The test for zero matters because memcpy may not be given a null pointer even for no bytes,
    // and an empty vector may have one.
    if (nodesNum) std::memcpy(tree.nodes.data(), clusterNodes, tree.nodes.size() * sizeof(HISMClusterNode));
    if (instancesNum) std::memcpy(static_cast<void*>(places.data()), matrices, places.size() * sizeof(stage::Matrix4));
    group->mesh().SetClusterTree(std::move(tree), std::move(places));
}

void InstancingCallbacks::updateStaticMeshInstanceMaterial(int instanceId, engine::sMaterialParamSet set,
                                                           bool textureArrayEnable) {
    const auto group = groupOf(instanceId);
    if (group && set) group->UpdateAllInstanceDataMaterial(set, textureArrayEnable);
}

void InstancingCallbacks::setInstancingObjectVisible(int instanceId, bool visible) {
    // Clusters and their values stay while it is off; only the drawing stops, so it can come back
    // without a new tree.
    if (const auto group = groupOf(instanceId)) group->mesh().active = visible;
}
void InstancingCallbacks::enableInstancingClusterDisplay(int instanceId, bool enable) {
    if (const auto group = groupOf(instanceId)) group->displayClusters = enable;
}
void InstancingCallbacks::setInstancingCastShadow(int instanceId, bool castShadow) {
    // Read at each draw of the shadow pass, so it takes effect without a new tree.
    if (const auto group = groupOf(instanceId)) group->mesh().m_bCasterShadows = castShadow;
}
void InstancingCallbacks::setInstancingLOD(int instanceId, engine::sVector4 lods) {
    if (const auto group = groupOf(instanceId)) group->mesh().LODDistances = distancesOf(lods);
}
void InstancingCallbacks::setInstancingMesh(int instancedId, int meshId) {
    const auto group = groupOf(instancedId);
    // The id is looked up first so that an unknown mesh leaves the group with those it has,
    // instead of passing on an empty list.
    if (group && render_host::findMesh(meshId)) group->SetInstancingMesh(meshesOf(meshId));
}

void InstancingCallbacks::setInstancingMaterialParamFloats(int instanceId, int clusterIndex, engine::Text paramName,
                                                           int arraysNum, float* floatParams) {
    // The name of the function is taken out here because inside the lambda it would be that of its
    // call operator, and the log could not tell the callbacks apart.
    setParams(__func__, instanceId, paramName, arraysNum, [&](auto& group, const std::string& name, std::size_t count) {
        group.SetMaterialParamFloats(clusterIndex, name, {floatParams, count});
    });
}
void InstancingCallbacks::setInstancingMaterialParamVectors(int instanceId, int clusterIndex, engine::Text paramName,
                                                            int arraysNum, float* vectorParams) {
    setParams(__func__, instanceId, paramName, arraysNum, [&](auto& group, const std::string& name, std::size_t count) {
        // Here the count is of vectors, not of floats: with an arraysNum of 3, twelve floats are
        // read.
        std::vector<stage::Vector4> vectors(count);
        std::memcpy(static_cast<void*>(vectors.data()), vectorParams, count * sizeof(stage::Vector4));
        group.SetMaterialParamVectors(clusterIndex, name, vectors);
    });
}
// The engine's slices are those of an earlier time.
void InstancingCallbacks::setInstancingMaterialParamTextureIndices(int instanceId, int clusterIndex,
                                                                   engine::Text paramName, int arraysNum, float*,
                                                                   float* textureIds) {
    setParams(__func__, instanceId, paramName, arraysNum, [&](auto& group, const std::string& name, std::size_t count) {
        group.SetMaterialParamTextureIndices(clusterIndex, name, {textureIds, count});
    });
}

void InstancingCallbacks::setInstancingMaterialTexture(int instanceId, int platformId, engine::Text textureParamName,
                                                       engine::Text shaderName) {
    if (const auto group = groupOf(instanceId))
        group->SetInstancingMaterialTexture(platformId, textureParamName.value_or(""), shaderName.value_or(""));
}

} // namespace graphics
