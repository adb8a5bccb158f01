// What the render host must hold: moving 10,000 objects in one call costs at most 6 times writing their poses into an
// array of matrices; creating and releasing 10,000 pooled objects again costs at most half of the first time.
#include "bridge/sandbox_dll.h"
#include "native/engine/builders/entity.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include <benchmark/benchmark.h>
#include <numeric>

using Api = render_host::sMirelRenderApi;

namespace {

constexpr int count = 10000;

struct Host {
    stage::Platform platform;
    stage::App app{platform};
    standin::Control& engine = *bridge::Entry("standinControl").call<standin::Control*>();
    std::vector<native::sGuid> entities;

    Host() {
        engine.restart();
        engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
        stage::startGraphics(app);
        render_host::startRenderHost(app);
        while (entities.size() < count)
            entities.push_back(engine.get(standin::createEntity(engine, native::kType_cMeshObject, "hut"), "guid")
                                   .as<native::sGuid>());
    }
    void create() const {
        for (int i = 0; i < count; ++i)
            Api::createMeshInstance(entities[i], -1, i, false, true, {1, 2, 3}, {0, 0, 0, 1}, {1, 1, 1});
    }
    void release() const {
        for (int i = 0; i < count; ++i) Api::releaseObject({}, i);
    }
};

struct Poses {
    std::vector<int> ids = std::vector<int>(count);
    std::vector<float> positions, rotations, scales;

    Poses() {
        std::iota(ids.begin(), ids.end(), 0);
        for (int i = 0; i < count; ++i) {
            const float angle = float(i);
            positions.insert(positions.end(), {angle, 2, 3});
            rotations.insert(rotations.end(), {0, std::sin(angle), 0, std::cos(angle)});
            scales.insert(scales.end(), {1, 1, 1});
        }
    }
};

void posesIntoAnArray(benchmark::State& state) {
    const Poses poses;
    std::vector<stage::Matrix4> matrices(count);
    for (auto _ : state) {
        const float *p = poses.positions.data(), *r = poses.rotations.data(), *s = poses.scales.data();
        for (auto& matrix : matrices) {
            matrix = stage::Matrix4::trs({p[0], p[1], p[2]}, {r[0], r[1], r[2], r[3]}, {s[0], s[1], s[2]});
            p += 3, r += 4, s += 3;
        }
        benchmark::DoNotOptimize(matrices.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(posesIntoAnArray);

void posesOfObjects(benchmark::State& state) {
    const Host host;
    host.create();
    Poses poses;
    for (auto _ : state)
        Api::batchUpdateTransforms(count, poses.ids.data(), poses.positions.data(), poses.rotations.data(),
                                   poses.scales.data());
}
BENCHMARK(posesOfObjects);

void objectsFor(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto host = std::make_unique<Host>();
        for (int i = 0; i < state.range(); ++i) host->create(), host->release();
        state.ResumeTiming();
        host->create();
        host->release();
        state.PauseTiming();
        host.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(objectsFor)->ArgName("formerTimes")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
