// Vectors, rotations, matrices, colours and boxes, all of 32-bit floats. The world is left-handed: x right, y up, z
// forward. Angles are degrees.
#pragma once
#include <cmath>
#include <cstdint>
#include <type_traits>

namespace stage {

inline constexpr float infinity = HUGE_VALF;
inline constexpr float pi = 3.14159265f;
// 45 * degree is in radians, atan(1) / degree in degrees.
inline constexpr float degree = pi / 180;

// A value that is no number gives the lower bound.
template <class Number>
constexpr Number clamp(Number value, std::type_identity_t<Number> low, std::type_identity_t<Number> high) {
    return value > low ? value < high ? value : high : low;
}
constexpr float lerp(float a, float b, float factor) { return a + (b - a) * clamp(factor, 0, 1); }
// The remainder within 0 and `length`, for negative values too.
inline float repeat(float value, float length) { return clamp(value - std::floor(value / length) * length, 0, length); }
// Apart by no more than rounding explains.
bool approximately(float a, float b);
// Halves go to the even neighbour.
inline float round(float value) { return std::nearbyint(value); }
inline double round(double value) { return std::nearbyint(value); }
// Cuts off the fraction. What does not fit gives the nearest number that does, what is no number gives 0.
template <class Integer = std::int32_t> constexpr Integer toInt(double value) {
    constexpr double end = double(std::uint64_t(1) << (sizeof(Integer) * 8 - 1));
    constexpr Integer highest = Integer(~std::uint64_t(0) >> (65 - sizeof(Integer) * 8));
    if (value != value) return 0;
    return value >= end ? highest : value <= -end ? -highest - 1 : Integer(value);
}

// Vectors and colours. `merged` joins two of them element by element; the operators below are written with it.
// `letters` names the elements for whoever knows objects by their description, such as JSON.

struct Vector2 {
    using Number = float;
    static constexpr char letters[] = "xy";
    float x = 0, y = 0;

    constexpr Vector2 merged(const Vector2& b, auto join) const { return {join(x, b.x), join(y, b.y)}; }
    constexpr float sum() const { return x + y; }
};

struct Vector3 {
    using Number = float;
    static constexpr char letters[] = "xyz";
    float x = 0, y = 0, z = 0;

    static const Vector3 one, right, up, forward;

    constexpr Vector2 xy() const { return {x, y}; }
    constexpr Vector3 merged(const Vector3& b, auto join) const { return {join(x, b.x), join(y, b.y), join(z, b.z)}; }
    constexpr float sum() const { return x + y + z; }
};
inline constexpr Vector3 Vector3::one{1, 1, 1}, Vector3::right{1, 0, 0}, Vector3::up{0, 1, 0},
    Vector3::forward{0, 0, 1};

struct Vector4 {
    using Number = float;
    static constexpr char letters[] = "xyzw";
    float x = 0, y = 0, z = 0, w = 0;

    constexpr Vector3 xyz() const { return {x, y, z}; }
    constexpr Vector4 merged(const Vector4& b, auto join) const {
        return {join(x, b.x), join(y, b.y), join(z, b.z), join(w, b.w)};
    }
    constexpr float sum() const { return x + y + z + w; }
};

// Never clamped: light may be brighter than white.
struct Color {
    using Number = float;
    static constexpr char letters[] = "rgba";
    float r = 0, g = 0, b = 0, a = 1;

    static const Color white, black, clear;

    constexpr Color merged(const Color& c, auto join) const {
        return {join(r, c.r), join(g, c.g), join(b, c.b), join(a, c.a)};
    }
    constexpr float sum() const { return r + g + b + a; }
};
inline constexpr Color Color::white{1, 1, 1, 1}, Color::black{0, 0, 0, 1}, Color::clear{0, 0, 0, 0};

struct Int2 {
    using Number = std::int32_t;
    static constexpr char letters[] = "xy";
    std::int32_t x = 0, y = 0;

    constexpr bool operator==(const Int2&) const = default;
    constexpr Int2 merged(Int2 b, auto join) const { return {join(x, b.x), join(y, b.y)}; }
};

struct Int3 {
    using Number = std::int32_t;
    static constexpr char letters[] = "xyz";
    std::int32_t x = 0, y = 0, z = 0;

