// What the device is, and how good a picture it is asked for.
#pragma once
#include "diagnostics/device_models.h"
#include "stage/ui/text.h"

namespace diagnostics {

// Written once: it does not follow later changes.
class DeviceInfoView : public IView<DeviceInfoModel> {
public:
    stage::Ref<stage::Text> m_deviceInfoText; // on its child "Text"

    std::string GenDeviceInfo() const;
    void onStart() override;
};

class QualityView : public IView<QualityModel> {
public:
    stage::Ref<stage::Text> QualityLevel, Benchmark;

    static const char* TransferLevel(int level);
    void onEnable() override;

private:
    DESCRIBE(QualityView, QualityLevel, Benchmark)
};

} // namespace diagnostics
