// Draws a group whose instances are culled one by one by a kernel, not in clusters by us.
#pragma once
#include "stage/graphics/gpu_buffer.h"
#include "stage/graphics/pipeline.h"

namespace graphics {

class HierarchicalInstancedStaticMesh;

class IndirectInstances {
public:
    // False for a group that takes more than a draw for each level of detail: then nothing was done.
    bool DrawInstancedIndirect(const HierarchicalInstancedStaticMesh& group, stage::GroupWork& work, int pass);

private:
    void SetupIndirectBuffers(const HierarchicalInstancedStaticMesh& group);

    int m_instances = 0, m_places = 0; // places for each level
    std::vector<std::uint32_t> m_records;
    stage::Asset<stage::GpuBuffer> m_instanceNodeBuffer, m_recordBuffer, m_visibleBuffer, m_instancesArgsBuffer;
};

} // namespace graphics
