// Merges scenery: finds out what can be drawn at once, and makes one mesh of it.
#pragma once
#include "graphics/instancing/static_batch_data.h"
#include "render_host/materials/material_param_set.h"
#include "stage/graphics/renderer.h"
#include <functional>

namespace render_host {
struct VRPTexture;
} // namespace render_host

namespace graphics {

struct BatchMeshEntity {
    stage::Ref<stage::MeshRenderer> meshRenderer;
    render_host::MaterialParamSet materialParamSet;
    BatchGuid meshId{};
    stage::ShadowCasting shadowCasting = stage::ShadowCasting::on; // also while it is culled
};

// Who may be merged.
class StaticBatchRule {
public:
    std::vector<std::string> m_shaders;
    int MaxVertexNum = 65535;

    // Meshes have positions, normals, tangents and one texture coordinate, and a copy that can be read.
    bool IsMeshObeyRules(const stage::Asset<stage::Mesh>& mesh) const;
    bool IsMaterialParamSetValid(const render_host::MaterialParamSet& set) const;
    // What a merged thing cannot have for itself must be as usual: layers, shadows, further materials. One that is
    // merged already may be merged again.
    bool IsObeyRules(const BatchMeshEntity& entity) const;
};

class DefaultStaticBatchStrategy {
public:
    int MaxBatchMeshesNum = 256;   // that are merged whatever their places; more are divided by place
    int MaxVertexCount = 65535;    // of a cluster, unless a single mesh has more
    stage::Vector2 divideGridSize; // of the regions, along x and z; without, all is one

    using Cluster = std::vector<const BatchMeshEntity*>;
    // Of at least two meshes each. Their materials agree in all that cannot differ between the parts of a mesh.
    std::vector<Cluster> DivideClusters(const std::vector<BatchMeshEntity>& entities) const;

    // The number of a texture in the list of those that are named in baked scenery.
    using BakedTextureIndex = std::function<int(const stage::Asset<stage::Texture>&)>;
    static BatchMeshClusterRenderData CreateRenderData(const Cluster& cluster, const BakedTextureIndex& indexOf);
    // The texture with that number, or none.
    using BakedTexture = std::function<render_host::VRPTexture*(int)>;
    static stage::Ref<stage::SceneObject> CreateBatchClusterGameObject(const BatchMeshClusterRenderData& data,
                                                                       const BakedTexture& textureAt);

private:
    std::vector<Cluster> divideByPlace(const Cluster& meshes) const;
    void DividePrepareCluster(const Cluster& cluster, std::vector<Cluster>& parts) const;
    std::vector<Cluster> DivideWholeMeshes(const Cluster& meshes) const;
};

} // namespace graphics
