/*
 * Creates, updates and releases render textures through the callbacks and looks the targets up in
 * the manager by id. resource() builds the engine object that describes one. Creation returns an
 * id, or -1 when it is refused. An update changes the existing target in place, so whoever holds
 * it sees the new size, and a release gives its share of the memory back.
 */
#include "render_host/render_host_test.h"
#include "render_host/textures/render_texture_manager.h"
#include "stage/graphics/command_list.h"

using namespace native;

namespace {

using render_host::RenderTextureManager;

class RenderTextures : public RenderHostTest {
protected:
    // A platformId of -1 asks the manager to choose the id. The blurred screen passes its own
    // instead.
    void* resource(int width, int height, int depth, int platformId = -1) {
        void* const texture = engine->create(kType_sRenderTextureResource);
        engine->set(texture, "width", width);
        engine->set(texture, "height", height);
        engine->set(texture, "depth", depth);
        engine->set(texture, "platformId", platformId);
        return texture;
    }
};

TEST_F(RenderTextures, IdsAreNeverUsedAgain) {
    const auto manager = RenderTextureManager::Instance();
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 1);
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 2);
    call.releaseRenderTexture(api, 1);
    // Id 1 is free by now, yet the count goes on to 3, so an old id cannot come to mean a new
    // texture.
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 3);
    EXPECT_FALSE(manager->getRenderTexture(1));
    EXPECT_FALSE(manager->getRenderTexture(-1));

    const auto target = manager->getRenderTexture(2);
    EXPECT_EQ(target->description(), (stage::RenderTargetDescription{.width = 64, .height = 32, .depthBits = 24}));
    call.updateRenderTexture(api, 2, resource(16, 8, 16));
    EXPECT_EQ(target->description(), (stage::RenderTargetDescription{.width = 16, .height = 8, .depthBits = 16}));
    // A width of 0 and an unknown id are both ignored, and the target keeps the size from the last
    // good update.
    call.updateRenderTexture(api, 2, resource(0, 8, 16));
    call.updateRenderTexture(api, 9, resource(8, 8, 16));
    EXPECT_EQ(target->width(), 16);
}

TEST_F(RenderTextures, AreEmptyUntilACameraDraws) {
    // The first round paints its target white before releasing it. The second asks for the same
    // size and must still find it clear, even if the memory is used again.
    for (int id = 1; id <= 2; ++id) {
        ASSERT_EQ(call.createRenderTexture(api, resource(4, 4, 24)), id);
        const auto target = RenderTextureManager::Instance()->getRenderTexture(id);
        EXPECT_EQ(stage::copyOf(target)->pixel(2, 2), stage::Color::clear);
        stage::CommandList list;
        list.setTarget(target);
        list.clearColor(stage::Color::white);
        list.execute();
        call.releaseRenderTexture(api, id);
    }
}

TEST_F(RenderTextures, KeepTheirPictureAsLongAsTheirSize) {
    const int id = call.createRenderTexture(api, resource(4, 4, 24));
    const auto target = RenderTextureManager::Instance()->getRenderTexture(id);
    stage::CommandList list;
    list.setTarget(target);
    list.clearColor(stage::Color::white);
    list.execute();
    // The same size leaves the white picture alone, while going from 4 to 8 starts afresh with a
    // clear one. Pixel (2, 2) lies inside both.
    for (const auto& [side, color] : {std::pair(4, stage::Color::white), {8, stage::Color::clear}}) {
        call.updateRenderTexture(api, id, resource(side, side, 24));
        EXPECT_EQ(stage::copyOf(target)->pixel(2, 2), color) << side;
    }
}

// There is one limit for each of them, and one for all.
TEST_F(RenderTextures, NoGameTakesAllTheMemory) {
    const auto manager = RenderTextureManager::Instance();
    // Nothing is held yet, so these are refused for their own size. The square of the last side is
    // 4 * 10^18, far too much for 32 bits, so an overflow must not make it look small.
    for (const int side : {5000, 16000, 2'000'000'000})
        EXPECT_EQ(call.createRenderTexture(api, resource(side, side, 24)), -1) << side;
    std::vector<int> made;
    // Each of these is allowed by itself, but the common limit must stop them after three to
    // eight.
    for (int i = 0; i < 100; ++i)
        if (const int id = call.createRenderTexture(api, resource(3000, 3000, 24)); id > 0) made.push_back(id);
    EXPECT_GT(made.size(), 2u);
    EXPECT_LT(made.size(), 9u);

    const auto target = manager->getRenderTexture(made[0]);
    // Both updates are refused and the old size stays. 16000 is too large by itself; 4000 is
    // allowed alone, as the last line shows, but not beside the others.
    call.updateRenderTexture(api, made[0], resource(16000, 16000, 24));
    call.updateRenderTexture(api, made[0], resource(4000, 4000, 24));
    EXPECT_EQ(target->width(), 3000);
    // A slightly smaller size is accepted although the memory is full, since it replaces the
    // texture's own share.
    call.updateRenderTexture(api, made[0], resource(3000, 2999, 24));
    EXPECT_EQ(target->height(), 2999);
    for (const int id : made) call.releaseRenderTexture(api, id);
    EXPECT_GT(call.createRenderTexture(api, resource(4000, 4000, 24)), 0);
}

TEST_F(RenderTextures, TheBlurredScreenHasTheEnginesId) {
    const int blurred = RenderTextureManager::Instance()->BlurRenderTextureId();
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24, blurred)), blurred);
    call.releaseRenderTexture(api, blurred);
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 0)), -1);
    EXPECT_EQ(call.createRenderTexture(api, nullptr), -1);
    // Neither the blurred screen nor the refused requests have used up a number, so the count
    // still begins at 1.
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 1);
}

} // namespace
