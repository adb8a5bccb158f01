/*
 * Answers the engine's calls about diagnostics: some switch panels or the frame statistics, others
 * fill a record with figures of the current frame or facts about the device.
 * serveProfilerRenderCallbacks offers the functions of RenderCallbacks to the engine. The panel
 * switches go through ProfilerManager, while the records are filled straight from the stage, the
 * render model and the particle system.
 */
#include "bindings/render_api/classes.h"
#include "diagnostics/monitor/render_model.h"
#include "diagnostics/profiler/callbacks.h"
#include "diagnostics/profiler/frame_stats_gui.h"
#include "diagnostics/profiler/profiler_manager.h"
#include "particles/particle_update_system.h"
#include "stage/device/platform.h"
#include "stage/device/process_memory.h"
#include "stage/graphics/frame_stats.h"
// Must stand before the include below, as a macro reaches only what comes after it.
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace diagnostics {
namespace {

struct RenderCallbacks {
    static void showPerformanceInfo(bool enable) { ProfilerManager::Instance()->ShowPerformanceInfo(enable); }
    static void showDeviceInfo(bool enable) { ProfilerManager::Instance()->ShowDeviceInfo(enable); }
    static void showHeatMap(bool enable) { ProfilerManager::Instance()->ShowHeatMapInfo(enable); }
    static void showFrameStats(int mode) {
        // Ignored while there is no box. The number is cast without a check, so it has to be a
        // value of ShowMode.
        if (const auto box = FrameStatsGUI::Instance()) box->Show(FrameStatsGUI::ShowMode(mode));
    }

    static void fillGraphicDebug(engine::sGraphicProfilerData record) {
        // Counted once for all six fields of meshes, vertices and triangles, so that they belong
        // to the same moment.
        const Geometry scene = RenderModel::CalcVertexTriangle();
        // Both stay 0 if there is no particle system.
        int active = 0, all = 0; // particles
        if (const auto system = particles::ParticleUpdateSystem::Instance()) system->ParticleCount(active, all);
        // A float holds every whole number only up to 16777216; larger amounts are rounded, so
        // this is a figure to show and not one to reckon with exactly.
        record.setCPURAM(float(stage::processMemory().reserved));
        // The unscaled time, so that slowing or pausing the game's clock doesn't distort it.
        record.setFrameTime(stage::platform().clock.unscaledDelta);
        record.setGPURAM(float(stage::memoryTotals().deviceBytes));
        record.setMeshCount(scene.renderersInView);
        record.setTotalMeshCount(scene.renderers);
        // Screen stands for what is in view and Scene for everything counted; swapping them would
        // exchange the partial figures with the totals.
        record.setVertexCount(int(scene.ScreenVertex));
        record.setTotalVertexCount(int(scene.SceneVertex));
        record.setTriangleCount(int(scene.ScreenTriangle));
        record.setTotalTriangleCount(int(scene.SceneTriangle));
        record.setFrameStatDrawCall(stage::frameStats().all.drawCalls);
        record.setActiveParticleCount(active);
        record.setTotalParticleCount(all);
    }

    static void fillDeviceInfo(engine::sDeviceInfoData record) {
        const stage::DeviceFacts& facts = stage::platform().facts;
        const stage::Screen& screen = stage::platform().screen;
        record.setCpuModel(facts.processor);
        record.setGpuModel(facts.graphics.name);
        record.setGraphicApi(facts.graphics.version);
        record.setOS(facts.system);
        record.setRAM(facts.memory);
        // The height is y and the width below is x.
        record.setScreenHegiht(screen.size().y);
        record.setScreenWidth(screen.size().x);
        // The cast cuts off a fraction instead of rounding: 59.94 becomes 59.
        record.setScreenRefeshRate(int(screen.refreshRate));
        record.setShaderLevel(facts.graphics.shaderLevel);
        record.setVRAM(facts.graphics.memory);
    }
};

} // namespace

void serveProfilerRenderCallbacks() { engine::serve<RenderCallbacks>(); }

} // namespace diagnostics
