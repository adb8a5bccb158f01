/*
 * Lights a white wall with baked light and checks the colour the camera sees and the shader
 * keywords that are on. BakedLightTest sets up the scene and measures the sky's light on the wall;
 * load() hands bytes to the lightmap and lets frames pass, after which a test compares the picture
 * with lit, sky or a colour of its own. Other tests look at the bounds of the boxes, the drawing
 * of probes and lines, and, without a scene, the culling of a grid.
 */
#include "even_light.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap.h"
#include "graphics/volumetric_lightmap/volumetric_lightmap_feature.h"
#include "graphics/volumetric_lightmap/volumetric_probe_previewer.h"
#include "stage/graphics/shader_globals.h"
#include "support/log_recorder.h"
#include "support/small_picture.h"
#include <gmock/gmock.h>

namespace {

using namespace stage;
using namespace PathTracing;
using Quality = VolumetricLightmap::Quality;

// Joins the names of the keywords that are on, in the order of this list and with nothing between
// them, so "_SHORDER_ONE_VOLUMETRICGI_ON" means two of them.
std::string qualityKeywords() {
    std::string on;
    for (const char* keyword :
         {"_SHORDER_ONE", "_SHORDER_TWO", "_SHORDER_THREE", "_VOLUMETRICGI_ON", "_ADAPTIVE_PROBE"})
        if (globalKeyword(keyword)) on += keyword;
    return on;
}

// A white wall in the middle of a volume; it faces the camera, along -z.
class BakedLightTest : public SmallPicture {
protected:
    BakedLightTest() {
        camera->target = makeAsset<RenderTarget>(
            RenderTargetDescription{.width = 4, .height = 4, .depthBits = 24, .space = ColorSpace::linear});
        sun->setEnabled(false);
        // Measured with the sun off and before there is a lightmap, this is what the wall must
        // look like whenever baked light is absent.
        sky = shown();
        lightmap = newObject("light")->add<VolumetricLightmap>();
        lightmap->volumeMin = {-5, -5, -5};
        lightmap->volumeSize = {10, 10, 10};
        lightmap->volumeGrid = {3, 3, 3};
        lightmap->densityDetail = 5;
        lightmap->SetQualityLocal(Quality::High);
    }
    // The light is not expected right after Init: the steps give the loading frames to finish in.
    void load(const Bytes& bytes) {
        lightmap->Init(bytes);
        step(20);
    }

