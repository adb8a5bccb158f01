#include "diagnostics/formats.h"

namespace diagnostics {

std::string formatBytes(std::int64_t bytes) {
    if (bytes < 0) return "Unknown";
    if (bytes < 512) return stage::format("{0:0}B", bytes);
    if (bytes < 512 * 1024) return stage::format("{0:0.0}KB", double(bytes) / 1024);
    if (bytes < 512 * 1024 * 1024) return stage::format("{0:0.0}MB", double(bytes / 1024) / 1024);
    return stage::format("{0:0.00}GB", double(bytes / 1024 / 1024) / 1024);
}

std::string formatRate(std::int64_t bytesPerSecond) {
    return bytesPerSecond < 0 ? "Unknown" : formatBytes(bytesPerSecond) + "/s";
}

std::string formatNumber(std::int64_t number) {
    if (number < 1000) return stage::toText(number);
    if (number < 1000000) return stage::toText(double(number) * 0.001, "f1") + "k";
    return stage::toText(double(number) * 0.000001, "f1") + "M";
}

} // namespace diagnostics
