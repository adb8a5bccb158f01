// Records and enumerations of light, weather and post-processing.
#pragma once
#include "engine_api/records/values.h"

namespace kestrevan::sandbox::binding {

// The numbers cross the boundary, and they follow from the order: kPoint is 0, kDirection 2. A new
// name in the middle would shift those after it.
enum class eLightType : std::int32_t { kPoint, kSpot, kDirection };
enum class eShadowType : std::int32_t { NoShadow, HardShadow, SoftShadow };
enum class eLightBakeType : std::int32_t { kRealtime, kMixed, kBaked };
enum class eEnvironmentLightType : std::int32_t { kReflectionProbe, kGradient, kColor };
// kOff takes 0, so kLow is 1 here but 0 in eQuality; a number of one must not be read as the
// other.
enum class eGIQuality : std::int32_t { kOff, kLow, kMiddle, kHigh };

enum class eGradingMethod : std::int32_t { kToneMapping, kLUT };
enum class eDofMode : std::int32_t { kGaussian, kBokeh };
enum class eQuality : std::int32_t { kLow, kMiddle, kHigh };
// Powers of two rather than positions: None is 1, and 0 matches no name.
enum class eLightShaftTexScale : std::int32_t { None = 1, Two = 2, Four = 4, Eight = 8, Max = 16 };
// Counts from 1, so the number is the count itself and 0 matches no name.
enum class eLightShaftBlurCount : std::int32_t { One = 1, Two };

// The position is also the bit in sPostProcessingData::enable, so the order must hold: kBloom is 9
// and its bit is 1 << 9, or 512.
enum class ePostProcessingType : std::int32_t {
    kNonePostProcessing,
    kColorGrading,
    kVignette,
    kGaussianBlur,
    kAO,
    kGrain,
    kAntiAliasing,
    kChromaticAberration,
    kLensFlare,
    kBloom,
    kIce,
    kWater,
    kRadialBlur,
    kGlitch,
    kLightShaft,
    kDepthOfField
};

// Bit n of `enable` switches the effect number n of ePostProcessingType; the flags of the groups are not kept up.
struct sPostProcessingData {
    // Bloom and vignette together are 512 + 4 = 516. Bits 6 and 8, kAntiAliasing and kLensFlare,
    // have no group of fields below.
    std::int32_t enable;
    // The groups stand in alphabetical order, not in that of the enumeration. Both sides read the
    // fields by their place, and the check in records.h looks at a record's size, not its order,
    // so two fields of one type could change places without an error.
    Flag ambientOcclusion_enable;
    float ambientOcclusion_intensity, ambientOcclusion_directIntensity, ambientOcclusion_radius;
    float ambientOcclusion_fallOff, ambientOcclusion_thickness;
    std::int32_t ambientOcclusion_quality;
    float ambientOcclusion_taa;
    Flag ambientOcclusion_debug;
    Flag bloom_enable;
    float bloom_intensity, bloom_threshold, bloom_softKnee, bloom_clamp, bloom_size, bloom_anamorphicRatio;
    float bloom_color[3];
    Flag bloom_fastMode;
    Flag chromaticAberration_enable;
    float chromaticAberration_intensity;
    Flag chromaticAberration_fastMode;
    float chromaticAberration_rotation;
    Flag chromaticAberration_fixedDirection;
    Flag colorGrading_enable;
    std::int32_t colorGrading_gradingMethod;
    float colorGrading_mixerred[3], colorGrading_mixergreen[3], colorGrading_mixerblue[3];
    float colorGrading_saturation, colorGrading_contrast, colorGrading_exposure, colorGrading_colorFilter[4];
    float colorGrading_hueShift;
    Flag colorGrading_autoExposure;
    float colorGrading_autoExposureSpeed, colorGrading_autoExposureMin, colorGrading_autoExposureMax;
    float colorGrading_lift[4], colorGrading_gamma[4], colorGrading_gain[4];
    // A number, like ice_iceTexture and water_waterTexture. The record holds no pointers, so a
    // copy of its bytes is complete and owns nothing.
    std::int32_t colorGrading_lut;
    float colorGrading_lutcontribution;
    Flag depthOfField_enable;
    std::int32_t depthOfField_dofMode;
    float depthOfField_start, depthOfField_end, depthOfField_maxRadius;
    Flag depthOfField_highQualitySampling;
    float depthOfField_focusDistance, depthOfField_focalLength, depthOfField_aperture;
    std::int32_t depthOfField_bladeCount;
    float depthOfField_bladeCurvature, depthOfField_bladeRotation;
    Flag gaussionBlur_enable;
    float gaussionBlur_intensity;
    Flag glitch_enable;
    float glitch_speed, glitch_offset, glitch_fade, glitch_rgbSplit_Intensity;
    Flag grain_enable;
    float grain_size, grain_lumcontribution, grain_intensity;
    Flag ice_enable;
    float ice_radius, ice_distortIntensity;
    std::int32_t ice_iceTexture;
    Flag lightShaft_enable;
    float lightShaft_bloomScale, lightShaft_bloomRadius, lightShaft_bloomThreshold, lightShaft_bloomTint[3];
    float lightShaft_occlusionDepthRange, lightShaft_occlusionMaskDarkness;
    std::int32_t lightShaft_resolution, lightShaft_blurCount;
    Flag radialBlur_enable;
    float radialBlur_radius;
    std::int32_t radialBlur_sample;
    float radialBlur_center[2];
    Flag vignette_enable;
    float vignette_color[3], vignette_intensity;
    Flag water_enable;
    float water_radius, water_distortIntensity, water_waterSpeed, water_waterColorIntensity;
    float water_waterColor[3], water_waterColorRadius;
    std::int32_t water_waterTexture;
};

struct sFogData {
    // Sixteen floats in a row, 64 bytes without gaps; fogColor starts at byte 8. There is no
    // switch among them.
    float fogStart, fogEnd, fogColor[3], heightFogDensity, heightFallOff, heightFogOffset;
    float heightFogStartRadius, heightFogFade, heightFogEndRadius, heightFogScattering;
    float heightFogScatteringIntensity, heightFogColor[3];
};

} // namespace kestrevan::sandbox::binding
