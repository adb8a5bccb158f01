// Four numbers that the processor handles as fast as one. For loops over thousands of vectors; everywhere else the
// vectors of maths.h say more.
#pragma once
#include "stage/core/maths.h"

namespace stage {

using Lanes = float __attribute__((vector_size(16)));

inline Lanes lanes(const Vector3& v) { return {v.x, v.y, v.z, 0}; }
inline Lanes lanes(const Vector4& v) { return {v.x, v.y, v.z, v.w}; }
inline Vector3 vector(Lanes v) { return {v[0], v[1], v[2]}; }

} // namespace stage
