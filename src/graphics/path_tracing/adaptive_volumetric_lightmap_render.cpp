/*
 * Lays a grid around the lightmap, decides where bricks of probes go and prepares the kernels that
 * trace and smooth them. `InitVolume` sizes the grid and runs `VoxelizeScene`, which marks voxels,
 * counts the bricks they ask for, makes textures to fit and lists the bricks in `m_BricksBuffer`.
 * `UpdateTracingState` needs that buffer and `DeNoise` the kernels picked at the end of
 * `InitVolume`, so both come after it. The long steps are coroutines that yield their progress,
 * and the values set on the compute shaders are shared between those steps.
 */
#include "graphics/path_tracing/adaptive_volumetric_lightmap_render.h"
#include "graphics/path_tracing/math_util.h"
#include "graphics/path_tracing/scene_manager.h"
#include "graphics/path_tracing/texture_extension.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "stage/core/log.h"

namespace PathTracing {
namespace {

using MathUtil::ToVector4;
using stage::Asset;
using stage::GraphicsFormat;
using stage::Int3;
using stage::Routine;
using stage::Vector3;

constexpr int levels = AdaptiveVolumetricLightmapRender::MaxRefinementLevels;
// Bricks grow fourfold in width with each level: 4, 16 and 64 cells.
constexpr int coarsestCells = 64; // a side of the largest brick

// What the kernels call them, see voxels.glsl.
enum Mark { fineVoxel = 1, importantVoxel = 2 };

Int3 sizeOf(const stage::Texture& volume) { return {volume.width(), volume.height(), volume.slices()}; }

// One thread for each of `size`.
void cover(stage::ComputeShader& shader, int kernel, Int3 size) {
    // The number of groups is rounded up, so some threads may lie beyond `size`: 10 voxels in
    // groups of 4 take 3 groups, which is 12 threads.
    const Int3 group = shader.groupSize(kernel);
    shader.dispatch(kernel, MathUtil::RoundBy(size.x, group.x), MathUtil::RoundBy(size.y, group.y),
                    MathUtil::RoundBy(size.z, group.z));
}

// The places for bricks, one volume a size, the smallest first.
class Voxels {
public:
    Voxels(stage::ComputeShader& shader, Int3 brickGrid) : m_shader(shader) {
        for (int level = 0; level < levels; ++level) {
            // A voxel stands for one possible brick of its level. With 32 of the smallest along a
            // side, the volumes are 32, 8 and 2 wide. The shifts lose nothing, because
            // `InitVolume` makes each side a multiple of 16 bricks.
            m_volumes[level] = TextureExtension::CreateRT3D(brickGrid.x >> 2 * level, brickGrid.y >> 2 * level,
                                                            brickGrid.z >> 2 * level, GraphicsFormat::R32Integer, true,
                                                            "VoxelizedVolume");
            run("ClearVolume", level);
        }
    }
    // `VoxelizeScene` keeps this object in its coroutine frame, so the volumes go as well when a
    // bake is dropped halfway.
    ~Voxels() {
        for (const auto& volume : m_volumes) volume->destroy();
    }
    // A copy would destroy the same volumes a second time.
    Voxels(const Voxels&) = delete;

