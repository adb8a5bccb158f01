// Masks of eight neighbours, by which center pieces are chosen. Two bits on is a quarter turn.
#pragma once
#include "stage/core/log.h"
#include <bit>

namespace voxel::bitMask {

inline constexpr std::uint8_t ONE_SIDED_GUARDRAILS_OUTER_CORNER_BITMASK = 0xE0,
                              ONE_SIDED_GUARDRAILS_INNER_CORNER_BITMASK = 0xA0,
                              ONE_SIDED_GUARDRAILS_SINGLE_CONNECT_BITMASK = 0x08,
                              ONE_SIDED_GUARDRAILS_REVERSE_SINGLE_CONNECT_BITMASK = 0x7F,
                              ONE_SIDED_GUARDRAILS_DOUBLE_CONNECT_BITMASK = 0x88,
                              STAIRS_OUTER_CORNER_DEFAULT_BITMASK = 0x20, STAIRS_INNER_CORNER_DEFAULT_BITMASK = 0xA0,
                              SUNSHADE_INNER_CORNER_DEFAULT_BITMASK = 0x7D;
inline constexpr std::uint8_t bitValues[] = {1, 2, 4, 8, 16, 32, 64, 128};

constexpr std::uint8_t RotateLeft(std::uint8_t mask, int count) { return std::rotl(mask, count); }
constexpr std::uint8_t RotateRight(std::uint8_t mask, int count) { return std::rotr(mask, count); }
constexpr bool HasUpperNeighbor(std::uint8_t neighorMask) { return neighorMask > 15; }
constexpr bool HasLowerNeighbor(std::uint8_t neighorMask) { return neighorMask & 15; }

// How many bits to the right the original was turned: 0, 2, 4 or 6. -1 and a warning when it was not.
inline int GetClockWiseBitRotationCount(std::uint8_t bitMask, std::uint8_t originalBitMask) {
    for (const int count : {0, 2, 4, 6})
        if (bitMask == RotateRight(originalBitMask, count)) return count;
    stage::logWarning("bitMask:{0} is not a rotated version of originalBitMask:{1}", bitMask, originalBitMask);
    return -1;
}
constexpr bool IsBitMaskRotatedFromOriginalBitMask(std::uint8_t bitMask, std::uint8_t originalBitMask) {
    for (const int count : {0, 2, 4, 6})
        if (bitMask == RotateRight(originalBitMask, count)) return true;
    return false;
}

// Exchanges the n bits from p1 on with those from p2 on.
constexpr std::uint8_t SwapBits(std::uint8_t x, int p1, int p2, int n) {
    const int differing = (x >> p1 ^ x >> p2) & ((1 << n) - 1);
    return std::uint8_t(x ^ (differing << p1 | differing << p2));
}

} // namespace voxel::bitMask
