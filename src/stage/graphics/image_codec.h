// PNG and JPEG. Their rows start at the top, ours at the bottom: this is the only place that turns them.
#pragma once
#include "stage/core/bytes.h"

namespace stage {

class Texture;

// The texture takes the picture's size. False for bad data, which changes nothing.
bool loadImage(Texture& texture, BytesView file);
// Of a texture with a CPU copy.
Bytes toPng(const Texture& texture);

} // namespace stage
