/*
 * Keeps the description and CPU pixels of a texture, and tracks whether its GPU copy is up to
 * date. Descriptions pass through checked before they are stored, so later code can rely on their
 * level and slice counts; picture turns a level and a slice into a range of m_bytes, and
 * PixelCodec translates between a colour and the bytes of one pixel. Writes stay in m_bytes until
 * apply marks the GPU copy as stale, though setPart also uploads its rectangle if that copy is
 * current. Once the CPU copy is dropped, pixel access throws until a reset.
 */
#include "stage/graphics/texture.h"
#include "stage/core/text.h"
#include "stage/graphics/half.h"
#include "stage/graphics/internal/memory_list.h"
#include "stage/graphics/internal/on_gpu.h"
#include <algorithm>
#include <bit>

namespace stage {
namespace {

// Throws for impossible sizes, and otherwise brings level and slice counts into the form the
// offsets below are computed from.
TextureDescription checked(TextureDescription description) {
    constexpr int mostSlices = 2048;
    const int largest = description.kind == TextureKind::volume ? mostSlices : 16384;
    const int width = description.width, height = description.height;
    if (width < 1 || height < 1 || width > largest || height > largest || description.slices < 1 ||
        description.slices > mostSlices)
        throw ArgumentError(
            stage::format("a texture cannot have {0} x {1} x {2} pixels", width, height, description.slices));
    // Only the depth of a volume shrinks with the levels, so slices of an array do not count here.
    const int depth = description.kind == TextureKind::volume ? description.slices : 1;
    // The bit width of the longest side is the number of levels down to one pixel: 256 x 64 gives
    // 9, so a request for 0 or for 12 levels ends as 9.
    const int most = std::bit_width(unsigned(std::max({width, height, depth})));
    description.levels = description.levels > 0 ? std::min(description.levels, most) : most;
    if (description.kind == TextureKind::cube) description.slices = 6;
    if (description.kind == TextureKind::flat) description.slices = 1;
    return description;
}

int sideAt(int whole, int level) { return std::max(1, whole >> level); }

// Of the levels above this one, in one slice or the whole volume.
std::size_t bytesAbove(const TextureDescription& texture, int level) {
    // For 4 x 4 pixels of 4 bytes, level 1 starts at 64 and level 2 at 80. Passing the level count
    // gives the whole size, here 84.
    std::size_t bytes = 0;
    for (int i = 0; i < level; ++i)
        bytes += texture.format.bytes(sideAt(texture.width, i), sideAt(texture.height, i)) *
                 (texture.kind == TextureKind::volume ? sideAt(texture.slices, i) : 1);
    return bytes;
}

// Brings a position into 0 to size - 1. With size 4, repeat turns -1 into 3 and 5 into 1; mirror
// turns -1 into 0 and 5 into 2; mirrorOnce turns -1 into 0 but -5 into 4, which the clamp makes 3.
// Adding the size after % is needed because the remainder of a negative number is negative.
int inside(int at, int size, Wrap wrap) {
    if (wrap == Wrap::repeat) return (at % size + size) % size;
    if (wrap == Wrap::mirror) at = (at % (2 * size) + 2 * size) % (2 * size);
    if (wrap == Wrap::mirror && at >= size) return 2 * size - 1 - at;
    if (wrap == Wrap::mirrorOnce && at < 0) at = -1 - at;
    return std::clamp(at, 0, size - 1);
}

// Adding a half rounds to the nearest step instead of down: 0.5 becomes 128.
std::uint8_t toByte(float channel) { return std::uint8_t(clamp(channel, 0, 1) * 255 + 0.5f); }

// Where the bytes of red, green, blue and alpha lie.
std::array<int, 4> orderOf(PixelFormat format) {
    if (format == TextureFormat::ARGB32) return {1, 2, 3, 0};
    return {0, 1, 2, 3};
}

struct PixelCodec {
    PixelFormat format;
    int channels, size;
    std::array<int, 4> order;

