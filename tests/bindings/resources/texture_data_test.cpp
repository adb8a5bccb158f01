/*
 * Checks how engine::readTexture turns a texture resource of the engine into bytes and a
 * description, and how a render texture tells its size. A test builds a resource with
 * createTexture, reads it, then changes members by name through engine->set and reads again, so a
 * changed result comes from that member alone. Compressed formats can begin at a smaller level,
 * while image files come as they are. Data that cannot be had, or that do not fit the size, end in
 * stage::FormatError.
 */
#include "bindings/resources/classes.h"
#include "bindings/resources/texture_data.h"
#include "native/engine/builders/texture.h"
#include "stage/core/error.h"
#include "support/test_engine.h"
#include <gtest/gtest.h>

using namespace native;
using stage::Bytes, standin::createTexture;

namespace {

// Levels of these sizes; the bytes of each are its number.
std::vector<Bytes> numbered(const std::vector<int>& sizes) {
    std::vector<Bytes> levels;
    // The size is taken before the new level is added, so it is the index of that level: sizes
    // {64, 16} give 64 bytes of 0 and then 16 bytes of 1. Levels can thus be told apart by content
    // as well as by length.
    for (const int size : sizes) levels.emplace_back(size, levels.size());
    return levels;
}

} // namespace

TEST(TextureData, BeginsWithTheLevelAskedFor) {
    const TestEngine engine;
    const struct {
        eTextureFormat format;
        stage::TextureFormat seen;
        int width, height;
        // Bytes of each level, the largest first. Sizes are rounded up to whole blocks: 44 by 20
        // in blocks of 10 by 10 is 5 * 2 blocks of 16 bytes, 160 in all; the next level of 22 by
        // 10 is 3 * 1 blocks, 48 bytes. The last levels cannot go below one block.
        std::vector<int> levels;
    } cases[]{
        {eTextureFormat::kDXT1, stage::TextureFormat::DXT1, 16, 8, {64, 16, 8, 8, 8}},
        {eTextureFormat::kDXT5, stage::TextureFormat::DXT5, 16, 8, {128, 32, 16, 16, 16}},
        {eTextureFormat::kBC7, stage::TextureFormat::BC7, 3, 2, {16, 16}},
        {eTextureFormat::kETC2_RGB, stage::TextureFormat::ETC2_RGB, 12, 12, {72, 32, 8, 8}},
        {eTextureFormat::kETC2_RGBA, stage::TextureFormat::ETC2_RGBA8, 2, 16, {64, 32, 16, 16, 16}},
        {eTextureFormat::kASTC_RGB_4x4, stage::TextureFormat::ASTC_4, 20, 20, {400, 144, 64, 16, 16}},
        {eTextureFormat::kASTC_RGBA_5x5, stage::TextureFormat::ASTC_5, 20, 20, {256, 64, 16, 16, 16}},
        {eTextureFormat::kASTC_RGBA_6x6, stage::TextureFormat::ASTC_6, 20, 20, {256, 64, 16, 16, 16}},
        {eTextureFormat::kASTC_RGB_8x8, stage::TextureFormat::ASTC_8, 40, 40, {400, 144, 64, 16, 16, 16}},
        {eTextureFormat::kASTC_RGBA_10x10, stage::TextureFormat::ASTC_10, 44, 20, {160, 48, 32, 16, 16, 16}},
        {eTextureFormat::kASTC_RGB_12x12, stage::TextureFormat::ASTC_12, 44, 20, {128, 32, 16, 16, 16, 16}},
    };
    for (const auto& [format, seen, width, height, sizes] : cases) {
        // Names the format in a failure, as the checks below are the same for each case.
        SCOPED_TRACE(int(format));
        const auto levels = numbered(sizes);
        void* const resource = createTexture(engine, {format, unsigned(width), unsigned(height), levels});
        // The second argument is the level to begin with; the largest level, number 0, is to be
        // left out.
        const engine::TextureData texture = engine::readTexture(engine::sBaseTextureResource(resource), 1);

        // The expected bytes are the levels from 1 on, laid end to end without gaps.
        Bytes below;
        for (std::size_t level = 1; level < levels.size(); ++level)
            below.insert(below.end(), levels[level].begin(), levels[level].end());
        EXPECT_EQ(texture.bytes, below);
        // The size must be that of the level read, not of the resource. Odd sizes are halved
        // downwards: 3 by 2 becomes 1 by 1.
        EXPECT_EQ(texture.description, (stage::TextureDescription{width / 2, height / 2, seen, {}, 0}));

        // Without compressed data there is no level to choose, so the same request now gives the
        // full width.
        engine->set(resource, "hasGPUCompressedData", false);
        EXPECT_EQ(engine::readTexture(engine::sBaseTextureResource(resource), 1).description.width, width);

        // The width now claims eight times what the data were made for. Reading must refuse this,
        // not hand out a description that its bytes cannot fill.
        engine->set(resource, "textureWidth", width * 8);
        EXPECT_THROW(engine::readTexture(engine::sBaseTextureResource(resource), 1), stage::FormatError);
    }
}

