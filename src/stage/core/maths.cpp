/*
 * Implements the geometry and colour functions: turns as quaternions, 4x4 matrices, boxes, rays
 * and view frustums. Angles are degrees for callers and radians inside. Matrices are stored column
 * by column and act on column vectors, so the right factor of a product applies first. Turns look
 * along positive z, whereas `view` flips z to suit `perspective` and `orthographic`, which look
 * along negative z. Degenerate input mostly gets a defined answer, such as zero, a default turn or
 * infinity for a ray that misses.
 */
#include "stage/core/maths.h"
#include <algorithm>
#include <limits>

namespace stage {

bool approximately(float a, float b) {
    constexpr float smallest = std::numeric_limits<float>::denorm_min();
    // The tolerance is a millionth of the larger size: 1000 and 1000.0005 are alike, 0 and 1e-7
    // are not. The tiny floor is needed for two zeros, because the comparison is strict.
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), smallest * 8);
}

// From 0 to 180, for vectors of any length. Unlike an arc cosine of the dot product, this stays
// accurate for nearly parallel vectors.
float angle(const Vector3& a, const Vector3& b) { return std::atan2(length(cross(a, b)), dot(a, b)) / degree; }

float signedAngle(const Vector3& a, const Vector3& b, const Vector3& axis) {
    // Positive when the cross product points to the axis's side: from x to y around z is 90,
    // around -z it is -90.
    return std::copysign(angle(a, b), dot(axis, cross(a, b)));
}

// The sRGB curve, straight near black and a power above: 0.5 becomes about 0.214. `toSrgb` is its
// inverse, and its limit is this one divided by 12.92.
float toLinear(float channel) {
    return channel <= 0.04045f ? channel / 12.92f : std::pow((channel + 0.055f) / 1.055f, 2.4f);
}

float toSrgb(float channel) {
    return channel <= 0.0031308f ? channel * 12.92f : 1.055f * std::pow(channel, 1 / 2.4f) - 0.055f;
}

Color toLinear(const Color& color) { return {toLinear(color.r), toLinear(color.g), toLinear(color.b), color.a}; }

Color toSrgb(const Color& color) { return {toSrgb(color.r), toSrgb(color.g), toSrgb(color.b), color.a}; }

Vector3 toHsv(const Color& color) {
    const auto [r, g, b, a] = color;
    const float value = std::max({r, g, b}), spread = value - std::min({r, g, b});
    // Grey has no hue, and its spread of 0 must not become a divisor.
    if (!(spread > 0)) return {0, 0, value};
    // The hue counts sixths of the circle from red, by the strongest channel; blue is 4, so 0.667
    // in the result. For (1, 0, 0.5) it is -0.5, which the next line wraps to 0.917.
    const float sixths = value == r ? (g - b) / spread : value == g ? 2 + (b - r) / spread : 4 + (r - g) / spread;
    return {sixths < 0 ? sixths / 6 + 1 : sixths / 6, spread / value, value};
}

Color fromHsv(const Vector3& hsv) {
    // Each channel follows the same curve over the hue, shifted by `start`. For pure red, hue 0,
    // the red channel has 5 sixths, min(5, -1) clamps to 0 and nothing is taken off; green and
    // blue reach 1 and lose everything.
    const auto channel = [&](float start) {
        const float sixths = repeat(start + hsv.x * 6, 6);
        return hsv.z - hsv.z * hsv.y * clamp(std::min(sixths, 4 - sixths), 0, 1);
    };
    return {channel(5), channel(3), channel(1)};
}

// Turns about z first, then x, then y, all about fixed axes. The other `euler` takes the turn
// apart by the same order, so they must change together.
Quaternion Quaternion::euler(const Vector3& angles) {
    const Vector3 half = angles * (degree / 2);
    const float sx = std::sin(half.x), cx = std::cos(half.x);
    const float sy = std::sin(half.y), cy = std::cos(half.y);
    const float sz = std::sin(half.z), cz = std::cos(half.z);
    return {cy * sx * cz + sy * cx * sz, sy * cx * cz - cy * sx * sz, cy * cx * sz - sy * sx * cz,
            cy * cx * cz + sy * sx * sz};
}

Quaternion Quaternion::axisAngle(const Vector3& axis, float angle) {
    const Vector3 v = normalized(axis) * std::sin(angle * degree / 2);
    return normalized(Quaternion{v.x, v.y, v.z, std::cos(angle * degree / 2)});
}

