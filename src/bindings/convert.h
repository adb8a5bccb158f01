// The engine's records as values of the stage. Components are taken as they are: nothing is clamped, normalised or
// moved to another colour space.
#pragma once
#include "engine_api/records.h"
#include "stage/effects/ranges.h"
#include <optional>

namespace engine {

class sCurve;

inline stage::Vector2 convert(const native::sVector2& v) { return {v.x, v.y}; }
inline stage::Vector3 convert(const native::sVector3& v) { return {v.x, v.y, v.z}; }
inline stage::Vector4 convert(const native::sVector4& v) { return {v.x, v.y, v.z, v.w}; }
inline stage::Vector3 convert(const native::sEulerDegree& angles) { return {angles.x, angles.y, angles.z}; }
inline stage::Quaternion convert(const native::sQuaternion& q) { return {q.x, q.y, q.z, q.w}; }
inline stage::Color convert(const native::sColor& c) { return {c.r, c.g, c.b, c.a}; }
inline stage::Color convert(const native::sHDRColor& c) { return {c.r, c.g, c.b, c.a}; }
stage::Matrix4 convert(const native::sMatrix4x4& matrix);
native::sMatrix4x4 convert(const stage::Matrix4& matrix);

stage::Curve convert(const sCurve& curve);
// Of an array of the engine: a record that it left empty has none.
inline float element(const float* array, int index) { return array ? array[index] : 0; }
// From such arrays, each value divided; by 0 it is 0.
stage::Curve curveOf(int count, const float* times, const float* values, float divisor = 1);
// The colours' own alphas do not count.
stage::Gradient convert(const native::sColorGradient& colors, const native::sAlphaGradient& alphas);
// None for a mode that says nothing: the caller keeps the value that it has.
std::optional<stage::MinMaxGradient> convert(const native::sColorGradientVector2& range);
std::optional<stage::MinMaxCurve> convert(const native::sMinMaxCurveVector2& range);

} // namespace engine
