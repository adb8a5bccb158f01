// How a bake goes about its work.
#pragma once
#include "graphics/path_tracing/bvh_flat.h"

namespace PathTracing {

// How voxels are filled where finer probes are wanted.
enum class VoxelMethod { ConservativeRasterization, Aggresive, OnlyLight };

struct GISetting {
    int FilterPass = 1;
    int Bounces = 32;
    int SamplePerFrame = 4;    // batches
    int BatchPerFrame = 8192;  // the largest
    int SamplePerPixel = 4096; // of each probe; below 1 the bake goes on until it is cancelled
    float PointLightSource = 0.1f;
    float SHDeRingingSmooth = 0.5f;
    bool EnableEmissionGlobal = true;
    bool EnableAmbientSH = false; // the light of the sky

    DESCRIBE(GISetting, FilterPass, Bounces, SamplePerFrame, BatchPerFrame, SamplePerPixel, PointLightSource,
             SHDeRingingSmooth, EnableEmissionGlobal, EnableAmbientSH)
};

struct VolumetricLightmapSetting {
    bool PreviewBaking = false;
    bool DebugVisualizeLightGrid = false;
    float DetailDensity = 0.5f; // from one probe to the next
    bool ForceCSPath = false;
    BuildParam TLASSetting, BLASSetting;
    PathTracing::GISetting GISetting;
    VoxelMethod SceneVoxelMethod = VoxelMethod::Aggresive;
    float VoxelCullingFraction = 0.85f;

    DESCRIBE(VolumetricLightmapSetting, PreviewBaking, DebugVisualizeLightGrid, DetailDensity, ForceCSPath, TLASSetting,
             BLASSetting, GISetting, SceneVoxelMethod, VoxelCullingFraction)
};

} // namespace PathTracing
