// Rounding, tolerant comparisons, and colours packed into a word as baked light stores them.
#pragma once
#include "stage/core/maths.h"
#include <algorithm>
#include <bit>
#include <span>

namespace PathTracing::MathUtil {

using stage::Color;
using stage::Int3;
using stage::Vector3;
using stage::Vector4;

inline constexpr float MaxRGBMRange = 8;

// Powers of two for numbers from 1 on. The index is how many bits a number has: 7 for 64.
constexpr int CeilPowerOf2(int n) { return int(std::bit_ceil(unsigned(n))); }
constexpr int FloorPowerOf2(int n) { return int(std::bit_floor(unsigned(n))); }
constexpr int IndexPowerOf2(int n) { return n ? std::bit_width(unsigned(n)) : 1; }

// How many groups of `size` hold that many.
template <class Integer> constexpr Integer RoundBy(Integer count, std::type_identity_t<Integer> size) {
    return (count + size - 1) / size;
}
constexpr int CeilOf(int n, int multiple) { return RoundBy(n, multiple) * multiple; }
constexpr Int3 DivideAndRoundUp(Int3 v, int size) {
    return {RoundBy(v.x, size), RoundBy(v.y, size), RoundBy(v.z, size)};
}
inline Int3 CeilToInt(const Vector3& v) {
    return {stage::toInt(std::ceil(v.x)), stage::toInt(std::ceil(v.y)), stage::toInt(std::ceil(v.z))};
}
inline Int3 FloorToInt(const Vector3& v) {
    return {stage::toInt(std::floor(v.x)), stage::toInt(std::floor(v.y)), stage::toInt(std::floor(v.z))};
}

constexpr int Pow2(int n) { return n * n; }
constexpr int Pow3(int n) { return n * n * n; }
constexpr auto Max(const auto& v) { return std::max({v.x, v.y, v.z}); }
constexpr Vector3 Invert(const Vector3& v) { return {1 / v.x, 1 / v.y, 1 / v.z}; }
constexpr Vector3 Invert(Int3 v) { return Invert(Vector3{float(v.x), float(v.y), float(v.z)}); }
constexpr Vector3 Mul(const Vector3& v, const Vector3& c) { return v * c; }
constexpr Vector3 ToVector3(Int3 v) { return {float(v.x), float(v.y), float(v.z)}; }
constexpr Vector3 ToVector3(const Color& color) { return {color.r, color.g, color.b}; }
constexpr Vector3 ToVetor3(const Vector4& v) { return v.xyz(); }
constexpr Vector4 ToVector4(const Vector3& v, float w = 0) { return {v.x, v.y, v.z, w}; }
constexpr Vector4 ToVector4(Int3 v) { return ToVector4(ToVector3(v)); }
constexpr Vector4 ToVector4(const Vector4& v, float w) { return {v.x, v.y, v.z, w}; }

// Each element is closer than `e`.
inline bool Equal(float a, float b, float e) { return std::abs(a - b) < e; }
template <stage::FloatTuple T> bool Equal(const T& a, const T& b, float e) {
    return a.merged(b, [e](float p, float q) { return float(!Equal(p, q, e)); }).sum() == 0;
}

void HashCombine(std::int64_t& seed, int value);
std::int64_t HashCombine(int x, int y);

// A point is in front of a plane where its distance is above 0. Without `testIntersection` a box that is not wholly
// outside counts as inside.
enum class TestPlanesResults { Inside, Intersect, Outside };
TestPlanesResults TestPlanesAABBFast(std::span<const stage::Plane> planes, const Vector3& min, const Vector3& max,
                                     bool testIntersection);

// Floats without a sign, of 5 bits of exponent and 6 or 5 of mantissa. What is too large gives the largest, what is
// below 0 gives 0.
std::uint32_t PackFloat11(float number);
std::uint32_t PackFloat10(float number);
float UnpackFloat11(std::uint32_t packed);
float UnpackFloat10(std::uint32_t packed);
// Red lowest. The first has no alpha, the last keeps light up to `MaxRGBMRange` in four channels of 8 bits.
std::uint32_t EncodeR11G11B10(const Color& color);
Color DecodeR11G11B10(std::uint32_t packed);
std::uint32_t EncodeRGBA8UNorm(const Color& color);
Color DecodeRGBA8UNorm(std::uint32_t packed);
Color EncodeRGBM(const Color& color);
Color DecodeRGBM(const Color& color);

} // namespace PathTracing::MathUtil
