#include "graphics/quality/device_quality_mgr.h"
#include "host/runtime_value.h"
#include "render_host/materials/render_manager.h"
#include "render_host_test.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/light.h"
#include "stage/graphics/pipeline_settings.h"
#include "support/temporary_folder.h"

namespace {

using RenderHost = RenderHostTest;

TEST_F(RenderHost, LightingLayersAreTheStages) {
    bool state[2] = {true, true};
    call.setLightingLayerState(api, 3, 5, false);
    call.getLightingLayerState(api, 3, 5, state);
    EXPECT_FALSE(state[0]);
    EXPECT_TRUE(state[1]); // one byte is written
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
    host::runtimeValue().isUiEditorMode = true; // it draws its own
    call.updateCursorVisible(api, true);
    EXPECT_FALSE(platform.screen.pointerImage.shown);
    call.skyAmbientModeSkyUpdate(api, 0.25f);
    EXPECT_EQ(stage::environment().ambientIntensity, 0.25f);
    EXPECT_EQ(call.getTextureArrayKeyIndex(api, 1, 2, {}, {}, {}), -1);
}

TEST_F(RenderHost, TheEngineSetsTheQualityAndHearsOfIt) {
    using graphics::QualityLevel;
    const TemporaryFolder folder;
    platform.facts.persistentFolder = folder.path();
    stage::writeText(folder / "BenchmarkConfigCache", platform.facts.model + "\nMedium\n2.5\n3");
    auto& quality = graphics::DeviceQualityMgr::Instance();
    std::vector<QualityLevel> heard;
    quality.qualityChangeEvent.add([&](QualityLevel level) { heard.push_back(level); });
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), -1);

    call.setQualityLevel(api, 4, true);
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), 4);
    EXPECT_EQ(call.getBenchmarkSuggestQualityLevel(api), 2);
    EXPECT_EQ(call.getUserConfigQualityLevel(api), 4);
    EXPECT_EQ(call.getBenchmarkHardwareLevel(api), 3);
    EXPECT_EQ(call.getBenchmarkTimeScore(api), 2.5f);
    call.setQualityLevel(api, -1, false);
    EXPECT_EQ(call.getBenchmarkQualityLevel(api), 2);
    EXPECT_THAT(heard, testing::ElementsAre(QualityLevel::Ultra, QualityLevel::Unknow));
    call.setQualityLevel(api, 77, false); // there is none
    EXPECT_EQ(stage::qualityLevel(), 2);
}

TEST_F(RenderHost, AGameChoosesItsFrameRateAndHearsWhatItGot) {
    call.setTargetFrameRate(api, 30);
    EXPECT_EQ(platform.screen.targetFrameRate, 30);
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
