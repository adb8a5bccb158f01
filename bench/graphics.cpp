// The client's own share of a frame of 10,000 mesh objects, each with a texture in its block, beside a plain loop that
// culls as many boxes and writes as many matrices. It should take at most 4 times as long, and 6 times with 100
// materials.
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include "stage/scene/scene_object.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <random>

using namespace stage;

namespace {

constexpr int count = 10'000;

constexpr Vector3 eye{0, 0, -5};

// Half of them in sight.
Vector3 placeOf(int i) { return {float(i % 100) * 1.2f - 60, float(i / 5000) * 3 - 3, float(i / 100 % 50) * 2}; }

// Culls boxes and writes matrices.
class PlainLoop {
public:
    PlainLoop() {
        for (int i = 0; i < count; ++i) {
            m_matrices.push_back(Matrix4::trs(placeOf(i), {}));
            m_boxes.push_back({placeOf(i), Vector3::one / 2});
        }
    }
    double seconds() {
        const auto start = std::chrono::steady_clock::now();
        const Frustum frustum = Frustum::of(Matrix4::perspective(60, 16.f / 9, 0.3f, 1000) * Matrix4::view(eye, {}));
        Matrix4* to = m_buffer.data();
        for (int i = 0; i < count; ++i)
            if (frustum.sees(m_boxes[i])) *to++ = m_matrices[i];
        benchmark::DoNotOptimize(to);
        benchmark::ClobberMemory();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

private:
    std::vector<Bounds> m_boxes;
    std::vector<Matrix4> m_matrices, m_buffer{count};
};

void frameOfMeshes(benchmark::State& state) {
    Platform platform;
    App app(platform);
    newObject("camera")->add<Camera>()->object()->setPosition(eye);
    newObject("sun")->add<Light>()->type = LightType::directional;
    startGraphics(app);
    const auto box = loadAsset<Mesh>("Models/Primitive_Box");
    std::vector<Asset<Material>> materials;
    for (int i = 0; i < state.range(0); ++i) materials.push_back(makeAsset<Material>(Shader::find("Vorko/Scene/Base")));
    std::vector<int> order(count);
    for (int i = 0; i < count; ++i) order[i] = i;
    std::shuffle(order.begin(), order.end(), std::minstd_rand());
    for (const int i : order) {
        const auto object = newObject("object");
        object->setPosition(placeOf(i));
        object->add<MeshHolder>()->setSharedMesh(box);
        const auto renderer = object->add<MeshRenderer>();
        renderer->setSharedMaterial(materials[i % materials.size()]);
        PropertyBlock block;
        block.set("_MainColor", fromHsv({float(i) / count, 0.5f, 1}));
        block.set("_ObjectScale", Vector4{1, 1, 1, 0});
        block.set("_MainTex", Texture::grey());
        renderer->setBlock(block);
    }
    drawFrame();
    PlainLoop plain;
    // The least of many: others use the machine, too.
    double least = 1, leastPlain = 1;
    for (auto _ : state) {
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for the last frame
        drawFrame();
        state.SetIterationTime(frameStats().frameTime);
        least = std::min(least, frameStats().frameTime);
        leastPlain = std::min(leastPlain, plain.seconds()); // the driver has had the caches for itself, as before ours
    }
    state.counters["least_us"] = least * 1e6;
    state.counters["least_plain_us"] = leastPlain * 1e6;
    state.counters["times_plain"] = least / leastPlain;
    state.counters["draws"] = frameStats().all.batches;
    state.counters["waiting_ms"] = frameStats().renderTime * 1000;
}
BENCHMARK(frameOfMeshes)->Arg(1)->Arg(100)->Iterations(300)->UseManualTime()->Unit(benchmark::kMicrosecond);

} // namespace
