// What the device is, and how good a picture it is asked for.
#pragma once
#include "diagnostics/models.h"

namespace diagnostics {

// As the app began.
class DeviceInfoModel : public IModel {
public:
    std::string CPUInfo, GraphicAPI, GPU, OS;
    int CPUCore = 0, RAMSize = 0, VRAM = 0; // megabytes
    int MaxTextureSize = 0, ShaderLevel = 0;
    int ScreenWidth = 0, ScreenHeight = 0, ScreenRefreshRate = 0;

    void Init() override { GetSystemInfo(); }
    void GetSystemInfo();
};

class QualityModel : public IModel {
public:
    int Level = 0;
    static float Benchmark(); // milliseconds

    void Init() override { Refresh(); }
    void Refresh();
};

} // namespace diagnostics
