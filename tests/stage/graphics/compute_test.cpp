/*
 * Runs small compute kernels on the device and reads what they wrote back through buffers and
 * render targets. The tests share one source text and mostly address its kernels by number, in the
 * order of their header lines: 0 Count, 1 Paint, 2 Tell, 3 Fetch. Values and buffers have to be
 * set before the dispatch that uses them. Some tests dispatch directly on the shader, others
 * record into a CommandList, where the work waits for execute().
 */
#include "stage/graphics/command_list.h"
#include "stage/graphics/gpu_buffer.h"
#include "support/app.h"
#include "support/print_maths.h"
#include <gtest/gtest.h>
#include <numeric>

using namespace stage;

namespace {

constexpr const char* kernels = R"(
kernel Count 1
kernel Paint 2 2
kernel Tell
kernel Fetch
[code]
uniform int _Step;
layout(std430) buffer _Counts { uint counts[]; };
layout(rgba8) uniform image2D _Picture;
layout(std430) buffer _Told { float told[]; };
uniform uvec3 _Size;
uniform float _List[3];
uniform mat4 _Matrix;
uniform bool _On;
uniform usampler3D _Volume;
layout(rgba32ui) uniform uimage2D _Whole;

void Count() { atomicAdd(counts[threadId().x], uint(_Step)); }
void Tell() {
    told[0] = _Size.z;
    told[1] = _List[2];
    told[2] = _Matrix[3].y;
    told[3] = float(_On);
}
void Fetch() { imageStore(_Whole, ivec2(0), uvec4(1, 2, 3, texelFetch(_Volume, ivec3(1, 0, 1), 0).r)); }
void Paint() { imageStore(_Picture, ivec2(threadId().xy), vec4(1, 0.5, 0, 1)); }
)";

} // namespace

class Compute : public AppTest {};

TEST_F(Compute, touchesEachElementOnceInMoreGroupsThanFitAtOnce) {
    // Count has one thread per group, so this asks for 70,000 groups, while OpenGL guarantees only
    // 65,535 along an axis. The thread number has to run on across the parts: if it began again at
    // 0, early elements would hold 6 and the last ones 0. The exact 3 also needs a new buffer to
    // begin as zeros.
    constexpr int count = 70'000;
    ComputeShader shader("kernels", kernels);
    const auto counts = makeAsset<GpuBuffer>(count, 4);
    shader.set("_Step", 3);
    shader.setBuffer(shader.kernel("Count"), "_Counts", counts);
    shader.dispatch(shader.kernel("Count"), count);
    const auto touched = counts->get<std::uint32_t>(0, count);
    EXPECT_EQ(std::count(touched.begin(), touched.end(), 3u), count);
    EXPECT_THROW(shader.kernel("Missing"), NotFound);
    // Paint names only two sizes, and the third counts as 1.
    EXPECT_EQ(shader.groupSize(1), (Int3{2, 2, 1}));
}

TEST_F(Compute, writesPicturesAsTheyAreStored) {
    const auto shader = makeAsset<ComputeShader>("kernels", kernels);
    const auto target = makeAsset<RenderTarget>(RenderTargetDescription{.width = 4, .height = 4, .randomWrite = true});
    CommandList list;
    list.setTexture(shader, 1, "_Picture", target);
    // 2 x 2 groups of 2 x 2 threads reach each of the 4 x 4 pixels once.
    list.dispatch(shader, 1, 2, 2);
    list.execute();
    RenderTarget::setActive(target);
    Texture read(4, 4);
    read.readPixels({0, 0, 4, 4});
    RenderTarget::setActive(nullptr);
    // A green of 0.5 kept in eight bits is off by about 0.002. A conversion to or from sRGB would
    // move it to about 0.74 or 0.21 and fail.
    for (const Color& pixel : read.pixels()) EXPECT_NEAR(pixel.g, 0.5f, 0.01f);
}

TEST_F(Compute, givesNumbersTheTypeInTheCode) {
    ComputeShader shader("kernels", kernels);
    const auto told = makeAsset<GpuBuffer>(4, 4);
    // The kernel declares a uvec3, so the floats have to become whole numbers and the fourth is
    // dropped; z gives told[0] = 3.
    shader.set("_Size", Vector4{1, 2, 3, 0});
    // One number more than the shader's array holds; _List[2] must still be 6.
    const float list[] = {4, 5, 6, 7};
    shader.set("_List", std::span(list));
    // _Matrix[3] is the fourth column in GLSL, which holds the translation, so its y is 9.
    shader.set("_Matrix", Matrix4::trs({8, 9, 10}, {}));
    shader.set("_On", 1);
    shader.setBuffer(2, "_Told", told);
    shader.dispatch(2, 1);
    EXPECT_EQ(told->get<float>(0, 4), (std::vector<float>{3, 6, 9, 1}));
}

