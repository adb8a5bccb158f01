// A frame of 10,000 objects after all developers' tools were opened and hidden again: at most 1.1 times as long as
// before.
#include "app/screens/dialog_stack.h"
#include "client/global_ui.h"
#include "diagnostics/consoles/cvar_console.h"
#include "diagnostics/consoles/log_viewer.h"
#include "diagnostics/monitor/display_debug_text.h"
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/frame_stats_manager.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "diagnostics/start.h"
#include "host/sandbox_manager.h"
#include "render_host/cameras/camera_manager.h"
#include "render_host/materials/render_manager.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/start.h"
#include "stage/scene/copy.h"
#include "stage/scene/resources.h"
#include "stage/ui/start.h"
#include "ui/sandbox/ui_runtime.h"
#include <benchmark/benchmark.h>
#include <ctime>

using namespace stage;
using namespace diagnostics;

namespace {

// A whole client with its user interface, tools and objects. The app is declared after the
// platform it is built on and before the consoles, so the references to those are let go first.
class Scene {
public:
    Scene() {
        // The processor draws the pixels, too; a small screen keeps their share of the frame low.
        platform.screen.resize({160, 90});
        startGraphics(app);
        startUi(app);
        startDiagnostics(app);
        ui::addUiRuntime();
        client::addGlobalUi();
        const auto camera = newObject("EditCamera")->add<Camera>(); // what it sees is counted
        render_host::CameraManager::Instance().RegisterCamera(camera);
        camera->object()->tag = "MainCamera";
        camera->object()->setPlacement({0, 20, -30}, Quaternion::euler(25, 0, 0));
        const auto material = makeAsset<Material>(Shader::find("Vorko/Scene/Base"));
        // A square of 100 by 100 objects, 1.5 apart: object 250 lies at {0, 0, 3}.
        for (int i = 0; i < 10'000; ++i) {
            const auto object = newObject("object");
            object->setPosition({float(i % 100) * 1.5f - 75, 0, float(i / 100) * 1.5f});
            object->add<MeshHolder>()->setSharedMesh(loadAsset<Mesh>("Models/Primitive_Box"));
            const auto renderer = object->add<MeshRenderer>();
            renderer->setSharedMaterial(material);
            render_host::RenderManager::Instance()->RegisterRenderer(renderer);
        }
    }

    // Shows or hides all the tools together. Hiding keeps the consoles and only makes them
    // inactive, so what they still cost afterwards can be measured.
    void showTools(bool show) {
        const auto monitor = ProfilerManager::Instance();
        monitor->ShowPerformanceInfo(show);
        monitor->ShowDeviceInfo(show);
        monitor->ShowHeatMapInfo(show);
        FrameStatsManager::Instance()->ShowFrameStatsInfo(show);
        FrameStatsGUI::Instance()->Show(show ? FrameStatsGUI::ShowMode::Full : FrameStatsGUI::ShowMode::None);
        DisplayDebugText::Instance()->flushScreenLog(show ? "A text of the engine" : "");
        const auto variables = cVarDebugConsoleManager::Instance();
        // Hides the variables the way their own close button does.
        show ? variables->showDebugCanvas() : variables->onCloseButtonClicked();
        // Both consoles are made at the first call and kept, so later calls switch the same two
        // instead of adding more.
        if (m_consoles.empty())
            m_consoles = {copy(loadAsset<Template>(host::SandboxManager::reporterPath)->root.get()),
                          app::DialogStack::Show(app::DialogViewConst::LuaConsole)};
        for (const auto& console : m_consoles) console->setActive(show);
    }

    // Each frame moves time on by the same 0.02 seconds, however long it took, so every frame has
    // the same span to work through.
    void step() { app.step(0.02); }

private:
    Platform platform;
    App app{platform};
    std::vector<Ref<SceneObject>> m_consoles;
};

// Seconds of the processor, which draws here, too: the least of many frames.
double leastFrame(Scene& scene) {
    // Starts at one second, which is therefore also the most this can return.
    double least = 1;
    for (int frame = 0; frame < 50; ++frame) {
        // This clock counts the processor time of the whole process and not the time on the wall,
        // so waiting while other programs run adds little.
        const std::clock_t start = std::clock();
        scene.step();
        least = std::min(least, double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    return least;
}

void hiddenTools(benchmark::State& state) {
    double before = 1, hidden = 1;
    for (auto _ : state) { // by turns: others use the machine, too
        {
            // Ends with its block, so the second scene is built only after this one is gone and
            // there is one app at a time. Both sides start from a new scene.
            Scene scene;
            before = std::min(before, leastFrame(scene));
        }
        Scene scene;
        scene.showTools(true);
        // One frame with everything open lets the tools do their work before they are hidden.
        scene.step();
        scene.showTools(false);
        hidden = std::min(hidden, leastFrame(scene));
    }
    state.counters["least_ms"] = before * 1000;
    // With 10 ms before and 10.5 ms after, this is 1.05. Both are the least over all rounds so
    // far.
    state.counters["times_before"] = hidden / before; // at most 1.1
}

// The time reported for a round includes building two scenes, so the counters are the result to
// look at. Eight rounds of 50 frames make 400 frames for each side.
BENCHMARK(hiddenTools)->Name("developer_tools/hidden_again")->Iterations(8)->Unit(benchmark::kMillisecond);

} // namespace
