/*
 * Checks the last steps of a picture: which effects a device gets and with what values, the size
 * and scale of the screen, smoothing of edges, HDR and the blurred screen behind menus. Most tests
 * set the quality level, send data through the engine's calls and step a frame, then read the
 * global volume or the pipeline settings. The manager remembers the data last sent, so a change of
 * level alone can alter the effects. The last test mixes all these calls at random and compares
 * whole pictures.
 */
#include "graphics/presentation/post_processing_manager.h"
#include "quality/device_quality_mgr.h"
#include "quality/screen_size_manager.h"
#include "render_host/render_host_test.h"
#include "render_host/textures/render_texture_manager.h"
#include "render_host/textures/screen_blur.h"
#include "stage/graphics/camera.h"
#include "stage/graphics/pipeline.h"
#include "stage/graphics/start.h"
#include "support/random_play.h"

namespace {

using namespace graphics;
using namespace quality;
using enum QualityLevel;
using Type = engine::ePostProcessingType;

// The game sends the wanted effects as one number with a bit for each type. Types of the values 1
// and 3 would give 2 + 8 = 10.
constexpr int bits(std::initializer_list<Type> types) {
    int all = 0;
    for (const Type type : types) all |= 1 << int(type);
    return all;
}

class Finish : public RenderHostTest {
protected:
    Finish() { stage::startGraphics(app); }