    const Asset<stage::RenderTarget>& operator[](int level) const { return m_volumes[level]; }
    void run(const char* name, int level) const { run(name, level, sizeOf(*m_volumes[level])); }
    void run(const char* name, int level, Int3 size) const {
        const int kernel = m_shader.kernel(name);
        m_shader.setTexture(kernel, "_VoxelizeVolume", m_volumes[level]);
        m_shader.set("_VoxelSize", ToVector4(size));
        // The width of this level's brick, counted in smallest bricks: 1, 4 or 16.
        m_shader.set("_BrickSize", 1 << 2 * level);
        cover(m_shader, kernel, size);
    }

private:
    stage::ComputeShader& m_shader;
    Asset<stage::RenderTarget> m_volumes[levels];
};

} // namespace

Routine<> AdaptiveVolumetricLightmapRender::InitVolume() {
    const float density = m_SceneManager.Setting.DetailDensity;
    const stage::Bounds bounds = m_Lightmap->bounds();
    const Vector3 cells = bounds.size() / density;
    // The places for bricks lie in a volume that has no layers.
    const Vector3 places = cells / BrickSize + Vector3::one * (coarsestCells / BrickSize);
    // Asked before any texture is made. The 16 places added to each side cover the rounding below,
    // which adds less than 64 cells.
    RequireRoom(places * Vector3{1, 1, 1.f / VolumetricLightData::SHCOEFF_COUNT});
    // `DetailDensity` is the length of a cell. A side of 50 at 0.5 has 100 cells, which take 2 of
    // the largest bricks or 128 cells. The volume is then 64 long and, with its center kept,
    // reaches 7 further at either end.
    const Int3 top = MathUtil::DivideAndRoundUp(MathUtil::CeilToInt(cells), coarsestCells);
    VolumeGrid = top * coarsestCells;
    VolumeSize = MathUtil::ToVector3(VolumeGrid) * density;
    VolumeMin = bounds.center - VolumeSize / 2;
    const Int3 brickGrid = VolumeGrid / BrickSize;
    PathTracingData->CreateIndirection(brickGrid.x, brickGrid.y, brickGrid.z, GraphicsFormat::RGBA8Integer);
    ShadingData->CreateIndirection(brickGrid.x, brickGrid.y, brickGrid.z, GraphicsFormat::RGBA8);

    Routine<> voxelizing = VoxelizeScene(brickGrid);
    for (voxelizing.step(); !voxelizing.done(); voxelizing.step()) co_yield voxelizing.progress() * 0.9f;

    m_TracingShader = m_SceneManager.TracingShader;
    m_TracingShader.InitSetter("PathTracingRayGenAdaptive");
    m_AccumulateKernel = m_AccumulateCS->kernel("AccumulateCSAdaptive");
    m_DenoiseKernel = m_AccumulateCS->kernel("DenoiseSparseCS");
    m_Command.name = "[AdaptiveVolumetricLightRender]";
    co_yield 1;
}

Int3 AdaptiveVolumetricLightmapRender::layoutOf(std::uint32_t bricks) {
    if (bricks < 1) throw stage::ArgumentError("There is no place for probes.");
    // Bricks fill rows of 256, and 256 rows fill a slice. 70000 bricks need 274 rows and so 2
    // slices: the layout is 256 x 256 x 2 and the volume 1280 x 1280 x 10, as a brick has 5 probes
    // along each side.
    const std::uint32_t rows = MathUtil::RoundBy(bricks, MaxDimension), slices = MathUtil::RoundBy(rows, MaxDimension);
    const Int3 layout{int(std::min<std::uint32_t>(bricks, MaxDimension)),
                      int(std::min<std::uint32_t>(rows, MaxDimension)), int(slices)};
    RequireRoom(MathUtil::ToVector3(layout * 5));
    return layout;
}

Routine<> AdaptiveVolumetricLightmapRender::VoxelizeScene(Int3 brickGrid) {
    const auto& resource = m_SceneManager.TracingResource;
    stage::ComputeShader& shader = *resource.BrickManagementCSShader;
    const Voxels voxels(shader, brickGrid);
    shader.set("_VolumeMin", ToVector4(VolumeMin));
    shader.set("_VolumeSize", ToVector4(VolumeSize));

    // Where nothing is more important than the rest, all of the scene is.
    std::vector<stage::Bounds> important = m_Lightmap->boxes();
    const bool choosy = !important.empty();
    if (!choosy) important.push_back(m_Lightmap->bounds());
    // With boxes, voxels start as important and have to be touched by geometry to become fine.
    // Without them all voxels in the bounds are marked fine at once, and both rasterizing and
    // culling are skipped.
    shader.set("_Mark", choosy ? importantVoxel : fineVoxel);
    for (const stage::Bounds& box : important) {
        shader.set("_ImportanceVolumeMin", ToVector4(box.min()));
        shader.set("_ImportanceVolumeMax", ToVector4(box.max()));
        voxels.run("MarkImportanceVolume", 0);
    }
    co_yield 0.1f;

    if (choosy) {
        rasterize(voxels[0]);
        co_yield 0.2f;
    }
    // A fraction of 1 or more turns the culling off, which saves its rays.
    if (choosy && m_SceneManager.Setting.VoxelCullingFraction < 1) {
        const int count = brickGrid.x * brickGrid.y * brickGrid.z;
        const auto records = stage::makeAsset<stage::GpuBuffer>(count, 12);
        Routine<> culling = cullVoxels(voxels[0], records);
        for (culling.step(); !culling.done(); culling.step()) co_yield 0.2f + 0.5f * culling.progress();
        shader.set("_BackFraction", m_SceneManager.Setting.VoxelCullingFraction);
        shader.setBuffer(shader.kernel("MarkBackCulling"), "_HitRecordBuffer", records);
        voxels.run("MarkBackCulling", 0);
        records->destroy();
    }

    const int downsample = shader.kernel("DownsampleVolume");
    // Each pass reads the level that the one before has written, so the order must run from small
    // to large. Three levels take two passes, and the second is told that it writes the highest.
    for (int level = 0; level + 1 < levels; ++level) {
        shader.setTexture(downsample, "_VoxelizeVolume", voxels[level + 1]);
        shader.setTexture(downsample, "_VoxelizeVolumePrev", voxels[level]);
        shader.set("_IsHighestLevel", int(level + 2 == levels));
        cover(shader, downsample, sizeOf(*voxels[level]));
    }
    // Bricks are counted before they are listed, because the textures and the buffer are sized by
    // the first of these two numbers.
    const auto counters = stage::makeAsset<stage::GpuBuffer>(2, 4);
    shader.setBuffer(shader.kernel("CountBrickNum"), "_NumBricksBuffer", counters);
    for (int level = levels - 1; level >= 0; --level) voxels.run("CountBrickNum", level);
    const auto counted = counters->get<std::uint32_t>(0, 2);
    stage::log("Total Bricks: {0}. Culling Bricks: {1}.", counted[0], counted[1]);
    co_yield 0.8f;

    const Int3 layout = layoutOf(counted[0]);
    stage::log("BrickLayoutDim: ({0}, {1}, {2})", layout.x, layout.y, layout.z);
    const Int3 size = layout * 5;
    PathTracingData->Create(size.x, size.y, size.z, GraphicsFormat::RGBA32Float, GraphicsFormat::RGBA32Float);
    ShadingData->Create(size.x, size.y, size.z, GraphicsFormat::RG11B10Float, GraphicsFormat::RGBA8);
    // The number of bricks, despite the name; each holds 125 probes.
    m_NumProbes = int(counted[0]);
    m_BricksBuffer = stage::makeAsset<stage::GpuBuffer>(m_NumProbes, 16);
    // `GatherBricks` works with the same counters, so the first count must not remain in them. The
    // buffer has just as many places as were counted, hence the voxels must not change between the
    // two rounds.
    counters->setBytes(stage::Bytes(8));
    const int gather = shader.kernel("GatherBricks");
    shader.setBuffer(gather, "_NumBricksBuffer", counters);
    shader.setBuffer(gather, "_BricksBuffer", m_BricksBuffer);
    for (int level = levels - 1; level >= 0; --level) voxels.run("GatherBricks", level);
    co_yield 0.9f;

    const int splat = shader.kernel("SplatVolume");
    shader.setTexture(splat, "_IndirectionTexUInt", PathTracingData->Indirection.texture);
    shader.setTexture(splat, "_IndirectionTex", ShadingData->Indirection.texture);
    // Each level covers the whole grid of smallest bricks rather than its own voxels, since the
    // indirection textures have an entry for each of those. All levels write to the same two
    // textures, the largest bricks first.
    for (int level = levels - 1; level >= 0; --level) {
        shader.set("_IsHighestLevel", int(level == levels - 1));
        voxels.run("SplatVolume", level, brickGrid);
    }
    counters->destroy();
    co_yield 1;
}

// Things turn important voxels that they touch into fine ones.
void AdaptiveVolumetricLightmapRender::rasterize(const Asset<stage::RenderTarget>& voxels) const {
    const Int3 size = sizeOf(*voxels);
    const int side = MathUtil::Max(size);
    const auto material = stage::makeAsset<stage::Material>(m_SceneManager.TracingResource.VoxelizationShader);
    const VoxelMethod method = m_SceneManager.Setting.SceneVoxelMethod;
    material->setKeyword("_CONSERVATIVE_RASTERIZATION", method == VoxelMethod::ConservativeRasterization);
    material->setKeyword("_AGGRESIVE", method == VoxelMethod::Aggresive);
    material->set("_VolumeMin", ToVector4(VolumeMin));
    material->set("_VolumeInvSize", ToVector4(MathUtil::Invert(VolumeSize)));
    material->set("_VolumeDim", ToVector4(size));
    material->set("_VolumeMaxDim", side);
    material->set("_VoxelizeVolume", Asset<stage::Texture>(voxels));

    // Square, with the longest side of the grid: 32 x 16 x 32 voxels get 32 x 32 pixels. Nobody
    // reads this image; the marks go to `_VoxelizeVolume`, and the target can go once the commands
    // have run.
    const auto target = TextureExtension::CreateRT2D(side, side, GraphicsFormat::R8, 4, false, "VoxelizationRT");
    stage::CommandList commands;
    commands.name = "Voxelize";
    commands.setTarget(target);
    commands.setView({}, {});
    for (const auto& renderer : m_SceneManager.Renderers)
        if (renderer) commands.drawRenderer(renderer, material);
    commands.execute();
    target->destroy();
}

// Both assets are taken by value, because a coroutine outlives the call that makes it and a
// reference might dangle by the next step.
Routine<> AdaptiveVolumetricLightmapRender::cullVoxels(Asset<stage::RenderTarget> voxels,
                                                       Asset<stage::GpuBuffer> records) {
    constexpr int passes = 4; // of 125 rays each, which tell the inside of things from a room
    TracingShader culling(m_SceneManager.TracingResource.VoxelCullingShader);
    culling.InitSetter("VoxelCullingRayGen");
    culling.Set("_HitRecordBuffer", records);
    culling.Set("_VolumeMin", ToVector4(VolumeMin));
    culling.Set("_VolumeSize", ToVector4(VolumeSize));
    culling.Set("_VoxelizeVolume", voxels);
    culling.Set("_VoxelSize", sizeOf(*voxels));
    m_SceneManager.UpdateAccelerationStructure(culling);
    const GISetting& setting = m_SceneManager.Setting.GISetting;
    // Every brick gets 125 rays in each of 4 passes, 500 in all. The lambda refers to locals of
    // this frame, which holds as `batches` is declared after `culling` and so is destroyed before
    // it.
    Routine<> batches = ProcessBatches(
        [&](int offset, int count, int pass) {
            culling.Set("_BrickOffset", offset);
            culling.Set("_FrameIndex", pass);
            culling.Dispatch(count * NumCellsPerBrick);
        },
        records->count(), 1, passes, std::max(setting.SamplePerFrame, 8), setting.BatchPerFrame);
    for (batches.step(); !batches.done(); batches.step()) co_yield batches.progress();
}

void AdaptiveVolumetricLightmapRender::UpdateTracingState() {
    VolumetricLightmapRender::UpdateTracingState();
    m_SamplesPerGroup = 1; // a brick
    m_RaysPerSample = NumCellsPerBrick;
    m_TracingShader.Set("_BricksBuffer", m_BricksBuffer);
    for (const int kernel : {m_DenoiseKernel, m_AccumulateCS->kernel("FilterBorderCS")}) {
        const auto set = [&](const std::string& name, const Asset<stage::Texture>& texture) {
            m_AccumulateCS->setTexture(kernel, name, texture);
        };
        // The prefixes keep the two sets of textures apart, so that one kernel can have the traced
        // data and the shading data bound together.
        PathTracingData->SetShaderTexture(set, "_");
        ShadingData->SetShaderTexture(set, "_Out");
        m_AccumulateCS->setBuffer(kernel, "_BricksBuffer", m_BricksBuffer);
    }
}

// Lists the kernels first, so that progress can be told as a share of them. One filter pass
// outside a preview makes 6 steps. In a preview without filter passes the list is empty, the
// division is never reached and only the final 1 is yielded.
Routine<> AdaptiveVolumetricLightmapRender::DeNoise() {
    const int border = m_AccumulateCS->kernel("FilterBorderCS");
    std::vector<std::pair<int, bool>> steps; // kernels, and whether they leave out the smallest bricks
    if (!m_SceneManager.Setting.PreviewBaking) steps.emplace_back(m_AccumulateKernel, false);
    for (int pass = 0; pass < m_SceneManager.Setting.GISetting.FilterPass; ++pass)
        steps.insert(steps.end(),
                     {{border, false}, {m_DenoiseKernel, false}, {border, false}, {border, false}, {border, true}});
    for (std::size_t i = 0; i < steps.size(); ++i) {
        // Set anew for each step, since the shader keeps its values: the 1 of the last border step
        // would otherwise carry over into the next filter pass.
        m_AccumulateCS->set("_OnlyFilterHighLevel", int(steps[i].second));
        Routine<> work = PostProcessor(steps[i].first);
        // Half of the third step of 6 gives 0.2 + 0.8 * 2.5 / 6, about 0.53.
        for (work.step(); !work.done(); work.step())
            co_yield 0.2f + 0.8f * (float(i) + work.progress()) / float(steps.size());
    }
    co_yield 1;
}

} // namespace PathTracing
