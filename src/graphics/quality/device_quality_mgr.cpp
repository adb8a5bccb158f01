/*
 * Makes the chosen level the current one and passes it to the stage. `Unknow` is replaced by the
 * benchmark level, but a global choice is written down unreplaced.
 */
#include "graphics/quality/device_quality_mgr.h"
#include "host/not_built.h"
#include "stage/graphics/pipeline_settings.h"

namespace graphics {

void DeviceQualityMgr::setQualityLevel(QualityLevel targetLevel, bool isGlobalSet) {
    host::notBuiltYet("MorwentBenchmark"); // it knows the device's own level
    if (isGlobalSet) MorwentBenchmark::WriteUserConfig(targetLevel);
    m_currentLevel = targetLevel == QualityLevel::Unknow ? m_benchMarkLevel : targetLevel;
    stage::setQualityLevel(int(m_currentLevel));
}

} // namespace graphics
