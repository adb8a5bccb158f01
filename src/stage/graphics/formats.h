// What pixels look like in memory. Callers and stored files number the formats in two ways; one table knows them all.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace stage {

// Channels lie in the order of the name. ASTC_n has blocks of n x n.
enum class TextureFormat : std::int32_t {
    none,
    RGBA32,
    ARGB32,
    RGB24,
    RGBAHalf,
    RGBAFloat,
    DXT1,
    DXT5,
    BC7,
    ETC2_RGB,
    ETC2_RGBA8,
    ASTC_4 = 48,
    ASTC_5,
    ASTC_6,
    ASTC_8,
    ASTC_10,
    ASTC_12,
};

// The codes in baked data.
enum class GraphicsFormat : std::int32_t {
    none = 0,
    R8 = 5,
    RGBA8 = 8,
    RGBA8Integer = 16,
    R32Integer = 37,
    RGBA32Integer = 40,
    RGBA16Float = 48,
    RGBA32Float = 52,
    RG11B10Float = 74,
};

// A row of the table, found by either number; an unknown one gives the row "None".
class PixelFormat {
public:
    struct Row {
        std::string_view name; // part of object names and log lines
        TextureFormat texture;
        GraphicsFormat graphics;
        int blockSide; // 1 where pixels stand alone
        int blockBytes;
        unsigned gl[2]; // linear and sRGB
        unsigned glOrder, glType;
    };

    PixelFormat() : PixelFormat(TextureFormat::none) {}
    PixelFormat(TextureFormat format);
    PixelFormat(GraphicsFormat format);

    const Row* operator->() const { return m_row; }
    explicit operator bool() const { return m_row->blockBytes; }
    bool operator==(const PixelFormat&) const = default;
    bool compressed() const { return m_row->blockSide > 1; }
    // Not fractions: shaders read them as they are, never a value in between.
    bool wholeNumbers() const;
    // Of one picture; parts of blocks count whole.
    std::size_t bytes(int width, int height) const;

private:
    const Row* m_row;
};

// Whether pixels and vertices stay in memory once the graphics device has them.
enum class CpuCopy { keep, drop };

struct ByteColor {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    bool operator==(const ByteColor&) const = default;
};

} // namespace stage
