/*
 * Packs colours into 32 bits, combines hashes and tests boxes against planes. The small floats
 * have five exponent bits and no sign, and `pack` makes them for 11 and 10 bits alike. Unpacking
 * goes the short way through a half float, whose exponent is the same, by shifting the mantissa
 * up.
 */
#include "graphics/path_tracing/math_util.h"
#include "stage/graphics/half.h"
#include <algorithm>

namespace PathTracing::MathUtil {
namespace {

template <int mantissaBits> std::uint32_t pack(float number) {
    constexpr std::uint32_t infinite = 31u << mantissaBits;
    constexpr int dropped = 23 - mantissaBits;
    constexpr float largest = float(1 << 15) * (2 - 1.f / (1 << mantissaBits));
    const std::uint32_t bits = std::bit_cast<std::uint32_t>(number);
    // The mantissa must not end up 0 here, or the value would read as infinity.
    if (number != number) // all of its bits leave a trace
        return infinite | ((bits | bits >> mantissaBits | bits >> (mantissaBits == 6 ? 11 : 13) |
                            bits >> (mantissaBits == 6 ? 17 : 18)) &
                           ((1u << mantissaBits) - 1));
    // There is no sign bit, so all negative numbers become 0.
    if (number <= 0) return 0;
    if (number == stage::infinity) return infinite;
    // Finite numbers stay finite: above 65024 for six mantissa bits, or 64512 for five, they
    // become the largest value.
    if (number > largest) return infinite - 1;
    // Below the smallest normal number the mantissa counts fixed steps, 2^-20 for six bits, so
    // 2^-15 packs to 32. Rounding up to 64 gives just the smallest normal number.
    if (number < 0x1p-14f) return std::uint32_t(stage::round(number * float(1 << (14 + mantissaBits))));
    const std::uint32_t moved = bits - (112u << 23); // to the smaller exponent's zero
    // Rounds to the nearest, and ties to the even neighbour, by adding one less than half and the
    // lowest bit that is kept. For six bits 1.0 becomes 960, which is exponent 15 and mantissa 0.
    return (moved + (1u << (dropped - 1)) - 1 + (moved >> dropped & 1)) >> dropped;
}

std::uint32_t toByte(float channel) { return std::uint32_t(stage::clamp(stage::round(channel * 255), 0, 255)); }

} // namespace

void HashCombine(std::int64_t& seed, int value) {
    // Unsigned, because overflow is expected here and is undefined for signed numbers.
    const auto sum = (std::uint64_t(seed) << 6) + std::uint64_t(std::int64_t(value)) + std::uint64_t(seed >> 2);
    seed ^= std::int64_t(sum + 0x9E3779B9);
}
std::int64_t HashCombine(int x, int y) {
    std::int64_t seed = 0;
    HashCombine(seed, x);
    HashCombine(seed, y);
    return seed;
}

TestPlanesResults TestPlanesAABBFast(std::span<const stage::Plane> planes, const Vector3& min, const Vector3& max,
                                     bool testIntersection) {
    TestPlanesResults result = TestPlanesResults::Inside;
    // The normals point inwards. If the corner furthest along the normal is behind a plane, so is
    // the whole box. A crossing does not end the loop, since a later plane may still put the box
    // outside. Without `testIntersection` a crossing box counts as inside.
    for (const stage::Plane& plane : planes) {
        const auto corner = [&](const Vector3& where, const Vector3& other) {
            const Vector3& n = plane.normal;
            return Vector3{n.x >= 0 ? where.x : other.x, n.y >= 0 ? where.y : other.y, n.z >= 0 ? where.z : other.z};
        };
        if (plane.distanceTo(corner(max, min)) < 0) return TestPlanesResults::Outside;
        if (testIntersection && plane.distanceTo(corner(min, max)) <= 0) result = TestPlanesResults::Intersect;
    }
    return result;
}

std::uint32_t PackFloat11(float number) { return pack<6>(number); }
std::uint32_t PackFloat10(float number) { return pack<5>(number); }
// A half float has the same exponent, a sign before it and more mantissa.
float UnpackFloat11(std::uint32_t packed) { return stage::halfToFloat(std::uint16_t((packed & 0x7FF) << 4)); }
float UnpackFloat10(std::uint32_t packed) { return stage::halfToFloat(std::uint16_t((packed & 0x3FF) << 5)); }

std::uint32_t EncodeR11G11B10(const Color& color) {
    return PackFloat11(color.r) | PackFloat11(color.g) << 11 | PackFloat10(color.b) << 22;
}
// The unpackers mask off the higher channels themselves, so shifting is enough.
Color DecodeR11G11B10(std::uint32_t packed) {
    return {UnpackFloat11(packed), UnpackFloat11(packed >> 11), UnpackFloat10(packed >> 22), 1};
}

std::uint32_t EncodeRGBA8UNorm(const Color& color) {
    return toByte(color.r) | toByte(color.g) << 8 | toByte(color.b) << 16 | toByte(color.a) << 24;
}
Color DecodeRGBA8UNorm(std::uint32_t packed) {
    return Color{float(packed & 255), float(packed >> 8 & 255), float(packed >> 16 & 255), float(packed >> 24)} *
           0.003921569f;
}

Color EncodeRGBM(const Color& color) {
    const Color part = color / MaxRGBMRange;
    const float most = std::max({part.r, part.g, part.b, 0.02f});
    // Rounded up to a whole step of 1/255, so that the scale survives storage in a byte and no
    // channel exceeds 1. A largest part of 0.5 gives 128/255, and the channel becomes about 0.996.
    // The lower bound keeps black from dividing by 0.
    const float scale = std::max(std::ceil(most * 255) / 255, 0.02f);
    return {part.r / scale, part.g / scale, part.b / scale, scale};
}
Color DecodeRGBM(const Color& color) {
    const float scale = color.a * MaxRGBMRange;
    return {color.r * scale, color.g * scale, color.b * scale, 1};
}

} // namespace PathTracing::MathUtil
