// Pictures for shaders. Row 0 is the bottom row.
#pragma once
#include "stage/core/bytes.h"
#include "stage/core/maths.h"
#include "stage/core/ref.h"
#include "stage/graphics/formats.h"
#include <memory>
#include <string>

namespace stage {

struct TextureOnGpu;

enum class TextureKind { flat, array, volume, cube, cubes }; // of several cubes: six slices each
enum class Wrap { repeat, clamp, mirror, mirrorOnce };
enum class Filter { point, bilinear, trilinear };
enum class ColorSpace { srgb, linear };

struct TextureDescription {
    int width = 1, height = 1;
    PixelFormat format = TextureFormat::RGBA32;
    ColorSpace space = ColorSpace::srgb;
    int levels = 1; // 0: down to a single pixel
    TextureKind kind = TextureKind::flat;
    int slices = 1; // of an array, or the depth of a volume; a cube has its faces +X, -X, +Y, -Y, +Z, -Z

    // What the pixels of all levels and slices take. A size that no texture can have is an argument error.
    std::size_t bytes() const;

    bool operator==(const TextureDescription&) const = default;
};

class Texture : public SharedAsset {
public:
    std::string name;
    Wrap wrap = Wrap::repeat;
    Filter filter = Filter::bilinear;
    int anisotropy = 1;

    // Its pixels start as zeros. One that keeps no copy is filled on the device, by copies of others.
    explicit Texture(const TextureDescription& description, CpuCopy copy = CpuCopy::keep);
    Texture(int width, int height, ColorSpace space = ColorSpace::srgb)
        : Texture(TextureDescription{.width = width, .height = height, .space = space}) {}
    ~Texture() override;

    int width() const { return m_description.width; }
    int height() const { return m_description.height; }
    int slices() const { return m_description.slices; }
    int levels() const { return m_description.levels; }
    TextureKind kind() const { return m_description.kind; }
    PixelFormat format() const { return m_description.format; }
    ColorSpace space() const { return m_description.space; }
    const TextureDescription& description() const { return m_description; }

    // The pixels on the CPU; they show after `apply`. Slice after slice, each with all its levels, level i having a
    // side of max(1, side >> i); a volume has level after level. Too few bytes are an argument error. Without a CPU
    // copy, reading and writing are errors.
    BytesView bytes() const;
    void setBytes(BytesView bytes);
    BytesView bytes(int level, int slice = 0) const;
    void setBytes(BytesView bytes, int level, int slice = 0);

    // Of formats with a channel for each byte, half or float. Outside the texture, positions are brought in as `wrap`
    // says.
    Color pixel(int x, int y) const;
    void setPixel(int x, int y, const Color& color);
    std::vector<Color> pixels(int level = 0) const;
    void setPixels(std::span<const Color> colors, int level = 0);
    void setPixels(std::span<const ByteColor> colors, int level = 0);

    // What is drawn from now on shows the pixels.
    enum class LowerLevels { make, leave };
    void apply(LowerLevels lower = LowerLevels::make, CpuCopy copy = CpuCopy::keep);
    // Replaces a rectangle of one level, given row by row, and shows it at once. The rest is not uploaded again: for
    // what grows bit by bit, as a picture of all characters does.
    void setPart(int x, int y, int width, int height, BytesView pixels, int level = 0);
    bool readable() const { return !m_copyDropped; }
    // Stored values of the active target (render_target.h), channel by channel, into the CPU copy at (x, y). Waits for
    // the GPU; what lies outside of either is left out.
    void readPixels(const Rect& from, int x = 0, int y = 0);
    // Another size or format, with pixels of zeros, behind the same handle.
    void reset(const TextureDescription& description);

    // Textures that are always there.
    static const Asset<Texture>& white();
    static const Asset<Texture>& black();
    static const Asset<Texture>& red();
    static const Asset<Texture>& grey();
    static const Asset<Texture>& flatNormal();

protected:
    // For targets, which never have pixels on the CPU.
    struct OnGpuOnly {};
    Texture(const TextureDescription& description, OnGpuOnly);
    void setStorage(const TextureDescription& description);
    void release() override;

private:
    friend struct TextureOnGpu;
    friend class MemoryList;
    struct Picture {
        std::size_t at, bytes;
        int width, height;
    };
    Picture picture(int level, int slice) const;
    bool isVolume() const { return kind() == TextureKind::volume; }
    void requireCopy() const;

    TextureDescription m_description;
    const bool m_onGpuOnly = false;
    Bytes m_bytes; // a dropped copy stays until it is uploaded
    bool m_copyDropped = false;
    bool m_makeLowerLevels = false;
    std::unique_ptr<TextureOnGpu> m_onGpu;
};

} // namespace stage
