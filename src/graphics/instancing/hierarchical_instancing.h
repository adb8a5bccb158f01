// Groups of many things of one mesh, such as the trees of a forest. Near ones form clusters, each of which is culled,
// has its level of detail, and may have values of its own. What is drawn of a group takes one draw for each level.
#pragma once
#include "graphics/instancing/indirect_instances.h"
#include "stage/core/cluster_tree.h"
#include "stage/graphics/kept_instances.h"
#include "stage/graphics/mesh.h"
#include "stage/graphics/pipeline.h"
#include <map>

namespace graphics {

using HISMClusterNode = stage::ClusterNode;
// Its order says, for each place in it, which of the owner's instances it is.
using HISMClusterTree = stage::ClusterTree;

// Whom a group belongs to.
class IHISMInstance {
public:
    virtual ~IHISMInstance() = default;
    // Before a cluster is drawn; the block's lists have an entry for each of its instances.
    virtual void OnDrawInstance(stage::PropertyBlock& block, int FirstInstance, int LastInstance) = 0;
    virtual void OnBuildTree(const HISMClusterTree& tree) = 0;
    virtual int GetPass(std::string_view shaderTag) const = 0;
};

using LODDistances = std::array<float, 4>;

class HierarchicalInstancedStaticMesh {
public:
    using Meshes = std::vector<stage::Asset<stage::Mesh>>; // the finest first

    HierarchicalInstancedStaticMesh(IHISMInstance& instance, Meshes meshes)
        : _Instance(instance)
        , m_meshes(std::move(meshes)) {}

    IHISMInstance& _Instance; // its owner
    bool active = true;
    bool m_bCasterShadows = true;
    graphics::LODDistances LODDistances{10, stage::infinity, stage::infinity, stage::infinity};
    stage::Asset<stage::Material> m_material;

    // With the place of each instance, in the order of the tree.
    void SetClusterTree(HISMClusterTree tree, std::vector<stage::Matrix4> matrices);
    const HISMClusterTree& ClusterTree() const { return m_tree; }
    int LODs() const { return int(m_meshes.size()); }
    const stage::Asset<stage::Mesh>& GetMesh(int lod) const { return m_meshes.at(std::size_t(lod)); }
    // As many as there are now; else nothing changes.
    void SetMesh(const Meshes& meshes);
    // For all clusters, and those to come.
    void SetTexture(const std::string& name, const stage::Asset<stage::Texture>& texture);
    // Of the cluster that has the instance, for one level of detail.
    stage::PropertyBlock& GetMaterialPropertyBlock(int instanceIndex, int lod);
    // The first level that reaches farther. What lies beyond all of them has the finest.
    int CaculateLod(float distance) const;

    struct Cluster {
        int FirstInstance, LastInstance;
        stage::Bounds bounds;
        std::vector<std::shared_ptr<stage::KeptInstances>> levels;
    };
    const std::vector<Cluster>& clusters() const { return m_clusters; }
    // Those that are seen, from near to far, each with its level.
    struct Seen {
        const Cluster* cluster;
        int lod;
        float distance;
    };
    std::vector<Seen> seenFrom(const stage::Vector3& viewer, const stage::Frustum& frustum, float detail = 1) const;

    void DrawInstanced(stage::GroupWork& work, bool GPUDriven);

private:
    Meshes m_meshes;
    HISMClusterTree m_tree;
    std::vector<Cluster> m_clusters;
    // Of each cluster up to the last tree, by its first instance: for each level. It may come back with a later tree.
    std::map<int, std::vector<stage::PropertyBlock>> m_formerValues;
    stage::PropertyBlock m_textures;
    IndirectInstances m_indirect;
};

class HierarchicalInstancedData {
public:
    static HierarchicalInstancedData& instance();

    using Mesh = std::shared_ptr<HierarchicalInstancedStaticMesh>;

    // The one of this owner, if there is one already. It is drawn as long as the owner keeps it.
    Mesh CreateHierarchicalInstancedMesh(IHISMInstance& owner, HierarchicalInstancedStaticMesh::Meshes meshes,
                                         const stage::Asset<stage::Material>& material, int maxInstancePerDraw,
                                         bool casterShadow, const LODDistances& distances);
    Mesh GetHInstancedStaticMesh(const IHISMInstance& owner) const;

    void DrawAllInstances(stage::GroupWork& work);

    bool m_bGPUDriven = false; // kernels choose what is seen; no device has needed it yet

private:
    std::vector<std::weak_ptr<HierarchicalInstancedStaticMesh>> m_InstancedStaticMeshes;
};

} // namespace graphics
