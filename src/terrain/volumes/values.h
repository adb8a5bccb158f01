// What voxels and the boxes round them are made of.
#pragma once
#include "stage/core/maths.h"
#include "stage/core/text.h"

namespace terrain {

using stage::operator+, stage::operator-, stage::operator*, stage::operator/;

struct Vector3i {
    using Number = std::int32_t;
    static constexpr char letters[] = "xyz";
    std::int32_t x = 0, y = 0, z = 0;

    static const Vector3i zero, one, forward, back, up, down, left, right;

    constexpr Vector3i() = default;
    constexpr Vector3i(std::int32_t x, std::int32_t y, std::int32_t z) : x(x), y(y), z(z) {}
    explicit Vector3i(const stage::Vector3& v) : x(stage::toInt(v.x)), y(stage::toInt(v.y)), z(stage::toInt(v.z)) {}
    // Implicit, so a voxel position can go wherever a Vector3 is wanted. Beyond 16777216 a float
    // no longer holds every whole number.
    operator stage::Vector3() const { return {float(x), float(y), float(z)}; }

    // 0 to 2; anything else is an index error.
    std::int32_t& operator[](int index);
    constexpr bool operator==(const Vector3i&) const = default;
    // Joins the two component by component: (1, 5, 2) and (3, 4, 2) with a maximum give (3, 5, 2).
    constexpr Vector3i merged(const Vector3i& b, auto join) const { return {join(x, b.x), join(y, b.y), join(z, b.z)}; }
    std::string text() const { return stage::format("Vector3i({0} {1} {2})", x, y, z); }

    static constexpr Vector3i Min(const Vector3i& a, const Vector3i& b) { return stage::min(a, b); }
    static constexpr Vector3i Max(const Vector3i& a, const Vector3i& b) { return stage::max(a, b); }
    // The lower bound is applied last and so wins if the bounds are crossed.
    static constexpr Vector3i Clamp(const Vector3i& v, const Vector3i& low, const Vector3i& high) {
        return Max(low, Min(high, v));
    }
    // Widened before subtracting and squaring: a difference of 50000 already squares to
    // 2500000000, more than 32 bits with a sign can hold.
    static constexpr std::int64_t DistanceSquared(const Vector3i& a, const Vector3i& b) {
        const std::int64_t x = std::int64_t(a.x) - b.x, y = std::int64_t(a.y) - b.y, z = std::int64_t(a.z) - b.z;
        return x * x + y * y + z * z;
    }
    static double Distance(const Vector3i& a, const Vector3i& b) { return std::sqrt(double(DistanceSquared(a, b))); }
};
// Defined out here because Vector3i is still incomplete inside its own body.
inline constexpr Vector3i Vector3i::zero{}, Vector3i::one{1, 1, 1}, Vector3i::forward{0, 0, 1},
    Vector3i::back{0, 0, -1}, Vector3i::up{0, 1, 0}, Vector3i::down{0, -1, 0}, Vector3i::left{-1, 0, 0},
    Vector3i::right{1, 0, 0};

struct Region {
    Vector3i lowerCorner, upperCorner; // both belong to it

    // A voxel inside is left unchanged by the clamp. With corners 0 and 15 on an axis, 15 stays 15
    // and is inside, while 16 becomes 15 and is not.
    bool contains(const Vector3i& voxel) const { return Vector3i::Clamp(voxel, lowerCorner, upperCorner) == voxel; }
    std::string text() const;
};

// Eight bytes in one number, the first one the lowest.
struct ByteArray {
    static constexpr int Length = 8;
    std::uint64_t data = 0;

    // From 8 on, an index error.
    std::uint8_t operator[](unsigned index) const;
    void set(unsigned index, std::uint8_t value);
};

// A voxel of ground: how much there is of each of the eight materials.
struct MaterialSet {
    // The weights are independent bytes: setting one leaves the other seven, and a new voxel has
    // all at 0.
    ByteArray weights;
};
using WaterVoxel = std::uint8_t;

// A voxel of coloured cubes. Channels are read and written as bytes, and kept with fewer bits.
struct QuantizedColor {
    // From the top: five bits of red, six of green, five of blue, four of alpha. The lowest twelve
    // bits stay 0.
    std::uint32_t color = 0;

    constexpr QuantizedColor() = default;
    constexpr QuantizedColor(int red, int green, int blue, int alpha) {
        set(Red, red), set(Green, green), set(Blue, blue), set(Alpha, alpha);
    }
    constexpr int red() const { return get(Red); }
    constexpr int green() const { return get(Green); }
    constexpr int blue() const { return get(Blue); }
    constexpr int alpha() const { return get(Alpha); }

private:
    struct Channel {
        int lowest, bits;
        constexpr std::uint32_t most() const { return (1u << bits) - 1; }
        // How far apart neighbouring kept values are as bytes: 255 / 31 = 8 for five bits, 255 /
        // 63 = 4 for six, 255 / 15 = 17 for four.
        constexpr int step() const { return 255 / int(most()); }
    };
    static constexpr Channel Red{27, 5}, Green{21, 6}, Blue{16, 5}, Alpha{12, 4};

    // Reading gives multiples of the step, so what comes back may be lower than what was written:
    // red 255 is kept as 31 and read as 248, while alpha 255 is kept as 15 and comes back whole.
    constexpr int get(Channel channel) const { return int(color >> channel.lowest & channel.most()) * channel.step(); }
    constexpr void set(Channel channel, int value) {
        // Values must be 0 to 255. The mask protects the neighbouring channels but wraps: red 256
        // would give 32, which is kept as 0.
        const std::uint32_t kept = std::uint32_t(value / channel.step()) & channel.most();
        color = (color & ~(channel.most() << channel.lowest)) | kept << channel.lowest;
    }
};

enum class eVolumeType : std::int32_t { kColoredCubesVolume, kTerrainVolume, kTerrainWaterVolume };

} // namespace terrain

template <> struct std::hash<terrain::Vector3i> {
    std::size_t operator()(const terrain::Vector3i& v) const {
        // The shifts make the order of coordinates count: (1, 2, 3) gives 197121 and (3, 2, 1)
        // gives 66051. Different positions may still share a hash, as (256, 0, 0) and (0, 1, 0)
        // do, and equality then tells them apart.
        return std::uint32_t(v.x) ^ std::uint32_t(v.y) << 8 ^ std::uint32_t(v.z) << 16;
    }
};
