// What terrain must hold: showing ground of 256 x 128 x 256 cells, from its memory to the scene, costs at most 40 times
// a loop that sums the same weights. And what it saves to draw a wide landscape with larger cells where it is far: its
// triangles should be less than a quarter of those that it has with one level.
#include "bridge/sandbox_dll.h"
#include "native/engine/control.h"
#include "render_host/start.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/start.h"
#include "stage/graphics/texture.h"
#include "stage/scene/app.h"
#include "terrain/start.h"
#include "terrain/volumes/volume.h"
#include <benchmark/benchmark.h>
#include <chrono>

namespace {

using namespace terrain;

// Compares making terrain out of stored weights with a plain sum over the same bytes, and times
// pictures of a wide landscape. hills computes the weights, Landscape keeps them and starts the
// engine, graphics, render host and terrain in this order, and show turns them into an object in
// the scene. The argument called coarsest, 0 or 8, ends up in setMinimumLOD, and the two runs of a
// benchmark are meant to be compared with each other.
const Region region{{-128, -64, -128}, {128, 64, 128}}, wide{{-400, -24, -400}, {400, 24, 400}};

// Hills, as a game would have stored them.
std::vector<std::uint8_t> hills(const Region& region) {
    std::vector<std::uint8_t> weights;
    const auto& [lower, upper] = region;
    // Both ends are included, as 256 cells have 257 corners. The smaller region thus has 257 * 129
    // * 257 = 8,520,321 points of 8 bytes, about 68 MB. x runs fastest, then z, then y.
    for (int y = lower.y; y <= upper.y; ++y)
        for (int z = lower.z; z <= upper.z; ++z)
            for (int x = lower.x; x <= upper.x; ++x) {
                // Stays between -23 and 23, so the surface lies inside both regions, also the wide
                // one that ends at -24 and 24.
                const float high =
                    14 * std::sin(float(x) * 0.07f) * std::cos(float(z) * 0.05f) + 9 * std::sin(float(x + z) * 0.11f);
                // 127.5 marks the surface, and the weight changes by 60 for each unit of height:
                // one unit below gives 187, three below 255, three above 0. The clamp comes before
                // the cast because a float outside the range of a byte has no defined result
                // there.
                const auto weight = std::uint8_t(stage::clamp(127.5f + (high - float(y)) * 60, 0, 255));
                // Splits the weight over the first two of eight bytes without losing the odd one:
                // 255 becomes 127 and 128.
                weights.insert(weights.end(),
                               {std::uint8_t(weight / 2), std::uint8_t(weight - weight / 2), 0, 0, 0, 0, 0, 0});
            }
    return weights;
}

void weightsSummed(benchmark::State& state) {
    const auto memory = hills(region);
    for (auto _ : state) {
        std::uint64_t sum = 0;
        for (const std::uint8_t weight : memory) sum += weight;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(weightsSummed)->Unit(benchmark::kMillisecond);

struct Landscape {
    stage::Platform platform;
    stage::App app{platform};
    std::vector<std::uint8_t> memory;

    explicit Landscape(const Region& region) : memory(hills(region)) {
        bridge::Entry("standinControl").call<standin::Control*>()->restart();
        engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
        stage::startGraphics(app);
        render_host::startRenderHost(app);
        startTerrain(app);
    }
    // The region must be the one that the Landscape was built with: memory.data() carries no
    // length, and a larger region would ask for more bytes than there are.
    stage::Ref<stage::SceneObject> show(const Region& region, int coarsest) {
        const auto data = VolumeData::CreateVolumeDataFromMemory<TerrainVolumeData>(region, memory.data(),
                                                                                    WritePermissions::ReadWrite);
        const auto object = TerrainVolume::CreateGameObject(data, true, true);
        object->component<VolumeRenderer>()->setMinimumLOD(coarsest);
        object->component<TerrainVolume>()->SyncMaxOctree();
        return object;
    }
};

void groundShown(benchmark::State& state) {
    Landscape landscape(region);
    for (auto _ : state) {
        const auto object = landscape.show(region, int(state.range(0)));
        // Only show is timed. Removing the ground and the step after it happen while the clock
        // stands, and the next round makes its own ground.
        state.PauseTiming();
        stage::destroy(object);
        landscape.app.step(0.02);
        state.ResumeTiming();
    }
}
BENCHMARK(groundShown)->ArgName("coarsest")->Arg(0)->Arg(8)->Unit(benchmark::kMillisecond);

void pictureOfGround(benchmark::State& state) {
    Landscape landscape(wide);
    const auto eye = stage::newObject("camera")->add<stage::Camera>()->object();
    eye->tag = "MainCamera";
    // Near one corner and at height 40, above the highest hill, turned by 45 to look along the
    // diagonal. Most of the ground is therefore far away, where larger cells can save triangles.
    eye->setPosition({-390, 40, -390});
    eye->setRotation(stage::Quaternion::euler(5, 45, 0));
    stage::newObject("sun")->add<stage::Light>()->type = stage::LightType::directional;
    landscape.show(wide, int(state.range(0)));
    const auto draw = [] {
        stage::drawFrame();
        stage::Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for it
    };
    // The first picture is drawn before the loop, so its one-time work stays out of the least
    // time.
    draw();
    double least = 1e3; // of many: others use the machine, too
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        draw();
        least = std::min(least, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    state.counters["least_ms"] = least * 1e3;
    // Taken from the last frame. Camera and ground stand still, so it can stand for the others.
    state.counters["triangles"] = double(stage::frameStats().all.triangles);
}
BENCHMARK(pictureOfGround)->ArgName("coarsest")->Arg(0)->Arg(8)->Iterations(20)->Unit(benchmark::kMillisecond);

} // namespace
