/*
 * Checks the byte form of merged scenery. A sample with odd contents goes to bytes and back
 * unchanged, while bytes that are cut short, overwritten or out of proportion have to be refused.
 * The damage is done to the unpacked bytes, which are then packed again, so that the reader of the
 * fields meets it and not the unpacking. The limits on size are tried on a large sample that is
 * accepted first.
 */
#include "graphics/instancing/static_batch_data.h"
#include "stage/core/compress.h"
#include "stage/core/error.h"
#include <gtest/gtest.h>
#include <random>

using namespace stage;
using namespace graphics;

namespace {

// The second cluster is empty, so zero counts stand beside filled lists. The first has values that
// are easily lost: a name beyond ASCII, a keyword of 200 letters and a texture index of -1.
StaticBatchData scenery() {
    BatchMeshClusterRenderData cluster{.shaderName = "Straße/🌲",
                                       .positions = {{1, 2, 3}, {4, 5, 6}},
                                       .normals = {{0, 1, 0}, {0, 1, 0}},
                                       .tangents = {{1, 0, 0, 1}, {1, 0, 0, -1}},
                                       .uvs = {{0, 0, 0}, {1, 1, 1}},
                                       .colors = {Color::white, Color::black},
                                       .triangles = {0, 1, 0},
                                       .origMeshIds = {{1, 2, 3, 4}, {5, 6, 7, 8}},
                                       .keywords = {"_ALPHATEST_ON", std::string(200, 'K')},
                                       .floatArrays = {{"_Smoothness", {0.5f, 1}}},
                                       .float4Arrays = {{"_MainColor", {{1, 0, 0, 1}, {0, 1, 0, 1}}}},
                                       .textureIndicesInBakes = {{"_MainTex", {-1, 3}}},
                                       .renderQueue = 2450};
    return {{cluster, {}}, {16, 4}};
}

TEST(BakedScenery, ComesBackAsItWas) {
    for (const StaticBatchData& data : {scenery(), StaticBatchData()})
        EXPECT_EQ(StaticBatchData::ConvertFromBytes(data.ConvertToBytes()), data);
    EXPECT_EQ(decompress(StaticBatchData().ConvertToBytes(), Wrapping::none, 99), Bytes(8));
    EXPECT_EQ(scenery().GetOrigMeshIds().size(), 2u);
}

// They come with games.
TEST(BakedScenery, IsRefusedWhenItsBytesAreDamaged) {
    const Bytes plain = decompress(scenery().ConvertToBytes(), Wrapping::none, 9999);
    const auto read = [](const Bytes& plain) {
        return StaticBatchData::ConvertFromBytes(compress(plain, Wrapping::none));
    };
    for (std::size_t size = 0; size < plain.size(); ++size)
        EXPECT_THROW(read(Bytes(plain.begin(), plain.begin() + std::ptrdiff_t(size))), Error) << size;
    // Four bytes at each offset become FF FF FF 7F or FF FF FF FF, as a little-endian int
    // 2147483647 or -1. Where they hit a float the rest may still be readable, so success passes
    // as well as an Error; another exception fails the test.
    for (std::size_t at = 0; at + 4 <= plain.size(); ++at)
        for (const std::uint8_t byte : {0x7F, 0xFF}) { // far too many, or fewer than none
            Bytes damaged = plain;
            for (int i = 0; i < 4; ++i) damaged[at + std::size_t(i)] = i == 3 ? byte : 0xFF;
            try {
                read(damaged);
            } catch (const Error&) {}
        }
    EXPECT_THROW(read(Bytes(16 << 20)), Error) << "a small file that grows without end";
}

TEST(BakedScenery, IsRefusedWhenItWouldTakeFarMoreRoomThanItsBytes) {
    std::minstd_rand random;
    BatchMeshClusterRenderData large;
    large.triangles.resize(1 << 16);
    // Random numbers hardly shrink when packed, so these 65536 indices keep the accepted sample
    // large.
    std::ranges::generate(large.triangles, random);
    const StaticBatchData all{{large}, {}};
    EXPECT_NO_THROW(StaticBatchData::ConvertFromBytes(all.ConvertToBytes()));
    // Most cases add default entries, which pack to very little but take much room once read.
    // "values for nothing" is small instead: it has one value where the cluster has no mesh to own
    // it.
    const std::pair<const char*, std::function<void(StaticBatchData&)>> cases[] = {
        {"keywords", [](auto& all) { all.batchMeshRenderDatas[0].keywords.resize(2'000'000); }},
        {"things", [](auto& all) { all.batchMeshRenderDatas[0].origMeshIds.resize(500'000); }},
        {"lists", [](auto& all) { all.batchMeshRenderDatas[0].floatArrays.resize(2'000'000); }},
        {"values for nothing", [](auto& all) { all.batchMeshRenderDatas[0].floatArrays = {{"_Smoothness", {1}}}; }},
        {"meshes", [](auto& all) { all.batchMeshRenderDatas.resize(100'000); }},
    };
    for (const auto& [name, change] : cases) {
        StaticBatchData changed = all;
        change(changed);
        EXPECT_THROW(StaticBatchData::ConvertFromBytes(changed.ConvertToBytes()), FormatError) << name;
    }
}

} // namespace