Quaternion Quaternion::look(const Vector3& forward, const Vector3& up) {
    const Vector3 z = normalized(forward), x = normalized(cross(up, z));
    // With `forward` and `up` on one line there is no side axis to be had, so the shortest turn to
    // `forward` is taken.
    if (x == Vector3()) return between(Vector3::forward, z);
    return axes(x, cross(z, x), z);
}

Quaternion Quaternion::between(const Vector3& from, const Vector3& to) {
    const Vector3 a = normalized(from), b = normalized(to);
    if (a == Vector3() || b == Vector3()) return {};
    // For opposite directions both the cross product and 1 + dot vanish below. Any axis across `a`
    // will do, and the choice by `a.y` avoids crossing it with a vector nearly along it.
    if (a == -b) return axisAngle(cross(a, std::abs(a.y) < 0.9f ? Vector3::up : Vector3::right), 180);
    const Vector3 axis = cross(a, b);
    // Normalizing this halves the angle. At 90 degrees the axis has length 1 and w is 1, so half
    // the turn is 45 degrees.
    return normalized(Quaternion{axis.x, axis.y, axis.z, 1 + dot(a, b)});
}

Quaternion Quaternion::axes(const Vector3& right, const Vector3& up, const Vector3& forward) {
    // Four ways to the same quaternion; the one with the largest part divides by no small number.
    const float x = 1 + right.x - up.y - forward.z, y = 1 - right.x + up.y - forward.z;
    const float z = 1 - right.x - up.y + forward.z, w = 1 + right.x + up.y + forward.z;
    const float largest = std::max({x, y, z, w});
    const float yz = up.z + forward.y, zx = forward.x + right.z, xy = right.y + up.x;
    const float turnX = up.z - forward.y, turnY = forward.x - right.z, turnZ = right.y - up.x;
    if (largest == w) return normalized(Quaternion{turnX, turnY, turnZ, w});
    if (largest == x) return normalized(Quaternion{x, xy, zx, turnX});
    if (largest == y) return normalized(Quaternion{xy, y, yz, turnY});
    return normalized(Quaternion{zx, yz, z, turnZ});
}

Vector3 Quaternion::euler() const {
    const float sinX = 2 * (w * x - y * z);
    const float sinZ = 2 * (x * y + w * z), cosZ = 1 - 2 * (x * x + z * z);
    // Never negative, so x comes out between -90 and 90 before negative angles are wrapped.
    const float cosX = std::hypot(sinZ, cosZ);
    Vector3 angles{std::atan2(sinX, cosX)};
    if (cosX > 0.0001f) {
        angles.y = std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y));
        angles.z = std::atan2(sinZ, cosZ);
    } else {
        // Straight up or down, y and z turn about the same line.
        angles.y = std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z));
    }
    // What rounding leaves just below 0 is not worth 360.
    const auto positive = [](float angle) { return angle < -0.005f ? angle + 360 : angle; };
    // Must come before `positive`, whose limits are degrees. -30 becomes 330, while -0.001 stays.
    angles = angles / degree;
    return {positive(angles.x), positive(angles.y), positive(angles.z)};
}

Quaternion normalized(const Quaternion& turn) {
    const float size = std::sqrt(dot(turn, turn));
    // Written this way round so that NaN gets the default turn too.
    if (!(size > 0.00001f)) return {};
    return {turn.x / size, turn.y / size, turn.z / size, turn.w / size};
}

Quaternion slerp(const Quaternion& a, const Quaternion& b, float factor) {
    factor = clamp(factor, 0, 1);
    // A quaternion and its negative are the same turn, so the size of the cosine gives the shorter
    // way, and `ofB` changes sign below to follow it. Rounding can push the cosine above 1, where
    // the arc cosine is NaN.
    const float cosine = dot(a, b), half = std::acos(std::min(std::abs(cosine), 1.0f));
    float ofA = 1 - factor, ofB = factor;
    // Small turns are straight lines.
    if (half > 0.001f) {
        ofA = std::sin(ofA * half) / std::sin(half);
        ofB = std::sin(ofB * half) / std::sin(half);
    }
    if (cosine < 0) ofB = -ofB;
    return normalized(
        Quaternion{a.x * ofA + b.x * ofB, a.y * ofA + b.y * ofB, a.z * ofA + b.z * ofB, a.w * ofA + b.w * ofB});
}

