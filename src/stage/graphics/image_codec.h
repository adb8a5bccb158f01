// PNG and JPEG. Their rows start at the top, ours at the bottom: this is the only place that turns them.
#pragma once
#include "stage/core/bytes.h"

namespace stage {

class Texture;

// Pixels. Pictures come from anywhere, and a small file can claim a huge one: those with a longer side are bad data.
inline constexpr int longestPicture = 4095;

// The texture takes the picture's size, scaled down to the longest side that is wanted. False for bad data, which
// changes nothing.
bool loadImage(Texture& texture, BytesView file, int longestSide = longestPicture);
// Of a texture with a CPU copy.
Bytes toPng(const Texture& texture);

} // namespace stage
