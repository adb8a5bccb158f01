/*
 * Turns the mesh pieces of one chunk into scene objects with merged meshes and colliders, or into
 * batches of instances drawn directly. SetMeshInfos files the pieces by spot type and comes before
 * either route. RegenerateMesh then removes the old objects, sorts the pieces by spot type and
 * material and merges them in batches of limited size. UpdateInstanceCache instead groups the
 * corner pieces by material and mesh part for DrawInstancesInsideChunk. Objects are remembered per
 * material in materialToCombinedGOs, which the removal and simplifying steps work through.
 */
#include "voxel/map/chunk.h"
#include "settings/setting.h"
#include "stage/graphics/frame_draws.h"
#include "stage/graphics/renderer.h"
#include "stage/physics/ray_cast.h"
#include "voxel/map/level_generator.h"
#include "voxel/map/mesh_clean_up.h"
#include "voxel/map/mesh_combine.h"
#include "voxel/map/mesh_stores.h"
#include "voxel/map/string_utils.h"
#include "voxel/map/voxel_core.h"
#include "voxel/map/voxel_map.h"

namespace voxel {
namespace {

// How a piece is drawn: part i of its mesh with material i. None where it cannot be drawn.
struct Look {
    // Null means that the piece is skipped; parts is then 0, so a loop over the parts does
    // nothing.
    const MeshConfiguration* configuration = nullptr;
    int parts = 0;
};

Look lookOf(const MeshConfiguration* configuration) {
    if (!configuration || !configuration->mesh || !configuration->mesh->readable()) return {};
    // Parts without a material and materials without a part are left out: 3 materials on 2
    // sub-meshes give 2 parts.
    return {configuration, std::min(int(configuration->materials.size()), configuration->mesh->subMeshCount())};
}

Look centerLook(const MeshInfo& info) {
    const Look look =
        lookOf(CenterMeshes::Instance()->GetMeshConfig(info.spotType, info.prefabIndex, info.subtypeIndex));
    if (!look.configuration) return {};
    const int subMeshes = look.configuration->mesh->subMeshCount(),
              materials = int(look.configuration->materials.size());
    // Center pieces are held to a stricter rule than corner pieces: if the counts differ, the
    // whole piece is dropped and not just the surplus.
    if (subMeshes == materials) return look;
    stage::logError("SubMeshCount: {0} does not match the materials count: {1}. SpotType: {2}, PrefabId: {3}",
                    subMeshes, materials, info.spotType, info.prefabIndex);
    return {};
}

} // namespace

// The name of chunkRoot comes from place(), which reads chunkPos. Members are initialised in the
// order the class declares them, so chunkPos has to be declared before chunkRoot.
Chunk::Chunk(const stage::Ref<VoxelCore>& voxelCore, const ChunkTransform& chunkPos, const Object& voxelMapRoot)
    : chunkPos(chunkPos)
    , voxelCore(voxelCore)
    , chunkRoot(stage::newObject("Chunk " + place(), voxelMapRoot)) {}

std::string Chunk::place() const {
    const auto& [x, y, z] = chunkPos.coordinate;
    return stage::format("({0}, {1}, {2})", x, y, z);
}

SpotDefinitionType Chunk::definitionTypeOf(int spotType) const {
    return voxelCore->GetCurrentVoxelMap()->GetSpotDefinitionType(spotType);
}

// Replaces all earlier pieces but touches no scene object; the old meshes stay until
// RegenerateMesh runs.
void Chunk::SetMeshInfos(const std::vector<MeshInfo>& infos) {
    spotTypeToMeshInfos.clear();
    for (const MeshInfo& info : infos) spotTypeToMeshInfos[info.spotType].push_back(info);
    needsRefreshRenderData = true;
}

void Chunk::RegenerateMesh() {
    stage::log("Chunk: {0} RegenerateMesh()", place());
    // Has to come before generating, which appends to the lists in materialToCombinedGOs: the old
    // objects would otherwise stay beside the new ones.
    DestroyAllCombinedGameObjects();
    PiecesByType pieces = piecesByType();
    GenerateCombinedGameObjects(pieces);
}

// Gives the mesh parts to merge, by spot type and then by material. Spot types that are neither
// corner nor center are left out.
Chunk::PiecesByType Chunk::piecesByType() {
    PiecesByType sorted;
    for (const auto& [spotType, infos] : spotTypeToMeshInfos) {
        const SpotDefinitionType type = definitionTypeOf(spotType);
        if (type != SpotDefinitionType::CORNER && type != SpotDefinitionType::CENTER) continue;
        const auto corners = voxelCore->object()->component<cornerMeshes>();
        auto& byMaterial = sorted[spotType];
        std::unordered_map<int, Look> looks; // asked for once each: a miss is a line in the log
        for (const MeshInfo& info : infos) {
            // Packs both indices into one key: prefab 3 with subtype 2 gives 3 * 256 + 2 = 770.
            // The cast turns a subtype of -1 into 255; without it the sign bits would overwrite
            // the prefab index. Failed lookups are stored as well.
            const auto [known, isNew] = looks.try_emplace(info.prefabIndex << 8 | std::uint8_t(info.subtypeIndex));
            Look& look = known->second;
            if (isNew)
                look = type == SpotDefinitionType::CENTER
                           ? centerLook(info)
                           : lookOf(corners->GetMeshConfiguration(
                                 spotType, StringUtils::BuildMeshId(info.prefabIndex, info.subtypeIndex)));
            if (!look.configuration) continue;

            stage::MeshPart part{look.configuration->mesh, 0, info.transform.toMatrix()};
            // Only center pieces are flipped. The order of the product matters, as swapping the
            // two matrices would in general put the piece elsewhere.
            if (type == SpotDefinitionType::CENTER && info.requireFlip) {
                part.mesh = CenterMeshes::Instance()->GetOrCreateMirroredMesh(part.mesh);
                part.placement = part.placement * MeshCombineUtils::MIRROR_X_MATRIX;
            }
            // The same part is added once per sub-mesh, under that sub-mesh's material. look.parts
            // was counted on the unflipped mesh, so a mirrored mesh needs at least as many
            // sub-meshes.
            for (; part.subMesh < look.parts; ++part.subMesh)
                byMaterial[look.configuration->materials[part.subMesh]].push_back(part);
        }
    }
    return sorted;
}

void Chunk::GenerateCombinedGameObjects(PiecesByType& pieces) {
    for (auto& [spotType, byMaterial] : pieces) {
        // Corner pieces get their normals recalculated after merging; center pieces keep those of
        // their meshes. Spot types are merged apart even where they share a material, so normals
        // are not blended across types.
        const bool meetSmoothly = definitionTypeOf(spotType) == SpotDefinitionType::CORNER;
        stage::log("Chunk remesh - spotType: {0}", spotType);
        for (const auto& [material, all] : byMaterial) {
            if (!material) continue;
            // Takes as many pieces as fit, then goes on with the remainder. If the limit were 100,
            // pieces of 60, 30 and 20 vertices would give batches of 90 and 20. The batches are
            // views into the sorted pieces, which must stay alive and unchanged meanwhile.
            for (Batch rest = all; !rest.empty();) {
                std::size_t count = 0;
                for (int vertices = 0; count < rest.size(); ++count) {
                    vertices += rest[count].mesh->subMesh(rest[count].subMesh).vertexCount;
                    // The first piece is taken even if it exceeds the limit alone; otherwise count
                    // would stay 0 and the loop would never end.
                    if (count && vertices > levelGenerator::MAX_VERTEX_COUNT) break;
                }
                materialToCombinedGOs[material].push_back(
                    CreateCombinedGameObject(material, rest.first(count), meetSmoothly));
                rest = rest.subspan(count);
            }
        }
    }
}

Chunk::Object Chunk::CreateCombinedGameObject(const Material& material, Batch pieces, bool recalculateNormals) {
    const auto mesh = stage::makeAsset<stage::Mesh>();
    mesh->name = material->name + "_CombinedMesh";
    stage::combineMeshes(*mesh, pieces, stage::Combine::merged);
    const auto positions = mesh->positions();
    if (recalculateNormals && mesh->has(stage::VertexChannel::normal)) {
        // The solver gets the same pieces in the same order as combineMeshes, so that vertex i
        // means the same in both. It sees one batch only, so normals are not matched across two
        // batches.
        const auto shared = NormalSolver::RecalculateNormals(pieces);
        const auto normals = mesh->rewrite<stage::Vector3>(stage::VertexChannel::normal);
        // A vertex for which the solver has no normal keeps the merged one.
        for (std::size_t i = 0; i < normals.size(); ++i)
            if (const auto* normal = shared.ofVertex(i)) normals[i] = *normal;
    }

    const Object combined = stage::newObject(material->name, chunkRoot);
    combined->tag = levelGenerator::voxelMapTag;
    combined->add<stage::MeshRenderer>()->setSharedMaterial(material);
    combined->add<stage::MeshHolder>()->setSharedMesh(mesh);
    // Comes before dropCopy below, because the collider is built from the mesh's positions and
    // indices.
    combined->add<stage::MeshCollider>()->setTriangles(positions, mesh->indices());
    if (!settings::setting().OnlyPlayer)
        combined->add<SerializeMesh>(); // an editor saves the scene
    else if (!stage::ofApp<KeptMeshes>().all)
        mesh->dropCopy();
    return combined;
}

void Chunk::DestroyAllCombinedGameObjects() {
    std::vector<Material> all;
    for (const auto& [material, objects] : materialToCombinedGOs) all.push_back(material);
    DestroyDirtyCombinedGameObjects(all);
}

// Removes the objects of these materials. The lists are kept per material and not per spot type,
// so other spot types that share a material lose their objects too and need rebuilding.
void Chunk::DestroyDirtyCombinedGameObjects(const std::vector<Material>& materials) {
    for (const Material& material : materials) {
        auto* const objects = materialToCombinedGOs.find(material);
        if (!objects) continue;
        // The list is emptied before its objects are destroyed, so the map never refers to a
        // destroyed one. A material named twice finds an empty list the second time.
        for (const Object& object : std::exchange(*objects, {})) {
            if (!object) continue;
            stage::log("Combined gameObject destroyed: {0}", object->name);
            stage::destroy(object);
        }
    }
}

// Gives the materials whose objects are affected by a change to these spot types, in the form that
// DestroyDirtyCombinedGameObjects takes. Any type other than center is looked up among the corner
// meshes, and a type without materials adds nothing.
std::vector<Chunk::Material> Chunk::GetDirtyMaterials(const std::vector<int>& spotTypes) const {
    std::vector<Material> all;
    for (const int spotType : spotTypes) {
        const Materials* const own =
            definitionTypeOf(spotType) == SpotDefinitionType::CENTER
                ? CenterMeshes::Instance()->TryGetMaterialsBySpotType(spotType)
                : voxelCore->object()->component<cornerMeshes>()->TryGetMaterialsBySpotType(spotType);
        if (own) addTo(all, *own);
    }
    return all;
}

void Chunk::SimplifyChunkMeshes() {
    for (const auto& [material, objects] : materialToCombinedGOs)
        for (const Object& object : objects) {
            const auto holder = object->component<stage::MeshHolder>();
            const auto mesh = holder->sharedMesh();
            if (!mesh || !mesh->readable()) continue;
            // Works on the mesh in place, so the simplifying step starts from the reduced
            // vertices. That step returns another mesh, which has to be handed to the holder. The
            // collider is not updated here.
            removeOverlapedVertex(*mesh, object->name);
            holder->setSharedMesh(simplifyMesh(*mesh, object->name));
        }
}

// Rebuilds the cache from scratch. Pieces that share material, mesh and sub-mesh fall into one
// entry with many placements: 50 equal pieces of 2 sub-meshes make 2 entries of 50.
void Chunk::UpdateInstanceCache() {
    instanceCache.clear();
    const auto corners = voxelCore->object()->component<cornerMeshes>();
    for (const auto& [spotType, infos] : spotTypeToMeshInfos) {
        if (definitionTypeOf(spotType) != SpotDefinitionType::CORNER) continue;
        stage::log("Update instance mesh info count {0}", infos.size());
        for (const MeshInfo& info : infos) {
            const auto* const parts = corners->TryGetPrefabInfos(spotType, info.prefabIndex, info.subtypeIndex);
            if (!parts) continue;
            const stage::Vector3& place = info.transform.position;
            for (const PrefabInfo& part : *parts) {
                // For a mesh that can't be drawn subMeshes is 0, so the null configuration is
                // never read.
                const auto [configuration, subMeshes] = lookOf(corners->GetMeshConfiguration(spotType, part.meshID));
                for (int i = 0; i < subMeshes; ++i) {
                    auto& data = instanceCache[{configuration->materials[std::size_t(i)], configuration->mesh, i}];
                    data.positions.push_back(info.transform.toMatrix());
                    const stage::Bounds box{place, stage::Vector3::one / 2};
                    // The placement was added just above, so a size of 1 means the first: its box
                    // is taken as it is, and later ones widen it.
                    data.bounds = data.positions.size() == 1 ? box : data.bounds.with(box);
                }
            }
        }
    }
}

// Issues one draw per cache entry. It shows what UpdateInstanceCache last gathered, so new pieces
// from SetMeshInfos appear only after the cache is rebuilt.
void Chunk::DrawInstancesInsideChunk() const {
    for (const auto& [key, data] : instanceCache)
        stage::drawOnce({.mesh = key.mesh,
                         .subMesh = key.subMeshIndex,
                         .material = key.material,
                         .placements = data.positions,
                         .bounds = data.bounds});
}

} // namespace voxel
