// What a bake works with: its kernels, its settings and the bar that shows how far it is.
#pragma once
#include "graphics/path_tracing/tracing_shader.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_setting.h"
#include "stage/scene/resources.h"

namespace PathTracing {

struct TracingResource {
    stage::Asset<stage::ComputeShader> VoxelCullingShader, DefaultTracingShader, AccumulateCSShader,
        BrickManagementCSShader, LightGridCSShader;
    stage::Asset<stage::Shader> VoxelizationShader;
};

class VolumetricLightmapResource : public stage::SharedAsset {
public:
    stage::Asset<stage::Template> ProgressBar; // with a scroll bar on "Scrollbar" and a text on "Info"
    PathTracing::TracingResource TracingResource;
    VolumetricLightmapSetting Setting;

    // "DefaultVolumetricLightmapResource", until another takes its place. A missing one is logged, and none.
    static stage::Asset<VolumetricLightmapResource> Resource();
    static void SetResource(stage::Asset<VolumetricLightmapResource> resource);
};

// "DefaultVolumetricLightmapResource" and "Settings/VolumetricLightmapResource", which are the same.
void addLightmapResources();

} // namespace PathTracing