    explicit PixelCodec(PixelFormat format) : format(format), order(orderOf(format)) {
        channels = format == TextureFormat::RGB24 ? 3 : format == GraphicsFormat::R8 ? 1 : 4;
        // The bytes per channel choose the number type in read and write: 1 is a byte for 0 to 1,
        // 2 a half, anything else a float.
        size = format->blockBytes / channels;
        if (format.compressed() || format == GraphicsFormat::RG11B10Float || format.wholeNumbers())
            throw NotSupported(stage::format("pixels of the format {0} cannot be taken one by one", format->name));
    }
    Color read(const std::uint8_t* at) const {
        // Channels the format lacks read as 0, and a missing alpha as 1.
        float values[4] = {0, 0, 0, 1};
        for (int i = 0; i < channels; ++i) {
            const BytesView bytes{at + order[i] * size, std::size_t(size)};
            values[i] = size == 1   ? float(bytes[0]) / 255
                        : size == 2 ? halfToFloat(ByteReader(bytes).read<std::uint16_t>())
                                    : ByteReader(bytes).read<float>();
        }
        return {values[0], values[1], values[2], values[3]};
    }
    void write(std::uint8_t* at, const Color& color) const {
        const float values[4] = {color.r, color.g, color.b, color.a};
        for (int i = 0; i < channels; ++i) {
            std::uint8_t* to = at + order[i] * size;
            if (size == 1) {
                *to = toByte(values[i]);
            } else if (size == 2) {
                const std::uint16_t half = floatToHalf(values[i]);
                // Copied as bytes, since a pixel's address need not be aligned for its number
                // type.
                std::memcpy(to, &half, 2);
            } else {
                std::memcpy(to, &values[i], 4);
            }
        }
    }
};

Asset<Texture> plain(std::string name, ByteColor color, ColorSpace space = ColorSpace::srgb) {
    auto texture = makeAsset<Texture>(1, 1, space);
    texture->name = std::move(name);
    texture->setPixels({&color, 1});
    return texture;
}

} // namespace

// bytesAbove already counts the shrinking depth of a volume, so only the other kinds are
// multiplied by their slices, which checked has set to 6 for a cube.
std::size_t TextureDescription::bytes() const {
    const TextureDescription whole = checked(*this);
    return bytesAbove(whole, whole.levels) * (kind == TextureKind::volume ? 1 : whole.slices);
}

Texture::Texture(const TextureDescription& description, OnGpuOnly) : m_onGpuOnly(true), m_copyDropped(true) {
    setStorage(description);
    MemoryList::instance().textures.insert(this);
}

Texture::Texture(const TextureDescription& description, CpuCopy copy) : m_copyDropped(copy == CpuCopy::drop) {
    if (m_copyDropped)
        setStorage(description);
    else
        reset(description);
    // Registered last: if the steps above throw, no destructor runs to take the pointer out of the
    // list again.
    MemoryList::instance().textures.insert(this);
}

Texture::~Texture() { MemoryList::instance().textures.erase(this); }

// The GPU texture was made for the former description, so it goes too. m_bytes is left to the
// caller.
void Texture::setStorage(const TextureDescription& description) {
    m_description = checked(description);
    m_onGpu.reset();
}

// Also gives a CPU copy back to a texture that had dropped its own. The checks and the allocation
// come before any member changes, so a failure leaves the texture whole.
void Texture::reset(const TextureDescription& description) {
    if (m_onGpuOnly) throw NotSupported("the target '" + name + "' takes no pixels");
    if (!description.format) throw ArgumentError("a texture needs a format");
    Bytes zeros(description.bytes()); // first: without memory for them, all stays as it was
    setStorage(description);
    m_bytes = std::move(zeros);
    m_copyDropped = false;
}

// Asks the flag and not m_bytes, which can still hold pixels after the copy was given up.
void Texture::requireCopy() const {
    if (m_copyDropped) throw NotSupported("the texture '" + name + "' keeps no copy in memory");
}

void Texture::release() {
    m_bytes = Bytes();
    m_copyDropped = true;
    m_onGpu.reset();
}

// A volume has fewer slices at lower levels: of depth 8, level 1 has slices 0 to 3.
Texture::Picture Texture::picture(int level, int slice) const {
    if (level < 0 || level >= levels() || slice < 0 || slice >= (isVolume() ? sideAt(slices(), level) : slices()))
        throw IndexError(stage::format("the texture '{0}' has no level {1} of slice {2}", name, level, slice));
    const int width = sideAt(this->width(), level), height = sideAt(this->height(), level);
    const std::size_t bytes = format().bytes(width, height);
    // In an array, a step to the next slice passes all levels of one; in a volume, just one
    // picture. Level 1 of slice 2 in an array of 4 x 4 RGBA32 pixels with 3 levels starts at 64 +
    // 2 * 84 = 232.
    const std::size_t sliceBytes = isVolume() ? bytes : bytesAbove(m_description, levels());
    return {bytesAbove(m_description, level) + slice * sliceBytes, bytes, width, height};
}

// The view points into m_bytes, so it must not be used after a reset or release.
BytesView Texture::bytes() const {
    requireCopy();
    return m_bytes;
}

void Texture::setBytes(BytesView bytes) {
    requireCopy();
    if (bytes.size() < m_bytes.size())
        throw ArgumentError(stage::format("{0} bytes are too few for the texture '{1}', which takes {2}", bytes.size(),
                                          name, m_bytes.size()));
    // Bytes beyond the texture's size are ignored.
    std::copy_n(bytes.begin(), m_bytes.size(), m_bytes.begin());
}

BytesView Texture::bytes(int level, int slice) const {
    requireCopy();
    const Picture part = picture(level, slice);
    return BytesView(m_bytes).subspan(part.at, part.bytes);
}

void Texture::setBytes(BytesView bytes, int level, int slice) {
    requireCopy();
    const Picture part = picture(level, slice);
    if (bytes.size() < part.bytes)
        throw ArgumentError(stage::format("{0} bytes are too few for level {1} of the texture '{2}', which takes {3}",
                                          bytes.size(), level, name, part.bytes));
    std::copy_n(bytes.begin(), part.bytes, m_bytes.begin() + part.at);
}

Color Texture::pixel(int x, int y) const {
    const PixelCodec codec(format());
    const std::size_t at = std::size_t(inside(y, height(), wrap)) * width() + inside(x, width(), wrap);
    return codec.read(&bytes(0)[at * format()->blockBytes]);
}

void Texture::setPixel(int x, int y, const Color& color) {
    requireCopy();
    const PixelCodec codec(format());
    const std::size_t at = std::size_t(inside(y, height(), wrap)) * width() + inside(x, width(), wrap);
    // Level 0 of slice 0 starts at byte 0, so the index needs no offset from picture.
    codec.write(&m_bytes[at * format()->blockBytes], color);
}

std::vector<Color> Texture::pixels(int level) const {
    const PixelCodec codec(format());
    const BytesView source = bytes(level);
    std::vector<Color> colors(source.size() / format()->blockBytes);
    for (std::size_t i = 0; i < colors.size(); ++i) colors[i] = codec.read(&source[i * format()->blockBytes]);
    return colors;
}

// Codes everything before setBytes checks the size, so too few colours throw and change nothing.
// Only slice 0 is written.
void Texture::setPixels(std::span<const Color> colors, int level) {
    const PixelCodec codec(format());
    Bytes coded(colors.size() * format()->blockBytes);
    for (std::size_t i = 0; i < colors.size(); ++i) codec.write(&coded[i * format()->blockBytes], colors[i]);
    setBytes(coded, level);
}

void Texture::setPixels(std::span<const ByteColor> colors, int level) {
    // These bytes already lie as the format wants them, so the way through floats is spared.
    if (format() == TextureFormat::RGBA32)
        return setBytes({reinterpret_cast<const std::uint8_t*>(colors.data()), colors.size_bytes()}, level);
    std::vector<Color> floats;
    for (const auto [r, g, b, a] : colors) floats.push_back(Color{float(r), float(g), float(b), float(a)} / 255);
    setPixels(floats, level);
}

void Texture::setPart(int x, int y, int width, int height, BytesView pixels, int level) {
    requireCopy();
    const Picture whole = picture(level, 0);
    if (format().compressed()) throw NotSupported("blocks cannot be replaced in part");
    // Subtracting x from the width, rather than adding x to it, cannot overflow, as x is known not
    // to be negative here.
    if (x < 0 || y < 0 || width < 0 || height < 0 || width > whole.width - x || height > whole.height - y)
        throw ArgumentError(
            stage::format("the texture '{0}' has no part of {1} x {2} pixels at {3}, {4}", name, width, height, x, y));
    const std::size_t pixel = format()->blockBytes, row = pixel * width;
    if (pixels.size() < row * height)
        throw ArgumentError(stage::format("{0} bytes are too few for {1} x {2} pixels", pixels.size(), width, height));
    for (int i = 0; i < height; ++i)
        std::copy_n(&pixels[i * row], row, &m_bytes[whole.at + ((std::size_t(y) + i) * whole.width + x) * pixel]);
    // Without a current GPU copy the part just waits in m_bytes like other changes.
    if (m_onGpu && m_onGpu->current) m_onGpu->uploadPart(*this, level, x, y, width, height, pixels);
}

// Uploads nothing itself; it records what the next upload has to do. Dropping the copy here makes
// later pixel access, and another apply, throw.
void Texture::apply(LowerLevels lower, CpuCopy copy) {
    requireCopy();
    m_makeLowerLevels = lower == LowerLevels::make && levels() > 1 && !format().compressed();
    m_copyDropped = copy == CpuCopy::drop;
    if (m_onGpu) m_onGpu->current = false;
}

// Made once, and kept as long as the program runs.
const Asset<Texture>& Texture::white() {
    static const auto texture = plain("white", {255, 255, 255, 255});
    return texture;
}
const Asset<Texture>& Texture::black() {
    static const auto texture = plain("black", {0, 0, 0, 255});
    return texture;
}
const Asset<Texture>& Texture::red() {
    static const auto texture = plain("red", {255, 0, 0, 255});
    return texture;
}
const Asset<Texture>& Texture::grey() {
    static const auto texture = plain("grey", {128, 128, 128, 255});
    return texture;
}
const Asset<Texture>& Texture::flatNormal() {
    // Linear, because these are directions and not colours: 128, 128, 255 mapped to -1 to 1 is
    // nearly 0, 0, 1.
    static const auto texture = plain("bump", {128, 128, 255, 255}, ColorSpace::linear);
    return texture;
}

} // namespace stage
