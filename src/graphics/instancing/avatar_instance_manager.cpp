/*
 * Keeps groups of instances by id and supplies their clustered meshes with materials, textures and
 * values. A group stores its instances in a map and the order in which they were added in a list;
 * OnBuildTree then copies them into the order of the cluster tree. First and last instances of
 * clusters count in that tree order and are not the engine's ids. The setters for a cluster write
 * nothing before a tree is built. The manager hands out the groups' ids and can also draw what is
 * seen with a caller's material, in portions of limited size.
 */
#include "graphics/instancing/avatar_instance_manager.h"
#include "bindings/render/classes.h"
#include "bindings/render/material_parameters.h"
#include "graphics/instancing/vorko_instancing_config.h"
#include "render_host/materials/material_manager.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_manager.h"
#include "render_host/textures/texture_places.h"
#include "stage/core/log.h"
#include "stage/graphics/renderer.h"
#include "stage/scene/scenes.h"
#include <algorithm>

namespace graphics {

using render_host::PlatformTextureContainer;

// Instances

AvatarHISMInstance::~AvatarHISMInstance() {
    // The scene holds these objects, so they would outlive the group if they were not destroyed
    // here. Some may be gone already.
    for (const auto& [id, object] : wireFrameObjects)
        if (object) stage::destroy(object);
}

// The map refuses a taken id before the list is touched, so the two stay in step. The instance
// appears among the ordered ones with the next build of the tree.
int AvatarHISMInstance::AddInstanceData(int id, const stage::Matrix4& worldMatrix) {
    if (!instanceDatas.try_emplace(id, AvatarInstanceData{id, worldMatrix}).second)
        throw stage::ArgumentError(stage::format("the group {0} has an instance {1} already", platformId, id));
    instanceDataIds.push_back(id);
    return id;
}

// An unknown id changes nothing. Later entries of the list move up by one, and the tree's order
// refers to places in this list, so the ordered instances match again after the next build.
void AvatarHISMInstance::RemoveInstanceData(int id) {
    instanceDatas.erase(id);
    std::erase(instanceDataIds, id);
}

bool AvatarHISMInstance::IsInstanceDataExist(const std::set<int>& ids) const {
    return std::ranges::any_of(instanceDataIds, [&](int id) { return ids.contains(id); });
}

// Each entry of the order yields an entry here, so that places keep matching the tree's instance
// numbers. With the ids 7 and 9 in the list, the order 1, 0, 2 gives 9, 7 and a placeholder whose
// ID is -1.
void AvatarHISMInstance::OnBuildTree(const HISMClusterTree& tree) {
    orderedInstanceDatas.clear();
    for (const int at : tree.order) {
        // The tree may know some that are gone, or not there yet.
        const bool there = at >= 0 && at < int(instanceDataIds.size());
        orderedInstanceDatas.push_back(there ? instanceDatas.at(instanceDataIds[std::size_t(at)])
                                             : AvatarInstanceData());
    }
}

int AvatarHISMInstance::GetPass(std::string_view shaderTag) const {
    const auto& shader = mesh().m_material->shader();
    // A material without a shader is looked up under an empty name.
    return VorkoInstancingConfig::Instance().GetShaderTagPass(shader ? shader->name : "", shaderTag);
}

// Values

void AvatarHISMInstance::UpdateAllInstanceDataMaterial(const engine::sMaterialParamSet& set, bool textureArrayEnable) {
    // The keyword is part of the key, so the variants with and without texture arrays are looked
    // up as different materials.
    auto key = render_host::MaterialKey::FromMaterialParamSet(set);
    key.SetKeywordEnable("_TEXTUREMODE_TEXTUREARRAY", textureArrayEnable);
    const auto material = render_host::MaterialManager::Instance().GetMaterial(key);
    render_host::TextureManager& textures = render_host::TextureManager::Instance();
    // Texture parameters for which the shader has no array are passed over.
    if (textureArrayEnable && material->shader())
        for (const auto& parameter : engine::parametersOf(set))
            if (parameter.type == engine::eMaterialParamType::kTexture)
                if (const auto array = textures.GetTextureArrayKey(material->shader()->name, parameter.name))
                    textures.RegisterShaderTextureArrayKey(*material, parameter.name, array, false);
    mesh().m_material = material;
}

// Each level of detail has a block of its own.
void AvatarHISMInstance::eachBlock(int clusterIndex, auto write) {
    // Values set before the tree is built, or while it is empty, are dropped, so they have to be
    // set after the build.
    if (orderedInstanceDatas.empty()) return;
    for (int lod = 0; lod < mesh().LODs(); ++lod) write(mesh().GetMaterialPropertyBlock(clusterIndex, lod));
}

void AvatarHISMInstance::SetMaterialParamFloats(int clusterIndex, const std::string& name,
                                                std::span<const float> values) {
    // All levels of detail get the same values, so the level chosen when drawing makes no
    // difference to them.
    eachBlock(clusterIndex, [&](stage::PropertyBlock& block) { block.set(name, values); });
}
void AvatarHISMInstance::SetMaterialParamVectors(int clusterIndex, const std::string& name,
                                                 std::span<const stage::Vector4> values) {
    eachBlock(clusterIndex, [&](stage::PropertyBlock& block) { block.set(name, values); });
}

// Turns texture ids into places in a texture array, one for each instance of the cluster. The ids
// come as floats, as other parameters do. A negative id stands for the shader's default texture,
// so the ids 5, -1, 8 give the places of texture 5, of the default and of texture 8.
void AvatarHISMInstance::SetMaterialParamTextureIndices(int clusterIndex, const std::string& name,
                                                        std::span<const float> textureIds) {
    const std::string shader = mesh().m_material->shader() ? mesh().m_material->shader()->name : "";
    render_host::TextureManager& arrays = render_host::TextureManager::Instance();
    const auto key = arrays.GetTextureArrayKey(shader, name);
    render_host::TexturePlaces places;
    for (std::size_t i = 0; i < textureIds.size(); ++i) {
        const int id = stage::toInt(textureIds[i]);
        render_host::VRPTexture* const texture = id < 0 ? arrays.GetShaderDefaultTexture(name, shader)
                                                        : PlatformTextureContainer::Instance().findAvatarTexture(id);
        // The texture is brought into the array first, as its index there is read next.
        if (texture && arrays.EnsureInArray(*texture, key)) {
            places.add(float(texture->textureArrayIndex), texture->uvOffsetScale, key);
        } else {
            // The entry must not be left out, or the places of all later instances would shift by
            // one.
            places.add(-1);
            stage::log("SetMaterialParamTextureIndices avatartextrue.key is null, paramName={0}, platformId={1}, "
                       "instanceIndex={2}",
                       name, id, i);
        }
    }
    eachBlock(clusterIndex, [&](stage::PropertyBlock& block) { places.write(block, name); });
}

// Sets one texture for the whole group. A negative id and an id that is not found both lead to the
// shader's default; if there is none either, the group keeps what it has.
void AvatarHISMInstance::SetInstancingMaterialTexture(int textureId, const std::string& property,
                                                      const std::string& shader) {
    auto texture = textureId < 0 ? nullptr : PlatformTextureContainer::Instance().findTexture(textureId);
    if (!texture) {
        render_host::VRPTexture* const standard =
            render_host::TextureManager::Instance().GetShaderDefaultTexture(property, shader);
        if (!standard) return;
        // The default may live in an array, so it is copied out before its own texture is read.
        render_host::TextureManager::Instance().CopyTextureFromTextureArray(*standard);
        texture = standard->texture;
    }
    mesh().SetTexture(property, texture);
}

void AvatarHISMInstance::SetInstancingMesh(const Meshes& meshes) {
    // Outline objects already made have to follow the new mesh. They show the finest level, or
    // nothing if there are no meshes.
    for (const auto& [id, object] : wireFrameObjects)
        if (object) object->component<stage::MeshHolder>()->setSharedMesh(meshes.empty() ? nullptr : meshes[0]);
    mesh().SetMesh(meshes);
}

// Makes the object at the first call for an instance and reuses it later, so that a further call
// just moves it. A new one is inactive, and the caller has to switch it on.
stage::Ref<stage::SceneObject> AvatarHISMInstance::GetWireframeObject(int instanceDataId,
                                                                      const stage::Vector3& position,
                                                                      const stage::Quaternion& rotation,
                                                                      const stage::Vector3& scale) {
    // A reference into the map, so the assignment below also stores the object for later calls.
    auto& object = wireFrameObjects[instanceDataId];
    if (!object) {
        object = stage::newObject(stage::format("instanceWireframeObject_{0}", instanceDataId));
        object->add<stage::MeshHolder>()->setSharedMesh(mesh().GetMesh(0));
        stage::PropertyBlock values;
        // Read when the object is made; a material set later does not change it.
        if (const auto& material = mesh().m_material) values.set("_Sway", material->number("_Sway"));
        object->add<stage::MeshRenderer>()->setBlock(values);
        object->setActive(false);
    }
    object->setPlacement(position, rotation);
    object->setLocalScale(scale);
    return object;
}

// All groups

AvatarInstanceManager::Group AvatarInstanceManager::createHISMInstance(int instanceID, int maxInstancePerDraw,
                                                                       bool castShadow, const LODDistances& distances,
                                                                       const stage::Asset<stage::Material>& material,
                                                                       AvatarHISMInstance::Meshes meshes) {
    // For a known id the other arguments are ignored. Otherwise the new group gets the counter's
    // value and not the id asked for, so the caller has to read platformId from the result.
    if (const Group known = getHISMInstance(instanceID)) return known;
    const int id = InstancesMeshCounter++;
    const auto group = std::make_shared<AvatarHISMInstance>(id, material->name);
    // The mesh is given the group itself, so the group must exist first and at an address that
    // stays, which the shared pointer provides.
    group->instancedStaticMesh = HierarchicalInstancedData::instance().CreateHierarchicalInstancedMesh(
        *group, std::move(meshes), material, maxInstancePerDraw, castShadow, distances);
    stage::log("createHISMInstance platformID={0}", id);
    return HISMInstances[id] = group;
}

AvatarInstanceManager::Group AvatarInstanceManager::getHISMInstance(int id) const {
    const auto found = HISMInstances.find(id);
    return found == HISMInstances.end() ? nullptr : found->second;
}

bool AvatarInstanceManager::IsInstanceDataIdExist(const std::set<int>& ids) const {
    return std::ranges::any_of(HISMInstances,
                               [&](const auto& entry) { return entry.second->IsInstanceDataExist(ids); });
}

std::vector<stage::Bounds> AvatarInstanceManager::displayedClusters() const {
    std::vector<stage::Bounds> boxes;
    for (const auto& [id, group] : HISMInstances)
        if (group->displayClusters)
            for (const auto& cluster : group->mesh().clusters()) boxes.push_back(cluster.bounds);
    return boxes;
}

// The block is a copy, so the caller's own stays as it was. It passes from one draw to the next,
// though, so update has to overwrite whatever it set for the draw before.
void AvatarInstanceManager::DrawInstancesByMaterial(const stage::Frustum& frustum, const stage::Vector3& viewer,
                                                    stage::CommandList& list,
                                                    const stage::Asset<stage::Material>& material, int pass,
                                                    stage::PropertyBlock block,
                                                    const UpdateInstancingCustumDrawMaterial& update) const {
    // With the instances 100 to 2500, a cluster is drawn in three portions: 100 to 1122, 1123 to
    // 2145 and 2146 to 2500. Both ends are included.
    constexpr int most = 1023; // of one draw
    for (const auto& [id, group] : HISMInstances)
        for (const auto& [cluster, lod, distance] : group->mesh().seenFrom(viewer, frustum))
            for (int first = cluster->FirstInstance; first <= cluster->LastInstance; first += most) {
                const int last = std::min(first + most - 1, cluster->LastInstance);
                // The callback gets numbers that count through the whole group, while the
                // placements start anew with each cluster. In the example, the second portion
                // begins at placement 1123 - 100 = 1023.
                update(*group, first, last, block);
                const auto& placements = cluster->levels[std::size_t(lod)]->placements();
                list.drawInstanced(
                    group->mesh().GetMesh(lod), 0, material, pass,
                    std::span(placements)
                        .subspan(std::size_t(first - cluster->FirstInstance), std::size_t(last - first + 1)),
                    block);
            }
}

} // namespace graphics
