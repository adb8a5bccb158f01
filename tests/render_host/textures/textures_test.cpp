/*
 * Checks how texture resources from the engine become stage textures, kept under integer ids in
 * PlatformTextureContainer. A test builds a resource, passes it through the call table to create,
 * update or release an id, and then looks the id up with find or cube. Pictures are PNGs painted
 * by faces or ASTC data put together by blocks, so the expected sizes and red values follow from
 * the arguments. shownBy brings a pixel of one cube face back through a render target for
 * comparison.
 */
#include "bindings/resources/classes.h"
#include "foundation/event_bus.h"
#include "native/engine/builders/texture.h"
#include "quality/device_quality_mgr.h"
#include "render_host/render_host_test.h"
#include "render_host/textures/platform_texture_container.h"
#include "render_host/textures/texture_utility.h"
#include "settings/setting.h"
#include "stage/graphics/command_list.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/render_target.h"

using namespace native;

namespace {

using render_host::PlatformTextureContainer;
using stage::Bytes;
using testing::Contains, testing::HasSubstr;

// ASTC blocks of one colour.
Bytes blocks(int count, std::uint16_t red) {
    // Each pass adds one block of 16 bytes. Red takes 16 bits with the low byte first, so 0x8080
    // is stored as 0x80 twice.
    Bytes all;
    for (int i = 0; i < count; ++i)
        all.insert(all.end(), {0xfc, 0xfd, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, std::uint8_t(red),
                               std::uint8_t(red >> 8), 0, 0, 0, 0, 0xff, 0xff});
    return all;
}

class Textures : public RenderHostTest {
protected:
    static stage::Asset<stage::Texture> find(int id) { return PlatformTextureContainer::Instance().findTexture(id); }
    static stage::Asset<stage::Texture> cube(int id) { return PlatformTextureContainer::Instance().findCubemap(id); }