TEST(TextureData, AnImageFileComesWhole) {
    const TestEngine engine;
    // Only the first four bytes are those of a PNG and the rest is filler, so the size expected
    // below can come from nowhere but the resource.
    const Bytes file{0x89, 'P', 'N', 'G', 1, 2, 3};
    // These three formats take the same path: though level 1 is asked for, the bytes stay whole
    // and 64 by 32 is not halved.
    for (const auto format : {eTextureFormat::kPNG, eTextureFormat::kNone, eTextureFormat(99)}) {
        void* const resource = createTexture(engine, {format, 64, 32, {file}});
        const engine::TextureData texture = engine::readTexture(engine::sBaseTextureResource(resource), 1);
        EXPECT_EQ(texture.bytes, file);
        EXPECT_EQ(texture.description, (stage::TextureDescription{64, 32}));
    }
}

TEST(TextureData, IsAnErrorWhenTheEngineGivesNone) {
    const TestEngine engine;
    // Reading needs both the size and the data from the engine. Either of the two answering 0 must
    // be an error, for compressed data as well as for an image file.
    for (const std::string member : {"getTextureExtractSizeForMirel", "extractTextureDataForMirel"})
        for (const auto format : {eTextureFormat::kDXT5, eTextureFormat::kJPG}) {
            // 16 bytes are exactly one DXT5 block, the whole of a 4 by 4 texture.
            void* const resource = createTexture(engine, {format, 4, 4, {Bytes(16)}});
            // Reading succeeds first, which shows that the failure below is due to the changed
            // member.
            EXPECT_NO_THROW(engine::readTexture(engine::sBaseTextureResource(resource)));
            engine->set(resource, member, 0);
            EXPECT_THROW(engine::readTexture(engine::sBaseTextureResource(resource)), stage::FormatError) << member;
        }
}

TEST(TextureData, IsSampledAsTheResourceSays) {
    using stage::Filter, stage::Wrap;
    // The index is the engine's number of the mode. Modes 4 and 5 have no wrap of their own here
    // and fall back to repeat, as filtering mode 3 below falls back to point.
    const Wrap wraps[]{Wrap::repeat, Wrap::clamp, Wrap::mirror, Wrap::mirrorOnce, Wrap::repeat, Wrap::repeat};
    for (int mode = 0; mode < 6; ++mode) EXPECT_EQ(engine::convert(eTextureWrapMode(mode)), wraps[mode]) << mode;
    const Filter filters[]{Filter::point, Filter::bilinear, Filter::trilinear, Filter::point};
    for (int mode = 0; mode < 4; ++mode) EXPECT_EQ(engine::convert(eTextureFilteringMode(mode)), filters[mode]) << mode;

    const TestEngine engine;
    void* const resource = createTexture(engine, {eTextureFormat::kDXT5, 4, 4, {Bytes(16)}});
    // These members must be set before the read, since the texture data are a result of that
    // moment.
    engine->set(resource, "WrapMode", eTextureWrapMode::kMirror);
    engine->set(resource, "FilteringMode", eTextureFilteringMode::kTrilinear);
    engine->set(resource, "isSRGB", false);
    const engine::TextureData texture = engine::readTexture(engine::sBaseTextureResource(resource));
    EXPECT_EQ(texture.wrap, Wrap::mirror);
    EXPECT_EQ(texture.filter, Filter::trilinear);
    EXPECT_EQ(texture.description.space, stage::ColorSpace::linear);
}

TEST(RenderTextureSize, IsNoneUnlessAllOfItIsThere) {
    const TestEngine engine;
    // One number below 1 is enough to make the whole size absent. The case of 1, 1, 1 holds the
    // lower limit, while 0 and -1 lie beyond it.
    const struct {
        int width, height, depth;
        bool valid;
    } cases[]{{640, 360, 24, true}, {1, 1, 1, true}, {0, 360, 24, false}, {640, -1, 24, false}, {640, 360, 0, false}};
    for (const auto& [width, height, depth, valid] : cases) {
        void* const resource = engine->create(kType_sRenderTextureResource);
        engine->set(resource, "width", width);
        engine->set(resource, "height", height);
        engine->set(resource, "depth", depth);
        const auto size = sizeOf(engine::sRenderTextureResource(resource));
        ASSERT_EQ(size.has_value(), valid);
        // An absent size has no numbers to compare.
        if (!size) continue;
        EXPECT_EQ(size->width, width);
        EXPECT_EQ(size->height, height);
        EXPECT_EQ(size->depth, depth);
    }
}
