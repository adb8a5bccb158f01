// A part of a voxel map as the scene shows it: its pieces, made into a mesh for each spot type and material.
#pragma once
#include "stage/graphics/mesh_tools.h"
#include "stage/scene/scene_object.h"
#include "voxel/map/records.h"
#include "voxel/only_instance.h"
#include <unordered_map>

namespace voxel {

class VoxelCore;

// A map that keeps the order in which its keys came.
template <class Key, class Value, class Hash = std::hash<Key>> class Dictionary {
public:
    Value& operator[](const Key& key) {
        const auto [place, isNew] = m_places.try_emplace(key, m_entries.size());
        if (isNew) m_entries.emplace_back(key, Value());
        return m_entries[place->second].second;
    }
    Value* find(const Key& key) {
        const auto place = m_places.find(key);
        return place == m_places.end() ? nullptr : &m_entries[place->second].second;
    }
    void clear() { m_entries.clear(), m_places.clear(); }
    auto begin() { return m_entries.begin(); }
    auto end() { return m_entries.end(); }

private:
    std::vector<std::pair<Key, Value>> m_entries;
    std::unordered_map<Key, std::size_t, Hash> m_places;
};

// Whether the meshes of players' maps stay in memory, too, for whoever reads them.
struct KeptMeshes {
    bool all = false;
};

class Chunk {
public:
    using Material = stage::Asset<stage::Material>;
    using Object = stage::Ref<stage::SceneObject>;

    const ChunkTransform chunkPos;
    bool needsRefreshRenderData = false; // it waits for its turn

    Chunk(const stage::Ref<VoxelCore>& voxelCore, const ChunkTransform& chunkPos, const Object& voxelMapRoot);
    Chunk(const Chunk&) = delete;

    // For the log, "(0, 1, 2)".
    std::string place() const;
    // All that stands in it from now on.
    void SetMeshInfos(const std::vector<MeshInfo>& infos);

    // Shows its pieces as combined meshes, in place of those that it has.
    void RegenerateMesh();
    void DestroyAllCombinedGameObjects();
    void DestroyDirtyCombinedGameObjects(const std::vector<Material>& materials);
    // Of all pieces of these types, as far as they come from templates.
    std::vector<Material> GetDirtyMaterials(const std::vector<int>& spotTypes) const;
    // Fewer vertices for the same picture. Only meshes with a copy in memory can be simplified.
    void SimplifyChunkMeshes();

    // The other way: corner pieces drawn one by one, upright, from the templates of their parts.
    void UpdateInstanceCache();
    void DrawInstancesInsideChunk() const;

private:
    using PiecesByType = Dictionary<int, Dictionary<Material, std::vector<stage::MeshPart>>>;
    using Batch = std::span<const stage::MeshPart>; // of pieces that become one mesh

    PiecesByType piecesByType();
    void GenerateCombinedGameObjects(PiecesByType& pieces);
    Object CreateCombinedGameObject(const Material& material, Batch pieces, bool recalculateNormals);
    SpotDefinitionType definitionTypeOf(int spotType) const;

    stage::Ref<VoxelCore> voxelCore;
    Object chunkRoot;
    std::unordered_map<MeshInstanceKey, MeshInstanceData> instanceCache;
    Dictionary<int, std::vector<MeshInfo>> spotTypeToMeshInfos;
    Dictionary<Material, std::vector<Object>> materialToCombinedGOs;
};

} // namespace voxel
