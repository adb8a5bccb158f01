/*
 * Compares single pixels of a 32 x 32 picture with colours worked out by hand for each effect. The
 * camera clears to one plain colour and the volume starts without effects; a test changes an
 * effect or the scene, and picture() draws a new frame and captures it. A change is thus seen only
 * from the next call of picture() or middle(). Effects stay on until a test switches them off.
 */
#include "stage/graphics/pipeline_settings.h"
#include "stage/graphics/post_volume.h"
#include "support/picture.h"
#include "support/print_maths.h"

using namespace stage;

namespace {

// Three different channels, so that a swap or a mix of them can be told apart.
constexpr Color plain{0.5f, 0.3f, 0.2f};

class EffectsTest : public PictureTest {
protected:
    EffectsTest() {
        platform.screen.resize({32, 32});
        camera->clear = CameraClear::color;
        camera->background = plain;
        volume = newObject("effects")->add<PostVolume>();
    }

    Asset<Texture> picture() {
        step();
        return captureScreen();
    }
    Color middle() { return picture()->pixel(16, 16); }

    Ref<PostVolume> volume;
};

void expectNear(const Color& seen, const Color& expected) {
    for (const auto channel : {&Color::r, &Color::g, &Color::b})
        EXPECT_NEAR(seen.*channel, expected.*channel, 0.01f) << testing::PrintToString(seen);
}

TEST_F(EffectsTest, ChangeColors) {
    expectNear(middle(), plain);
    // The adjustments work on linear light, so the expected colours are reckoned there and turned
    // back to sRGB. The grey comes from the Rec. 709 weights: about 0.10 in linear light, 0.35 on
    // the screen.
    const Color light = toLinear(plain);
    const float grey = toSrgb(0.2126f * light.r + 0.7152f * light.g + 0.0722f * light.b);
    struct Case {
        const char* name;
        void (*change)(ColorAdjustments&);
        Color expected;
    };
    const Case cases[] = {
        {"exposure", [](auto& colors) { colors.postExposure.set(1); }, toSrgb(light * 2)},
        {"saturation", [](auto& colors) { colors.saturation.set(-100); }, {grey, grey, grey}},
        {"hue", [](auto& colors) { colors.hueShift.set(120); }, {plain.b, plain.r, plain.g}},
        {"filter",
         [](auto& colors) {
             colors.colorFilter.set({0, 1, 0});
         },
         {0, plain.g, 0}},
        {"contrast", [](auto& colors) { colors.contrast.set(-100); }, toSrgb(Color{0.18f, 0.18f, 0.18f})},
    };
    auto& colors = volume->effect<ColorAdjustments>();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // The cases share one effect object, so each begins by dropping what the last one set.
        colors = {};
        each.change(colors);
        expectNear(middle(), each.expected);
    }
    colors.active = false;
    expectNear(middle(), plain);
}

TEST_F(EffectsTest, DarkenTheRimAndBrightLight) {
    volume->effect<Vignette>().intensity.set(1);
    const auto seen = picture();
    expectNear(seen->pixel(16, 16), plain);
    EXPECT_LT(seen->pixel(0, 0).r, 0.2f);
    // Off again, so the last check sees only the tone curve, which brings white down to 0.91.
    volume->effect<Vignette>().active = false;

    volume->effect<Tonemapping>().mode.set(TonemappingMode::ACES);
    camera->background = Color::white;
    EXPECT_NEAR(middle().r, 0.91f, 0.01f);
}

TEST_F(EffectsTest, LetGlowWhatIsBrighterThanWhite) {
    const auto settings = makeAsset<PipelineSettings>();
    settings->hdr = true;
    PipelineSettings::setActive(settings);
    camera->background = Color::black;
    const auto lamp = place("Box", {0, 0, 5}, Color::black);
    lamp->sharedMaterial()->set("_EmissionColor", Vector4{0, 8, 0, 1});
    // Shows that this pixel lies beside the lamp; any green here later is glow and not the lamp
    // itself.
    EXPECT_EQ(picture()->pixel(10, 16).g, 0);

    volume->effect<Bloom>().intensity.set(1);
    const auto seen = picture();
    EXPECT_GT(seen->pixel(10, 16).g, 0.1f);
    // The lamp shines only green, so the glow may bring no red.
    EXPECT_EQ(seen->pixel(10, 16).r, 0);
    EXPECT_GT(seen->pixel(10, 16).g, seen->pixel(2, 16).g);

    // Too dark to glow with the same bloom still on.
    lamp->sharedMaterial()->set("_EmissionColor", Vector4{0, 0.3f, 0, 1});
    EXPECT_EQ(picture()->pixel(10, 16).g, 0);
}

TEST_F(EffectsTest, SmoothEdges) {
    camera->background = Color::black;
    const auto box = place("Box", {0, 0, 5}, Color::black);
    box->object()->setLocalScale({3, 3, 1});
    box->object()->setRotation(Quaternion::euler(0, 0, 20));
    box->sharedMaterial()->set("_EmissionColor", Vector4{1, 1, 1, 1});
    // Counts pixels that are neither black nor white. The box glows white on black, so without
    // smoothing there are none, though its turned edges cross the pixel grid.
    const auto greyOnes = [&] {
        const auto pixels = picture()->pixels();
        return std::count_if(pixels.begin(), pixels.end(),
                             [](auto& pixel) { return pixel.r > 0.1f && pixel.r < 0.9f; });
    };
    EXPECT_EQ(greyOnes(), 0);
    const auto settings = makeAsset<PipelineSettings>();
    settings->fxaa = true;
    PipelineSettings::setActive(settings);
    EXPECT_GT(greyOnes(), 10);
}

TEST_F(EffectsTest, LeaveWhatAnotherCameraHasDrawn) {
    volume->effect<ColorAdjustments>().postExposure.set(1);
    const auto second = newObject("second")->add<Camera>();
    second->order = 1;
    second->clear = CameraClear::depth;
    // The second camera clears only depth and keeps the colours of the first. Light must be
    // doubled once: a second pass over the same picture would make it four times as bright.
    expectNear(middle(), toSrgb(toLinear(plain) * 2));
}

} // namespace
