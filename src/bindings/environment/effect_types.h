#pragma once
#include "bridge/wrapper.h"
#include <vector>

namespace engine {

// The effects that a post-processing entity brings, as the engine lists them.
std::vector<ePostProcessingType> effectTypesOf(const cPostProcessing& entity);

} // namespace engine
