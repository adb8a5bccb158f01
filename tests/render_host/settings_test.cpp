#include "render_host/materials/render_manager.h"
#include "render_host_test.h"
#include "settings/runtime_value.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"

namespace {

using RenderHost = RenderHostTest;

TEST_F(RenderHost, LightingLayersAreTheStages) {
    bool state[2] = {true, true};
    call.setLightingLayerState(api, 3, 5, false);
    call.getLightingLayerState(api, 3, 5, state);
    EXPECT_FALSE(state[0]);
    EXPECT_TRUE(state[1]); // one byte is written
    // Only layer 5 was switched off, so the mask is all ones but for that bit: ~(1 << 5) is ~32,
    // or -33.
    EXPECT_EQ(call.getLightingLayerMask(api, 3), ~(1 << 5));
    call.setLightingLayerMask(api, 3, 1 << 7);
    EXPECT_TRUE(stage::lightsUp(3, 7));
    EXPECT_FALSE(stage::lightsUp(3, 6));
}

TEST_F(RenderHost, ScreenPointerAndAmbientLight) {
    platform.screen.resize({1000, 600});
    step();
    EXPECT_EQ(call.getDesktopHeight(api), 600);
    call.updateCursorLockState(api, true);
    EXPECT_TRUE(platform.screen.pointerImage.locked);
    call.updateCursorVisible(api, false);
    settings::runtimeValue().isUiEditorMode = true; // it draws its own
    call.updateCursorVisible(api, true);
    EXPECT_FALSE(platform.screen.pointerImage.shown);
    call.skyAmbientModeSkyUpdate(api, 0.25f);
    EXPECT_EQ(stage::environment().ambientIntensity, 0.25f);
    EXPECT_EQ(call.getTextureArrayKeyIndex(api, 1, 2, {}, {}, {}), -1);
}

TEST_F(RenderHost, AGameChoosesItsFrameRateAndHearsWhatItGot) {
    call.setTargetFrameRate(api, 30);
    EXPECT_EQ(platform.screen.targetFrameRate, 30);
    // 25 differs from the target of 30 set above, so the getter must report the measured rate and
    // not the wish.
    render_host::RenderManager::Instance()->FPS = 25;
    EXPECT_EQ(call.getFrameRate(api), 25);
}

TEST_F(RenderHost, WhatNeedsNothingOfUsIsServed) {
    call.startSample(api, nullptr);
    call.setStaticBatchParams(api, 0, 0, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
    EXPECT_THAT(log.lines, testing::ElementsAre());
    call.UICompileProtection(api);
    EXPECT_THAT(log.lines, testing::ElementsAre(testing::HasSubstr("NullReference")));
}

} // namespace