TEST_F(Compute, keepsWholeNumbersExact) {
    const auto shader = makeAsset<ComputeShader>("kernels", kernels);
    // Fetch reads texel (1, 0, 1) of a 2 x 1 x 2 volume, which is index 1 + 2 * 1 = 3. That number
    // needs more than the 24 bits of a float's mantissa, so a detour through float would change
    // it.
    const std::uint32_t numbers[] = {0, 0, 0, 0xFEDCBA98};
    const auto volume = makeAsset<Texture>(TextureDescription{
        .width = 2, .height = 1, .format = GraphicsFormat::R32Integer, .kind = TextureKind::volume, .slices = 2});
    volume->setBytes({reinterpret_cast<const std::uint8_t*>(numbers), sizeof numbers});
    volume->apply();
    const auto target =
        makeAsset<RenderTarget>(RenderTargetDescription{.format = GraphicsFormat::RGBA32Integer, .randomWrite = true});
    shader->setTexture(3, "_Volume", volume);
    shader->setTexture(3, "_Whole", target);
    shader->dispatch(3, 1);
    RenderTarget::setActive(target);
    Texture read({.format = GraphicsFormat::RGBA32Integer}), fractions(1, 1);
    read.readPixels({0, 0, 1, 1});
    // Has to come while the whole-number target is still active, since readPixels takes its pixels
    // from there.
    EXPECT_THROW(fractions.readPixels({0, 0, 1, 1}), NotSupported);
    RenderTarget::setActive(nullptr);
    EXPECT_EQ(ByteReader(read.bytes()).read<std::uint32_t>(), 1u);
    // A pixel is four channels of 4 bytes, so byte 12 begins the fourth, which holds the fetched
    // number.
    EXPECT_EQ(ByteReader(read.bytes().subspan(12)).read<std::uint32_t>(), numbers[3]);
}

TEST_F(Compute, refusesATextureThatTheDeviceHasNoRoomFor) {
    // 2048 cubed times 16 bytes is 128 GiB. Making the target stands outside the EXPECT_THROW, so
    // only the copy may fail.
    const auto target = makeAsset<RenderTarget>(RenderTargetDescription{.width = 2048,
                                                                        .height = 2048,
                                                                        .format = GraphicsFormat::RGBA32Integer,
                                                                        .kind = TextureKind::volume,
                                                                        .slices = 2048,
                                                                        .randomWrite = true});
    EXPECT_THROW(copyOf(target, GraphicsFormat::RGBA32Integer), ArgumentError);
}

TEST_F(Compute, runsWithTheListsOfTheTimeOfRecording) {
    const auto shader = makeAsset<ComputeShader>("kernels", kernels);
    const auto told = makeAsset<GpuBuffer>(4, 4);
    std::vector<float> numbers{4, 5, 6};
    CommandList list;
    list.setNumber(shader, "_List", std::span<const float>(numbers));
    // Overwrites the numbers between recording and execute(). A list that kept only the span would
    // now read zeros, and told[1] would be 0 instead of 6.
    numbers.assign(3, 0);
    list.setBuffer(shader, 2, "_Told", told);
    list.dispatch(shader, 2, 1);
    list.execute();
    EXPECT_EQ(told->get<float>(1, 1)[0], 6);
}

TEST_F(Compute, readsConstantsPartByPart) {
    ComputeShader shader("parts", R"(
kernel Read
[code]
layout(std140) uniform _Constants { vec4 constants[2]; };
layout(std430) buffer _Told { float told[]; };
void Read() { told[0] = constants[1].x; }
)");
    const auto whole = makeAsset<GpuBuffer>(64, 16, GpuBuffer::Use::constant), told = makeAsset<GpuBuffer>(1, 4);
    std::vector<Vector4> values(64);
    // Each x is its own index, so the number read back tells which element the shader saw.
    for (int i = 0; i < 64; ++i) values[i].x = float(i);
    whole->set<Vector4>(values);
    shader.setBuffer(0, "_Told", told);
    // The kernel reads constants[1], so the result is the first element of the part plus 1. Parts
    // of parts add up: 16 + 32 + 1 = 49. The starts are multiples of 16 elements, 256 bytes, which
    // fits the coarsest offset alignment OpenGL lets a device demand for uniform blocks.
    const auto shown = [&](const Asset<GpuBuffer>& constants) {
        shader.setBuffer(0, "_Constants", constants);
        shader.dispatch(0, 1);
        return told->get<float>(0, 1)[0];
    };
    EXPECT_EQ(shown(whole), 1);
    EXPECT_EQ(shown(whole->part(16, 2)), 17);
    EXPECT_EQ(shown(whole->part(16, 48)->part(32, 2)), 49);
    // 60 + 5 reaches past the 64 elements.
    EXPECT_THROW(whole->part(60, 5), ArgumentError);
}
