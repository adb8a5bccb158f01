#include "diagnostics/device_models.h"
#include "quality/morwent_benchmark.h"
#include "stage/device/platform.h"
#include "stage/graphics/pipeline_settings.h"

namespace diagnostics {

void DeviceInfoModel::GetSystemInfo() {
    const stage::Platform& platform = stage::platform();
    const stage::DeviceFacts& facts = platform.facts;
    CPUInfo = facts.processor;
    CPUCore = facts.processorCount;
    RAMSize = facts.memory;
    GraphicAPI = facts.graphics.version;
    GPU = facts.graphics.name;
    VRAM = facts.graphics.memory;
    MaxTextureSize = facts.graphics.maxTextureSize;
    ShaderLevel = facts.graphics.shaderLevel;
    ScreenWidth = platform.screen.size().x;
    ScreenHeight = platform.screen.size().y;
    ScreenRefreshRate = int(platform.screen.refreshRate);
    OS = facts.system;
}

float QualityModel::Benchmark() { return quality::MorwentBenchmark::TimeScore(); }
void QualityModel::Refresh() { Level = stage::qualityLevel(); }

} // namespace diagnostics
