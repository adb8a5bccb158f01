/*
 * Bakes light into an even grid of probes, in routines that spread the work over frames. Init fits
 * the grid to the lightmap's bounds, makes room for the data and binds it; FrameTick then sends
 * rays batch by batch, and averages and smooths what they bring. Both rays and filters go through
 * ProcessBatches and lean on the probe count and group size that Init sets, so Init has to end
 * first. What result() hands out is shared with the bake, not copied.
 */
#include "graphics/volumetric_lightmap/volumetric_lightmap_render.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/scene_manager.h"

namespace PathTracing {

using MathUtil::ToVector4;
using stage::GraphicsFormat;
using stage::Routine;
using stage::Vector3;
using Quality = VolumetricLightmap::Quality;

VolumetricLightmapRender::VolumetricLightmapRender(SceneManager& manager, stage::Ref<VolumetricLightmap> lightmap)
    : m_SceneManager(manager)
    , m_Lightmap(std::move(lightmap))
    , m_AccumulateCS(manager.TracingResource.AccumulateCSShader) {}

// Also after a bake that was broken off. A lightmap that is to shine afterwards must set its
// quality anew, as UpdateVolumetricShader does.
VolumetricLightmapRender::~VolumetricLightmapRender() { VolumetricLightmap::SetQuality(Quality::Off); }

BakedLight VolumetricLightmapRender::result() const {
    // Filled by position: the order has to follow the fields of BakedLight, and swapping the two
    // vectors would still compile.
    return {VolumeMin,  VolumeSize, VolumeGrid, m_SceneManager.Setting.DetailDensity, m_SceneManager.LightmapDataPath,
            ShadingData};
}

Routine<> VolumetricLightmapRender::Init() {
    // Stepped by hand instead of awaited, to scale its progress: half of InitVolume shows as 0.45,
    // and the last tenth is left for the binding.
    for (auto volume = InitVolume(); !volume.done(); co_yield 0.9f * volume.progress()) volume.step();
    UpdateTracingState();
    co_yield 1;
    // Shown from the frame on that brings the first rays: until then its probes are black.
    const bool previews = m_SceneManager.Setting.PreviewBaking;
    if (previews) VolumetricLightmap::SetShader(result(), m_Lightmap->multiplier);
    VolumetricLightmap::SetQuality(previews ? Quality::High : Quality::Off);
}

void VolumetricLightmapRender::RequireRoom(const Vector3& probes) {
    constexpr float longestSide = 2048, mostBytes = 2e9f;
    // The largest volume has four floats for each layer of a probe.
    const Vector3 size = probes * Vector3{1, 1, VolumetricLightData::SHCOEFF_COUNT};
    // Exactly 2e9 bytes still pass, as with 500 * 500 * 500 cells of 16 bytes. A size that is
    // infinite or not a number, as a spacing of 0 gives, fails the test and throws.
    if (MathUtil::Max(size) <= longestSide && size.x * size.y * size.z * 16 <= mostBytes) return;
    throw stage::OverflowError("Probes Count is Excluded maximum count. Please decrease the Density Detail or Use "
                               "Importance Volume to mark high density areas.");
}

Routine<> VolumetricLightmapRender::InitVolume() {
    const float apart = m_SceneManager.Setting.DetailDensity;
    const stage::Bounds bounds = m_Lightmap->bounds();
    const Vector3 wanted = bounds.size() / apart + Vector3::one;
    // Checked before rounding: a count too large for an int could not be turned into one.
    RequireRoom(wanted);
    VolumeGrid = MathUtil::CeilToInt(wanted);
    // Grown to whole steps and centred again: a length of 10.2 with probes 0.5 apart wants 21.4,
    // so 22 probes span 21 * 0.5 = 10.5 and reach 0.15 past each end.
    VolumeSize = (MathUtil::ToVector3(VolumeGrid) - Vector3::one) * apart;
    VolumeMin = bounds.center - VolumeSize / 2;
    const auto [w, h, d] = VolumeGrid;
    m_NumProbes = w * h * d;
    PathTracingData->Create(w, h, d, GraphicsFormat::RGBA32Float, GraphicsFormat::RGBA32Float);
    ShadingData->Create(w, h, d, GraphicsFormat::RG11B10Float, GraphicsFormat::RGBA8);

    m_TracingShader = m_SceneManager.TracingShader;
    m_TracingShader.InitSetter("PathTracingRayGen");
    m_AccumulateKernel = m_AccumulateCS->kernel("AccumulateCS");
    m_DenoiseKernel = m_AccumulateCS->kernel("DenoiseCS");
    m_Command.name = "[VolumetricLightRender]";
    co_yield 1;
}

void VolumetricLightmapRender::UpdateTracingState() {
    const GISetting& setting = m_SceneManager.Setting.GISetting;
    m_SceneManager.UpdateAccelerationStructure(m_TracingShader);
    m_TracingShader.Set("_Bounces", setting.Bounces);
    m_TracingShader.Set("_VolumeMin", ToVector4(VolumeMin));
    m_TracingShader.Set("_VolumeSize", ToVector4(VolumeSize));
    m_TracingShader.Set("_VolumeGrid", VolumeGrid);
    m_TracingShader.Set("_NumBricks", m_NumProbes);
    m_TracingShader.Set("_SHSmooth", setting.SHDeRingingSmooth);
    m_TracingShader.Set("_EnableEmissionGlobal", setting.EnableEmissionGlobal ? 1.f : 0.f);
    PathTracingData->SetShaderTexture(
        [&](const auto& name, const auto& texture) { m_TracingShader.Set(name, texture); }, "_");

    m_SamplesPerGroup = m_AccumulateCS->groupSize(m_AccumulateKernel).x;
    m_AccumulateCS->set("_NumBricks", m_NumProbes);
    m_AccumulateCS->set("_VolumeGrid", ToVector4(VolumeGrid));
    for (const int kernel : {m_AccumulateKernel, m_DenoiseKernel}) {
        const auto set = [&](const auto& name, const auto& texture) {
            m_AccumulateCS->setTexture(kernel, name, texture);
        };
        // Both kernels get both sets of data: the prefixes keep what rays brought (`_`) apart from
        // the light that surfaces use (`_Out`).
        PathTracingData->SetShaderTexture(set, "_");
        ShadingData->SetShaderTexture(set, "_Out");
    }
}

void VolumetricLightmapRender::RenderBatch(stage::CommandList& commands, int offset, int count, int sample) {
    m_TracingShader.SetCmd("_FrameIndex", sample, commands);
    m_TracingShader.SetCmd("_BrickOffset", offset, commands);
    m_TracingShader.DispatchCmd(commands, count * m_RaysPerSample);
    // Without a preview the averaging waits until DeNoise, which does it once after all the rays.
    if (!m_SceneManager.Setting.PreviewBaking) return;
    commands.setNumber(m_AccumulateCS, "_BrickOffset", offset);
    commands.dispatch(m_AccumulateCS, m_AccumulateKernel, MathUtil::RoundBy(count, m_SamplesPerGroup));
}

Routine<> VolumetricLightmapRender::ProcessBatches(Process process, int NumSamples, int SamplesPerGroup,
                                                   int SamplePerPixel, int MaxSamplePerFrame, int MaxBatchPerFrame,
                                                   stage::CommandList* frame) {
    const auto most = std::int64_t(SamplesPerGroup) * MAX_GROUP_PER_DISPATCH;
    const int batch = MaxBatchPerFrame > 0 ? MaxBatchPerFrame : int(std::min<std::int64_t>(most, NumSamples));
    const bool endless = SamplePerPixel < 1;
    int next = 0, turn = 0;
    while (endless || turn < SamplePerPixel) {
        if (frame) frame->clear();
        for (int i = 0; i < std::max(MaxSamplePerFrame, 1) && (endless || turn < SamplePerPixel); ++i) {
            // The last batch of a turn is cut to what is left. With 10 samples, batches of 4 and 4
            // batches a frame, the first frame takes 4, 4, 2 and then 4 of the next turn; with 2
            // turns in all it reports (4/10 + 1) / 2 = 0.7.
            const int count = std::min(batch, NumSamples - next);
            process(next, count, turn);
            next += count;
            if (next < NumSamples) continue;
            next = 0;
            ++turn;
        }
        if (frame) frame->execute();
        co_yield endless ? 1 : (float(next) / float(NumSamples) + float(turn)) / float(SamplePerPixel);
    }
    co_yield 1;
}

Routine<> VolumetricLightmapRender::FrameTick() {
    const GISetting& setting = m_SceneManager.Setting.GISetting;
    m_SceneManager.Progress.title = "Baking";
    // With SamplePerPixel below 1 this does not come back, and no denoising follows.
    co_await ProcessBatches(
        [this](int offset, int count, int sample) { RenderBatch(m_Command, offset, count, sample); }, m_NumProbes,
        m_SamplesPerGroup, setting.SamplePerPixel, setting.SamplePerFrame, setting.BatchPerFrame, &m_Command);
    m_SceneManager.Progress.title = "Denoising";
    co_await DeNoise();
    co_yield 1;
}

Routine<> VolumetricLightmapRender::DeNoise() {
    const VolumetricLightmapSetting& setting = m_SceneManager.Setting;
    std::vector<int> kernels(std::size_t(std::max(setting.GISetting.FilterPass, 0)), m_DenoiseKernel);
    // With a FilterPass of 2 the list is now accumulate, denoise, denoise. A preview has already
    // averaged after each batch of rays and starts at denoising.
    if (!setting.PreviewBaking) kernels.insert(kernels.begin(), m_AccumulateKernel);
    for (std::size_t i = 0; i < kernels.size(); ++i)
        for (auto work = PostProcessor(kernels[i]); !work.done();
             co_yield (float(i) + work.progress()) / float(kernels.size()))
            work.step();
    co_yield 1;
}

Routine<> VolumetricLightmapRender::PostProcessor(int kernel) {
    const GISetting& setting = m_SceneManager.Setting.GISetting;
    // `kernel` is captured by value, since batches still run after this method has returned. No
    // list is passed on, so they dispatch directly.
    return ProcessBatches(
        [this, kernel](int offset, int count, int) {
            m_AccumulateCS->set("_BrickOffset", offset);
            m_AccumulateCS->dispatch(kernel, MathUtil::RoundBy(count, m_SamplesPerGroup));
        },
        m_NumProbes, m_SamplesPerGroup, 1, setting.SamplePerFrame, setting.BatchPerFrame);
}

} // namespace PathTracing
