/*
 * Turns the engine's post-processing data into the settings of one global volume. An update stores
 * the data, makes the volume if need be, and cuts the enabled effects down to those that the
 * quality level allows. The difference from the previous set then steers the calls of `update`,
 * which write an effect's values, switch it off or leave it alone. The order matters: the volume
 * and both bit sets must be ready before the first effect is handled. After a change of level or
 * of the forcing switch, `ApplyAgain` sends the stored data down the same path.
 */
#include "graphics/presentation/post_processing_manager.h"
#include "quality/device_quality_mgr.h"
#include "render_host/textures/platform_texture_container.h"
#include <algorithm>

namespace graphics {
namespace {

using stage::Color;
using stage::Vector4;
using Type = PostProcessingManager::Type;
using Texture = stage::Asset<stage::Texture>;

// The lowest quality of pictures that has the effect. One without a row here never shows.
constexpr std::pair<Type, quality::QualityLevel> PPQualitySettings[] = {
    {Type::kColorGrading, quality::QualityLevel::VeryLow}, {Type::kVignette, quality::QualityLevel::Medium},
    {Type::kGaussianBlur, quality::QualityLevel::Medium},  {Type::kAO, quality::QualityLevel::Medium},
    {Type::kGrain, quality::QualityLevel::Medium},         {Type::kChromaticAberration, quality::QualityLevel::Medium},
    {Type::kBloom, quality::QualityLevel::Medium},         {Type::kIce, quality::QualityLevel::Medium},
    {Type::kWater, quality::QualityLevel::Medium},         {Type::kRadialBlur, quality::QualityLevel::Medium},
    {Type::kGlitch, quality::QualityLevel::Medium},        {Type::kLightShaft, quality::QualityLevel::Medium},
    {Type::kDepthOfField, quality::QualityLevel::Medium},
};

// The enumerator's value is the position of the bit, the same layout that `enable` has in the
// engine's data. It must stay below the width of an int.
constexpr int bit(Type type) { return 1 << int(type); }

quality::QualityLevel deviceLevel() { return quality::DeviceQualityMgr::Instance().m_currentLevel; }

Color opaque(const float (&rgb)[3]) { return {rgb[0], rgb[1], rgb[2]}; }
Vector4 vector(const float (&v)[4]) { return {v[0], v[1], v[2], v[3]}; }

Texture shown(int id) { return render_host::PlatformTextureContainer::Instance().findTexture(id); }
// Ice and water take their textures through this, so they get plain grey where the container has
// none for the id. The colour lookup uses `shown` and takes the empty result as it is.
Texture shownOrGrey(int id) {
    const Texture texture = shown(id);
    return texture ? texture : stage::Texture::grey();
}

} // namespace

// Writing through the reference leaves the picture as it is: the flag is read in
// `UpdatePostProcessingData`, so call `ApplyAgain` after changing it.
bool& PostProcessingManager::forcePostProcessEnable() {
    struct Forced {
        bool on = false;
    };
    return stage::ofApp<Forced>().on;
}

// `VeryLow` gives the bit of colour grading alone, and `Medium` gives all thirteen rows, so a
// higher level adds nothing more. A level below `VeryLow` would give 0.
int PostProcessingManager::qualityEnable(quality::QualityLevel level) {
    int allowed = 0;
    for (const auto& [type, least] : PPQualitySettings)
        if (least <= level) allowed |= bit(type);
    return allowed;
}

// With a device level of value 3 the cap is 2, so a request of 5 gives 2 and a request of 1 stays
// 1. At value 0 the cap is -1, and the outer `max` lifts the result to 0. The forcing switch has
// no say here: forced ambient occlusion still keeps the device's cap.
int PostProcessingManager::GetAoQuality(int requested) {
    return std::max(0, std::min(int(deviceLevel()) - 1, requested));
}

void PostProcessingManager::CreateGlobalVolume() {
    if (!globalVolume) globalVolume = stage::newObject("PostProcessingVolume")->add<stage::PostVolume>();
}

// An effect whose bit is in neither set is left untouched. One that has just gone off is made
// inactive and keeps its old values. One that is on is made active and gets its values anew with
// each update. All `Settings` of a call share the one bit, and `write` receives them in the order
// of the template arguments.
template <class... Settings> void PostProcessingManager::update(Type type, auto write) {
    const bool on = currentPostEnable & bit(type);
    if (!on && !(needDisenble & bit(type))) return;
    ((globalVolume->effect<Settings>().active = on), ...);
    if (on) write(globalVolume->effect<Settings>()...);
}

// Does nothing before the manager exists or before the game has sent its first data.
void PostProcessingManager::ApplyAgain() {
    if (!HasInstance()) return;
    const auto manager = Instance();
    if (manager->m_wanted) manager->UpdatePostProcessingData(*manager->m_wanted);
}

void PostProcessingManager::UpdatePostProcessingData(const engine::sPostProcessingData& data) {
    // Stored before the quality filter, so that a later rise in level can bring back effects that
    // are cut now. On the way from `ApplyAgain`, `data` refers to this very value: emptying
    // `m_wanted` first would leave the reference without an object.
    m_wanted = data;
    CreateGlobalVolume();
    const int wanted =
        data.enable & qualityEnable(forcePostProcessEnable() ? quality::QualityLevel::High : deviceLevel());
    // `exchange` hands back the old set while storing the new one. With 0111 before and 0101 now,
    // 0010 is left to be switched off. The next update with the same data finds nothing left to
    // switch off.
    needDisenble = std::exchange(currentPostEnable, wanted) & ~wanted;

    updateColors(data);
    update<stage::Vignette>(Type::kVignette, [&](auto& vignette) {
        vignette.color.set(opaque(data.vignette_color));
        vignette.intensity.set(data.vignette_intensity);
    });
    // The volume's scale is three times the engine's: 0.5 becomes 1.5.
    update<stage::Blur>(Type::kGaussianBlur, [&](auto& blur) { blur.intensity.set(data.gaussionBlur_intensity * 3); });
    update<stage::AmbientOcclusion>(Type::kAO, [&](auto& occlusion) {
        occlusion.intensity.set(data.ambientOcclusion_intensity);
        occlusion.directIntensity.set(data.ambientOcclusion_directIntensity);
        occlusion.radius.set(data.ambientOcclusion_radius);
        occlusion.fallOff.set(data.ambientOcclusion_fallOff);
        occlusion.thickness.set(data.ambientOcclusion_thickness);
        // The one value here that the device limits; the others go through as the game gave them.
        occlusion.quality.set(GetAoQuality(data.ambientOcclusion_quality));
        occlusion.debug.set(data.ambientOcclusion_debug);
    });
    update<stage::FilmGrain>(Type::kGrain, [&](auto& grain) {
        grain.lumContrib.set(data.grain_lumcontribution);
        grain.intensity.set(data.grain_intensity);
        grain.size.set(data.grain_size);
    });
    update<stage::Bloom>(Type::kBloom, [&](auto& bloom) {
        bloom.intensity.set(data.bloom_intensity);
        bloom.threshold.set(data.bloom_threshold);
        bloom.softKnee.set(data.bloom_softKnee);
        bloom.clamp.set(data.bloom_clamp);
        // The engine's size is on a scale ten times as large: 10 becomes a scatter of 1.
        bloom.scatter.set(data.bloom_size / 10);
        bloom.tint.set(opaque(data.bloom_color));
    });
    update<stage::Ice>(Type::kIce, [&](auto& ice) {
        ice.radius.set(data.ice_radius);
        ice.distortIntensity.set(data.ice_distortIntensity);
        ice.iceTexture.set(shownOrGrey(data.ice_iceTexture));
    });
    update<stage::Water>(Type::kWater, [&](auto& water) {
        water.radius.set(data.water_radius);
        water.distortIntensity.set(data.water_distortIntensity);
        water.waterSpeed.set(data.water_waterSpeed);
        water.waterColorIntensity.set(data.water_waterColorIntensity);
        water.waterColor.set(opaque(data.water_waterColor));
        water.waterColorRadius.set(data.water_waterColorRadius);
        water.waterTexture.set(shownOrGrey(data.water_waterTexture));
    });
    update<stage::Glitch>(Type::kGlitch, [&](auto& glitch) { // its blocks are always the same
        glitch.speed.set(data.glitch_speed);
        glitch.offset.set(data.glitch_offset);
        glitch.fade.set(data.glitch_fade);
        glitch.rgbSplit_Intensity.set(data.glitch_rgbSplit_Intensity);
    });
    update<stage::RadiaBlur>(Type::kRadialBlur, [&](auto& blur) {
        blur.radius.set(data.radialBlur_radius);
        blur.sample.set(data.radialBlur_sample);
        blur.center.set({data.radialBlur_center[0], data.radialBlur_center[1]});
    });
    update<stage::DepthOfField>(Type::kDepthOfField, [&](auto& focus) {
        const bool bokeh = data.depthOfField_dofMode == int(engine::eDofMode::kBokeh);
        // Any mode other than bokeh counts as gaussian. The values of both modes are written
        // either way, so a change of mode needs nothing else.
        focus.mode.set(bokeh ? stage::DepthOfFieldMode::bokeh : stage::DepthOfFieldMode::gaussian);
        focus.gaussianStart.set(data.depthOfField_start);
        focus.gaussianEnd.set(data.depthOfField_end);
        focus.gaussianMaxRadius.set(data.depthOfField_maxRadius);
        focus.highQualitySampling.set(data.depthOfField_highQualitySampling);
        focus.focusDistance.set(data.depthOfField_focusDistance);
        focus.focalLength.set(data.depthOfField_focalLength);
        focus.aperture.set(data.depthOfField_aperture);
        focus.bladeCount.set(data.depthOfField_bladeCount);
        focus.bladeCurvature.set(data.depthOfField_bladeCurvature);
        focus.bladeRotation.set(data.depthOfField_bladeRotation);
    });
    update<stage::LightShaft>(Type::kLightShaft, [&](auto& shaft) {
        shaft.BloomRadius.set(data.lightShaft_bloomRadius);
        shaft.BloomScale.set(data.lightShaft_bloomScale);
        shaft.BloomThreshold.set(data.lightShaft_bloomThreshold);
        shaft.BloomTint.set(opaque(data.lightShaft_bloomTint));
        shaft.OcclusionDepthRange.set(data.lightShaft_occlusionDepthRange);
        shaft.OcclusionMaskDarkness.set(data.lightShaft_occlusionMaskDarkness);
        shaft.Resolution.set(data.lightShaft_resolution);
        shaft.BlurCount.set(data.lightShaft_blurCount);
    });
    update<stage::ChromaticAberration>(Type::kChromaticAberration, [&](auto& fringes) {
        fringes.intensity.set(data.chromaticAberration_intensity);
        fringes.fastMode.set(data.chromaticAberration_fastMode);
        fringes.rotation.set(data.chromaticAberration_rotation);
        fringes.fixedDirection.set(data.chromaticAberration_fixedDirection);
    });
}

// Colour grading is one effect for the engine but five settings of the volume, which go on and off
// together under the bit of `kColorGrading`.
void PostProcessingManager::updateColors(const engine::sPostProcessingData& data) {
    using namespace stage;
    update<Tonemapping, ColorLookup, ChannelMixer, ColorAdjustments, LiftGammaGain>(
        Type::kColorGrading, [&](auto& tones, auto& lookup, auto& mixer, auto& colors, auto& wheels) {
            using Method = engine::eGradingMethod;
            const auto method = Method(data.colorGrading_gradingMethod);
            // Tone mapping and a lookup table exclude each other here, so choosing the table turns
            // the curve off. Any other method writes no mode, and the one written last stays.
            if (method == Method::kToneMapping) tones.mode.set(TonemappingMode::ACES);
            if (method == Method::kLUT) tones.mode.set(TonemappingMode::none);

            lookup.contribution.set(data.colorGrading_lutcontribution);
            lookup.texture.set(shown(data.colorGrading_lut));

            // Each array belongs to one output channel and holds the shares of red, green and blue
            // input in that order: `colorGrading_mixerred[1]` is how much green goes into the red
            // output.
            const auto mix = [](const float(&parts)[3], auto& red, auto& green, auto& blue) {
                red.set(parts[0]);
                green.set(parts[1]);
                blue.set(parts[2]);
            };
            mix(data.colorGrading_mixerred, mixer.redOutRedIn, mixer.redOutGreenIn, mixer.redOutBlueIn);
            mix(data.colorGrading_mixergreen, mixer.greenOutRedIn, mixer.greenOutGreenIn, mixer.greenOutBlueIn);
            mix(data.colorGrading_mixerblue, mixer.blueOutRedIn, mixer.blueOutGreenIn, mixer.blueOutBlueIn);

            // Unlike the colours that pass through `opaque`, the filter hands on its fourth
            // component as well.
            const auto& filter = data.colorGrading_colorFilter;
            colors.saturation.set(data.colorGrading_saturation);
            colors.contrast.set(data.colorGrading_contrast);
            colors.colorFilter.set({filter[0], filter[1], filter[2], filter[3]});
            colors.hueShift.set(data.colorGrading_hueShift);
            colors.postExposure.set(data.colorGrading_exposure);
            colors.autoExposure.set(data.colorGrading_autoExposure);
            colors.autoExposureSpeed.set(data.colorGrading_autoExposureSpeed);
            colors.autoExposureMin.set(data.colorGrading_autoExposureMin);
            colors.autoExposureMax.set(data.colorGrading_autoExposureMax);

            wheels.lift.set(vector(data.colorGrading_lift));
            wheels.gamma.set(vector(data.colorGrading_gamma));
            wheels.gain.set(vector(data.colorGrading_gain));
        });
}

} // namespace graphics
