// What the graphics device is and can do. Every format of formats.h is supported.
#pragma once
#include "stage/device/device_facts.h"

namespace stage {

// For the platform's record. Makes the context.
DeviceFacts::Graphics describeGpu();

// Whether that is a driver which draws on the processor, for want of a graphics card.
bool drawsOnProcessor(std::string_view device);

} // namespace stage
