// The groups of the engine, by their ids: what each is made of, and the values of its clusters.
#pragma once
#include "foundation/singleton.h"
#include "graphics/instancing/hierarchical_instancing.h"
#include "stage/scene/scene_object.h"
#include <map>
#include <set>

namespace engine {
class sMaterialParamSet;
}

namespace graphics {

class AvatarHISMInstance : public IHISMInstance {
public:
    using Meshes = HierarchicalInstancedStaticMesh::Meshes;

    struct AvatarInstanceData {
        int ID = -1; // the engine's
        stage::Matrix4 worldMatrix;
    };

    AvatarHISMInstance(int id, std::string name) : platformId(id), name(std::move(name)) {}
    ~AvatarHISMInstance() override;

    const int platformId;
    const std::string name;
    bool displayClusters = false; // an editor draws their boxes
    HierarchicalInstancedStaticMesh& mesh() const { return *instancedStaticMesh; }

    // A taken id is an error.
    int AddInstanceData(int id, const stage::Matrix4& worldMatrix);
    void RemoveInstanceData(int id);
    bool IsInstanceDataExist(const std::set<int>& ids) const;
    // In the order of the tree.
    const std::vector<AvatarInstanceData>& orderedInstances() const { return orderedInstanceDatas; }

    void UpdateAllInstanceDataMaterial(const engine::sMaterialParamSet& set, bool textureArrayEnable);
    // For the cluster that has the instance: an entry for each of its instances.
    void SetMaterialParamFloats(int clusterIndex, const std::string& name, std::span<const float> values);
    void SetMaterialParamVectors(int clusterIndex, const std::string& name, std::span<const stage::Vector4> values);
    void SetMaterialParamTextureIndices(int clusterIndex, const std::string& name, std::span<const float> textureIds);
    // For all of them.
    void SetInstancingMaterialTexture(int textureId, const std::string& property, const std::string& shader);
    void SetInstancingMesh(const Meshes& meshes);
    // An object that looks like one of them, for outlines.
    stage::Ref<stage::SceneObject> GetWireframeObject(int instanceDataId, const stage::Vector3& position,
                                                      const stage::Quaternion& rotation, const stage::Vector3& scale);

    void OnDrawInstance(stage::PropertyBlock&, int, int) override {}
    void OnBuildTree(const HISMClusterTree& tree) override;
    int GetPass(std::string_view shaderTag) const override;

private:
    friend class AvatarInstanceManager;

    void eachBlock(int clusterIndex, auto write);

    HierarchicalInstancedData::Mesh instancedStaticMesh;
    std::map<int, AvatarInstanceData> instanceDatas;
    std::vector<int> instanceDataIds; // as they were added
    std::vector<AvatarInstanceData> orderedInstanceDatas;
    std::map<int, stage::Ref<stage::SceneObject>> wireFrameObjects;
};

class AvatarInstanceManager : public foundation::Singleton<AvatarInstanceManager> {
public:
    using Group = std::shared_ptr<AvatarHISMInstance>;

    // The one of that id, or a new one with an id of ours.
    Group createHISMInstance(int instanceID, int maxInstancePerDraw, bool castShadow, const LODDistances& distances,
                             const stage::Asset<stage::Material>& material, AvatarHISMInstance::Meshes meshes);
    Group getHISMInstance(int id) const;
    void removeHISMInstance(int id) { HISMInstances.erase(id); }
    bool IsInstanceDataIdExist(const std::set<int>& ids) const;
    // The boxes of all clusters that are to be displayed.
    std::vector<stage::Bounds> displayedClusters() const;

    // Fills the block for the instances first to last of the group.
    using UpdateInstancingCustumDrawMaterial =
        std::function<void(const AvatarHISMInstance& group, int first, int last, stage::PropertyBlock& block)>;
    // All that are seen, with the caller's material.
    void DrawInstancesByMaterial(const stage::Frustum& frustum, const stage::Vector3& viewer, stage::CommandList& list,
                                 const stage::Asset<stage::Material>& material, int pass, stage::PropertyBlock block,
                                 const UpdateInstancingCustumDrawMaterial& update) const;

private:
    std::map<int, Group> HISMInstances;
    int InstancesMeshCounter = 0;
};

} // namespace graphics
