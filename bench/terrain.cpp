// What terrain must hold: showing ground of 256 x 128 x 256 cells, from its memory to the scene, costs at most 40 times
// a loop that sums the same weights.
#include "bridge/sandbox_dll.h"
#include "native/engine/control.h"
#include "render_host/start.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "terrain/start.h"
#include "terrain/volumes/volume.h"
#include <benchmark/benchmark.h>

namespace {

using namespace terrain;

const Region region{{-128, -64, -128}, {128, 64, 128}};

// Hills, as a game would have stored them.
std::vector<std::uint8_t>& stored() {
    static std::vector<std::uint8_t> memory = [] {
        std::vector<std::uint8_t> weights;
        const auto& [lower, upper] = region;
        for (int y = lower.y; y <= upper.y; ++y)
            for (int z = lower.z; z <= upper.z; ++z)
                for (int x = lower.x; x <= upper.x; ++x) {
                    const float high = 14 * std::sin(float(x) * 0.07f) * std::cos(float(z) * 0.05f) +
                                       9 * std::sin(float(x + z) * 0.11f);
                    const auto weight = std::uint8_t(stage::clamp(127.5f + (high - float(y)) * 60, 0, 255));
                    weights.insert(weights.end(),
                                   {std::uint8_t(weight / 2), std::uint8_t(weight - weight / 2), 0, 0, 0, 0, 0, 0});
                }
        return weights;
    }();
    return memory;
}

void weightsSummed(benchmark::State& state) {
    const auto& memory = stored();
    for (auto _ : state) {
        std::uint64_t sum = 0;
        for (const std::uint8_t weight : memory) sum += weight;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(weightsSummed)->Unit(benchmark::kMillisecond);

void groundShown(benchmark::State& state) {
    stage::Platform platform;
    stage::App app{platform};
    bridge::Entry("standinControl").call<standin::Control*>()->restart();
    engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
    stage::startGraphics(app);
    render_host::startRenderHost(app);
    startTerrain(app);
    auto& memory = stored();
    for (auto _ : state) {
        const auto data = VolumeData::CreateVolumeDataFromMemory<TerrainVolumeData>(region, memory.data(),
                                                                                    WritePermissions::ReadWrite);
        const auto object = TerrainVolume::CreateGameObject(data, true, true);
        object->component<TerrainVolume>()->SyncMaxOctree();
        state.PauseTiming();
        stage::destroy(object);
        app.step(0.02);
        state.ResumeTiming();
    }
}
BENCHMARK(groundShown)->Unit(benchmark::kMillisecond);

} // namespace
