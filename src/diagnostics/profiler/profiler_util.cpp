/*
 * Adds the vertices and triangles of a mesh to running totals. The version for a renderer finds
 * its mesh and leaves the counting to the other one.
 */
#include "diagnostics/profiler/profiler_util.h"

namespace diagnostics {

void ProfilerUtil::CollectRendererVertexTriangleCount(const stage::Asset<stage::Mesh>& mesh, std::uint32_t& vertexCount,
                                                      std::uint32_t& triangleCount) {
    // Without a mesh both totals stay as they are. They are never set to zero here, so the caller
    // has to start them.
    if (!mesh) return;
    vertexCount += std::uint32_t(mesh->vertexCount());
    // Three indices make a triangle: parts with 36 and 12 indices add 12 and 4.
    for (int part = 0; part < mesh->subMeshCount(); ++part)
        triangleCount += std::uint32_t(mesh->subMesh(part).indexCount / 3);
}

void ProfilerUtil::CollectRendererVertexTriangleCount(const stage::Ref<stage::Renderer>& renderer,
                                                      std::uint32_t& vertexCount, std::uint32_t& triangleCount) {
    // Renderers of another kind add nothing.
    if (const auto drawn = renderer.as<stage::MeshRenderer>())
        CollectRendererVertexTriangleCount(drawn->mesh(), vertexCount, triangleCount);
}

} // namespace diagnostics
