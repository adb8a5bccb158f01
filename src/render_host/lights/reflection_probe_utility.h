// The cubes of reflection probes: how they become softer from level to level, and the bytes in which games keep them.
//
// A bare deflate stream of: the side in pixels, then for each face (+X, -X, +Y, -Y, +Z, -Z) the length of its pixels
// and the pixels of all its levels, the largest first. Lengths are 32-bit little-endian, a pixel is alpha, red, green,
// blue.
#pragma once
#include "stage/core/bytes.h"
#include "stage/graphics/render_target.h"

namespace render_host::ReflectionProbeUtility {

using Cube = stage::Asset<stage::Texture>;

inline constexpr int largestSide = 2048;
// With all levels.
Cube makeCube(int side);

// Fills the lower levels from the largest one: a surface mirrors the level that is as dull as itself.
void BlurCubemap(const Cube& cube);

// Of a cube with a copy on the CPU.
stage::Bytes ConvertToByte(const stage::Texture& cube);
// Damaged bytes are a format error. The cube keeps no copy.
Cube ConvertFromByte(stage::BytesView bytes);

} // namespace render_host::ReflectionProbeUtility
