// How figures are written in the developer's tools.
#pragma once
#include "stage/core/text.h"

namespace diagnostics {

// "511B", "1.5KB", "0.5MB", "0.50GB"; "Unknown" below 0. The next unit begins at half of it.
std::string formatBytes(std::int64_t bytes);
std::string formatRate(std::int64_t bytesPerSecond); // "1.5KB/s"

// "999", "1.5k", "2.5M"
std::string formatNumber(std::int64_t number);

// Figures above their standard are red. Both are written with the pattern.
template <class Number> std::string formatChecked(Number value, Number standard, std::string_view pattern) {
    const std::string text = stage::toText(value, pattern);
    return value > standard ? "<color=red>" + text + "</color>" : text;
}

} // namespace diagnostics
