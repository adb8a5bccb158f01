/*
 * Writes vectors, colours and rotations as lists in brackets. GoogleTest finds PrintTo through the
 * type of its argument, so these functions must be in the namespace of the types.
 */
#include "support/print_maths.h"
#include <initializer_list>
#include <ostream>

namespace stage {

// `before` is the bracket for the first part and a comma from then on: 1, 2, 3 gives "(1, 2, 3)".
static void print(std::initializer_list<double> parts, std::ostream& out) {
    const char* before = "(";
    for (double part : parts) {
        out << before << part;
        before = ", ";
    }
    out << ')';
}

void PrintTo(const Vector2& value, std::ostream* out) { print({value.x, value.y}, *out); }
void PrintTo(const Vector3& value, std::ostream* out) { print({value.x, value.y, value.z}, *out); }
void PrintTo(const Vector4& value, std::ostream* out) { print({value.x, value.y, value.z, value.w}, *out); }
void PrintTo(const Color& value, std::ostream* out) { print({value.r, value.g, value.b, value.a}, *out); }
void PrintTo(const Quaternion& value, std::ostream* out) { print({value.x, value.y, value.z, value.w}, *out); }
// Braces refuse to turn an integer variable into a double by themselves, hence the casts.
void PrintTo(const Int2& value, std::ostream* out) { print({double(value.x), double(value.y)}, *out); }
void PrintTo(const Int3& value, std::ostream* out) { print({double(value.x), double(value.y), double(value.z)}, *out); }

} // namespace stage
