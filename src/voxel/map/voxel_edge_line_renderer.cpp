/*
 * Keeps one mesh of lines and submits it for drawing each frame while the lines are enabled. Its
 * contents are renewed by a handler on the level generator's event, which is added at the start
 * and removed on destruction.
 */
#include "voxel/map/voxel_edge_line_renderer.h"

namespace voxel {

void VoxelEdgeLineRenderer::onStart() {
    edgeLineMesh = stage::makeAsset<stage::Mesh>();
    // The mesh is made first because the handler uses it. The level generator must have woken by
    // now, as its instance is not checked here.
    levelGenerator::instance()->onVoxelEdgeLineDirty.add({this, &VoxelEdgeLineRenderer::UpdateEdgeVerticesAndIndices});
}

void VoxelEdgeLineRenderer::onDestroy() {
    // The generator may be gone before this script, and then there is no event left to leave.
    if (const auto& generator = levelGenerator::instance())
        generator->onVoxelEdgeLineDirty.remove({this, &VoxelEdgeLineRenderer::UpdateEdgeVerticesAndIndices});
}

void VoxelEdgeLineRenderer::onUpdate() {
    if (!enableEdgeLines) return;
    stage::FrameDraw lines{.mesh = edgeLineMesh, .material = edgeLineMaterial};
    lines.castsShadows = lines.receivesShadows = false;
    stage::drawOnce(std::move(lines));
}

void VoxelEdgeLineRenderer::UpdateEdgeVerticesAndIndices() {
    edgeVertices.clear();
    edgeIndices.clear();
    edgeLineMesh->clear();
    // Positions go in before the indices that refer to them.
    edgeLineMesh->setPositions(edgeVertices);
    edgeLineMesh->setIndices(edgeIndices, stage::Topology::lines);
    stage::log("Voxel edge line renderer updated!");
}

} // namespace voxel
