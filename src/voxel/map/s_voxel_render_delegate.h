// What the engine asks of us for its voxel maps. Types come first, then the map that is made of them.
#pragma once
#include "bindings/audio_voxel_gizmo/classes.h"
#include "stage/graphics/mesh.h"

namespace voxel {

struct sVoxelRenderDelegate {
    static void loadVoxelSpotDefinition(engine::sVoxelSpotDefinition definition);
    // None takes away all that were attached.
    static void attachVoxelMap(void* voxelMap);
    // How many chunks still wait to be shown; in the frame after an attach the first ones do.
    static int getVoxelMapUpdateChunkCount(void* voxelMap);

    // One with a sub-mesh for each.
    static stage::Asset<stage::Mesh> MergeMesh(const std::vector<stage::Asset<stage::Mesh>>& meshes);
};

} // namespace voxel
