// Effects on the finished picture. One global volume holds their values.
#pragma once
#include "stage/core/describe.h"
#include "stage/core/maths.h"
#include "stage/graphics/texture.h"
#include "stage/scene/component.h"
#include <any>
#include <map>
#include <typeindex>

namespace stage {

// In force only once it has been written. Games choose these values: what is no number leaves them as they are.
template <class T> struct Override {
    T value{};
    bool on = false;

    Override() = default;
    Override(const T& standard) : value(standard) {}
    void set(const T& to) {
        if (!sound(to)) return;
        value = to;
        on = true;
    }

private:
    static bool sound(float number) { return std::isfinite(number); }
    static bool sound(const Vector2& v) { return sound(v.x + v.y); }
    static bool sound(const Vector4& v) { return sound(v.sum()); }
    static bool sound(const Color& c) { return sound(c.r + c.g + c.b + c.a); }
    static bool sound(const auto&) { return true; }
};

struct PostEffect {
    bool active = true;
};

enum class TonemappingMode { none, ACES };
enum class DepthOfFieldMode { off, gaussian, bokeh };

// clang-format off
struct Tonemapping : PostEffect { Override<TonemappingMode> mode; };
struct ColorLookup : PostEffect { Override<float> contribution; Override<Asset<Texture>> texture; };
struct ChannelMixer : PostEffect {
    Override<float> redOutRedIn{100}, redOutGreenIn, redOutBlueIn, greenOutRedIn, greenOutGreenIn{100}, greenOutBlueIn,
        blueOutRedIn, blueOutGreenIn, blueOutBlueIn{100};
};
struct ColorAdjustments : PostEffect {
    Override<float> postExposure; // in stops
    Override<float> contrast, saturation; // -100 to 100
    Override<float> hueShift; // degrees
    Override<Color> colorFilter{Color::white};
    Override<bool> autoExposure;
    Override<float> autoExposureSpeed{1}, autoExposureMin, autoExposureMax{10}; // factors
};
struct LiftGammaGain : PostEffect { Override<Vector4> lift, gamma, gain; }; // a colour that tints, and how much is added
struct Vignette : PostEffect { Override<Color> color{Color::black}; Override<float> intensity; };
struct Bloom : PostEffect {
    Override<float> intensity, threshold{0.9f}, softKnee{0.5f}, clamp{65472}, scatter{0.7f};
    Override<Color> tint{Color::white};
};
struct Blur : PostEffect { Override<float> intensity; };
struct AmbientOcclusion : PostEffect {
    Override<float> intensity, directIntensity, radius, fallOff, thickness;
    Override<std::int32_t> quality;
    Override<bool> debug;
};
struct FilmGrain : PostEffect { Override<float> lumContrib, intensity, size; };
struct ChromaticAberration : PostEffect { Override<float> intensity, rotation; Override<bool> fastMode, fixedDirection; };
struct Ice : PostEffect { Override<float> radius, distortIntensity; Override<Asset<Texture>> iceTexture; };
struct Water : PostEffect {
    Override<float> radius, distortIntensity, waterSpeed, waterColorIntensity, waterColorRadius;
    Override<Color> waterColor;
    Override<Asset<Texture>> waterTexture;
};
struct Glitch : PostEffect {
    Override<float> speed, offset, fade, rgbSplit_Intensity;
    // Two layers of blocks: how large each is, as a part of the picture, and how rarely one slips.
    Override<float> blockLayer1_U{0.125f}, blockLayer1_V{0.075f}, blockLayer2_U{0.125f}, blockLayer2_V{0.075f},
        blockLayer1_Intensity{20}, blockLayer2_Intensity{8.8f};
};
struct RadiaBlur : PostEffect { Override<float> radius; Override<std::int32_t> sample; Override<Vector2> center; };
struct DepthOfField : PostEffect {
    Override<DepthOfFieldMode> mode;
    Override<float> gaussianStart, gaussianEnd, gaussianMaxRadius, focusDistance, focalLength, aperture, bladeCurvature,
        bladeRotation;
    Override<std::int32_t> bladeCount;
    Override<bool> highQualitySampling;
};
struct LightShaft : PostEffect {
    Override<float> BloomRadius, BloomScale, BloomThreshold, OcclusionDepthRange, OcclusionMaskDarkness;
    Override<Color> BloomTint;
    Override<std::int32_t> Resolution, BlurCount;
};
// clang-format on

class PostVolume : public Component {
public:
    // The first that is on.
    static Ref<PostVolume> global();

    // Added and active when it is not there yet.
    template <class Effect> Effect& effect() {
        auto& place = m_effects[typeid(Effect)];
        if (!place.has_value()) place = Effect();
        return std::any_cast<Effect&>(place);
    }
    // Null when it is missing or not active.
    template <class Effect> const Effect* active() const {
        const auto found = m_effects.find(typeid(Effect));
        const Effect* effect = found == m_effects.end() ? nullptr : std::any_cast<Effect>(&found->second);
        return effect && effect->active ? effect : nullptr;
    }

protected:
    void turnedOn() override;
    void turnedOff() override;

private:
    std::map<std::type_index, std::any> m_effects;

    DESCRIBE(PostVolume, m_effects)
};

} // namespace stage
