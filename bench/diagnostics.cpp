// A frame of 10,000 objects before any developer's window was made, and after all of them were shown and hidden again.
// It may take at most 1.1 times as long.
#include "bridge/sandbox_dll.h"
#include "diagnostics/monitor/monitor_manager.h"
#include "diagnostics/start.h"
#include "native/engine/control.h"
#include "render_host/materials/render_manager.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/start.h"
#include "stage/graphics/texture.h"
#include "stage/scene/app.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/start.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

constexpr int count = 10'000, frames = 40;

// Steps the app 40 times and returns the median, so a few slow frames do not shift the result.
double medianStep(App& app) {
    std::vector<double> steps;
    for (int i = 0; i < frames; ++i) {
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for the last frame
        app.step(1. / 60);
        steps.push_back(frameStats().stepTime);
    }
    // Only the element in the middle has to be in its place, so a full sort is not needed. Of 40
    // steps this picks the one at index 20, the upper of the middle two.
    std::ranges::nth_element(steps, steps.begin() + frames / 2);
    return steps[frames / 2];
}

void frameWithHiddenWindows(benchmark::State& state) {
    Platform platform;
    App app(platform);
    // Restarted before the binding is set up, so that the binding meets an engine in its first
    // state.
    bridge::Entry("standinControl").call<standin::Control*>()->restart();
    engine::SandboxDLL::initializeSandboxBinding(native::eApplicationMode::kPlayer);
    startGraphics(app);
    startUi(app);
    diagnostics::startDiagnostics(app);
    newObject("EditCamera")->add<Camera>()->object()->setPosition({0, 0, -5});
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    for (int i = 0; i < count; ++i) {
        const auto object = newObject("object");
        // Two layers of 5000, each 100 wide and 50 deep. Object 5250 lies at {0, 0, 4}: column 50,
        // upper layer, row 2.
        object->setPosition({float(i % 100) * 1.2f - 60, float(i / 5000) * 3 - 3, float(i / 100 % 50) * 2});
        object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
        const auto renderer = object->add<MeshRenderer>();
        renderer->setSharedMaterial(material);
        render_host::RenderManager::Instance()->RegisterRenderer(renderer);
    }
    // The result is dropped: these frames take the work that is done only once.
    medianStep(app);
    for (auto _ : state) {
        // Measured anew in each round, so that a slow change of the machine's speed touches both
        // sides of the ratio.
        const double before = medianStep(app);
        const auto window = copy(loadAsset<Template>("PerformanceMonitorCanvas")->root.get());
        const auto monitor = window->component<diagnostics::MonitorManager>();
        monitor->ShowPerformanceInfo(true);
        // Turns on whatever the window can show, so that all its parts have run before it is
        // hidden.
        for (const auto& toggle : window->componentsBelow<Toggle>()) toggle->setOn(true);
        const double shown = medianStep(app);
        monitor->ShowPerformanceInfo(false);
        // Dropped as well, so that the frames right after hiding do not count as the lasting cost.
        medianStep(app);
        const double after = medianStep(app);
        state.counters["before_us"] = before * 1e6;
        state.counters["shown_us"] = shown * 1e6;
        // A step of 5 ms before and 5.25 ms after gives 1.05. Each round overwrites the counters,
        // so the last one is reported.
        state.counters["ratio"] = after / before;
        // Removed, so that the next round does not start with a hidden window of this one.
        destroy(window);
    }
}
BENCHMARK(frameWithHiddenWindows)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
