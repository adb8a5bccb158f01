#include "render_host/render_host_test.h"
#include "render_host/textures/render_texture_manager.h"

using namespace native;

namespace {

using render_host::RenderTextureManager;

class RenderTextures : public RenderHostTest {
protected:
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
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 3);
    EXPECT_FALSE(manager->getRenderTexture(1));
    EXPECT_FALSE(manager->getRenderTexture(-1));

    const auto target = manager->getRenderTexture(2);
    EXPECT_EQ(target->description(), (stage::RenderTargetDescription{.width = 64, .height = 32, .depthBits = 24}));
    call.updateRenderTexture(api, 2, resource(16, 8, 16));
    EXPECT_EQ(target->description(), (stage::RenderTargetDescription{.width = 16, .height = 8, .depthBits = 16}));
    call.updateRenderTexture(api, 2, resource(0, 8, 16));
    call.updateRenderTexture(api, 9, resource(8, 8, 16));
    EXPECT_EQ(target->width(), 16);
}

TEST_F(RenderTextures, TheBlurredScreenHasTheEnginesId) {
    const int blurred = RenderTextureManager::Instance()->BlurRenderTextureId();
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24, blurred)), blurred);
    call.releaseRenderTexture(api, blurred);
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 0)), -1);
    EXPECT_EQ(call.createRenderTexture(api, nullptr), -1);
    EXPECT_EQ(call.createRenderTexture(api, resource(64, 32, 24)), 1);
}

} // namespace
