// Bakes light into probes that stand closer where that is wanted: in the importance volumes of the lightmap, or else in
// the whole scene. They stand in bricks of three sizes, see probes.glsl; kernels choose those, trace and smooth them.
#pragma once
#include "graphics/volumetric_lightmap/volumetric_lightmap_render.h"

namespace PathTracing {

class AdaptiveVolumetricLightmapRender : public VolumetricLightmapRender {
public:
    static constexpr int MaxRefinementLevels = 3;
    static constexpr int BrickSize = 4;          // cells a side of the smallest
    static constexpr int MaxDimension = 256;     // bricks along a side of the volumes that hold them
    static constexpr int NumCellsPerBrick = 125; // probes

    using VolumetricLightmapRender::VolumetricLightmapRender;

protected:
    stage::Routine<> InitVolume() override;
    void UpdateTracingState() override;
    stage::Routine<> DeNoise() override;

private:
    stage::Routine<> VoxelizeScene(stage::Int3 brickGrid);
    // How many bricks there are and how they lie side by side. Too many are an error that tells what to do.
    static stage::Int3 layoutOf(std::uint32_t bricks);
    void rasterize(const stage::Asset<stage::RenderTarget>& voxels) const;
    stage::Routine<> cullVoxels(stage::Asset<stage::RenderTarget> voxels, stage::Asset<stage::GpuBuffer> records);

    stage::Asset<stage::GpuBuffer> m_BricksBuffer;
};

} // namespace PathTracing
