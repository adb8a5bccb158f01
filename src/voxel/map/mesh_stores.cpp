/*
 * Keeps meshes, materials and templates by spot type and hands out pointers into its maps, so a
 * lookup copies nothing. Setting a spot type replaces all its configurations at once. Center
 * lookups fall back from a subtype to the plain piece, and corner lookups from a type to the base
 * module type. Mirrored meshes are made on first request, then reused until the original's version
 * changes.
 */
#include "voxel/map/mesh_stores.h"
#include "stage/graphics/mesh_tools.h"
#include "voxel/map/string_utils.h"
#include <algorithm>

namespace voxel {
namespace {

// The pointer leads into the map itself, so it holds only until that entry is erased or its
// container replaced.
template <class Key, class Value> const Value* findIn(const std::unordered_map<Key, Value>& map, const auto& key) {
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

} // namespace

void addTo(Materials& set, const Materials& materials) {
    // Keeps the order of first appearance: adding B, C to A, B gives A, B, C.
    for (const auto& material : materials)
        if (std::ranges::find(set, material) == set.end()) set.push_back(material);
}

// Center pieces

void CenterMeshes::SetMeshConfig(int spotType, MeshConfigurations configurations) {
    meshIdToMeshConfigForSpotTypes[spotType] = std::move(configurations);
    // Comes after the assignment, since the replaced configurations may have been the last other
    // holders of a mesh.
    forgetUnusedMirrors();
}

const Materials* CenterMeshes::TryGetMaterialsBySpotType(int spotType) const {
    return findIn(spotTypeToMaterials, spotType);
}

const MeshConfiguration* CenterMeshes::GetMeshConfig(int spotType, int prefabID, char subtypeID) const {
    // For subtype 'b' the id with 'b' is tried first, then the id with 0. The caller can't tell
    // which of them answered.
    if (const auto* configurations = findIn(meshIdToMeshConfigForSpotTypes, spotType))
        for (const char subtype : {subtypeID, char(0)})
            if (const auto* found = findIn(*configurations, StringUtils::BuildMeshId(prefabID, subtype))) return found;
    stage::logError("Failed to get mesh with spotType: {0}, prefabId: {1}, subtypeId: {2}", spotType, prefabID,
                    std::string(subtypeID ? 1 : 0, subtypeID));
    return nullptr;
}

stage::Asset<stage::Mesh> CenterMeshes::GetOrCreateMirroredMesh(const stage::Asset<stage::Mesh>& mesh) {
    // A mesh asked for the first time gets an empty entry here, which fails the next test and is
    // filled below.
    auto& [mirrored, version] = originalMesh2MirroredMeshDict[mesh];
    if (mirrored && version == mesh->version()) return mirrored;
    version = mesh->version();
    const auto made = mesh->copy();
    made->name += "_Mirrored";
    const auto mirror = [](std::vector<stage::Vector3> vectors) {
        for (stage::Vector3& vector : vectors) vector.x = -vector.x;
        return vectors;
    };
    made->setPositions(mirror(mesh->positions()));
    made->setNormals(mirror(mesh->normals()));
    for (int part = 0; part < made->subMeshCount(); ++part) {
        auto indices = made->indices(part);
        // Negating x turns each triangle inside out, so its winding is reversed too: indices 0, 1,
        // 2 become 1, 0, 2.
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i], indices[i + 1]);
        made->setTriangles(indices, part);
    }
    // Tangents must follow the mirrored positions and normals, so this comes last.
    stage::recalculateTangents(*made);
    return mirrored = made;
}

// Those of meshes that the engine has released, or that only this dictionary still knows.
void CenterMeshes::forgetUnusedMirrors() {
    std::erase_if(originalMesh2MirroredMeshDict,
                  [](const auto& entry) { return !entry.first || entry.first.holders() == 1; });
}

// Corner pieces

void cornerMeshes::SetSpotType(int spotType, MeshConfigurations configurations) {
    meshIndexToMeshConfigForSpotTypes[spotType] = std::move(configurations);
}

const Materials* cornerMeshes::TryGetMaterialsBySpotType(int spotType) const {
    return findIn(spotTypeToMaterials, spotType);
}

const std::vector<PrefabInfo>* cornerMeshes::TryGetPrefabInfos(int spotType, int prefabID, char subtypeID) const {
    const auto* templates = findIn(prefabIndexToPrefabInfosForSpotTypes, spotType);
    if (!templates) return nullptr;
    // Needs the exact pair: here a subtype doesn't fall back to 0.
    const auto found = templates->find({prefabID, subtypeID});
    return found == templates->end() ? nullptr : &found->second;
}

const MeshConfiguration* cornerMeshes::GetMeshConfiguration(int spotType, const std::string& meshID) const {
    // The type's own configuration wins over that of the base module type.
    for (const int type : {spotType, baseModuleSpotType})
        if (const auto* configurations = findIn(meshIndexToMeshConfigForSpotTypes, type))
            if (const auto* found = findIn(*configurations, meshID)) return found;
    stage::logError("Failed to find MeshConfiguration with meshID:{0} and spotType:{1}", meshID, spotType);
    return nullptr;
}

} // namespace voxel
