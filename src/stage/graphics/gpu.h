// What the graphics device is and can do. Every format of formats.h is supported.
#pragma once
#include "stage/device/device_facts.h"

namespace stage {

// For the platform's record. Makes the context.
DeviceFacts::Graphics describeGpu();

// Whether that is a driver which draws on the processor, for want of a graphics card.
bool drawsOnProcessor(std::string_view device);

inline constexpr bool hasCompute = true, hasRayTracing = false;
// Depth runs from 0 near by to 1 far away, and row 0 of a texture is its bottom row.
inline constexpr bool hasReversedDepth = false, textureStartsAtTop = false;

} // namespace stage
