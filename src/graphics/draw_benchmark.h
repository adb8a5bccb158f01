// Measures how fast this device draws.
#pragma once
#include "quality/morwent_benchmark.h"

namespace graphics::DrawBenchmark {

// Draws a scene that is the same everywhere and takes the time. Nobody does so yet: the tables are enough.
quality::MorwentBenchmark::Finding Run();

} // namespace graphics::DrawBenchmark
