// What the pieces of a voxel map look like, by spot type and mesh id: center types stand in cells, corner types where
// cells meet. The engine fills the stores, or templates from the folder of a spot definition do.
#pragma once
#include "stage/graphics/renderer.h"
#include "voxel/map/records.h"
#include "voxel/only_instance.h"
#include <map>
#include <unordered_map>

namespace voxel {

class ProceduralGenerationData;
struct SpotDefinition;

class MeshConfiguration {
public:
    stage::Asset<stage::Mesh> mesh; // none: nothing to draw
    std::vector<stage::Asset<stage::Material>> materials;

    const stage::Asset<stage::Mesh>& GetMesh() const { return mesh; }
    const std::vector<stage::Asset<stage::Material>>& GetMaterials() const { return materials; }
};
using MeshConfigurations = std::unordered_map<std::string, MeshConfiguration>; // by mesh id
using Materials = std::vector<stage::Asset<stage::Material>>;                  // each once
void addTo(Materials& set, const Materials& materials);

// Where a mesh stands in the template of a corner piece.
struct PrefabInfo {
    std::string meshID;
    stage::Vector3 position;
    stage::Quaternion rotation;
    stage::Vector3 scale = stage::Vector3::one;

    stage::Matrix4 GetTRSMatrix() const { return stage::Matrix4::trs(position, rotation, scale); }
};

class CenterMeshes : public OnlyInstance<CenterMeshes> {
public:
    // How the pieces of each center type are chosen; the scene says it.
    stage::Asset<ProceduralGenerationData> guardrails, oneSidedGuardrails, stairs, sunshades, billboards, rollUpDoors,
        buildingRoofBase, building;

    void LoadCenterPrefabs(int spotType, const SpotDefinition& definition);
    void SetMeshConfig(int spotType, MeshConfigurations configurations);
    // Null when the type has none.
    const Materials* TryGetMaterialsBySpotType(int spotType) const;
    // That of the piece without a subtype where the subtype has none of its own. A miss is logged.
    const MeshConfiguration* GetMeshConfig(int spotType, int prefabID, char subtypeID) const;
    // For placements that mirror: together they show the outside.
    stage::Asset<stage::Mesh> GetOrCreateMirroredMesh(const stage::Asset<stage::Mesh>& mesh);

private:
    void forgetUnusedMirrors();

    std::unordered_map<int, MeshConfigurations> meshIdToMeshConfigForSpotTypes;
    struct Mirrored {
        stage::Asset<stage::Mesh> mesh;
        std::uint32_t version = 0; // of the original
    };
    std::unordered_map<stage::Asset<stage::Mesh>, Mirrored> originalMesh2MirroredMeshDict;
    std::unordered_map<int, Materials> spotTypeToMaterials;
};

class cornerMeshes : public stage::Script {
public:
    int baseModuleSpotType = 0; // has what other corner types lack

    void SetSpotType(int spotType, MeshConfigurations configurations);
    void LoadCornerPrefabs(int spotType, const SpotDefinition& definition);
    const Materials* TryGetMaterialsBySpotType(int spotType) const;
    const std::vector<PrefabInfo>* TryGetPrefabInfos(int spotType, int prefabID, char subtypeID) const;
    // A miss is logged.
    const MeshConfiguration* GetMeshConfiguration(int spotType, const std::string& meshID) const;

private:
    using PrefabKey = std::pair<int, char>;

    std::unordered_map<int, std::map<PrefabKey, std::vector<PrefabInfo>>> prefabIndexToPrefabInfosForSpotTypes;
    std::unordered_map<int, MeshConfigurations> meshIndexToMeshConfigForSpotTypes;
    std::unordered_map<int, Materials> spotTypeToMaterials;
};

} // namespace voxel
