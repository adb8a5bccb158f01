// Every pixel format, from bytes to what a shader sees.
#include "stage/graphics/command_list.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>

using namespace stage;

namespace {

// One block or pixel of this colour in each format, as near as the format can have it.
constexpr Color color{0.8f, 0.4f, 0.2f, 0.6f};

// One format with the bytes of a single block, and flags that turn the common colour into what the
// format can give back. R8 sets all three, so {0.8, 0.4, 0.2, 0.6} is expected as {0.8, 0, 0, 1}
// in both colour spaces.
struct Case {
    PixelFormat format;
    std::vector<std::uint8_t> block;
    // Opaque expects an alpha of 1, alwaysLinear skips the conversion from sRGB even in an sRGB
    // texture, and redAlone expects green and blue to be 0.
    bool opaque = false, alwaysLinear = false, redAlone = false;
};
// Sixteen bytes serve every block size listed below, and at the end of the first test also fill
// one texel of four 32-bit floats.
const std::vector<std::uint8_t> astc{0xFC, 0xFD, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF,
                                     0xCC, 0xCC, 0x66, 0x66, 0x33, 0x33, 0x99, 0x99};
const Case cases[] = {
    {TextureFormat::RGBA32, {204, 102, 51, 153}},
    {TextureFormat::ARGB32, {153, 204, 102, 51}},
    {TextureFormat::RGB24, {204, 102, 51}, true},
    {TextureFormat::RGBAHalf, {0x66, 0x3A, 0x66, 0x36, 0x66, 0x32, 0xCD, 0x38}, false, true},
    {TextureFormat::RGBAFloat,
     {0xCD, 0xCC, 0x4C, 0x3F, 0xCD, 0xCC, 0xCC, 0x3E, 0xCD, 0xCC, 0x4C, 0x3E, 0x9A, 0x99, 0x19, 0x3F},
     false,
     true},
    {GraphicsFormat::R8, {204}, true, true, true},
    {GraphicsFormat::RG11B10Float, {0xA6, 0x33, 0xDB, 0x64}, true, true},
    {TextureFormat::DXT1, {0x26, 0xCB, 0x26, 0xCB, 0, 0, 0, 0}, true},
    {TextureFormat::DXT5, {0x99, 0x99, 0, 0, 0, 0, 0, 0, 0x26, 0xCB, 0x26, 0xCB, 0, 0, 0, 0}},
    {TextureFormat::BC7, {0x40, 0xB3, 0x79, 0x36, 0xCB, 0x64, 0x98, 0x4C, 0, 0, 0, 0, 0, 0, 0, 0}},
    {TextureFormat::ETC2_RGB, {0xC8, 0x68, 0x30, 0x02, 0xFF, 0xFF, 0, 0}, true},
    {TextureFormat::ETC2_RGBA8, {0x99, 0, 0, 0, 0, 0, 0, 0, 0xC8, 0x68, 0x30, 0x02, 0xFF, 0xFF, 0, 0}},
    {TextureFormat::ASTC_4, astc},
    {TextureFormat::ASTC_5, astc},
    {TextureFormat::ASTC_6, astc},
    {TextureFormat::ASTC_8, astc},
    {TextureFormat::ASTC_10, astc},
    {TextureFormat::ASTC_12, astc},
};

// Appends whole blocks until there are at least size bytes, so the result is longer if size is no
// multiple of the block. An empty block would never end the loop.
Bytes repeated(const std::vector<std::uint8_t>& block, std::size_t size) {
    Bytes bytes;
    while (bytes.size() < size) bytes.insert(bytes.end(), block.begin(), block.end());
    return bytes;
}

// Its last pixel, in linear light.
Color seen(const Asset<Texture>& texture, const Asset<Material>& material = {}) {
    // A float target keeps the values that the shader saw, without rounding them to bytes.
    const auto target = makeAsset<RenderTarget>(RenderTargetDescription{
        .width = texture->width(), .height = texture->height(), .format = GraphicsFormat::RGBA32Float});
    CommandList list;
    list.blit(texture, target, material);
    list.execute();
    // Pixels are read from the active target, which is shared state: it is set only after the list
    // has run, and reset below.
    RenderTarget::setActive(target);
    Texture pixels({.width = 1, .height = 1, .format = TextureFormat::RGBAFloat});
    // Twelve is no multiple of 5, 8 or 10, so for those ASTC sizes the last pixel lies in a block
    // that reaches beyond the edge.
    pixels.readPixels({float(texture->width() - 1), float(texture->height() - 1), 1, 1});
    RenderTarget::setActive(nullptr);
    return pixels.pixel(0, 0);
}

// The tolerance of 0.02 is about five steps of a byte, which leaves room for what block
// compression loses.
void expectNear(const Color& seen, const Color& expected) {
    for (const auto channel : {&Color::r, &Color::g, &Color::b, &Color::a})
        EXPECT_NEAR(seen.*channel, expected.*channel, 0.02f) << testing::PrintToString(seen);
}

class Formats : public AppTest {};

TEST_F(Formats, showTheirColor) {
    // Fetches slice 1 texel by texel, without filtering, so that slice 0 cannot take part in the
    // result.
    const auto lastSlice = makeAsset<Material>(readShaders(R"(shader Slice
texture2DArray _MainTex = black
pass show: cull=0 depthTest=8 depthWrite=0
[vertex]
void vertex() { gl_Position = vec4(position, 1); }
[fragment]
out vec4 result;
void fragment() { result = texelFetch(_MainTex, ivec3(gl_FragCoord.xy, 1), 0); }
)")[0]);
    for (const Case& each : cases)
        for (const ColorSpace space : {ColorSpace::srgb, ColorSpace::linear}) {
            TextureDescription description{.width = 12, .height = 12, .format = each.format, .space = space};
            const auto texture = makeAsset<Texture>(description);
            SCOPED_TRACE(std::string(texture->format()->name) + (space == ColorSpace::srgb ? " sRGB" : " linear"));
            texture->setBytes(repeated(each.block, texture->bytes().size()));
            texture->apply();
            // The condition is the whole "linear or alwaysLinear"; only what is left, sRGB
            // textures of the other formats, is converted.
            Color expected = space == ColorSpace::linear || each.alwaysLinear ? color : toLinear(color);
            if (each.opaque) expected.a = 1;
            if (each.redAlone) expected.g = expected.b = 0;
            expectNear(seen(texture), expected);

            description.kind = TextureKind::array;
            description.slices = 2;
            // Made from the same description, so format and space agree; its pixels come from the
            // copy alone.
            const auto slices = makeAsset<Texture>(description, CpuCopy::drop);
            CommandList list;
            list.copy(texture, {}, slices, {.slice = 1});
            list.execute();
            expectNear(seen(slices, lastSlice), expected);
        }

    // As kernels make blocks: a texel each.
    const auto texels =
        makeAsset<Texture>(TextureDescription{.width = 3, .height = 3, .format = GraphicsFormat::RGBA32Float});
    // Three by three texels of 16 bytes are 144 bytes, just what the three by three blocks of a 12
    // by 12 ASTC_4 texture take.
    texels->setBytes(repeated(astc, texels->bytes().size()));
    texels->apply();
    const auto blocks =
        makeAsset<Texture>(TextureDescription{.width = 12, .height = 12, .format = TextureFormat::ASTC_4});
    CommandList list;
    list.copy(texels, {}, blocks);
    list.execute();
    expectNear(seen(blocks), toLinear(color));
}

TEST_F(Formats, takeNewPixelsWithoutTheRest) {
    const auto texture = makeAsset<Texture>(2, 1);
    const ByteColor red{255, 0, 0, 255}, blue{0, 0, 255, 255};
    texture->setPixels(std::array{red, red});
    texture->apply();
    expectNear(seen(texture), Color{1, 0, 0, 1});
    // Changes the pixels without apply(), so the picture must stay red except where setPart()
    // sends something.
    texture->setPixels(std::array{blue, blue});
    const auto show = [&](int x) { texture->setPart(x, 0, 1, 1, {&blue.r, sizeof blue}); };
    show(0);
    // seen() reads the last pixel, x = 1. It is still red after part 0 was sent, which shows that
    // the rest did not go along.
    expectNear(seen(texture), Color{1, 0, 0, 1});
    show(1);
    expectNear(seen(texture), Color{0, 0, 1, 1});
    // x = 2 lies outside of a texture two pixels wide.
    EXPECT_THROW(show(2), ArgumentError);
}

} // namespace
