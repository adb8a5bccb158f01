// One scene with each effect of the finished picture in turn: effects.png beside the test program.
#include "stage/core/files.h"
#include "stage/graphics/environment.h"
#include "stage/graphics/frame_stats.h"
#include "stage/graphics/image_codec.h"
#include "stage/graphics/post_volume.h"
#include "support/picture.h"

using namespace stage;

namespace {

// Calls paint once per pixel with the place of the pixel's centre from 0 to 1; with a width of 4
// the first x is 0.125. The pixels are set first and apply() comes once at the end.
Asset<Texture> painted(int width, int height, const std::function<Color(float, float)>& paint) {
    const auto texture = makeAsset<Texture>(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            texture->setPixel(x, y, paint((float(x) + 0.5f) / float(width), (float(y) + 0.5f) / float(height)));
    texture->apply();
    return texture;
}

// From 0 to 1; it joins itself at the edges.
float clouds(float x, float y, int cells) {
    // A repeatable number from 0 to 1 for a grid corner. The corner is taken modulo cells, so with
    // 5 cells corner 5 is corner 0 again, which makes the edges join. Adding cells first keeps the
    // remainder from being negative for a corner of -1.
    const auto at = [cells](int x, int y) {
        const float number =
            std::sin(float((x + cells) % cells) * 127.1f + float((y + cells) % cells) * 311.7f) * 43758;
        return number - std::floor(number);
    };
    const float left = std::floor(x * float(cells)), low = std::floor(y * float(cells));
    // Flat at 0 and at 1, so the blend between corners shows no creases along the cell borders.
    const auto eased = [](float part) { return part * part * (3 - 2 * part); };
    const float right = eased(x * float(cells) - left), up = eased(y * float(cells) - low);
    const int i = toInt(left), j = toInt(low);
    return lerp(lerp(at(i, j), at(i + 1, j), right), lerp(at(i, j + 1), at(i + 1, j + 1), right), up);
}

// The scene that the effects are tried on: two rows of seven columns going into the distance,
// three coloured shapes, a glowing lamp and a low sun with soft shadows. The volume starts without
// effects and stays the same object throughout a test; the cases switch effects on and off in it.
class EachEffect : public PictureTest {
protected:
    EachEffect() {
        platform.screen.resize({640, 360});
        camera->object()->setPlacement({0, 2.2f, -7}, Quaternion::euler(9, 0, 0));
        sun->object()->setRotation(Quaternion::euler(14, 165, 0));
        sun->color = {1, 0.85f, 0.65f};
        sun->intensity = 1.6f;
        sun->shadows = LightShadows::soft;
        environment().ambientMode = AmbientMode::gradient;
        environment().ambientSky = {0.5f, 0.6f, 0.75f};
        environment().ambientEquator = {0.5f, 0.45f, 0.45f};
        environment().ambientGround = {0.3f, 0.27f, 0.25f};
        camera->clear = CameraClear::color;
        camera->background = {0.86f, 0.82f, 0.75f};
        // For a box of unit size, a centre at -0.5 and a height of 1 put the top of the ground at
        // 0. The columns fit the same way: the shaft goes from 0 to 2.8 and its cap from 2.8 to
        // 3.1.
        block({0, -0.5f, 30}, {90, 1, 90}, {0.72f, 0.66f, 0.55f});
        for (int row = 0; row < 7; ++row)
            for (const float side : {-1.f, 1.f}) {
                const float z = float(row) * 4.5f;
                block({side * 2.6f, 1.4f, z}, {0.7f, 2.8f, 0.7f}, {0.85f, 0.8f, 0.72f}, "Cylinder");
                block({side * 2.6f, 2.95f, z}, {1, 0.3f, 1}, {0.8f, 0.45f, 0.3f});
                block({side * 2.6f, 0.15f, z}, {1, 0.3f, 1}, {0.5f, 0.55f, 0.62f});
            }
        // The shapes go from (-1.2, 0.4, -2) to (1.2, 0.4, 2) with hues 0.02, 0.32 and 0.62, so
        // there is something red, green and blue for the effects that change colours.
        for (int i = 0; i < 3; ++i)
            block({float(i) * 1.2f - 1.2f, 0.4f, float(i) * 2 - 2}, {0.8f, 0.8f, 0.8f},
                  fromHsv({0.02f + float(i) * 0.3f, 0.75f, 0.85f}), i == 1 ? "Sphere" : "Box");
        const auto lamp = block({1.2f, 0.3f, -3}, {0.4f, 0.4f, 0.4f}, {0.3f, 0.25f, 0.2f}, "Sphere");
        // Far brighter than white, which only an hdr picture can hold; effects that work on bright
        // light have something to find here.
        lamp->sharedMaterial()->set("_EmissionColor", Vector4{6, 3.5f, 1.2f, 1});

        const auto settings = makeAsset<PipelineSettings>();
        settings->hdr = settings->fxaa = true;
        PipelineSettings::setActive(settings);
        volume = newObject("effects")->add<PostVolume>();
    }

    static Ref<MeshRenderer> block(const Vector3& at, const Vector3& size, const Color& color,
                                   std::string_view mesh = "Box") {
        const auto renderer = place(mesh, at, color);
        renderer->object()->setLocalScale(size);
        return renderer;
    }

    Ref<PostVolume> volume;
};

// One tile of the sheet. The name also tells which effect failed, and set has to be called with
// false before the next case if that one is to be seen alone.
struct Case {
    const char* name;
    std::function<void(PostVolume&, bool on)> set;
};

// Switches the effect, and gives it its values when it is new.
template <class Effect> Case effect(const char* name, void (*values)(Effect&)) {
    return {name, [values](PostVolume& volume, bool on) {
                auto& effect = volume.effect<Effect>();
                if (on) values(effect);
                effect.active = on;
            }};
}

// Built once on the first call and then shared by the tests, textures included. The order matters,
// because some cases build on the values left by the one before them.
const std::vector<Case>& cases() {
    // Between the crystals it is white.
    static const auto ice = painted(256, 256, [](float x, float y) {
        // Distances to the nearest and the second nearest crystal centre. Where the two are equal
        // lies the border between two crystals.
        float nearest = 9, next = 9;
        // The number packs four things: column cell % 9, row cell / 9 % 9, and a shift by whole
        // pictures of -1 to 1 in x and in y. Cell 100 is column 1, row 2, not shifted in x and one
        // picture down in y. The shifted copies let crystals reach across the edges, so the
        // texture joins itself.
        for (int cell = 0; cell < 9 * 81; ++cell) { // of 9 x 9, and those around the picture
            // Uses cell % 81, so the nine copies of a centre are moved off the grid by the same
            // amount; otherwise the edges wouldn't meet.
            const auto by = [cell](float seed) { return repeat(std::sin(float(cell % 81) * seed) * 4375, 1); };
            const float left = float(cell % 9) + by(12.9f), low = float(cell / 9 % 9) + by(78.2f);
            const float right = (left + float(cell / 81 % 3 - 1) * 9) / 9, up = (low + float(cell / 243 - 1) * 9) / 9;
            const float away = std::hypot(x - right, y - up);
            // Must come before nearest changes, since it needs the old value. With nearest 2 and
            // next 5, a distance of 1 moves the 2 into next, and a distance of 3 puts 3 there.
            next = std::min(next, std::max(nearest, away));
            nearest = std::min(nearest, away);
        }
        // On a border the exponential is 1. A difference of 0.05 already brings it down to about
        // 0.08, so the white lines stay thin.
        return Color::white * (0.25f + 0.7f * std::exp(-(next - nearest) * 50) + 0.3f * clouds(x, y, 24) * nearest * 9);
    });
    static const auto waves =
        painted(128, 128, [](float x, float y) { return Color{clouds(x, y, 5), clouds(y, x, 6), 0.5f}; });
    // Turns green things violet.
    static const auto table = painted(256, 16, [](float x, float y) {
        // Taking off half a pixel makes the first and last pixels of a square exactly 0 and 1. The
        // last centre is at 15.5 / 16, and 15.5 / 15 - 0.5 / 15 = 1.
        const float blue = std::floor(x * 16) / 15, red = (x * 16 - std::floor(x * 16)) * 16 / 15 - 0.5f / 15;
        const float green = y * 16 / 15 - 0.5f / 15;
        return Color{lerp(red, green, 0.7f), green * 0.6f, lerp(blue, green, 0.5f)};
    });
    static const std::vector<Case> all = {
        effect<Bloom>("bloom", [](auto& e) { e.intensity.set(0.7f); }),
        effect<ChromaticAberration>("chromatic_aberration", [](auto& e) { e.intensity.set(0.6f); }),
        effect<ColorAdjustments>("color_adjustments",
                                 [](auto& e) {
                                     e.saturation.set(-60);
                                     e.contrast.set(30);
                                     e.colorFilter.set({1, 0.9f, 0.75f});
                                 }),
        effect<ColorAdjustments>("automatic_exposure",
                                 [](auto& e) {
                                     // Throws away the saturation, contrast and filter of the case
                                     // before, which uses the same effect object.
                                     e = {};
                                     e.autoExposure.set(true);
                                     e.autoExposureMax.set(3);
                                 }),
        effect<ChannelMixer>("channel_mixer",
                             [](auto& e) {
                                 // Red and blue change places: each output takes nothing from its
                                 // own input and 100 from the other.
                                 e.redOutRedIn.set(0);
                                 e.redOutBlueIn.set(100);
                                 e.blueOutBlueIn.set(0);
                                 e.blueOutRedIn.set(100);
                             }),
        effect<LiftGammaGain>("lift_gamma_gain",
                              [](auto& e) {
                                  e.lift.set({0.6f, 0.9f, 1.3f, 0.02f});
                                  e.gain.set({1.2f, 1, 0.8f, 0});
                              }),
        effect<ColorLookup>("color_lookup",
                            [](auto& e) {
                                e.texture.set(table);
                                e.contribution.set(1);
                            }),
        effect<Tonemapping>("tonemapping", [](auto& e) { e.mode.set(TonemappingMode::ACES); }),
        effect<Vignette>("vignette", [](auto& e) { e.intensity.set(0.8f); }),
        effect<FilmGrain>("grain",
                          [](auto& e) {
                              e.intensity.set(0.6f);
                              e.size.set(2);
                              e.lumContrib.set(0.6f);
                          }),
        effect<Blur>("gaussian_blur", [](auto& e) { e.intensity.set(1.5f); }),
        effect<RadiaBlur>("radial_blur",
                          [](auto& e) {
                              e.radius.set(0.15f);
                              e.sample.set(12);
                              e.center.set({0.5f, 0.5f});
                          }),
        effect<Ice>("ice",
                    [](auto& e) {
                        e.radius.set(0.6f);
                        e.distortIntensity.set(1);
                        e.iceTexture.set(ice);
                    }),
        effect<Water>("water",
                      [](auto& e) {
                          e.radius.set(1);
                          e.distortIntensity.set(1);
                          e.waterSpeed.set(1);
                          e.waterColor.set({0.1f, 0.45f, 0.6f});
                          e.waterColorIntensity.set(0.9f);
                          e.waterColorRadius.set(0.9f);
                          e.waterTexture.set(waves);
                      }),
        effect<Glitch>("glitch",
                       [](auto& e) {
                           e.speed.set(1);
                           e.offset.set(0.3f);
                           e.fade.set(1);
                           e.rgbSplit_Intensity.set(1);
                       }),
        effect<DepthOfField>("depth_of_field_far",
                             [](auto& e) {
                                 e.mode.set(DepthOfFieldMode::gaussian);
                                 e.gaussianStart.set(8);
                                 e.gaussianEnd.set(22);
                                 e.gaussianMaxRadius.set(1);
                             }),
        effect<DepthOfField>("depth_of_field_lens",
                             [](auto& e) {
                                 e.mode.set(DepthOfFieldMode::bokeh);
                                 e.focusDistance.set(7);
                                 e.focalLength.set(90);
                                 e.aperture.set(1.4f);
                                 e.bladeCount.set(6);
                             }),
        effect<AmbientOcclusion>("ambient_occlusion",
                                 [](auto& e) {
                                     e.intensity.set(1);
                                     e.directIntensity.set(0.3f);
                                     e.radius.set(0.8f);
                                     e.fallOff.set(1);
                                     e.quality.set(2);
                                 }),
        effect<AmbientOcclusion>("ambient_occlusion_alone", [](auto& e) { e.debug.set(true); }),
        effect<LightShaft>("light_shaft",
                           [](auto& e) {
                               e.BloomScale.set(1);
                               e.BloomRadius.set(1.2f);
                               e.BloomThreshold.set(0.3f);
                               e.BloomTint.set({1, 0.85f, 0.6f});
                               e.OcclusionDepthRange.set(40);
                               e.OcclusionMaskDarkness.set(0.6f);
                               e.Resolution.set(2);
                               e.BlurCount.set(2);
                           }),
    };
    return all;
}

TEST_F(EachEffect, ChangesThePictureWhileItIsOn) {
    constexpr int columns = 3;
    // One tile more than there are cases, for the plain picture, rounded up to full rows: 20 cases
    // give 23 / 3 = 7 rows with 21 tiles.
    const int rows = (int(cases().size()) + columns) / columns;
    const auto sheet = makeAsset<RenderTarget>(640 * columns, 360 * rows);
    int place = 0;
    // Draws a frame, copies it into the tile numbered by place, and returns the pixels of the
    // screen itself, so the comparison doesn't depend on the sheet.
    const auto shown = [&] {
        step();
        CommandList list;
        const int row = place / columns, column = place % columns;
        // Rows count from the top of the sheet while y grows upwards, so with 7 rows tile 0 starts
        // at y = 2160.
        list.blit(screenTarget(), sheet, {}, 0, {640 * column, 360 * (rows - 1 - row), 640, 360});
        list.execute();
        return captureScreen()->pixels();
    };
    const auto plain = shown();
    for (const Case& each : cases()) {
        SCOPED_TRACE(each.name);
        // Moves on before drawing, as tile 0 belongs to the plain picture.
        ++place;
        each.set(*volume, true);
        const auto changed = shown();
        float difference = 0;
        for (std::size_t i = 0; i < plain.size(); ++i)
            for (const auto channel : {&Color::r, &Color::g, &Color::b})
                difference += std::abs(changed[i].*channel - plain[i].*channel) / float(plain.size());
        EXPECT_GT(difference, 5e-4f);
        each.set(*volume, false);
    }
    writeFile(programFolder() + "/effects.png", toPng(*copyOf(sheet)));
    // The file is written by now, so tile 0 may be drawn over. With each effect off again the
    // picture has to equal the first one exactly, without tolerance.
    place = 0;
    EXPECT_TRUE(shown() == plain);
}

// A strip of the picture, on a screen with twice the pixels and on a small one.
TEST_F(EachEffect, IsAsLargeOnFinerScreens) {
    constexpr int width = 64, height = 720;
    // Draws at 64 x 720 times the given factor and shrinks the result to 64 x 720, so both sizes
    // can be compared pixel by pixel. An effect that measured its reach in screen pixels would
    // come out half as wide at the double size.
    const auto shown = [&](int times) {
        platform.screen.resize({width * times, height * times});
        drawFrame();
        const auto picture = makeAsset<RenderTarget>(width, height);
        CommandList list;
        list.blit(screenTarget(), picture);
        list.execute();
        return copyOf(picture)->pixels();
    };
    camera->object()->setPosition({1.2f, 2.2f, -7}); // before the lamp
    PipelineSettings::inForce().fxaa = false;        // which is as fine as the screen
    for (const Case& each : cases()) {
        each.set(*volume, true);
        // Has to follow each.set, which writes a distortion of 1. The check for active keeps this
        // to the ice case.
        if (volume->active<Ice>()) volume->effect<Ice>().distortIntensity.set(9); // else it hardly shows in a strip
        const auto small = shown(1), large = shown(2);
        float difference = 0;
        for (std::size_t i = 0; i < small.size(); ++i)
            difference += std::abs(small[i].g - large[i].g) / float(small.size());
        // A mean difference in green of less than one step of 255, which is about 0.0039.
        EXPECT_LT(difference, 0.0035f) << each.name;
        each.set(*volume, false);
    }
}

// Each round draws one frame with all effects on and one with all off. The count is taken after
// the second round, so what is made once and kept doesn't matter; anything that piles up per round
// would show after 18 more.
TEST_F(EachEffect, LeavesNothingBehind) {
    platform.screen.resize({64, 36});
    std::size_t afterTwo = 0;
    for (int round = 1; round <= 20; ++round) {
        for (const bool on : {true, false}) {
            for (const Case& each : cases()) each.set(*volume, on);
            step();
        }
        if (round == 2) afterTwo = memoryUses().size();
    }
    EXPECT_EQ(memoryUses().size(), afterTwo);
}

// Games choose the values.
TEST_F(EachEffect, BearsValuesThatAreNone) {
    platform.screen.resize({64, 36});
    // Writes one number into many settings at once. Bokeh and automatic exposure are switched on
    // as well, so that the spoiled lens and exposure speed are really used.
    const auto spoil = [&](auto value) {
        auto& lens = volume->effect<DepthOfField>();
        lens.mode.set(DepthOfFieldMode::bokeh);
        for (auto* number : {&lens.focusDistance, &lens.focalLength, &lens.aperture, &lens.bladeCurvature})
            number->set(value);
        auto& colors = volume->effect<ColorAdjustments>();
        colors.autoExposure.set(true);
        for (auto* number : {&colors.postExposure, &colors.contrast, &colors.hueShift, &colors.autoExposureSpeed})
            number->set(value);
        auto& water = volume->effect<Water>();
        for (auto* number : {&water.radius, &water.distortIntensity, &water.waterSpeed}) number->set(value);
        volume->effect<Blur>().intensity.set(value);
        volume->effect<AmbientOcclusion>().radius.set(value);
        volume->effect<AmbientOcclusion>().intensity.set(value);
        volume->effect<LightShaft>().BloomScale.set(value);
    };
    // Each value gets a frame of its own on the same volume, so damage that is carried from frame
    // to frame would reach the end of the test.
    for (const float value : {NAN, INFINITY, -1e30f, 1e30f, 0.f}) {
        spoil(value);
        step();
    }
    // Only clears active: the spoiled numbers stay in the effects and must not matter any more.
    for (const Case& each : cases()) each.set(*volume, false);
    step();
    // Near the top edge the camera sees its background, whose red is 0.86. Neither black nor a
    // value that is no number passes this comparison.
    EXPECT_GT(captureScreen()->pixel(32, 30).r, 0.5f) << "the picture is itself again";
}

} // namespace
