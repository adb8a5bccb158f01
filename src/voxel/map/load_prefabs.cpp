// Fills the stores from the templates in the folder of a spot definition.
#include "stage/scene/resources.h"
#include "voxel/map/folder_info.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/spot_definitions.h"
#include "voxel/map/string_utils.h"
#include <algorithm>

namespace voxel {
namespace {

// A template and all in it that is not switched off, depth first.
void forEachShown(const stage::SceneObject& object, const auto& visit) {
    // The object passed in is visited even if it is switched off itself. Only children are tested,
    // and one that is off takes its whole subtree with it.
    visit(object);
    for (const auto& child : object.children())
        if (child->activeSelf()) forEachShown(*child, visit);
}

// None, with the reason in the log, for a template that cannot be drawn.
std::optional<MeshConfiguration> configurationOf(const stage::SceneObject& prefab) {
    // Logs and yields the empty result, so that each check below can end the function in one
    // statement.
    const auto refused = [](const std::string& why) {
        stage::logError("{0}", why);
        return std::nullopt;
    };
    const std::string who = "Prefab: " + prefab.name;
    const auto holder = prefab.component<stage::MeshHolder>();
    if (!holder) return refused(who + " failed to get MeshFilter component.");
    const auto& mesh = holder->sharedMesh();
    if (!mesh) return refused(who + ", shared mesh is null!");
    if (!mesh->readable())
        return refused("Not allowed to access on mesh '" + mesh->name +
                       "'; Read/Write must be enabled in import settings.");
    const auto renderer = prefab.component<stage::MeshRenderer>();
    if (!renderer) return refused(who + " failed to get MeshRenderer component.");
    const Materials& materials = renderer->sharedMaterials();
    // An empty list passes this test; only a gap within the list is refused.
    if (std::ranges::any_of(materials, [](const auto& material) { return !material; }))
        return refused(who + " contains null material!");
    return MeshConfiguration{mesh, materials};
}

} // namespace

void CenterMeshes::LoadCenterPrefabs(int spotType, const SpotDefinition& definition) {
    // This list grows across all templates of the type and is not cleared here, so a second load
    // adds to what is there.
    Materials& materials = spotTypeToMaterials[spotType];
    MeshConfigurations configurations;
    const auto prefabs = StringExtensions::LoadFolder<stage::Template>(definition.resourceFolder);
    stage::log("Loading SpotType: {0}, Name: {1} in folder: {2}. Found {3} prefabs.", spotType, definition.GetName(),
               definition.resourceFolder, prefabs.size());
    for (const auto& prefab : prefabs) {
        std::string meshID;
        // A template whose name holds no mesh id gives no configuration, but its materials are
        // still collected below.
        if (StringUtils::TryParseMeshID(prefab->root->name, meshID)) {
            auto configuration = configurationOf(*prefab->root);
            // Skips the collecting of materials, too: a template that cannot be drawn leaves no
            // trace but the log entry.
            if (!configuration) continue;
            configurations.emplace(std::move(meshID), std::move(*configuration));
        }
        forEachShown(*prefab->root, [&](const stage::SceneObject& part) {
            for (const auto& renderer : part.components<stage::Renderer>())
                addTo(materials, renderer->sharedMaterials());
        });
    }
    // Runs even if no template was usable; the type then gets an empty set of configurations.
    SetMeshConfig(spotType, std::move(configurations));
}

void cornerMeshes::LoadCornerPrefabs(int spotType, const SpotDefinition& definition) {
    Materials& known = spotTypeToMaterials[spotType];
    std::map<PrefabKey, std::vector<PrefabInfo>> templates;
    MeshConfigurations configurations;
    const auto prefabs = StringExtensions::LoadFolder<stage::Template>(definition.resourceFolder);
    // Only logged. The function goes on and stores empty results for the type.
    if (prefabs.empty())
        stage::logError("Cannot find any prefabs under path: {0}", definition.resourceFolder);
    else
        stage::log("SpotType: {0}, Name: {1} found {2} prefabs!", spotType, definition.GetName(), prefabs.size());

    for (const auto& prefab : prefabs) {
        const std::string& name = prefab->root->name;
        PrefabKey key;
        if (!StringUtils::TryParsePrefabIDAndSubtypeID(name, key.first, key.second)) {
            stage::logError("Prefab: '{0}' has invalid naming convention!", name);
            continue;
        }
        std::vector<PrefabInfo> parts;
        forEachShown(*prefab->root, [&](const stage::SceneObject& part) {
            const auto holder = part.component<stage::MeshHolder>();
            // This leaves the visit of one part only; the walk goes on to its children, so a plain
            // grouping object may hold parts.
            if (!holder) return;
            if (!holder->sharedMesh()) return stage::logError("meshFilter.sharedMesh is null!");
            std::string meshID;
            if (!StringUtils::TryParseMeshID(part.name, meshID)) return;
            // The placement is recorded before the renderer is looked at. A part without a
            // renderer or materials therefore still counts among the parts, though it adds no
            // configuration.
            parts.push_back({meshID, part.localPosition(), part.localRotation(), part.localScale()});
            const auto renderer = part.component<stage::MeshRenderer>();
            // The first part with a mesh id decides its mesh and materials. Later ones with the
            // same id add their placement only, and their materials do not reach the known ones
            // through this path.
            if (!renderer || configurations.contains(meshID)) return;
            const Materials& materials = renderer->sharedMaterials();
            if (materials.empty()) return stage::logError("Prefab: {0} can not find materials!", name);
            configurations.emplace(meshID, MeshConfiguration{holder->sharedMesh(), materials});
            addTo(known, materials);
        });
        // Of two templates with the same key, the later one's parts replace the earlier one's,
        // while configurations gathered from the earlier one remain.
        templates.insert_or_assign(key, std::move(parts));
    }
    stage::log("LoadCornerPrefabs SpotType: {0}, Name: {1}", spotType, definition.GetName());
    // Both results are built in local maps and handed over once all templates are read, so an
    // exception on the way leaves the type's earlier templates in place.
    prefabIndexToPrefabInfosForSpotTypes[spotType] = std::move(templates);
    SetSpotType(spotType, std::move(configurations));
}

} // namespace voxel
