// What the developer's tools cost a frame of 10,000 objects: before they were opened, while they are hidden again, and
// while they show.
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "diagnostics/start.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/renderer.h"
#include "stage/graphics/start.h"
#include "stage/scene/resources.h"
#include "stage/ui/start.h"
#include "ui/sandbox/ui_runtime.h"
#include <benchmark/benchmark.h>

using namespace stage;
using namespace diagnostics;

namespace {

enum Tools { none, hidden, shown };

void show(bool enable) {
    ProfilerManager::Instance()->ShowPerformanceInfo(enable);
    ProfilerManager::Instance()->ShowDeviceInfo(enable);
    FrameStatsManager::Instance()->ShowFrameStatsInfo(enable);
    FrameStatsGUI::Instance()->Show(enable ? FrameStatsGUI::ShowMode::Full : FrameStatsGUI::ShowMode::None);
}

void frame(benchmark::State& state) {
    Platform platform;
    App app{platform};
    platform.screen.resize({640, 360});
    startGraphics(app);
    startUi(app);
    startDiagnostics(app);
    ui::addUiRuntime();
    const auto camera = newObject("camera")->add<Camera>();
    camera->object()->tag = "MainCamera";
    camera->object()->setPlacement({0, 20, -30}, Quaternion::euler(25, 0, 0));
    const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
    for (int i = 0; i < 10'000; ++i) {
        const auto object = newObject("object");
        object->setPosition({float(i % 100) * 1.5f - 75, 0, float(i / 100) * 1.5f});
        object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
        object->add<MeshRenderer>()->setSharedMaterial(material);
    }
    if (state.range(0) != none) show(true);
    for (int i = 0; i < 10; ++i) app.step(0.02);
    if (state.range(0) == hidden) show(false);
    app.step(0.02);
    for (auto _ : state) app.step(0.02);
}

BENCHMARK(frame)
    ->Name("developer_tools/frame (0 not opened yet, 1 hidden again, 2 shown)")
    ->DenseRange(none, shown)
    ->Unit(benchmark::kMillisecond);

} // namespace
