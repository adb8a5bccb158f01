// Lets a failed expectation show vectors, colours and rotations as numbers.
#pragma once
#include "stage/core/maths.h"
#include <iosfwd>

namespace stage {

void PrintTo(const Vector2& value, std::ostream* out);
void PrintTo(const Vector3& value, std::ostream* out);
void PrintTo(const Vector4& value, std::ostream* out);
void PrintTo(const Color& value, std::ostream* out);
void PrintTo(const Quaternion& value, std::ostream* out);
void PrintTo(const Int2& value, std::ostream* out);
void PrintTo(const Int3& value, std::ostream* out);

} // namespace stage