    constexpr bool operator==(const Int3&) const = default;
    constexpr Int3 merged(Int3 b, auto join) const { return {join(x, b.x), join(y, b.y), join(z, b.z)}; }
};

template <class T>
concept Tuple = requires {
    typename T::Number;
};
template <class T>
concept FloatTuple = Tuple<T> && std::is_same_v<typename T::Number, float>;

// clang-format off
template <Tuple T> constexpr T operator+(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return p + q; }); }
template <Tuple T> constexpr T operator-(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return p - q; }); }
template <Tuple T> constexpr T operator*(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return p * q; }); }
template <Tuple T> constexpr T operator/(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return p / q; }); }
template <Tuple T> constexpr T min(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return q < p ? q : p; }); }
template <Tuple T> constexpr T max(const T& a, const T& b) { return a.merged(b, [](auto p, auto q) { return p < q ? q : p; }); }
template <Tuple T> constexpr T operator-(const T& a) { return a.merged(a, [](auto p, auto) { return -p; }); }
template <Tuple T> constexpr T operator*(const T& a, typename T::Number s) { return a.merged(a, [s](auto p, auto) { return p * s; }); }
template <Tuple T> constexpr T operator/(const T& a, typename T::Number s) { return a.merged(a, [s](auto p, auto) { return p / s; }); }
template <Tuple T> constexpr T operator*(typename T::Number s, const T& a) { return a * s; }
template <Tuple T> constexpr T& operator+=(T& a, const T& b) { return a = a + b; }
template <Tuple T> constexpr T& operator-=(T& a, const T& b) { return a = a - b; }
template <Tuple T> constexpr T& operator*=(T& a, typename T::Number s) { return a = a * s; }
template <Tuple T> constexpr T& operator/=(T& a, typename T::Number s) { return a = a / s; }
// clang-format on

template <FloatTuple T> constexpr float dot(const T& a, const T& b) { return (a * b).sum(); }
template <FloatTuple T> inline float length(const T& a) { return std::sqrt(dot(a, a)); }
template <FloatTuple T> inline float distance(const T& a, const T& b) { return length(a - b); }
// Equal means: too close to tell apart.
template <FloatTuple T> constexpr bool operator==(const T& a, const T& b) { return dot(a - b, a - b) < 1e-10f; }
template <FloatTuple T> constexpr T lerp(const T& a, const T& b, float factor) {
    return a + (b - a) * clamp(factor, 0, 1);
}
// A vector too short to have a direction gives zero.
template <FloatTuple T> inline T normalized(const T& a) {
    const float size = length(a);
    return size > 0.00001f ? a / size : T();
}
constexpr Vector3 cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
// From 0 to 180; 0 where one of them has no direction.
float angle(const Vector3& a, const Vector3& b);
// From -180 to 180, above 0 where the turn from a to b goes clockwise as seen against the axis.
float signedAngle(const Vector3& a, const Vector3& b, const Vector3& axis);

// Colours are given as they look (sRGB), light is computed linearly. Alpha stays.
float toLinear(float channel);
float toSrgb(float channel);
Color toLinear(const Color& color);
Color toSrgb(const Color& color);
// Hue, saturation and value; the hue runs once round from 0 to 1.
Vector3 toHsv(const Color& color);
Color fromHsv(const Vector3& hsv);

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    // Turns about z, then x, then y.
    static Quaternion euler(const Vector3& angles);
    static Quaternion euler(float x, float y, float z) { return euler({x, y, z}); }
    static Quaternion axisAngle(const Vector3& axis, float angle);
    // Turns forward to `forward`, and up as near to `up` as that allows. Without a direction: no turn.
    static Quaternion look(const Vector3& forward, const Vector3& up = Vector3::up);
    // The shortest turn that takes one direction to the other.
    static Quaternion between(const Vector3& from, const Vector3& to);
    // The turn that takes the world's axes to these, which are perpendicular and of length 1.
    static Quaternion axes(const Vector3& right, const Vector3& up, const Vector3& forward);

    // Angles from 0 to 360, for x without those between 90 and 270.
    Vector3 euler() const;
    // Of a rotation, that is, of length 1.
    constexpr Quaternion inverse() const { return {-x, -y, -z, w}; }
};

constexpr float dot(const Quaternion& a, const Quaternion& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
constexpr bool operator==(const Quaternion& a, const Quaternion& b) {
    const Quaternion apart{a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w};
    return dot(apart, apart) < 1e-10f;
}
// The turn b, then the turn a.
constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}
constexpr Vector3 operator*(const Quaternion& turn, const Vector3& v) {
    const Vector3 axis{turn.x, turn.y, turn.z};
    const Vector3 t = 2 * cross(axis, v);
    return v + turn.w * t + cross(axis, t);
}
// Without a length: no turn.
Quaternion normalized(const Quaternion& turn);
// The shorter way round.
Quaternion slerp(const Quaternion& a, const Quaternion& b, float factor);
// From 0 to 180.
float angle(const Quaternion& a, const Quaternion& b);

