/*
 * Holds groups of instances as clusters and draws those a camera sees. SetClusterTree cuts the
 * instances into clusters, each with one set of kept instances and values for each level of
 * detail; before that there is nothing to draw or to give values to. DrawAllInstances walks the
 * groups that are still alive, and DrawInstanced picks clusters with seenFrom, lets the owner fill
 * in their values, and gathers them by level. Values outlive a new tree through m_formerValues. A
 * change of tree or meshes must also reset m_indirect, whose buffers are made from both.
 */
#include "graphics/instancing/hierarchical_instancing.h"
#include "stage/core/log.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/scene/of_app.h"
#include "stage/scene/scene_object.h"
#include <algorithm>
#include <utility>

namespace graphics {

// One group

void HierarchicalInstancedStaticMesh::SetClusterTree(HISMClusterTree tree, std::vector<stage::Matrix4> matrices) {
    m_tree = std::move(tree);
    // The old clusters leave their values under their first instance. If one began at 40, a
    // cluster of the next tree that begins at 40 takes them over, even if it ends elsewhere. If
    // none does, they wait for a later tree.
    for (const Cluster& cluster : std::exchange(m_clusters, {})) {
        auto& values = m_formerValues[cluster.FirstInstance];
        values.clear();
        for (const auto& level : cluster.levels) values.push_back(level->block);
    }
    for (const HISMClusterNode& node : m_tree.clusters()) {
        // Both ends belong to the node and are cut to the matrices there are. Of 100 matrices, a
        // node from 90 to 120 gets 90 to 99, and one that begins at 100 is left out. Without
        // matrices the last is -1, so no node passes.
        const int first = std::max(node.firstThing, 0), last = std::min(node.lastThing, int(matrices.size()) - 1);
        if (first > last) continue;
        const std::vector<stage::Matrix4> own(matrices.begin() + first, matrices.begin() + last + 1);
        Cluster& cluster = m_clusters.emplace_back(Cluster{first, last, node.bounds(), {}});
        const auto known = m_formerValues.find(first);
        for (int lod = 0; lod < LODs(); ++lod) {
            // Each level has the same places but a block of its own, since values are set for one
            // level at a time.
            const auto& level = cluster.levels.emplace_back(std::make_shared<stage::KeptInstances>(own));
            // The index holds because SetMesh never changes the number of levels. Former values
            // need no textures added, as SetTexture keeps them up to date too.
            level->block = known != m_formerValues.end() ? known->second[lod] : m_textures;
        }
    }
    m_indirect = {};
    // Comes last, so that the owner can already reach the blocks of the new clusters from within
    // the call.
    _Instance.OnBuildTree(m_tree);
}

void HierarchicalInstancedStaticMesh::SetMesh(const Meshes& meshes) {
    // Clusters and former values have one block for each level, so another number of meshes would
    // no longer fit them.
    if (meshes.size() != m_meshes.size()) return;
    m_meshes = meshes;
    m_indirect = {};
}

void HierarchicalInstancedStaticMesh::SetTexture(const std::string& name, const stage::Asset<stage::Texture>& texture) {
    m_textures.set(name, texture);
    for (const Cluster& cluster : m_clusters)
        for (const auto& level : cluster.levels) level->block.set(name, texture);
    // Otherwise a cluster that comes back with a later tree would bring its old texture along.
    for (auto& [first, values] : m_formerValues)
        for (stage::PropertyBlock& block : values) block.set(name, texture);
}

stage::PropertyBlock& HierarchicalInstancedStaticMesh::GetMaterialPropertyBlock(int instanceIndex, int lod) {
    if (m_clusters.empty()) throw stage::ArgumentError("a group has no instances yet");
    const auto found = std::ranges::find_if(m_clusters, [instanceIndex](const Cluster& cluster) {
        return cluster.FirstInstance <= instanceIndex && instanceIndex <= cluster.LastInstance;
    });
    // An instance outside all clusters gets the block of the first one. A level that does not
    // exist throws.
    return (found == m_clusters.end() ? m_clusters.front() : *found).levels.at(std::size_t(lod))->block;
}

int HierarchicalInstancedStaticMesh::CaculateLod(float distance) const {
    // With reaches of 10, 30, 60 and 100, a distance of 10 gives level 1, 45 gives 2, and 100
    // gives 0. The result may be higher than the group has levels; seenFrom deals with that.
    const auto level = std::ranges::find_if(LODDistances, [distance](float reach) { return distance < reach; });
    return level == LODDistances.end() ? 0 : int(level - LODDistances.begin());
}

std::vector<HierarchicalInstancedStaticMesh::Seen>
HierarchicalInstancedStaticMesh::seenFrom(const stage::Vector3& viewer, const stage::Frustum& frustum,
                                          float detail) const {
    std::vector<Seen> seen;
    if (!active) return seen;
    for (const Cluster& cluster : m_clusters) {
        if (!frustum.sees(cluster.bounds)) continue;
        const float distance = stage::distance(viewer, cluster.bounds.center);
        // A single mesh is drawn at any distance. With the default reaches it would otherwise get
        // level 1 from 10 on, and vanish.
        int lod = LODs() < 2 ? 0 : CaculateLod(distance);
        // Less detail makes things count as farther: at 6 with a detail of 0.5, the level is that
        // of 12. It can only make the level coarser, and stops at the last one, so it never hides
        // a cluster. A level past the last mesh, from the true distance, does hide it.
        if (lod < LODs()) lod = std::max(lod, std::min(CaculateLod(distance / detail), LODs() - 1));
        if (lod < LODs()) seen.push_back({&cluster, lod, distance});
    }
    // A distance that is not a number differs from itself and goes to the end; compared directly,
    // it would leave the sort without a valid order.
    std::ranges::sort(seen, {},
                      [](const Seen& each) { return std::pair(each.distance != each.distance, each.distance); });
    return seen;
}

void HierarchicalInstancedStaticMesh::DrawInstanced(stage::GroupWork& work, bool GPUDriven) {
    if (!active || (work.pass == "ShadowCaster" && !m_bCasterShadows)) return;
    const int pass = _Instance.GetPass(work.pass);
    // When this gives false, the clusters are chosen and drawn below instead.
    if (GPUDriven && m_indirect.DrawInstancedIndirect(*this, work, pass)) return;
    std::vector<std::vector<std::shared_ptr<stage::KeptInstances>>> levels(m_meshes.size());
    const float detail = stage::PipelineSettings::inForce().detail;
    // Shadows take the detail twice, so 0.5 becomes 0.25 and coarser levels begin nearer than in
    // other passes.
    const bool coarse = detail < 1 && work.pass == "ShadowCaster";
    for (const auto& [cluster, lod, distance] :
         seenFrom(work.camera.object()->position(), work.frustum, coarse ? detail * detail : detail)) {
        const auto& instances = cluster->levels[std::size_t(lod)];
        _Instance.OnDrawInstance(instances->block, cluster->FirstInstance, cluster->LastInstance);
        levels[std::size_t(lod)].push_back(instances);
    }
    for (std::size_t lod = 0; lod < levels.size(); ++lod)
        if (!levels[lod].empty()) work.list.drawKept(m_meshes[lod], 0, m_material, pass, std::move(levels[lod]));
}

// All groups

HierarchicalInstancedData& HierarchicalInstancedData::instance() { return stage::ofApp<HierarchicalInstancedData>(); }

HierarchicalInstancedData::Mesh HierarchicalInstancedData::CreateHierarchicalInstancedMesh(
    IHISMInstance& owner, HierarchicalInstancedStaticMesh::Meshes meshes, const stage::Asset<stage::Material>& material,
    int maxInstancePerDraw, bool casterShadow, const LODDistances& distances) {
    if (maxInstancePerDraw > 1023)
        stage::logWarning("The max instance's num can not be larger than 1023 for mirel drawInstance, auto set the "
                          "maxInstancePerDraw into 1023.");
    // The group that exists is returned as it is; the meshes, material and distances passed in are
    // then not used.
    if (const Mesh known = GetHInstancedStaticMesh(owner)) return known;
    const auto mesh = std::make_shared<HierarchicalInstancedStaticMesh>(owner, std::move(meshes));
    mesh->LODDistances = distances;
    mesh->m_bCasterShadows = casterShadow;
    mesh->m_material = material->copy();
    // Groups whose owners let go are cleared out only here; elsewhere they are passed over when
    // the lock fails.
    std::erase_if(m_InstancedStaticMeshes, [](const auto& each) { return each.expired(); });
    m_InstancedStaticMeshes.push_back(mesh);
    return mesh;
}

HierarchicalInstancedData::Mesh HierarchicalInstancedData::GetHInstancedStaticMesh(const IHISMInstance& owner) const {
    for (const auto& each : m_InstancedStaticMeshes)
        if (const Mesh mesh = each.lock(); mesh && &mesh->_Instance == &owner) return mesh;
    return nullptr;
}

void HierarchicalInstancedData::DrawAllInstances(stage::GroupWork& work) {
    constexpr std::uint32_t defaultLayer = 1;
    // Groups count as being on the layer of the lowest bit, so a camera with a mask of 6 draws
    // none of them.
    if (!(work.camera.cullingMask & defaultLayer)) return;
    for (const auto& each : m_InstancedStaticMeshes)
        if (const Mesh mesh = each.lock()) mesh->DrawInstanced(work, m_bGPUDriven);
}

} // namespace graphics