    // This only writes the level and tells nobody. Whoever has to react at once needs levelApplied
    // as well; otherwise the level is seen at the next data or frame.
    static void setLevel(QualityLevel level) { DeviceQualityMgr::Instance().m_currentLevel = level; }
    // The volume belongs to the manager, so a reference from an earlier call shows the values of
    // later ones too.
    stage::PostVolume& send(const engine::sPostProcessingData& data) const {
        call.updatePostProcessingData(api, data);
        return *PostProcessingManager::Instance()->globalVolume;
    }
};

TEST_F(Finish, ADeviceShowsTheEffectsThatItCanAfford) {
    engine::sPostProcessingData data{};
    // All bits are set, so the game wants every effect and only the device decides.
    data.enable = -1;
    data.ambientOcclusion_quality = 2;
    // Each row gives the level, whether effects are forced, whether those of colour and the others
    // are shown, and the quality of occlusion. The last repeats Low after a forced row, to see
    // that forcing ends.
    const struct {
        QualityLevel device;
        bool forced, colors, others;
        int occlusionQuality;
    } rows[] = {{Unknow, false, false, false, 0}, {VeryLow, false, true, false, 0}, {Low, false, true, false, 0},
                {Medium, false, true, true, 1},   {High, false, true, true, 2},     {Ultra, false, true, true, 2},
                {VeryLow, true, true, true, 0},   {Low, false, true, false, 0}};
    // The rows are run through twice. The first time the data is sent again after each change; the
    // second time only the new level is announced, and the manager has to apply the data that it
    // kept.
    for (std::size_t i = 0; i < 2 * std::size(rows); ++i) {
        const auto& row = rows[i % std::size(rows)];
        const bool sentAgain = i < std::size(rows); // else the level changes while a game runs
        SCOPED_TRACE(stage::format("{0}, {1}", row.device, sentAgain));
        call.forcePostProcessEnable(api, row.forced);
        setLevel(row.device);
        if (!sentAgain) DeviceQualityMgr::Instance().levelApplied(row.device);
        const stage::PostVolume& volume = sentAgain ? send(data) : *PostProcessingManager::Instance()->globalVolume;
        for (const bool shown :
             {bool(volume.active<stage::Tonemapping>()), bool(volume.active<stage::ColorLookup>()),
              bool(volume.active<stage::ChannelMixer>()), bool(volume.active<stage::ColorAdjustments>()),
              bool(volume.active<stage::LiftGammaGain>())})
            EXPECT_EQ(shown, row.colors);
        for (const bool shown :
             {bool(volume.active<stage::Vignette>()), bool(volume.active<stage::Blur>()),
              bool(volume.active<stage::AmbientOcclusion>()), bool(volume.active<stage::FilmGrain>()),
              bool(volume.active<stage::ChromaticAberration>()), bool(volume.active<stage::Bloom>()),
              bool(volume.active<stage::Ice>()), bool(volume.active<stage::Water>()),
              bool(volume.active<stage::RadiaBlur>()), bool(volume.active<stage::Glitch>()),
              bool(volume.active<stage::LightShaft>()), bool(volume.active<stage::DepthOfField>())})
            EXPECT_EQ(shown, row.others);
        // The game asks for quality 2. Medium lowers it to 1 and a forced VeryLow to 0, while High
        // and Ultra leave it. Where the effect is off there is nothing to compare.
        if (const auto* occlusion = volume.active<stage::AmbientOcclusion>())
            EXPECT_EQ(occlusion->quality.value, row.occlusionQuality);
    }
}

TEST_F(Finish, EffectsHaveTheValuesOfTheGame) {
    setLevel(High);
    engine::sPostProcessingData data{};
    data.enable = bits({Type::kGaussianBlur, Type::kBloom, Type::kDepthOfField, Type::kIce, Type::kColorGrading});
    data.gaussionBlur_intensity = 0.5f;
    data.bloom_size = 5;
    data.colorGrading_mixergreen[2] = 40;
    // No texture was made for 7, so the ice falls back to plain grey. The table of colours has no
    // such fallback and stays empty.
    data.ice_iceTexture = 7;
    stage::PostVolume& volume = send(data);
    // The values are converted on the way: a blur of 0.5 becomes 1.5 and a bloom of size 5 a
    // scatter of 0.5. Index 2 of the green row is the share of blue, taken over as it is.
    EXPECT_EQ(volume.effect<stage::Blur>().intensity.value, 1.5f);
    EXPECT_EQ(volume.effect<stage::Bloom>().scatter.value, 0.5f);
    EXPECT_EQ(volume.effect<stage::ChannelMixer>().greenOutBlueIn.value, 40);
    EXPECT_EQ(volume.effect<stage::Ice>().iceTexture.value, stage::Texture::grey());
    EXPECT_FALSE(volume.effect<stage::ColorLookup>().texture.value);
    using stage::DepthOfFieldMode, stage::TonemappingMode;
    const struct {
        int number;
        DepthOfFieldMode focus;
        TonemappingMode tones;
    } modes[] = {{0, DepthOfFieldMode::gaussian, TonemappingMode::ACES},
                 {1, DepthOfFieldMode::bokeh, TonemappingMode::none},
                 {2, DepthOfFieldMode::gaussian, TonemappingMode::none}};
    for (const auto& [number, focus, tones] : modes) {
        // One number drives both modes. An unlisted pairing such as 2 falls to gaussian focus and
        // to no tone mapping.
        data.depthOfField_dofMode = data.colorGrading_gradingMethod = number;
        send(data);
        EXPECT_EQ(volume.effect<stage::DepthOfField>().mode.value, focus);
        EXPECT_EQ(volume.effect<stage::Tonemapping>().mode.value, tones);
    }

    // One that somebody else switches on again is let alone: the game has said already that it is off.
    data.enable = 0;
    send(data);
    EXPECT_FALSE(volume.active<stage::Bloom>());
    volume.effect<stage::Bloom>().active = true;
    send(data);
    EXPECT_TRUE(volume.active<stage::Bloom>());
}

TEST_F(Finish, PicturesFitTheDevice) {
    // This component fits the screen and the scale in its updates, so the results below need steps
    // after each change.
    const auto sizes = stage::newObject("SandboxManager")->add<ScreenSizeManager>();
    stage::PipelineSettings& settings = stage::PipelineSettings::inForce();
    // The screen is fitted by its short side with the proportions kept: for VeryLow, 1280 * 480 /
    // 720 is cut to 853. The scale is the wanted height plus a half, divided by the short side
    // after fitting; the last column divides by 1080 instead. With the half, 1080 * 640.5 / 1080
    // cut down is 640 even if the float comes out a little low.
    const struct {
        QualityLevel level;
        stage::Int2 screen, fitted;
        float scale, ofTargets;
    } rows[] = {
        {Medium, {1080, 2400}, {1080, 2400}, 640.5f / 1080, 640.5f / 1080},
        {Low, {1080, 2400}, {540, 1200}, 540.5f / 540, 540.5f / 1080},
        {VeryLow, {1280, 720}, {853, 480}, 480.5f / 480, 480.5f / 1080},
        {High, {1280, 720}, {1280, 720}, 720.5f / 720, 720.5f / 1080},
        {Ultra, {1080, 2400}, {1080, 2400}, 1080.5f / 1080, 1080.5f / 1080},
        {Unknow, {1280, 720}, {960, 540}, 480.5f / 540, 480.5f / 1080},
    };
    // The density of the screen must make no difference, not even when it is 0.
    for (const float dpi : {0.f, 400.f})
        for (const auto& row : rows) {
            SCOPED_TRACE(nameOf(row.level));
            platform.screen.resize(row.screen);
            platform.screen.setDpi(dpi);
            setLevel(row.level);
            // The fitted size takes some frames to settle, and the scale depends on it.
            step(20);
            EXPECT_EQ(platform.screen.size(), row.fitted);
            EXPECT_FLOAT_EQ(settings.renderScale(), row.scale);
            EXPECT_FLOAT_EQ(call.getRenderScale(api), row.scale);
            EXPECT_FLOAT_EQ(sizes->GetRenderScale(), row.ofTargets);
        }
    platform.facts.platform = stage::PlatformKind::desktop;
    step();
    // On a desktop the scale is 2, whatever the level of the last row was.
    EXPECT_EQ(settings.renderScale(), 2);
}

TEST_F(Finish, EdgesAreSmoothUnlessTheEngineWantsThemSharp) {
    const auto sizes = stage::newObject("SandboxManager")->add<ScreenSizeManager>();
    const stage::PipelineSettings& settings = stage::PipelineSettings::inForce();
    setLevel(High);
    // A scale of 0 means no TAA and 900 turns it on, unless the engine forbids it. FXAA steps in
    // just where TAA is off and FXAA is not forbidden itself, so no row has both.
    const struct {
        int taaScale;
        bool noTaau, noFxaa, taa, fxaa;
    } rows[] = {{0, false, false, false, true},  {0, false, true, false, false},  {900, false, false, true, false},
                {900, true, false, false, true}, {900, true, true, false, false}, {900, false, true, true, false}};
    for (const auto& row : rows) {
        // The values for High are changed because that is the level in force; the step then
        // carries them into the settings.
        sizes->high.taaScale = row.taaScale;
        call.forceDisableTaauFxaa(api, row.noTaau, row.noFxaa);
        step();
        EXPECT_EQ(settings.taa, row.taa);
        EXPECT_EQ(settings.fxaa, row.fxaa);
    }
}

TEST_F(Finish, HdrComesBackAsItWas) {
    stage::PipelineSettings& settings = stage::PipelineSettings::inForce();
    for (const bool own : {true, false}) {
        settings.hdr = own;
        // Forcing twice is the point: the second call must not take the forced value for the
        // game's own, or HDR would stay on when own is false.
        for (const bool forced : {true, true, false}) {
            call.forceHDREnable(api, forced);
            EXPECT_EQ(settings.hdr, forced || own);
        }
    }
}

TEST_F(Finish, TheBlurredScreenIsATextureOfTheEngine) {
    // The number of the blurred texture is read from the engine's own object, so that object has
    // to exist before anything asks for a blur.
    engine->set(nullptr, "sMirelRenderApi.instance", engine->create(engine::kType_sMirelRenderApi));
    constexpr int blurId = 77;
    engine->set(engine->get(nullptr, "sMirelRenderApi.instance").as<void*>(), "blurRenderTextureId", blurId);
    platform.screen.resize({64, 64});
    const auto camera = stage::newObject("camera")->add<stage::Camera>();
    camera->clear = stage::CameraClear::color;
    camera->background = stage::Color::white;
    // The camera fills only the left half, so there is a sharp edge between white up to column 31
    // and black from column 32.
    camera->viewport = {0, 0, 0.5f, 1};
    step();

    const auto shown = [] { return render_host::RenderTextureManager::Instance()->getRenderTexture(blurId); };
    const auto blurred = shown();
    call.updateScreenBlur(api, 0);
    // Strength 0 copies the picture as it is: right beside the edge it is still black.
    EXPECT_EQ(stage::copyOf(blurred)->pixel(33, 32).r, 0);
    call.updateScreenBlur(api, 3);
    const auto soft = stage::copyOf(blurred);
    // Now the edge spreads to both sides: black turns lighter at 34 and white darker at 30. The
    // far columns show that the picture is not mirrored.
    EXPECT_GT(soft->pixel(34, 32).r, 0.1f);
    EXPECT_LT(soft->pixel(30, 32).r, 0.95f);
    EXPECT_GT(soft->pixel(2, 32).r, soft->pixel(61, 32).r);

    platform.screen.resize({32, 48});
    EXPECT_EQ(shown(), blurred) << "who shows it need not ask again";
    EXPECT_GT(stage::copyOf(blurred)->pixel(2, 32).r, 0.5f) << "it stays behind the menu";
    // The next blur brings the same texture to the new height of 48, although no frame has been
    // drawn since the screen changed.
    call.updateScreenBlur(api, 1);
    EXPECT_EQ(blurred->height(), 48);
    EXPECT_GT(stage::copyOf(blurred)->pixel(1, 24).r, 0.5f) << "the last picture was still of the old size";
}

// Games may send anything, at any time. Afterwards the picture is itself again.
TEST_F(Finish, BearsWhateverGamesSend) {
    platform.screen.resize({48, 27});
    stage::newObject("SandboxManager")->add<ScreenSizeManager>();
    const auto camera = stage::newObject("camera")->add<stage::Camera>();
    camera->clear = stage::CameraClear::color;
    camera->background = {0.5f, 0.4f, 0.3f};
    setLevel(High);
    const auto picture = [&] {
        step(20); // until the screen stands
        return stage::captureScreen()->pixels();
    };
    // The measure for all seeds, taken before anything odd is sent.
    const auto plain = picture();
    for (unsigned seed = 1; seed <= 5; ++seed) {
        // A failure names its seed, and the same seed plays the same calls again.
        SCOPED_TRACE(seed);
        RandomPlay random(seed);
        const auto number = [&] {
            // Ordinary values are mixed with ones that overflow when scaled or that are no numbers
            // at all.
            constexpr float odd[] = {0, 1, -1, 0.5f, 3, 100, -1e20f, 3e38f, NAN, INFINITY};
            return random.pick(odd);
        };
        for (int i = 0; i < 12; ++i) {
            engine::sPostProcessingData data;
            // As many floats as the structure has room for, copied over it as bytes. So whole
            // numbers in it, such as textures and modes, get the bits of floats and are mostly far
            // out of range.
            std::array<float, sizeof data / sizeof(float)> numbers;
            for (float& each : numbers) each = number();
            std::memcpy(&data, numbers.data(), sizeof data);
            // Flags are bytes of 0 or 1, whatever lies around them.
            for (auto* flag :
                 {&data.ambientOcclusion_debug, &data.colorGrading_autoExposure, &data.chromaticAberration_fastMode,
                  &data.chromaticAberration_fixedDirection, &data.depthOfField_highQualitySampling})
                *flag = random.below(2);
            // Set after the copy, which would otherwise leave one of few bit patterns here.
            // Effects are thus switched in many combinations.
            data.enable = int(random.random()); // a bit for each effect
            call.updatePostProcessingData(api, data);
            // Each round brings one more change beside the effects, then a frame, so that the
            // changes meet each other in all orders over time.
            switch (random.below(6)) {
            case 0:
                // Numbers from -1 to 4.
                setLevel(QualityLevel(random.below(6) - 1));
                break;
            case 1:
                call.updateScreenBlur(api, number());
                break;
            case 2:
                call.setRenderScale(api, number());
                break;
            case 3:
                call.forceHDREnable(api, random.below(2));
                break;
            case 4:
                call.forcePostProcessEnable(api, random.below(2));
                break;
            case 5:
                // From 1 to 48 each way, so the screen is never empty.
                platform.screen.resize({1 + random.below(48), 1 + random.below(48)});
                break;
            }
            step();
        }
        // Zeros switch all effects off. The render scale and the forcing of effects are not taken
        // back, yet the picture must equal the plain one in each pixel.
        call.updatePostProcessingData(api, {});
        call.forceHDREnable(api, false);
        setLevel(High);
        platform.screen.resize({48, 27});
        EXPECT_TRUE(picture() == plain);
    }
    // The missing first letter lets this match both Error and error.
    EXPECT_THAT(log.lines, testing::Not(testing::Contains(testing::HasSubstr("rror"))));
}

} // namespace
