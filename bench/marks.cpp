// What marks in a picture of 1280 x 720 cost: a finger's touch among 10,000 things, lines round 50 of them, and fog.
#include "graphics/outline/selection_outline_feature.h"
#include "graphics/outline/selection_outline_mgr.h"
#include "graphics/picking/selector.h"
#include "graphics/sightview/sight_view_world.h"
#include "settings/runtime_value.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

// Times one pick and whole frames over the same grid of boxes. Each benchmark builds its own
// Scene, which registers box i with the render host under the id i, and draws one frame before the
// timed loop starts. pick asks again and again for the object at a fixed point of the screen.
// frame first turns on at most one kind of mark, then adds both render features and waits for each
// picture.
constexpr int count = 10'000, marked = 50;

struct Scene {
    Scene() {
        platform.screen.resize({1280, 720});
        startGraphics(app);
        camera->object()->tag = "MainCamera";
        camera->object()->setPlacement({0, 20, -30}, Quaternion::euler(25, 0, 0));
        const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
        for (int i = 0; i < count; ++i) {
            const auto object = newObject("object");
            object->setPosition({float(i % 100) * 1.5f - 75, 0, float(i / 100) * 1.5f});
            object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
            object->add<MeshRenderer>()->setSharedMaterial(material);
            render_host::addRenderObject({.sandboxId = i, .gameObject = object});
        }
        settings::runtimeValue().setRunning(true);
        drawFrame();
    }
    // The list is reached through a function and is no member, so it has to be emptied here: the
    // next Scene registers the ids 0 to 9,999 again.
    ~Scene() { render_host::RenderObjects().clear(); }

    Platform platform;
    App app{platform};
    Ref<Camera> camera = newObject("camera")->add<Camera>();
};

void pick(benchmark::State& state) {
    Scene scene;
    for (auto _ : state)
        benchmark::DoNotOptimize(
            graphics::Selector::objectAt({640, 300}, render_host::eSpace::WorldSpace, std::set<int>()));
}

// The values are the benchmark's arguments 0 to 3, so their order must agree with DenseRange and
// with the text in the registered name.
enum Marks { none, hard, soft, fog };

void frame(benchmark::State& state) {
    Scene scene;
    const auto marks = Marks(state.range(0));
    // Picks the ids 0, 7, 14 and so on up to 343, all below count and so all registered.
    if (marks == hard || marks == soft)
        for (int i = 0; i < marked; ++i)
            graphics::SelectionOutlineMgr::Instance().Select(i * 7, {Color::white, 3, true, marks == soft});
    if (marks == fog) graphics::addSightViewWorld(), graphics::SightViewWorld::Instance()->setEnabled(true);
    // Both features are there in every case, the plain one too, so the cases differ only by the
    // marks.
    auto& features = pipelineRenderers()[0].features;
    features.push_back(std::make_shared<graphics::SelectionOutlineFeature>());
    features.push_back(std::make_shared<graphics::SightViewRenderFeature>());
    for (auto _ : state) {
        drawFrame();
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for it
    }
}

BENCHMARK(pick)->Name("marks/picking")->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(frame)
    ->Name("marks/frame (0 plain, 1 hard lines, 2 soft ones, 3 fog)")
    ->DenseRange(none, fog)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
