// How much there is to draw.
#pragma once
#include "stage/graphics/renderer.h"

namespace diagnostics::ProfilerUtil {

// Adds to both counts what a mesh has, or what a renderer draws, where that is a mesh.
void CollectRendererVertexTriangleCount(const stage::Asset<stage::Mesh>& mesh, std::uint32_t& vertexCount,
                                        std::uint32_t& triangleCount);
void CollectRendererVertexTriangleCount(const stage::Ref<stage::Renderer>& renderer, std::uint32_t& vertexCount,
                                        std::uint32_t& triangleCount);

} // namespace diagnostics::ProfilerUtil
