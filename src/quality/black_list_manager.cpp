/*
 * Looks the model up by its exact name, case included; one that is not listed gets 4, the top
 * level, and so no cap.
 */
#include "quality/black_list_manager.h"
#include "settings/app_log.h"

namespace quality {

std::int32_t BlackListManager::GetCurrentDeviceConfig() const {
    const std::string& model = stage::platform().facts.model;
    settings::Log::i(settings::Log::DefautChannel, "GetCurrentDeviceConfig, deviceModel is [{0}]", model);
    const auto found = m_blacklistConfigs.find(model);
    return found == m_blacklistConfigs.end() ? 4 : found->second.maxQualityLevel;
}

} // namespace quality
