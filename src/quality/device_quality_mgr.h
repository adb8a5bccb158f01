// How good a picture this device can afford, and how good it is now.
#pragma once
#include "foundation/singleton.h"
#include "quality/morwent_benchmark.h"
#include "stage/core/event.h"

namespace quality {

class DeviceQualityMgr : public foundation::Singleton<DeviceQualityMgr> {
public:
    QualityLevel m_currentLevel = QualityLevel::Unknow;   // until one is set
    QualityLevel m_benchMarkLevel = QualityLevel::Unknow; // the device's own
    QualityLevel m_loginLevel = QualityLevel::Unknow;     // the one that the app began with, if somebody chose it
    // The engine has set this one; `Unknow` for the device's own.
    stage::Event<QualityLevel> qualityChangeEvent;
    // Whoever has set it, pictures are as good as this from now on.
    stage::Event<QualityLevel> levelApplied;

    // What the engine says of the device. For the filter see `MipLevelForCurrentQuality`.
    bool IsLowMemoryDevice = false, IsResFilterRequired = false;

    // `Unknow` sets the device's own. A device that is weaker than it says gets the best that it can bear, whatever is
    // asked for. A global one is kept as the player's choice.
    void setQualityLevel(QualityLevel targetLevel, bool isGlobalSet);
};

// How many of the finest levels of textures and characters this device leaves out.
int MipLevelForCurrentQuality();

} // namespace quality
