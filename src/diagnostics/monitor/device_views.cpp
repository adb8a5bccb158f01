/*
 * Turns the device and quality models into text for the screen. DeviceInfoView builds its lines
 * once at start, while QualityView reads its model again whenever it is enabled.
 */
#include "diagnostics/monitor/device_views.h"

namespace diagnostics {

std::string DeviceInfoView::GenDeviceInfo() const {
    std::string text;
    // Puts the line break before a line, not after it, so the text ends without an empty line. A
    // line reads like "RAM : 8192 MB", with the caption coloured.
    const auto add = [&](const char* caption, std::string_view pattern, const auto&... facts) {
        if (!text.empty()) text += '\n';
        text += stage::format("<color=#66D1F8>{0}</color> : ", caption) + stage::format(pattern, facts...);
    };
    add("CPU", "{0} [{1}]", Model->CPUInfo, Model->CPUCore);
    add("RAM", "{0} MB", Model->RAMSize);
    add("Graphics API", "{0}", Model->GraphicAPI);
    add("GPU", "{0}", Model->GPU);
    add("VRAM", "{0} MB", Model->VRAM);
    add("Shader Level", "{0}", Model->ShaderLevel);
    add("Screen", "{0}x{1} @{2} Hz", Model->ScreenWidth, Model->ScreenHeight, Model->ScreenRefreshRate);
    add("OS", "{0}", Model->OS);
    return text;
}

void DeviceInfoView::onStart() {
    m_deviceInfoText = object()->find("Text")->component<stage::Text>();
    m_deviceInfoText->setText(GenDeviceInfo());
}

const char* QualityView::TransferLevel(int level) {
    constexpr const char* names[] = {"Low", "Medium", "High"};
    // Levels outside 0 to 2 would index past the table, so they get a fixed word.
    return level >= 0 && level < 3 ? names[level] : "Unknow";
}

void QualityView::onEnable() {
    // Must come before the reads below, which take their values from the model.
    Model->Refresh();
    QualityLevel->setText(TransferLevel(Model->Level));
    Benchmark->setText(stage::format("{0} ms", Model->Benchmark()));
}

} // namespace diagnostics
