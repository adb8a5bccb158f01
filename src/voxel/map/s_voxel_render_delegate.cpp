/*
 * Turns the engine's spot definitions into mesh configurations and makes its native maps current.
 * Both end in components of one scene object, looked up anew on each call. A definition is
 * converted piece by piece, then given to the center or corner store in one step, where it
 * replaces what that type had.
 */
#include "voxel/map/s_voxel_render_delegate.h"
#include "render_host/materials/material_manager.h"
#include "render_host/meshes/mesh_resource_container.h"
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/scenes.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/string_utils.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace voxel {
namespace {

using Mesh = stage::Asset<stage::Mesh>;

// On the object that holds a voxel map and what belongs to it.
template <class T> stage::Ref<T> ofVoxelLevel() {
    const auto level = stage::findObject("/VoxelLevel"); // a root: games name their own things as they like
    if (!level) throw stage::NullReference("there is no 'VoxelLevel'");
    if (const auto component = level->component<T>()) return component;
    throw stage::NullReference("'VoxelLevel' has no " + stage::typeName(typeid(T)));
}

// A single mesh is shared as it is, not copied, and is null if its resource isn't found. Any other
// count is merged, so a piece configured with no meshes gets an empty mesh rather than null.
Mesh meshOf(const engine::sVoxelMeshConfig& config) {
    std::vector<Mesh> meshes;
    const int count = config.meshesCount();
    for (int i = 0; i < count; ++i)
        if (const auto resource = render_host::findMesh(config.getMesh(i))) {
            const auto finest = resource->m_lodMeshes.find(0);
            // Level 0 is the one that is shown, so a resource without it can't be used. The throw
            // ends only this piece, as the caller guards each one.
            if (finest == resource->m_lodMeshes.end()) throw stage::KeyMissing("a mesh of a voxel spot is empty");
            meshes.push_back(finest->second);
        }
    if (count != 1) return sVoxelRenderDelegate::MergeMesh(meshes);
    return meshes.empty() ? nullptr : meshes[0];
}

} // namespace

void sVoxelRenderDelegate::loadVoxelSpotDefinition(engine::sVoxelSpotDefinition definition) {
    const int spotType = definition.spotTypeId(), definitionType = int(definition.spotDefinitionType());
    MeshConfigurations configurations;
    // Lives for one call, so sets are shared between the pieces of one definition but not across
    // definitions. Drawing groups by material asset, and two conversions of one set would split
    // the group.
    std::map<void*, stage::Asset<stage::Material>> materials; // pieces with one set are drawn together
    const int count = definition.meshConfigCount();
    const auto add = [&](const engine::sVoxelMeshConfig& config) {
        std::string meshID; // "" for a name without one
        StringUtils::TryParseMeshID(config.spotMeshName().value_or(""), meshID);
        MeshConfiguration configuration{meshOf(config), {}};
        const int materialsCount = config.materialsCount();
        for (int j = 0; j < materialsCount; ++j) {
            const auto set = config.getMaterial(j);
            // A reference to the slot: it is null the first time a set is seen, and the conversion
            // then fills it for later pieces.
            auto& material = materials[set.__Instance()];
            if (!material) material = render_host::MaterialManager::Instance().convertMaterial(set);
            configuration.materials.push_back(material);
        }
        // Stored only when complete, so a piece that throws midway leaves nothing behind. Of two
        // pieces with the same id, the later one stays.
        configurations.insert_or_assign(std::move(meshID), std::move(configuration));
    };
    for (int i = 0; i < count; ++i) // one that cannot be shown costs no others
        stage::guard("a piece of a voxel spot", [&] { add(definition.getMeshConfig(i)); });
    // An unknown type throws below, after the conversion but before either store has changed.
    if (definitionType == int(SpotDefinitionType::CENTER))
        ofVoxelLevel<CenterMeshes>()->SetMeshConfig(spotType, std::move(configurations));
    else if (definitionType == int(SpotDefinitionType::CORNER))
        ofVoxelLevel<cornerMeshes>()->SetSpotType(spotType, std::move(configurations));
    else
        throw stage::ArgumentError(stage::format("unknow definitionType : {0}", definitionType));
}

void sVoxelRenderDelegate::attachVoxelMap(void* voxelMap) {
    const auto core = ofVoxelLevel<VoxelCore>();
    if (!voxelMap) return core->DisposeVoxelMaps();
    const auto map = std::make_shared<VoxelMap>(core, static_cast<native::VoxelCoreMap*>(voxelMap));
    // Set before the map is handed over, so the core never holds it without this flag.
    map->autoReleaseAfterUpdateChunk = true;
    core->SetCurrentVoxelMap(map);
}

// The argument is ignored: the answer is about the current map, and 0 when there is none.
int sVoxelRenderDelegate::getVoxelMapUpdateChunkCount(void*) {
    const VoxelMap* const map = ofVoxelLevel<VoxelCore>()->GetCurrentVoxelMap();
    return map ? map->GetUpdateChunkListCount() : 0;
}

Mesh sVoxelRenderDelegate::MergeMesh(const std::vector<Mesh>& meshes) {
    std::vector<stage::MeshPart> parts;
    // Combining reads vertices and indices, so null and unreadable meshes are left out.
    for (const Mesh& mesh : meshes)
        if (mesh && mesh->readable()) parts.push_back({mesh});
    const auto merged = stage::makeAsset<stage::Mesh>();
    // Separate parts keep their own sub-meshes, so each can still be drawn with its own material.
    stage::combineMeshes(*merged, parts, stage::Combine::separate);
    return merged;
}

} // namespace voxel