float angle(const Quaternion& a, const Quaternion& b) {
    const Quaternion turn = a.inverse() * b;
    // The size of w keeps the answer within 0 to 180, as both signs mean the same turn.
    return 2 * std::atan2(std::hypot(turn.x, turn.y, turn.z), std::abs(turn.w)) / degree;
}

// Scales, then turns, then moves: the columns are the turned axes times their scales, followed by
// the position.
Matrix4 Matrix4::trs(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const Vector3 x = rotation * Vector3::right * scale.x, y = rotation * Vector3::up * scale.y,
                  z = rotation * Vector3::forward * scale.z;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

// The turn is undone by using its axes as rows. With position 5 and scale 2 on x, a point at 7
// gives 7 / 2 - 5 / 2 = 1. A scale of 0 yields a zero row instead of infinity.
Matrix4 Matrix4::inverseTrs(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const auto inverse = [](float factor) { return factor == 0 ? 0 : 1 / factor; };
    const Vector3 x = rotation * Vector3::right * inverse(scale.x), y = rotation * Vector3::up * inverse(scale.y),
                  z = rotation * Vector3::forward * inverse(scale.z);
    return {{x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, -dot(x, position), -dot(y, position),
             -dot(z, position), 1}};
}

Matrix4 Matrix4::view(const Vector3& position, const Quaternion& rotation) {
    return inverseTrs(position, rotation, {1, 1, -1});
}

// `fieldOfView` is the whole vertical angle. Depth goes from -1 at `near` to 1 at `far`: for 1 and
// 3 the factors are -2 and -3, so z = -1 gives -1 / 1 and z = -3 gives 3 / 3.
Matrix4 Matrix4::perspective(float fieldOfView, float aspect, float near, float far) {
    const float height = 1 / std::tan(fieldOfView * degree / 2), depth = near - far;
    return {
        {height / aspect, 0, 0, 0, 0, height, 0, 0, 0, 0, (far + near) / depth, -1, 0, 0, 2 * far * near / depth, 0}};
}

Matrix4 Matrix4::orthographic(float left, float right, float bottom, float top, float near, float far) {
    // Maps the box to -1 to 1 on each axis. From 0 to 10 the scale is 0.2 and the shift -1.
    return trs({(left + right) / (left - right), (bottom + top) / (bottom - top), (near + far) / (near - far)}, {},
               {2 / (right - left), 2 / (top - bottom), 2 / (near - far)});
}

Vector3 Matrix4::projected(const Vector3& p) const {
    const Vector4 clip = *this * Vector4{p.x, p.y, p.z, 1};
    return clip.xyz() / clip.w;
}

Matrix4 Matrix4::transposed() const {
    Matrix4 result;
    for (int k = 0; k < 16; ++k) result.at[k] = at[k % 4 * 4 + k / 4];
    return result;
}

Matrix4 Matrix4::inverse() const {
    // A flattened axis is replaced by one across the others, and switched off again in the result.
    Matrix4 m = *this;
    bool flat[3];
    for (int k = 0; k < 3; ++k) {
        flat[k] = at[k * 4] == 0 && at[k * 4 + 1] == 0 && at[k * 4 + 2] == 0 && at[k * 4 + 3] == 0;
        if (!flat[k]) continue;
        // Read from `m` and not from the original, so axes replaced already count. Even with all
        // three flat, the replacements then stand across each other.
        const Vector3 a = m.column((k + 1) % 3).xyz(), b = m.column((k + 2) % 3).xyz();
        const auto missing = [](const Vector3& v) { return v.x == 0 && v.y == 0 && v.z == 0; };
        Vector3 across = cross(a, b);
        if (missing(across)) {
            const Vector3 other = missing(a) ? b : a;
            across = cross(other, std::abs(other.x) < std::abs(other.y) ? Vector3::right : Vector3::up);
        }
        if (missing(across)) across = Vector3::right;
        for (int row = 0; row < 3; ++row) m(row, k) = row == 0 ? across.x : row == 1 ? across.y : across.z;
    }

    // Minors of the two left and the two right columns, by their rows. In doubles: scales multiply up, and small ones
    // would vanish.
    double minors[2][4][4];
    for (int half = 0; half < 2; ++half)
        for (int a = 0; a < 3; ++a)
            for (int b = a + 1; b < 4; ++b)
                minors[half][a][b] =
                    double(m(a, half * 2)) * m(b, half * 2 + 1) - double(m(b, half * 2)) * m(a, half * 2 + 1);
    const auto cofactor = [&](int row, int column) {
        // The three rows besides `row`, and the column that shares a half with `column`. Expanding
        // along that column needs only the minors of the opposite half.
        const int a = row == 0, b = row < 2 ? 2 : 1, c = row < 3 ? 3 : 2, neighbour = column ^ 1;
        const auto& others = minors[column < 2];
        const double size =
            m(a, neighbour) * others[b][c] - m(b, neighbour) * others[a][c] + m(c, neighbour) * others[a][b];
        return (row + column) % 2 ? -size : size;
    };
    double determinant = 0;
    for (int column = 0; column < 4; ++column) determinant += m(0, column) * cofactor(0, column);
    Matrix4 result;
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            result(row, column) = determinant == 0 ? 0 : float(cofactor(column, row) / determinant);
    for (int k = 0; k < 3; ++k)
        if (flat[k])
            for (int column = 0; column < 4; ++column) result(k, column) = 0;
    return result;
}

Matrix4 operator*(const Matrix4& a, const Matrix4& b) {
    Matrix4 result;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row)
            result(row, column) = a(row, 0) * b(0, column) + a(row, 1) * b(1, column) + a(row, 2) * b(2, column) +
                                  a(row, 3) * b(3, column);
    return result;
}

