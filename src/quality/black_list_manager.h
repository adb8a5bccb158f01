// Devices that are weaker than they say.
#pragma once
#include "foundation/singleton.h"
#include <map>

namespace quality {

class BlackListManager : public foundation::Singleton<BlackListManager> {
public:
    struct BlackListConfig {
        std::int32_t maxQualityLevel;
    };
    // The highest graphics quality that this device may have, from 0 to 4.
    std::int32_t GetCurrentDeviceConfig() const;

private:
    const std::map<std::string, BlackListConfig> m_blacklistConfigs{{"meizu 16s", {1}}, {"Xiaomi MI 8 UD", {1}}};
};

} // namespace quality
