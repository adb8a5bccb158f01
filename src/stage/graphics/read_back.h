// What a texture holds on the graphics device, whole and as it is stored.
#pragma once
#include "stage/graphics/texture.h"

namespace stage {

// The largest level, slice after slice. Waits for the device; blocks are an error.
Bytes bytesOnDevice(Texture& texture);

} // namespace stage