    LogRecorder log;
    // Members are made before the constructor's body runs, so the wall already stands when sky is
    // measured there.
    const Ref<MeshRenderer> wall = place("Box", {0, 0, 0}, Color::white);
    Color sky;
    Ref<VolumetricLightmap> lightmap;
    const EvenLight light{.red = {0, 0, -1}, .green = {0, 0, 1}};
    // The wall faces -z, so a share of -1 along z adds to red and a share of 1 takes from green:
    // 0.5 * (1 + 1) = 1, 0.25 * (1 - 1) = 0, and blue keeps its mean of 0.125.
    const Color lit{1, 0, 0.125f};
};

#define EXPECT_SEES(wanted)                                                                                            \
    EXPECT_TRUE(MathUtil::Equal(shown(), Color(wanted), 0.01f))                                                        \
        << pixels()[5].r << ' ' << pixels()[5].g << ' ' << pixels()[5].b

TEST_F(BakedLightTest, TakesThePlaceOfTheSkysLightInItsVolume) {
    EXPECT_EQ(qualityKeywords(), "") << "nothing is loaded";
    load(saved(*light.data()));
    EXPECT_SEES(lit);
    // The volume ends at z = 5, so the wall now stands outside it and has the sky's light again.
    wall->object()->setPosition({0, 0, 20});
    EXPECT_SEES(sky);
    wall->object()->setPosition({0, 0, 0});

    // Low knows no direction, so the wall shows the mean. Middle with a multiplier of 0.5 shows
    // half of lit. A multiplier of 0.01 still counts as off, and 0.0101 is the first tried that
    // counts as on; its blue, about 0.0013, is within the tolerance of 0. The preview, Off and a
    // quality without a name leave the sky's light and no keyword.
    const struct {
        Quality quality;
        float multiplier;
        bool preview;
        Color seen;
        const char* keywords;
    } cases[]{{Quality::Low, 1, false, light.mean, "_SHORDER_ONE_VOLUMETRICGI_ON"},
              {Quality::Middle, 0.5f, false, {0.5f, 0, 0.0625f}, "_SHORDER_TWO_VOLUMETRICGI_ON"},
              {Quality::High, 1, true, sky, ""},
              {Quality::High, 0.01f, false, sky, ""},
              {Quality::High, 0.0101f, false, {0.0101f, 0, 0}, "_SHORDER_THREE_VOLUMETRICGI_ON"},
              {Quality::Off, 1, false, sky, ""},
              {Quality(9), 1, false, sky, ""}};
    for (const auto& [quality, multiplier, preview, seen, keywords] : cases) {
        SCOPED_TRACE(testing::Message() << int(quality) << ' ' << multiplier << ' ' << preview);
        lightmap->SetMultiplier(multiplier);
        lightmap->SetPreviewBakedLight(preview);
        lightmap->SetQualityLocal(quality);
        EXPECT_EQ(qualityKeywords(), keywords);
        EXPECT_SEES(seen);
    }
}

TEST_F(BakedLightTest, StaysWhenItsSuccessorIsDamaged) {
    load(saved(*light.data()));
    lightmap->volumeMin = {100, 100, 100}; // as the engine says it before it gives the bytes
    Bytes damaged = saved(*EvenLight().data());
    damaged.resize(damaged.size() - 20);
    load(damaged);
    // The corner goes back to that of the light still in use. With the new one the volume would
    // lie far from the wall.
    EXPECT_EQ(lightmap->volumeMin, (Vector3{-5, -5, -5}));
    // Giving the shader its values anew shows that the lightmap itself still holds the old light,
    // not just that the shader was left alone.
    lightmap->UpdateVolumetricShader();
    EXPECT_SEES(lit);
    // The same once more by the other path: bytes given while the object is inactive are loaded
    // when it becomes active.
    lightmap->object()->setActive(false);
    load(damaged);
    lightmap->object()->setActive(true);
    step(20);
    EXPECT_SEES(lit);

    // This is not treated as damage: the old light goes, though VolumetricLightData::Load by
    // itself would have kept its data.
    load({2, 0, 0, 0, 0, 0, 0, 0}); // of a later version
    EXPECT_SEES(sky);
}

TEST_F(BakedLightTest, ComesOnceItsObjectIsActiveAndGoesWithIt) {
    lightmap->object()->setActive(false);
    load(saved(*light.data()));
    EXPECT_SEES(sky);
    lightmap->object()->setActive(true);
    step(20);
    EXPECT_SEES(lit);
    lightmap->object()->setActive(false);
    // Changing a value of an inactive lightmap must not switch its light on again.
    lightmap->SetMultiplier(1);
    EXPECT_SEES(sky);
    lightmap->object()->setActive(true);
    // No steps are needed this time, as the light was loaded before and is kept while the object
    // is inactive.
    EXPECT_SEES(lit);

    // Reset also calls off a load that has just begun; otherwise the light would turn up during
    // the steps.
    lightmap->Init(saved(*light.data()));
    lightmap->Reset();
    step(20);
    EXPECT_SEES(sky);
    EXPECT_FALSE(lightmap->isValid());
    load(saved(*light.data()));
    destroy(lightmap->object());
    EXPECT_SEES(sky);
    EXPECT_FALSE(VolumetricLightmap::Instance());
}

// Shaders are built anew for each of these words.
TEST_F(BakedLightTest, LeavesNoWordToShadersWhenItGoes) {
    const auto uneven = light.data();
    // Data with an indirection is what brings _ADAPTIVE_PROBE, which EvenLight alone does not.
    uneven->CreateIndirection(1, 1, 1, GraphicsFormat::RGBA8);
    const std::string words = "_SHORDER_THREE_VOLUMETRICGI_ON_ADAPTIVE_PROBE";
    const auto shine = [&] {
        BakedLight baked = *lightmap;
        baked.volumetricLightData = uneven;
        lightmap->Take(std::move(baked));
        lightmap->UpdateVolumetricShader();
        EXPECT_EQ(qualityKeywords(), words);
    };
    shine();
    // Keywords are global and would outlast the object, so the three ways to go are tried:
    // inactive, reset and destroyed.
    lightmap->object()->setActive(false);
    EXPECT_EQ(qualityKeywords(), "");
    lightmap->object()->setActive(true);
    EXPECT_EQ(qualityKeywords(), words);
    lightmap->Reset();
    EXPECT_EQ(qualityKeywords(), "");
    shine();
    destroy(lightmap->object());
    EXPECT_EQ(qualityKeywords(), "");
}

TEST_F(BakedLightTest, IsFinerInItsBoxes) {
    const auto first = lightmap->AddVolume(), second = lightmap->AddVolume();
    lightmap->RemoveVolume(first);
    const auto third = lightmap->AddVolume();
    // Once the first box is gone, the new one gets the id 1 that second already has. GetVolume
    // then finds the earlier of the two.
    EXPECT_EQ(std::pair(second->id, third->id), std::pair(1, 1));
    EXPECT_EQ(lightmap->GetVolume(1), second);

    second->object()->setPosition({10, 0, 0});
    third->size = {2, 4, 6};
    lightmap->CalculateVolumeBounds();
    // second reaches from 5 to 15 along x and third from -1 to 1, so together they span -1 to 15.
    // Along y and z the larger second decides.
    EXPECT_EQ(lightmap->bounds(), Bounds::between({-1, -5, -5}, {15, 5, 5}));
    // A destroyed box drops out of the bounds without a call to RemoveVolume.
    destroy(second->object());
    lightmap->CalculateVolumeBounds();
    EXPECT_EQ(lightmap->bounds(), Bounds::between({-1, -2, -3}, {1, 2, 3}));
    lightmap->RemoveVolume(1);
    lightmap->CalculateVolumeBounds();
    // With no box left, the bounds must not stretch from the origin to this one.
    const Bounds far{{100, 0, 0}, {1, 1, 1}};
    lightmap->EncapsulateSceneBound(far);
    EXPECT_EQ(lightmap->bounds(), far) << "the first box counts alone";
}

TEST_F(BakedLightTest, IsShownToWhoeverBuildsTheScene) {
    pipelineRenderers()[0].features = {std::make_shared<VolumetricLightmapFeature>()};
    wall->setEnabled(false);
    load(saved(*EvenLight().data()));
    const Color nothing = shown();
    lightmap->showProbe = true;
    lightmap->SetQualityLocal(Quality::Off);
    // The small target is too coarse to tell a probe from the gap beside it. It is kept, since
    // EXPECT_SEES needs it again below.
    const auto small =
        std::exchange(camera->target, makeAsset<RenderTarget>(RenderTargetDescription{
                                          .width = 200, .height = 200, .depthBits = 24, .space = ColorSpace::linear}));
    camera->object()->setPosition({0, 0, -20});
    step();
    const auto picture = copyOf(camera->target);
    EXPECT_TRUE(MathUtil::Equal(picture->pixel(100, 100), light.mean, 0.01f)) << "a probe stands in the middle";
    EXPECT_TRUE(MathUtil::Equal(picture->pixel(120, 100), nothing, 0.01f));
    camera->target = small;
    lightmap->showProbe = false;
    EXPECT_SEES(nothing);
    lightmap->showVolume = true;
    EXPECT_GT(shown().r, nothing.r);
}

TEST_F(BakedLightTest, LinesBeyondAFullQueueAreDrawnToo) {
    wall->setEnabled(false);
    auto& previewer = VolumetricProbePreviewer::Instance();
    const auto draw = [&](const Color& color, int lines) {
        for (int i = 0; i < lines; ++i) previewer.DrawLine(nullptr, {-1, 0.25f, 0}, {1, 0.25f, 0}, color, false);
    };
    const Color nothing = shown();
    // One line short of a full queue, a frame still shows nothing of them.
    draw(Color::white, VolumetricProbePreviewer::MAX_INSTANCE_COUNT - 1);
    EXPECT_SEES(nothing);
    // This line fills the queue. Its lines must reach the picture although Dispose and five clear
    // lines come before the next frame.
    draw(Color::white, 1);
    previewer.Dispose();
    draw({0, 0, 0, 0}, 5);
    step();
    const auto seen = pixels();
    EXPECT_TRUE(std::ranges::any_of(seen, [](const Color& pixel) { return pixel.r > 0.9f; }));
}

TEST(UniformGridCulling, LooksCloserWhereABoxIsSeenInPart) {
    using Previewer = VolumetricProbePreviewer;
    const auto cells = [](Previewer::Seen seen) {
        int count = 0;
        float side = 0;
        Previewer::UniformGridCulling(
            {100, 100, 100}, 8, 2, 2, std::identity(), [&](auto&&...) { return seen; },
            [&](Vector3 min, Vector3 max) { ++count, side = max.x - min.x; });
        return std::pair(count, side);
    };
    // Cells seen in part are split down to the side of 8: 100 / 8 = 12.5 needs 13 a side. Those
    // seen whole stay at 8 * 2 * 2 = 32, and 100 / 32 needs 4. Cells at the border keep their full
    // side.
    EXPECT_EQ(cells(Previewer::Seen::partly), std::pair(13 * 13 * 13, 8.f));
    EXPECT_EQ(cells(Previewer::Seen::whole), std::pair(4 * 4 * 4, 32.f));
    EXPECT_EQ(cells(Previewer::Seen::none).first, 0);
}

} // namespace
