/*
 * Decides which quality level holds and puts it into force. The benchmark's finding is compared
 * with the blacklist's cap, the request is replaced where the cap is lower, and `apply` then
 * switches the pipeline settings and the shader keywords. Those who listen to `levelApplied` are
 * called last, when the new settings are in place.
 */
#include "quality/device_quality_mgr.h"
#include "quality/black_list_manager.h"
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/shader_globals.h"
#include "stage/scene/resources.h"
#include <algorithm>

namespace quality {

using enum QualityLevel;

namespace {

struct Tier {
    const char *settings, *keyword;
};
constexpr Tier tiers[] = {{"Settings/Low", "_VORKO_HARDWARE_VERY_LOW"},
                          {"Settings/Low", "_VORKO_HARDWARE_LOW"},
                          {"Settings/Medium", "_VORKO_HARDWARE_MED"},
                          {"Settings/High", "_VORKO_HARDWARE_HIGH"},
                          {"Settings/Ultra", "_VORKO_HARDWARE_ULTRA"}};

void apply(QualityLevel level) {
    // `Unknow` is -1, and a level cast from a plain int may be any number; neither may index the
    // table.
    if (level < VeryLow || level > Ultra) return;
    const Tier& wanted = tiers[int(level)];
    stage::setQualityLevel(int(level));
    stage::PipelineSettings::setActive(stage::loadAsset<stage::PipelineSettings>(wanted.settings));
    stage::PipelineSettings::inForce().detail = level == VeryLow ? 0.5f : 1; // both weakest ones share theirs
    for (const Tier& tier : tiers) stage::setGlobalKeyword(tier.keyword, &tier == &wanted);
}

} // namespace

void DeviceQualityMgr::setQualityLevel(QualityLevel targetLevel, bool isGlobalSet) {
    MorwentBenchmark::Init();
    const QualityLevel found = MorwentBenchmark::DeviceLevel();
    const auto cap = QualityLevel(BlackListManager::Instance().GetCurrentDeviceConfig());
    m_benchMarkLevel = std::min(found, cap);
    // With High found and a cap of 1, Low replaces any request, even one for VeryLow. With a cap
    // of 4 the request stands, `Unknow` included.
    const QualityLevel request = cap < found ? cap : targetLevel;
    if (isGlobalSet) MorwentBenchmark::WriteUserConfig(request);
    // Has to precede the next assignment: that the current level is still `Unknow` is what marks
    // the first setting.
    if (request != Unknow && m_currentLevel == Unknow) m_loginLevel = request;
    m_currentLevel = request == Unknow ? m_benchMarkLevel : request;
    apply(m_currentLevel);
    levelApplied(m_currentLevel);
}

int MipLevelForCurrentQuality() { return DeviceQualityMgr::Instance().IsResFilterRequired ? 1 : 0; }

} // namespace quality
