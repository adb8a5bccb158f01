// Which devices are how good: tables below the storage folder, with a line for each chip, graphics device or model.
#pragma once
#include "quality/morwent_benchmark.h"

namespace quality::MorwentBenchmark {

inline constexpr const char* LogChannel = "Benchmark";

// The first line that describes this device; none when there is none. The chip goes before the graphics device.
std::optional<Finding> CheckHardwareInfoSoC();
std::optional<Finding> CheckHardwareInfoGPU();
std::optional<Finding> CheckHardwareModelIOS();
// Chip and graphics device together; the display may need a lower level than they can afford.
std::optional<Finding> CheckHardwareInfoSOCGPU();

} // namespace quality::MorwentBenchmark
