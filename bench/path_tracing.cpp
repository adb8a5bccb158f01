// A tree over 100,000 boxes: at most 10 times as long as sorting them along one axis. And how many rays a second find
// their way among 12,000 triangles.
#include "graphics/path_tracing/acceleration_structure.h"
#include "stage/core/random.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include <benchmark/benchmark.h>

namespace {

using namespace stage;

// Compares building a tree over boxes with sorting the same boxes, then times rays that a compute
// shader sends through a scene. The generator starts from the same seed at each call, so SortBoxes
// and BuildTree work on equal input. Lower corners lie between 0 and 100 on each axis, and a box
// is at most 1 long. TraceRays makes its instances from 1,000 such boxes, builds the structure,
// hands it to the tracer and only then dispatches.
std::vector<PathTracing::BBox> boxes(int count) {
    Random chance(1);
    const auto place = [&](float size) {
        return Vector3{chance.between(0.f, size), chance.between(0.f, size), chance.between(0.f, size)};
    };
    std::vector<PathTracing::BBox> boxes(count);
    for (auto& box : boxes) {
        box.min = place(100);
        box.max = box.min + place(1);
    }
    return boxes;
}

void SortBoxes(benchmark::State& state) {
    const auto all = boxes(100'000);
    for (auto _ : state) {
        // Each round needs a fresh copy, as sorting what is sorted already would be other work.
        // The copy is timed with the sort.
        auto sorted = all;
        std::sort(sorted.begin(), sorted.end(), [](auto& a, auto& b) { return a.min.x < b.min.x; });
        benchmark::DoNotOptimize(sorted.data());
    }
}
BENCHMARK(SortBoxes)->Unit(benchmark::kMillisecond);

void BuildTree(benchmark::State& state) {
    const auto all = boxes(100'000);
    for (auto _ : state) benchmark::DoNotOptimize(PathTracing::RadeonBVH::CreateBLAS(all, {}).nodes.data());
}
BENCHMARK(BuildTree)->Unit(benchmark::kMillisecond);

void TraceRays(benchmark::State& state) {
    Platform platform;
    App app(platform);
    startGraphics(app);
    PathTracing::AccelerationStructure scene(false);
    scene.RequestAttribute(PathTracing::VertexAttributeType::NORMAL);
    scene.RequestAttribute(PathTracing::VertexAttributeType::COLOR);
    PathTracing::ExtractedMaterial material;
    material.albedoTex =
        std::make_shared<PathTracing::ExtractedTexture>(PathTracing::ExtractedTexture{.texture = Texture::white()});
    // The sides are stretched 8 times, so an instance is scaled by up to 8 on an axis. 1,000 boxes
    // of 12 triangles give the 12,000.
    for (const PathTracing::BBox& box : boxes(1000)) // of twelve triangles each
        scene.AddInstance(material, loadAsset<Mesh>("Models/Primitive_Box"), "",
                          Matrix4::trs(box.min, {}, (box.max - box.min) * 8), {});
    scene.BuildAccelerationStructure({});

    constexpr int side = 512;
    PathTracing::TracingShader tracer(loadAsset<ComputeShader>("shaders/camera_tracing"));
    tracer.InitSetter("PathTracingRayGen");
    scene.UpdateAccelerationStructure(tracer);
    const auto picture = makeAsset<RenderTarget>(RenderTargetDescription{
        .width = side, .height = side, .format = GraphicsFormat::RGBA32Float, .randomWrite = true});
    tracer.Set("_OutputTarget", Asset<Texture>(picture));
    tracer.Set("_OutputTargetSize", Vector4{side, side, 0, 0});
    // These numbers belong to the range that boxes draws from: 50, 50 is its middle in x and y,
    // and -80 lies in front of its face at z = 0. The 100 by 100 below is as large as that face.
    tracer.Set("_WorldSpaceCameraPos", Vector4{50, 50, -80, 0});
    tracer.Set("_CameraLeftBottomCorner", Vector4{0, 0, 0, 0});
    tracer.Set("_CameraRight", Vector4{1, 0, 0, 0});
    tracer.Set("_CameraUp", Vector4{0, 1, 0, 0});
    tracer.Set("_CameraSize", Vector4{100, 100, 0, 0});
    tracer.Set("_CameraFarDistance", 1000.f);
    const auto trace = [&] {
        tracer.Dispatch(side * side);
        copyOf(picture, GraphicsFormat::RGBA32Float); // waits for the device
    };
    // One round goes untimed, so that work done only at first use does not count.
    trace();
    for (auto _ : state) trace();
    // A round counts as 512 * 512 = 262,144 rays, the same number that Dispatch gets. The rate is
    // taken over real time, because this thread's own processor time would leave out the wait for
    // the device.
    state.SetItemsProcessed(state.iterations() * side * side);
}
BENCHMARK(TraceRays)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
