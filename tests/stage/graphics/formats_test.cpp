// Every texture format, as it arrives on the screen.
#include "stage/graphics/command_list.h"
#include "stage/graphics/shader.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>

using namespace stage;

namespace {

// Bit by bit from the lowest on, as BC7 has it.
struct BitWriter {
    Bytes bytes = Bytes(16);
    int at = 0;
    void put(int value, int count) {
        for (int i = 0; i < count; ++i, ++at) bytes[at / 8] |= (value >> i & 1) << at % 8;
    }
};

// One block of the colour (1, 0.53, 0, 1), as near as the format comes.
Bytes block(TextureFormat format) {
    const auto half = [](float number) {
        const std::uint16_t bits = std::bit_cast<std::uint16_t>(_Float16(number));
        return std::pair(std::uint8_t(bits), std::uint8_t(bits >> 8));
    };
    const Bytes dxt1{0x20, 0xFC, 0x20, 0xFC, 0, 0, 0, 0}; // 31, 33, 0 of 31, 63, 31, twice
    const Bytes etc2{0xFF, 0x88, 0x00, 0x00, 0, 0, 0, 0}; // 15, 8, 0 of 15 for both halves; the lowest contrast
    Bytes bytes;
    switch (format) {
    case TextureFormat::RGBA32:
        return {255, 135, 0, 255};
    case TextureFormat::ARGB32:
        return {255, 255, 135, 0};
    case TextureFormat::RGB24:
        return {255, 135, 0};
    case TextureFormat::RGBAHalf:
        for (const float channel : {1.f, 0.53f, 0.f, 1.f}) {
            bytes.push_back(half(channel).first);
            bytes.push_back(half(channel).second);
        }
        return bytes;
    case TextureFormat::RGBAFloat:
        for (const float channel : {1.f, 0.53f, 0.f, 1.f}) append(bytes, channel);
        return bytes;
    case TextureFormat::DXT1:
        return dxt1;
    case TextureFormat::DXT5:
        bytes = {255, 255, 0, 0, 0, 0, 0, 0};
        append(bytes, dxt1);
        return bytes;
    case TextureFormat::BC7: {
        BitWriter writer;
        writer.put(1 << 6, 7); // the mode with one pair of colours, 7 bits a channel and a shared lowest bit
        for (const int channel : {127, 127, 67, 67, 0, 0, 127, 127}) writer.put(channel, 7);
        return writer.bytes;
    }
    case TextureFormat::ETC2_RGB:
        return etc2;
    case TextureFormat::ETC2_RGBA8:
        bytes = {255, 0, 0, 0, 0, 0, 0, 0};
        append(bytes, etc2);
        return bytes;
    default: // ASTC: a block of a single colour
        return {0xFC, 0xFD, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0x88, 0x87, 0, 0, 0xFF, 0xFF};
    }
}

const Asset<Material>& secondSlice() {
    static const auto material = makeAsset<Material>(readShaders(R"(
        shader Slice
        texture2DArray _Slices = black
        pass show: cull=0 depthTest=8
        [vertex]
        void vertex() { gl_Position = vec4(position.xy, 0, 1); }
        [fragment]
        out vec4 result;
        void fragment() { result = texture(_Slices, vec3(0.5, 0.5, 1)); }
    )")[0]);
    return material;
}

Color shown(const Asset<Texture>& texture, const Asset<Material>& material = {}) {
    const auto target = makeAsset<RenderTarget>(1, 1);
    CommandList list;
    list.blit(texture, target, material);
    list.execute();
    RenderTarget::setActive(target);
    Texture read(1, 1);
    read.readPixels({0, 0, 1, 1});
    RenderTarget::setActive(nullptr);
    return read.pixel(0, 0);
}

constexpr TextureFormat formats[] = {
    TextureFormat::RGBA32,    TextureFormat::ARGB32,     TextureFormat::RGB24,   TextureFormat::RGBAHalf,
    TextureFormat::RGBAFloat, TextureFormat::DXT1,       TextureFormat::DXT5,    TextureFormat::BC7,
    TextureFormat::ETC2_RGB,  TextureFormat::ETC2_RGBA8, TextureFormat::ASTC_4,  TextureFormat::ASTC_5,
    TextureFormat::ASTC_6,    TextureFormat::ASTC_8,     TextureFormat::ASTC_10, TextureFormat::ASTC_12};

} // namespace

TEST(Formats, showTheirColourAlsoFromASliceOfAnArray) {
    for (const TextureFormat code : formats)
        for (const ColorSpace space : {ColorSpace::srgb, ColorSpace::linear}) {
            const PixelFormat format = code;
            SCOPED_TRACE(std::string(format->name) + (space == ColorSpace::srgb ? " sRGB" : " linear"));
            const int side = format->blockSide;
            TextureDescription description{.width = side, .height = side, .format = format, .space = space};
            const auto texture = makeAsset<Texture>(description);
            texture->setBytes(block(code));
            texture->apply();

            const bool floats = code == TextureFormat::RGBAHalf || code == TextureFormat::RGBAFloat;
            const float green = space == ColorSpace::srgb && !floats ? 0.53f : toSrgb(0.53f);
            const Color direct = shown(texture);
            EXPECT_NEAR(direct.r, 1, 0.015);
            EXPECT_NEAR(direct.g, green, 0.02);
            EXPECT_NEAR(direct.b, 0, 0.09);

            description.kind = TextureKind::array;
            description.slices = 2;
            const auto slices = makeAsset<Texture>(description);
            CommandList list;
            list.copy(texture, {}, slices, {.slice = 1});
            list.execute();
            secondSlice()->set("_Slices", slices);
            EXPECT_NEAR(shown(slices, secondSlice()).g, green, 0.02);
        }
}
