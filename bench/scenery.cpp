// What players feel when a game has 3,000 things merged, or gets them back as they were merged at an earlier visit: the
// engine's call, and the longest frame after it. No picture is drawn.
#include "bindings/binding_delegates_container.h"
#include "bridge/sandbox_dll.h"
#include "graphics/instancing/static_space.h"
#include "graphics/instancing/texture_array_config.h"
#include "graphics/presentation/environment_manager.h"
#include "graphics/start.h"
#include "native/engine/builders/merged.h"
#include "render_host/s_mirel_render_api.h"
#include "render_host/start.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/scenes.h"
#include <benchmark/benchmark.h>
#include <ctime>

using namespace stage;

namespace {

constexpr int count = 3000;
constexpr native::sGuid place{1, 2, 3, 4};

// That this thread works: others use the machine, too.
double milliseconds(const std::function<void()>& work) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    };
    const double start = now();
    work();
    return now() - start;
}

struct Town {
    stage::Platform platform;
    App app{platform};
    standin::Control& engine = *bridge::Entry("standinControl").call<standin::Control*>();
    std::optional<standin::World> world;
    std::vector<const standin::Thing*> things;

    Town() {
        engine.restart();
        engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
        engine::BindingDelegatesContainer::initBindingDelegates();
        startGraphics(app);
        render_host::startRenderHost(app);
        graphics::startPresentation(app);
        render_host::sMirelRenderApi::createMatAndMesh();
        graphics::addEnvironment();
        graphics::CreateBatchTextureArrays(); // a software renderer clears their memory, which takes as long
        world.emplace(engine);
        using enum native::ePrimitiveShape;
        for (int i = 0; i < count; ++i) {
            standin::Thing& thing =
                world->shape(i % 2 ? kShapeSphere : kShapeBox, "thing", fromHsv({float(i) / count, 0.5f, 1}));
            things.push_back(&thing.at({float(i % 60) * 2, 0, float(i / 60) * 2}));
        }
        world->show();
        app.step(0.02);
    }
    ~Town() { world->release(); }

    // Tells what the call takes, and the longest frame until it is over.
    void measure(benchmark::State& state, const std::function<void()>& call, const std::function<bool()>& over) {
        state.counters["call_ms"] = milliseconds(call);
        double longest = 0;
        while (!over()) longest = std::max(longest, milliseconds([this] { app.step(0.02); }));
        state.counters["longest_frame_ms"] = longest;
    }
    static bool isAllThere() {
        const auto spaces = findComponents<graphics::StaticSpace>();
        return std::ranges::all_of(spaces, [](const auto& space) { return space->StaticBatchProgress() == 100; });
    }
};

standin::BakedScenery kept;

void merge(benchmark::State& state) {
    Town town;
    for (auto _ : state)
        town.measure(
            state, [&] { standin::mergeByUs(town.engine, place, town.things, kept); },
            [] { return Town::isAllThere() && !kept.data.empty(); });
}

void comeBack(benchmark::State& state) {
    Town town;
    for (auto _ : state) town.measure(state, [&] { standin::rebuild(town.engine, place, kept); }, Town::isAllThere);
}

BENCHMARK(merge)->Name("scenery/1 merged")->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(comeBack)->Name("scenery/2 at the next visit")->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
