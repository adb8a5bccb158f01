// How good a picture can be, and what the player chose.
#pragma once
#include "stage/core/describe.h"

namespace graphics {

// `Unknow` as a choice leaves it to the device.
ENUMERATION(QualityLevel, Unknow = -1, VeryLow, Low, Medium, High, Ultra)

namespace MorwentBenchmark {

void WriteUserConfig(QualityLevel level);
QualityLevel ReadUserConfig();

} // namespace MorwentBenchmark
} // namespace graphics
