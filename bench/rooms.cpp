// What a picture of 1280 x 720 costs that a wall fills: under the sky, in the box of a probe for what surfaces mirror,
// and in a room that has a light of its own, too. The first two should not pay for the third.
#include "stage/graphics/additional_data.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/reflection_probe.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/app.h"
#include "stage/scene/resources.h"
#include <benchmark/benchmark.h>

using namespace stage;

namespace {

enum Room { none, mirrored, lit };

void frame(benchmark::State& state) {
    Platform platform;
    platform.screen.resize({1280, 720});
    App app(platform);
    startGraphics(app);
    newObject("camera")->add<Camera>()->object()->setPosition({0, 0, -2});
    const auto wall = newObject("wall");
    wall->setLocalScale({20, 20, 1});
    wall->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    material->set("_Smoothness", 0.5f);
    wall->add<MeshRenderer>()->setSharedMaterial(material);
    if (const auto room = Room(state.range(0)); room != none) {
        const auto probe = newObject("room")->add<ReflectionProbe>();
        probe->boxSize = {50, 50, 50};
        probe->bakedTexture =
            makeAsset<Texture>(TextureDescription{.width = 64, .height = 64, .levels = 0, .kind = TextureKind::cube});
        const auto data = additionalData<ReflectionProbeAdditionalData>(*probe);
        if (room == lit) data->environmentLightType = ReflectionProbeAdditionalData::EnvironmentLightType::color;
    }
    drawFrame();
    for (auto _ : state) {
        drawFrame();
        Texture(1, 1).readPixels({0, 0, 1, 1}, 0, 0); // waits for it
    }
}
BENCHMARK(frame)
    ->Name("rooms/frame (0 sky, 1 mirrored, 2 lit)")
    ->DenseRange(none, lit)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime();

} // namespace
