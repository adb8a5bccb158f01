// How good a picture this device can afford, and how good it is now.
#pragma once
#include "foundation/singleton.h"
#include "graphics/quality/morwent_benchmark.h"
#include "stage/core/event.h"

namespace graphics {

class DeviceQualityMgr : public foundation::Singleton<DeviceQualityMgr> {
public:
    QualityLevel m_currentLevel = QualityLevel::Unknow;   // until one is set
    QualityLevel m_benchMarkLevel = QualityLevel::Unknow; // the device's own
    // The engine has set this one; `Unknow` for the device's own.
    stage::Event<QualityLevel> qualityChangeEvent;

    void setQualityLevel(QualityLevel targetLevel, bool isGlobalSet); // the latter keeps it as the player's choice
};

} // namespace graphics
