/*
 * Registers the quality callbacks with the engine when the app starts. `startQuality` hands over a
 * struct of static functions, which need no object and look up the manager at each call.
 */
#include "quality/start.h"
#include "bindings/render_api/classes.h"
#include "quality/device_quality_mgr.h"
#include "stage/graphics/debug_view.h"
// Names the list for the include below, so it has to be defined before it.
#define ENGINE_LIST "engine_api/classes/render_api.def"
#include "bindings/serve.h"

namespace quality {
namespace {

// Local to this file. Including quality_callbacks.h here as well would make the name ambiguous in
// `startQuality`.
struct QualityCallbacks {
    static int getBenchmarkQualityLevel() { return int(DeviceQualityMgr::Instance().m_currentLevel); }
    static int getBenchmarkSuggestQualityLevel() { return int(DeviceQualityMgr::Instance().m_benchMarkLevel); }
    static int getUserConfigQualityLevel() { return int(MorwentBenchmark::ReadUserConfig()); }
    static int getBenchmarkHardwareLevel() { return MorwentBenchmark::HardwareLevel(); }
    static float getBenchmarkTimeScore() { return MorwentBenchmark::TimeScore(); }
    static void setQualityLevel(int level, bool isGlobalSet) {
        auto& quality = DeviceQualityMgr::Instance();
        const auto wanted = QualityLevel(level);
        // Before a level was first set, the device's own is still `Unknow`; the manager then works
        // it out itself.
        quality.setQualityLevel(wanted == QualityLevel::Unknow ? quality.m_benchMarkLevel : wanted, isGlobalSet);
        quality.qualityChangeEvent(wanted);
    }
    static void showDebugView(int mode) { stage::setDebugMode(stage::DebugMode(mode)); }
};

} // namespace

void startQuality(stage::App&) { engine::serve<QualityCallbacks>(); }

} // namespace quality