// Works on column vectors: (a * b) does b first. Starts as the identity.
struct Matrix4 {
    // Element k stands in row k % 4 and column k / 4.
    float at[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4 trs(const Vector3& position, const Quaternion& rotation, const Vector3& scale = Vector3::one);
    // Undoes `trs`. An axis of scale 0 gives 0: widgets have no depth.
    static Matrix4 inverseTrs(const Vector3& position, const Quaternion& rotation, const Vector3& scale = Vector3::one);
    // From the world to view space, which looks along -z.
    static Matrix4 view(const Vector3& position, const Quaternion& rotation);
    // From view space to clip space as OpenGL has it. The field of view is vertical.
    static Matrix4 perspective(float fieldOfView, float aspect, float near, float far);
    static Matrix4 orthographic(float left, float right, float bottom, float top, float near, float far);

    constexpr float& operator()(int row, int column) { return at[column * 4 + row]; }
    constexpr float operator()(int row, int column) const { return at[column * 4 + row]; }
    constexpr Vector4 column(int i) const { return {at[i * 4], at[i * 4 + 1], at[i * 4 + 2], at[i * 4 + 3]}; }
    constexpr Vector4 row(int i) const { return {at[i], at[i + 4], at[i + 8], at[i + 12]}; }

    constexpr Vector3 vector(const Vector3& v) const {
        return {at[0] * v.x + at[4] * v.y + at[8] * v.z, at[1] * v.x + at[5] * v.y + at[9] * v.z,
                at[2] * v.x + at[6] * v.y + at[10] * v.z};
    }
    constexpr Vector3 point(const Vector3& p) const { return vector(p) + column(3).xyz(); }
    // A point under a projection.
    Vector3 projected(const Vector3& p) const;
    Matrix4 transposed() const;
    // An axis that the matrix flattens to nothing gives 0, as in `inverseTrs`; any other matrix without an inverse
    // gives all zeros.
    Matrix4 inverse() const;
    // Turns clockwise triangles into anticlockwise ones.
    constexpr bool mirrors() const { return dot(cross(column(0).xyz(), column(1).xyz()), column(2).xyz()) < 0; }
    constexpr bool operator==(const Matrix4&) const = default;
};

Matrix4 operator*(const Matrix4& a, const Matrix4& b);
constexpr Vector4 operator*(const Matrix4& m, const Vector4& v) {
    return m.column(0) * v.x + m.column(1) * v.y + m.column(2) * v.z + m.column(3) * v.w;
}

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    constexpr Vector2 min() const { return {x, y}; }
    constexpr Vector2 max() const { return {x + width, y + height}; }
    constexpr Vector2 size() const { return {width, height}; }
    constexpr Vector2 center() const { return {x + width / 2, y + height / 2}; }
    // The left and lower edges belong to it.
    constexpr bool contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
    constexpr bool overlaps(const Rect& b) const {
        return b.x < x + width && x < b.x + b.width && b.y < y + height && y < b.y + b.height;
    }
    constexpr bool operator==(const Rect&) const = default;
};

struct Plane {
    // Points on it have dot(normal, point) + offset == 0.
    Vector3 normal = Vector3::up;
    float offset = 0;

    static Plane through(const Vector3& point, const Vector3& normal) {
        const Vector3 n = normalized(normal);
        return {n, -dot(n, point)};
    }
    // Above 0 on the side to which the normal points.
    constexpr float distanceTo(const Vector3& point) const { return dot(normal, point) + offset; }
};

struct Ray {
    Vector3 origin, direction = Vector3::forward;

    constexpr Vector3 at(float distance) const { return origin + direction * distance; }
};

// A box along the world's axes.
struct Bounds {
    // `extents` is half the size.
    Vector3 center, extents;

    static constexpr Bounds between(const Vector3& min, const Vector3& max) {
        return {(min + max) / 2, (max - min) / 2};
    }

    constexpr Vector3 min() const { return center - extents; }
    constexpr Vector3 max() const { return center + extents; }
    constexpr Vector3 size() const { return extents * 2; }
    constexpr Bounds with(const Vector3& point) const {
        return between(stage::min(min(), point), stage::max(max(), point));
    }
    constexpr Bounds with(const Bounds& b) const {
        return between(stage::min(min(), b.min()), stage::max(max(), b.max()));
    }
    constexpr Vector3 nearest(const Vector3& point) const { return stage::max(min(), stage::min(max(), point)); }
    bool contains(const Vector3& point) const;
    bool overlaps(const Bounds& b) const;
    constexpr bool operator==(const Bounds&) const = default;
};

// The box round the moved box.
Bounds operator*(const Matrix4& m, const Bounds& box);

// How far along the ray, in lengths of its direction, it meets the thing; infinity when it does not. Inside a box: 0.
float hit(const Ray& ray, const Plane& plane);
float hit(const Ray& ray, const Bounds& box);

// What a camera can see.
struct Frustum {
    // Left, right, bottom, top, near, far; the normals point inwards.
    Plane planes[6];

    static Frustum of(const Matrix4& viewProjection);
    // May say yes to a box just outside a corner.
    bool sees(const Bounds& box) const;
};

} // namespace stage
