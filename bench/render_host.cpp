// What the render host must hold: moving 10,000 objects in one call costs at most 6 times writing their poses into an
// array of matrices; creating and releasing 10,000 pooled objects again costs at most half of the first time.
#include "bridge/sandbox_dll.h"
#include "graphics/start.h"
#include "native/engine/builders/entity.h"
#include "render_host/objects/mesh_object_pool.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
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

    // The parameter hides the constant of the same name. The pool benchmarks pass 0 and get a Host
    // without entities.
    explicit Host(std::size_t count) {
        engine.restart();
        engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
        stage::startGraphics(app);
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        const auto mesh = std::make_shared<render_host::MeshResource>();
        mesh->m_lodMeshes[0] = stage::loadAsset<stage::Mesh>("Models/Primitive_Box");
        render_host::meshResources().Add(mesh);
        while (entities.size() < count)
            entities.push_back(engine.get(standin::createEntity(engine, native::kType_cMeshObject, "hut"), "guid")
                                   .as<native::sGuid>());
    }
};

// Flat arrays with 3 floats a position, 4 a rotation and 3 a scale: object 2 begins at
// positions[6], rotations[8] and scales[6].
struct Poses {
    // Written with parentheses, as braces around count would make a vector of one element with the
    // value 10000.
    std::vector<int> ids = std::vector<int>(count);
    std::vector<float> positions, rotations, scales;

    Poses() {
        std::iota(ids.begin(), ids.end(), 0);
        for (int i = 0; i < count; ++i) {
            const float angle = float(i);
            positions.insert(positions.end(), {angle, 2, 3});
            // A turn about the y axis, as x, y, z, w. Its length is 1 for every angle, since the
            // squares of sine and cosine add up to 1, so nothing has to normalize it.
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
            // The steps must match the layout in Poses: 3, 4 and 3 floats.
            p += 3, r += 4, s += 3;
        }
        benchmark::DoNotOptimize(matrices.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(posesIntoAnArray);

void posesOfObjects(benchmark::State& state) {
    const Host host(count);
    // Uses the numbers 0 to 9,999 that Poses::ids holds too, so the batch call below names the
    // instances made here.
    for (int i = 0; i < count; ++i)
        Api::createMeshInstance(host.entities[i], -1, i, false, true, {}, {0, 0, 0, 1}, {1, 1, 1});
    Poses poses;
    for (auto _ : state)
        Api::batchUpdateTransforms(count, poses.ids.data(), poses.positions.data(), poses.rotations.data(),
                                   poses.scales.data());
}
BENCHMARK(posesOfObjects);

// Without the engine, whose stand-in answers slowly. Half of them have a level of detail: one pool does not hold all.
void createAndRelease() {
    const auto pool = render_host::MeshObjectPool::Instance();
    std::vector<render_host::Object> objects;
    // All are taken before the first goes back. Releasing each at once would let the pool serve
    // the whole loop with very few objects.
    for (int i = 0; i < count; ++i) objects.push_back(pool->Create(0, i % 2));
    for (const auto& object : objects) pool->releaseObject(object);
}

void objectsForTheFirstTime(benchmark::State& state) {
    for (auto _ : state) {
        // The clock stands while a Host is built and taken down. Each round needs a new one, since
        // a second round on the same Host is what objectsAgain measures.
        state.PauseTiming();
        auto host = std::make_unique<Host>(0);
        state.ResumeTiming();
        createAndRelease();
        state.PauseTiming();
        host.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(objectsForTheFirstTime)->Unit(benchmark::kMillisecond);

void objectsAgain(benchmark::State& state) {
    const Host host(0);
    // Fills the pool untimed, so that the loop finds released objects from its first round on.
    createAndRelease();
    for (auto _ : state) createAndRelease();
}
BENCHMARK(objectsAgain)->Unit(benchmark::kMillisecond);

} // namespace