bool Bounds::contains(const Vector3& point) const {
    const Vector3 away = point - center;
    return std::abs(away.x) <= extents.x && std::abs(away.y) <= extents.y && std::abs(away.z) <= extents.z;
}

// Grows this box by the other's extents and tests the other's centre. Extents 1 and 2 with centres
// 3 apart still overlap, since touching counts.
bool Bounds::overlaps(const Bounds& b) const { return Bounds{center, extents + b.extents}.contains(b.center); }

Bounds operator*(const Matrix4& m, const Bounds& box) {
    Matrix4 reach = m;
    // With positive elements the extents cannot cancel out, so the result encloses the transformed
    // box. A square of extent 1 turned by 45 degrees gets about 1.414.
    for (float& element : reach.at) element = std::abs(element);
    return {m.point(box.center), reach.vector(box.extents)};
}

float hit(const Ray& ray, const Plane& plane) {
    const float distance = -plane.distanceTo(ray.origin) / dot(plane.normal, ray.direction);
    // In lengths of the ray's direction. A parallel ray divides by 0 and gives an infinity or NaN;
    // these, like planes behind the origin, all end as infinity.
    return distance >= 0 ? distance : infinity;
}

float hit(const Ray& ray, const Bounds& box) {
    // The stretch of the ray inside the box, narrowed axis by axis; it is empty once `enter`
    // exceeds `leave`. Starting inside gives 0.
    float enter = 0, leave = infinity;
    const auto cut = [&](float origin, float direction, float min, float max) {
        // Parallel to these sides, the division could give NaN. Outside them, -1 makes a sure
        // miss, as `enter` is at least 0 and `leave` only shrinks.
        if (direction == 0) {
            if (origin < min || origin > max) leave = -1;
            return;
        }
        const float a = (min - origin) / direction, b = (max - origin) / direction;
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    };
    const Vector3 min = box.min(), max = box.max();
    cut(ray.origin.x, ray.direction.x, min.x, max.x);
    cut(ray.origin.y, ray.direction.y, min.y, max.y);
    cut(ray.origin.z, ray.direction.z, min.z, max.z);
    return enter <= leave ? enter : infinity;
}

Frustum Frustum::of(const Matrix4& viewProjection) {
    Frustum result;
    for (int i = 0; i < 6; ++i) {
        // Even planes stand for -w <= x, y or z, odd ones for the same coordinate <= w, so all
        // normals point inwards. Dividing by the normal's length makes `distanceTo` a true
        // distance, which `sees` relies on.
        const Vector4 side = viewProjection.row(i / 2) * (i % 2 ? -1 : 1) + viewProjection.row(3);
        const float size = length(side.xyz());
        if (size > 0) result.planes[i] = {side.xyz() / size, side.w / size};
    }
    return result;
}

bool Frustum::sees(const Bounds& box) const {
    for (const Plane& plane : planes) {
        const Vector3& n = plane.normal;
        const float reach =
            std::abs(n.x) * box.extents.x + std::abs(n.y) * box.extents.y + std::abs(n.z) * box.extents.z;
        // `reach` is how far the box extends along the normal; only a box wholly behind one plane
        // is rejected. One beyond a corner, behind no single plane, still counts as seen.
        if (plane.distanceTo(box.center) < -reach) return false;
    }
    return true;
}

} // namespace stage
