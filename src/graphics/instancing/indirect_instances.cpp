/*
 * Leaves the choice of visible instances and their levels to a compute kernel.
 * DrawInstancedIndirect collects the records of all clusters for each level, has
 * SetupIndirectBuffers make new buffers if they differ from the last ones, and then lists one
 * dispatch and one draw for each level. It gives false before anything is on the list, so the
 * caller can still draw the group another way.
 */
#include "graphics/instancing/indirect_instances.h"
#include "graphics/instancing/hierarchical_instancing.h"
#include "stage/graphics/camera.h"
#include "stage/scene/resources.h"
#include "stage/scene/scene_object.h"

namespace graphics {

bool IndirectInstances::DrawInstancedIndirect(const HierarchicalInstancedStaticMesh& group, stage::GroupWork& work,
                                              int pass) {
    const auto CullingCS = stage::loadAsset<stage::ComputeShader>("shaders/instance_culling");
    if (!CullingCS || group.clusters().empty()) return false;
    std::vector<std::uint32_t> records;
    for (int lod = 0; lod < group.LODs(); ++lod) {
        std::vector<std::shared_ptr<stage::KeptInstances>> level;
        for (const auto& cluster : group.clusters()) {
            level.push_back(cluster.levels[std::size_t(lod)]);
            // All clusters are filled in at all levels, since what is seen is only known once the
            // kernel runs.
            group._Instance.OnDrawInstance(level.back()->block, cluster.FirstInstance, cluster.LastInstance);
        }
        const auto own = stage::KeptInstances::recordsOf(level, group.m_material);
        // The list and the buffers are still untouched here. The owner has been asked for values
        // already, and is asked again for those clusters the caller then draws itself.
        if (own.empty()) return false;
        records.insert(records.end(), own.begin(), own.end());
    }
    if (records != m_records) {
        // The records must be in place first, as SetupIndirectBuffers takes the size and content
        // of a buffer from them.
        m_records = std::move(records);
        SetupIndirectBuffers(group);
    }
    // Done at every draw, even with unchanged records, so that the arguments start from zero: 15
    // numbers for three levels.
    m_instancesArgsBuffer->set<std::uint32_t>(std::vector<std::uint32_t>(std::size_t(group.LODs()) * 5));

    const int kernel = CullingCS->kernel("CSMain");
    std::vector<stage::Vector4> planes;
    for (const auto& [normal, offset] : work.frustum.planes) planes.push_back({normal.x, normal.y, normal.z, offset});
    const stage::Vector3 viewer = work.camera.object()->position();
    const auto& reach = group.LODDistances;
    stage::CommandList& list = work.list;
    list.setNumber(CullingCS, "_CullingPlanes", planes);
    list.setNumber(CullingCS, "_CamPosition", stage::Vector4{viewer.x, viewer.y, viewer.z, 0});
    list.setNumber(CullingCS, "_LODDistance", stage::Vector4{reach[0], reach[1], reach[2], reach[3]});
    list.setNumber(CullingCS, "_InstancesNum", m_instances);
    list.setNumber(CullingCS, "_PlacesNum", m_places);
    list.setNumber(CullingCS, "_LODsNum", group.LODs());
    list.setBuffer(CullingCS, kernel, "_InstanceNodeBuffer", m_instanceNodeBuffer);
    list.setBuffer(CullingCS, kernel, "_RecordBuffer", m_recordBuffer);
    list.setBuffer(CullingCS, kernel, "_VisibleBuffer", m_visibleBuffer);
    list.setBuffer(CullingCS, kernel, "_ArgsBuffer", m_instancesArgsBuffer);
    // Rounded up, so that a last group of fewer than 64 is not lost: 130 instances take 3 groups,
    // 128 take 2.
    list.dispatch(CullingCS, kernel, (m_instances + 63) / 64);
    // One draw covers all clusters of a level, so it can take only one block, that of the first.
    // Each level reads its own stretch of the visible buffer: with 192 places, level 2 begins at
    // 384.
    for (int lod = 0; lod < group.LODs(); ++lod)
        list.drawChosen(group.GetMesh(lod), 0, group.m_material, pass,
                        group.clusters()[0].levels[std::size_t(lod)]->block,
                        m_visibleBuffer->part(lod * m_places, m_places), m_instancesArgsBuffer, lod);
    return true;
}

void IndirectInstances::SetupIndirectBuffers(const HierarchicalInstancedStaticMesh& group) {
    struct InstanceBound {
        stage::Vector3 min, max;
    };
    std::vector<InstanceBound> bounds;
    // One level is enough, as SetClusterTree gives all levels of a cluster the same places. The
    // boxes come from the finest mesh and serve for every level.
    for (const auto& cluster : group.clusters())
        for (const stage::Matrix4& placement : cluster.levels[0]->placements()) {
            const stage::Bounds box = placement * group.GetMesh(0)->bounds();
            bounds.push_back({box.min(), box.max()});
        }
    m_instances = int(bounds.size());
    // Rounds up to a multiple of 64: 130 instances get 192 places, while 128 stay at 128.
    m_places = (m_instances + 63) / 64 * 64; // where parts of buffers may begin
    const auto buffer = [](int count, int size) { return stage::makeAsset<stage::GpuBuffer>(count, size); };
    m_instanceNodeBuffer = buffer(m_instances, sizeof(InstanceBound));
    m_instanceNodeBuffer->set<InstanceBound>(bounds);
    m_recordBuffer = buffer(int(m_records.size()), sizeof m_records[0]);
    m_recordBuffer->set<std::uint32_t>(m_records);
    // Any level may be the one that all instances fall into, so each has room for all: three
    // levels of 192 places make 576.
    m_visibleBuffer = buffer(group.LODs() * m_places, sizeof(std::uint32_t));
    m_instancesArgsBuffer = buffer(group.LODs() * 5, sizeof(std::uint32_t));
}

} // namespace graphics
