/*
 * Answers the engine's questions about quality with plain numbers from `DeviceQualityMgr` and the
 * benchmark, and passes its orders on. Levels travel as the values of the enumeration, from -1 for
 * `Unknow` to 4 for Ultra.
 */
#include "quality/quality_callbacks.h"
#include "quality/device_quality_mgr.h"
#include "stage/graphics/debug_view.h"

namespace quality {

int QualityCallbacks::getBenchmarkQualityLevel() { return int(DeviceQualityMgr::Instance().m_currentLevel); }
int QualityCallbacks::getBenchmarkSuggestQualityLevel() { return int(DeviceQualityMgr::Instance().m_benchMarkLevel); }
int QualityCallbacks::getUserConfigQualityLevel() { return int(MorwentBenchmark::ReadUserConfig()); }
int QualityCallbacks::getBenchmarkHardwareLevel() { return MorwentBenchmark::HardwareLevel(); }
float QualityCallbacks::getBenchmarkTimeScore() { return MorwentBenchmark::TimeScore(); }

void QualityCallbacks::setQualityLevel(int level, bool isGlobalSet) {
    auto& quality = DeviceQualityMgr::Instance();
    const auto wanted = QualityLevel(level);
    // A -1 is replaced before the call, so a global setting keeps the device's level by its name
    // once that is known.
    quality.setQualityLevel(wanted == QualityLevel::Unknow ? quality.m_benchMarkLevel : wanted, isGlobalSet);
    // Listeners get the request as it came, not the level that a cap may have made of it.
    quality.qualityChangeEvent(wanted);
}

void QualityCallbacks::showDebugView(int mode) { stage::setDebugMode(stage::DebugMode(mode)); }

} // namespace quality
