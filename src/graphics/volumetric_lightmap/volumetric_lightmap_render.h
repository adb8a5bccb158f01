// Bakes light into an even grid of probes: rays from all of them, over many frames, whose light is then averaged and
// smoothed. Other ways to place probes build on it.
#pragma once
#include "graphics/path_tracing/tracing_shader.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "stage/graphics/command_list.h"

namespace PathTracing {

class SceneManager;

class VolumetricLightmapRender {
public:
    static constexpr int MAX_GROUP_PER_DISPATCH = 64000;

    // What rays bring; and what surfaces are lit by, and games keep.
    const std::shared_ptr<VolumetricLightData> PathTracingData = std::make_shared<VolumetricLightData>();
    const std::shared_ptr<VolumetricLightData> ShadingData = std::make_shared<VolumetricLightData>();
    stage::Vector3 VolumeMin, VolumeSize;
    stage::Int3 VolumeGrid;

    // The manager outlives it.
    VolumetricLightmapRender(SceneManager& manager, stage::Ref<VolumetricLightmap> lightmap);
    virtual ~VolumetricLightmapRender();
    VolumetricLightmapRender(const VolumetricLightmapRender&) = delete;

    // Over frames, one after the other. Having no place for probes, or too many of them, is an error.
    stage::Routine<> Init();
    stage::Routine<> FrameTick();
    BakedLight result() const;

protected:
    virtual stage::Routine<> InitVolume();
    virtual void UpdateTracingState();
    virtual stage::Routine<> DeNoise();
    stage::Routine<> PostProcessor(int kernel); // runs it for all probes

    // Throws, and says what to do about it, where volumes of so many probes would be more than the device can hold.
    static void RequireRoom(const stage::Vector3& probes);

    // Takes many things in batches, over frames: `process` gets the first of a batch, how many they are and which turn
    // it is. Without turns it never ends. What a frame writes into the list is done at its end.
    using Process = std::function<void(int offset, int count, int turn)>;
    static stage::Routine<> ProcessBatches(Process process, int NumSamples, int SamplesPerGroup, int SamplePerPixel,
                                           int MaxSamplePerFrame, int MaxBatchPerFrame,
                                           stage::CommandList* frame = nullptr);

    SceneManager& m_SceneManager;
    const stage::Ref<VolumetricLightmap> m_Lightmap;
    const stage::Asset<stage::ComputeShader> m_AccumulateCS;
    TracingShader m_TracingShader;
    int m_AccumulateKernel = 0, m_DenoiseKernel = 0;
    // What is counted here are probes, or bricks of them.
    int m_NumProbes = 0, m_SamplesPerGroup = 1, m_RaysPerSample = 1;
    stage::CommandList m_Command; // of a frame

private:
    void RenderBatch(stage::CommandList& commands, int offset, int count, int sample);
};

} // namespace PathTracing
