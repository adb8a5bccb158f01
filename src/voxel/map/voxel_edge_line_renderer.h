// Draws lines along the edges of cells. So far nobody says which: the lines are cleared whenever the map asks for new
// ones.
#pragma once
#include "stage/graphics/frame_draws.h"
#include "voxel/map/level_generator.h"

namespace voxel {

class VoxelEdgeLineRenderer : public stage::Script {
public:
    bool enableEdgeLines = true;
    stage::Asset<stage::Material> edgeLineMaterial;

    void onStart() override;
    void onUpdate() override;
    void onDestroy() override;
    void UpdateEdgeVerticesAndIndices();

private:
    stage::Asset<stage::Mesh> edgeLineMesh;
    std::vector<stage::Vector3> edgeVertices;
    std::vector<std::uint32_t> edgeIndices;
};

} // namespace voxel