    // Width and height are what the resource claims and may differ from the picture itself:
    // file(1, 1, faces(2)) claims 1x1, yet the texture comes out as 6x4.
    void* file(int width, int height, const Bytes& content) {
        return standin::createTexture(engine, {eTextureFormat::kPNG, unsigned(width), unsigned(height), {content}});
    }
    // Six squares in the order of their faces, each with its number as red.
    static Bytes faces(int side) {
        stage::Texture picture(3 * side, 2 * side);
        // The integer divisions pick the square before the division by 5 gives a fraction. With
        // side 8, pixel (17, 9) gives 1 * 3 + 2 = 5 and so red 1.
        for (int y = 0; y < 2 * side; ++y)
            for (int x = 0; x < 3 * side; ++x) picture.setPixel(x, y, {float(y / side * 3 + x / side) / 5, 1, 0.5f, 1});
        return stage::toPng(picture);
    }
};

TEST_F(Textures, AnUpdateShowsBehindTheSameHandle) {
    EXPECT_EQ(call.createTexture(api, file(1, 1, faces(2)), 12), 12);
    const auto texture = find(12);
    EXPECT_EQ(texture->name, "Texture_RGBA32_6x4");
    // An 8x8 picture in 4x4 blocks has 2x2 blocks, then one block each for 4x4, 2x2 and 1x1, as a
    // level takes at least one whole block.
    void* const mipped = standin::createTexture(
        engine, {eTextureFormat::kASTC_RGBA_4x4, 8, 8, {blocks(4, 0xffff), blocks(1, 0), blocks(1, 0), blocks(1, 0)}});
    call.updateTexture(api, mipped, 12, false);
    // The handle fetched before the update must stay valid, so that its holders see the new
    // content without another lookup.
    EXPECT_EQ(find(12), texture);
    EXPECT_EQ(texture->name, "Texture_ASTC_4_8x8");
    EXPECT_FALSE(texture->readable());

    call.releaseTexture(api, 12);
    // Release ends the texture itself, so even a handle still held turns false. Releasing the id
    // once more must be harmless.
    EXPECT_FALSE(texture);
    EXPECT_FALSE(find(12));
    call.releaseTexture(api, 12);
    EXPECT_EQ(call.createTexture(api, nullptr, 3), -1);
}

TEST_F(Textures, WeakDevicesLeaveOutTheFinestLevel) {
    quality::DeviceQualityMgr::Instance().IsResFilterRequired = true;
    // In 6x6 blocks, rounded up, 16x8 takes 3 * 2 = 6 and 8x4 takes 2 * 1 = 2. The three smaller
    // levels take one each.
    const standin::Texture content{
        eTextureFormat::kASTC_RGBA_6x6, 16, 8, {blocks(6, 0), blocks(2, 0), blocks(1, 0), blocks(1, 0), blocks(1, 0)}};
    const auto widthOf = [&](const standin::Texture& content, eTextureResourceType type) {
        void* const resource = standin::createTexture(engine, content);
        engine->set(resource, "TextureResourceType", type);
        call.createTexture(api, resource, 1);
        return find(1)->width();
    };
    // The width halves for kTexture when there is a second level to fall back on. A kImage keeps
    // its 16, and so does a texture with a single level.
    EXPECT_EQ(widthOf(content, eTextureResourceType::kTexture), 8);
    EXPECT_EQ(widthOf(content, eTextureResourceType::kImage), 16);
    EXPECT_EQ(widthOf({content.format, 16, 8, {content.levels[0]}}, eTextureResourceType::kTexture), 16);
}

TEST_F(Textures, LevelsLieBehindEachOther) {
    // The offset is the sum of all finer levels in bytes. For 17x8 in DXT1, level 2 follows 5 * 2
    // blocks and then 2 blocks for 8x4, each of 8 bytes: 96. Level 40 shows that sizes stop
    // shrinking at 1, as levels 2 to 39 add one block each.
    const struct {
        eTextureFormat format;
        int level;
        std::size_t offset;
    } cases[] = {
        {eTextureFormat::kRGB, 1, 17 * 8 * 3},
        {eTextureFormat::kDXT1, 0, 0},
        {eTextureFormat::kDXT1, 2, 8 * (5 * 2 + 2)},
        {eTextureFormat::kASTC_RGB_6x6, 1, 16 * 3 * 2},
        {eTextureFormat::kASTC_RGB_6x6, 40, 16 * (3 * 2 + 2 + 38)},
    };
    for (const auto& [format, level, offset] : cases) {
        const engine::sBaseTextureResource resource(standin::createTexture(engine, {format, 17, 8, {{}}}));
        EXPECT_EQ(render_host::TextureUtility::CaculateMipmapOffset(resource, level), offset) << int(format);
    }
    // The size of a PNG does not follow from its width and height, so asking for it throws.
    EXPECT_THROW(render_host::TextureUtility::CalculateImageSize(1, 1, eTextureFormat::kPNG), stage::FormatError);
}

TEST_F(Textures, WhatCannotBeShownIsRefused) {
    const struct {
        // The answer is the id, or -1 for a refusal. The claimed size decides, as the picture is
        // 3x2 in each case: 4095 still passes and 4096 does not.
        int width, height, answer;
    } cases[]{{4095, 1, 5}, {4096, 16, -1}, {0, 16, -1}, {16, 0, -1}};
    for (const auto& [width, height, answer] : cases)
        EXPECT_EQ(call.createTexture(api, file(width, height, faces(1)), 5), answer) << width << " x " << height;
    EXPECT_THAT(log.lines, Contains(HasSubstr("Texture size is invalid width=4096, height=16 textureFormat=RGBA32")));

    // Bytes that are no picture still answer with their id; the failure shows in the log.
    EXPECT_EQ(call.createTexture(api, file(8, 8, {1, 2, 3}), 6), 6);
    EXPECT_THAT(log.lines, Contains(HasSubstr("Image Conversion Failed!")));
    void* const unloaded = file(8, 8, {});
    engine->set(unloaded, "hasPreferredData", false);
    // An id as the answer does not prove that a texture exists: here nothing is stored under 7.
    EXPECT_EQ(call.createTexture(api, unloaded, 7), 7);
    EXPECT_FALSE(find(7));
    EXPECT_THAT(log.lines, Contains(HasSubstr("platformId = 7")));
}

// In the middle of a face, as stored.
stage::Color shownBy(const stage::Asset<stage::Texture>& cube, int face) {
    const auto target = stage::makeAsset<stage::RenderTarget>(
        stage::RenderTargetDescription{.width = 1, .height = 1, .space = stage::ColorSpace::linear});
    stage::CommandList commands;
    const int middle = cube->width() / 2;
    // The copy has to be executed before the target is read, and the target has to be active for
    // readPixels. It is linear, which is why the callers compare with toLinear.
    commands.copy(cube, {.x = middle, .y = middle, .width = 1, .height = 1, .slice = face}, target);
    commands.execute();
    stage::RenderTarget::setActive(target);
    stage::Texture pixel(1, 1);
    pixel.readPixels({0, 0, 1, 1});
    stage::RenderTarget::setActive(nullptr);
    return pixel.pixel(0, 0);
}

TEST_F(Textures, ACubeIsMadeOfSixSquares) {
    void* const resource = file(24, 16, faces(8));
    engine->set(resource, "isCubemap", true);
    EXPECT_EQ(call.createTexture(api, resource, 4), 4);
    EXPECT_EQ(cube(4)->kind(), stage::TextureKind::cube);
    EXPECT_EQ(cube(4)->width(), 8);
    for (int face = 0; face < 6; ++face)
        EXPECT_NEAR(shownBy(cube(4), face).r, stage::toLinear(float(face) / 5), 0.003f) << face;
    EXPECT_FALSE(find(4));
    const auto first = cube(4);
    call.updateTexture(api, resource, 4, true);
    EXPECT_EQ(cube(4), first);
    call.unloadTexture(api, 4);
    EXPECT_FALSE(first);

    // Each of the 3x2 squares is a single 4x4 block here. Red 0x8080 / 65535 equals 0x80 / 255.
    void* const compressed =
        standin::createTexture(engine, {eTextureFormat::kASTC_RGBA_4x4, 12, 8, {blocks(6, 0x8080)}});
    engine->set(compressed, "isCubemap", true);
    call.createTexture(api, compressed, 5);
    EXPECT_NEAR(shownBy(cube(5), 3).r, stage::toLinear(0x80 / 255.f), 0.003f);

    // The ids are those of flat ones, too: the last one counts.
    call.createTexture(api, file(6, 4, faces(2)), 5);
    EXPECT_TRUE(find(5) && !cube(5));
    call.updateTexture(api, compressed, 5, true);
    EXPECT_TRUE(cube(5) && !find(5));

    // In this mode the cube's resource stays one flat picture, hence the full width of 24 instead
    // of 8.
    settings::setting().IsElectronEditor = true;
    call.createTexture(api, resource, 4);
    EXPECT_EQ(find(4)->width(), 24);
}

TEST_F(Textures, TheLoadingScreenHearsOfItsPicture) {
    std::vector<int> heard;
    using namespace foundation::EventUtil;
    // Listening starts before the creation, during which the event is raised. Its second argument,
    // -1, is the id under which the picture is then found.
    Register(EventType::kChangeTeleportImage, [&](Arguments arguments) {
        for (const auto& argument : arguments) heard.push_back(argument.as<int>());
    });
    call.createTeleportTexture(api, file(1, 1, faces(1)));
    EXPECT_THAT(heard, testing::ElementsAre(1, -1));
    EXPECT_TRUE(find(-1));
}

} // namespace
