/*
 * Decides which effects of the global volume change the picture, tells what they need, and draws
 * them in order. wantedEffects() answers beforehand and switches the occlusion keyword;
 * drawOcclusion() makes the occlusion that drawEffects() can show. Effects with passes of their
 * own then change the picture one after the other, and those that work on single pixels are joined
 * in grade(). Bloom, exposure and grading share the material "Colors", whose values outlast a
 * picture, so each value is set again or its keyword switched off.
 */
#include "stage/graphics/internal/post_processing.h"
#include "stage/device/platform.h"
#include "stage/graphics/internal/post_effects.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

std::vector<PostVolume*> volumes;

// These change pixels one by one, all in one last pass.
bool shows(const Bloom& bloom) { return bloom.intensity.value > 0; }
bool shows(const ChromaticAberration& fringes) { return fringes.intensity.value > 0; }
// Such an effect has no strength to ask for: being active in the volume is enough to bring about
// the grading pass.
bool shows(const ChannelMixer&) { return true; }
bool shows(const ColorAdjustments&) { return true; }
bool shows(const LiftGammaGain&) { return true; }
bool shows(const Tonemapping& tones) { return tones.mode.value != TonemappingMode::none; }
// Both are needed: a share without a table has nothing to look up.
bool shows(const ColorLookup& lookup) { return lookup.contribution.value > 0 && lookup.texture.value; }
bool shows(const Vignette& vignette) { return vignette.intensity.value > 0; }
bool shows(const FilmGrain& grain) { return grain.intensity.value > 0; }
// And this one the light on surfaces.
bool shows(const AmbientOcclusion& occlusion) { return occlusion.intensity.value > 0; }

// Null when it would change nothing.
template <class Effect> const Effect* shown() {
    const auto volume = PostVolume::global();
    const Effect* effect = volume ? volume->active<Effect>() : nullptr;
    return effect && shows(*effect) ? effect : nullptr;
}

// A list of effect types, handled in the order written. any() stops at the first that is shown;
// draw() lets each change the picture in place, so the next one works on its result.
template <class... Effects> struct Chain {
    static bool any() { return (shown<Effects>() || ...); }
    static void draw(const Asset<RenderTarget>& picture) { (drawOne<Effects>(picture), ...); }

private:
    template <class Effect> static void drawOne(const Asset<RenderTarget>& picture) {
        // Named in full because the draw() of this struct would hide the others.
        if (const Effect* effect = shown<Effect>()) stage::draw(*effect, picture);
    }
};
// From the light to the lens, then what is before it.
using FarAndNear = Chain<LightShaft, DepthOfField>; // ask for the depth
using InFront = Chain<RadiaBlur, Blur, Water, Ice, Glitch>;
using Colors = Chain<Bloom, ChromaticAberration, ChannelMixer, ColorAdjustments, LiftGammaGain, Tonemapping,
                     ColorLookup, Vignette, FilmGrain>;

// The factor brightens the three colours only; alpha is passed on as it was.
Vector4 linear(const Color& color, float factor = 1) {
    const Color light = toLinear(color) * factor;
    return {light.r, light.g, light.b, color.a};
}

// Where an effect is not shown, its standard values change nothing.
template <class Effect> const Effect& values() {
    static const Effect standard;
    const Effect* effect = shown<Effect>();
    return effect ? *effect : standard;
}

// Bloom should look equally wide at any size, so the number of levels follows the height: 6 at
// 720, 7 at 1440, 5 at 360. It is empty when there is no bloom.
std::optional<Scratch> bloomOf(const Asset<RenderTarget>& picture) {
    const Bloom* bloom = shown<Bloom>();
    if (!bloom) return {};
    const float finer = std::log2(scaleOf(*picture)); // by so many levels
    const int levels = std::max(1, toInt(std::round(6 + finer)));
    const Asset<Material>& material = postMaterial("Colors");
    material->set("_Threshold", toLinear(bloom->threshold.value));
    material->set("_SoftKnee", bloom->softKnee.value);
    material->set("_Clamp", bloom->clamp.value);
    material->set("_BloomTint", linear(bloom->tint.value, bloom->intensity.value));
    // Each level takes over its share, and all of it from those that a smaller picture does not have.
    const auto shares = [=](int level) { return std::max(0.f, float(level) - finer); };
    // The exponents make up for the levels gained or lost. At 720 each is 1. At 1440 level 0 has
    // exponent 0 and takes over all from below, and the next ones have 1. At 360 level 0 has
    // exponent 2, which includes the share of the level that is not there.
    return softened(picture, levels, "bright", [=, scatter = clamp(bloom->scatter.value, 0, 1)](int level) {
        return std::pow(scatter, shares(level + 1) - (level ? shares(level) : 0));
    });
}

// What the eyes are used to, a single pixel that goes on from picture to picture. None without automatic exposure.
Asset<Texture> exposureFor(const Asset<RenderTarget>& picture) {
    struct Kept {
        Asset<RenderTarget> exposure;
    };
    // Kept between pictures. Switching automatic exposure off drops it, so that switching it on
    // again starts from the picture of that moment.
    Asset<RenderTarget>& exposure = ofApp<Kept>().exposure;
    const auto& colors = values<ColorAdjustments>();
    if (!colors.autoExposure.value) return exposure = nullptr;
    // The share of the way to go in this frame, 1 at the first. The exponential makes it
    // independent of the frame rate: a delta of 0.1 at speed 1 gives about 0.095, and two steps of
    // 0.05 come to the same.
    const float moved = exposure ? 1 - std::exp(-float(platform().clock.delta) * colors.autoExposureSpeed.value) : 1;
    if (!exposure)
        exposure = makeAsset<RenderTarget>(
            RenderTargetDescription{.format = GraphicsFormat::RGBA16Float, .space = ColorSpace::linear});
    const Asset<Material>& material = postMaterial("Colors");
    material->set("_LeastExposure", colors.autoExposureMin.value);
    // The upper limit never lies below the lower one: 2 and 1 become 2 and 2.
    material->set("_MostExposure", std::max(colors.autoExposureMin.value, colors.autoExposureMax.value));
    material->set("_Adapted", clamp(moved, 0, 1));
    drawPass(material, "adapt", picture, exposure);
    return exposure;
}

// A colour tints by how it differs from grey; the fourth number moves all three.
Vector4 around(float middle, const Vector4& color, float tint) {
    // With middle 1, tint 0.8 and the colour (1, 0.7, 0.7, 0), grey is 0.8 and the result about
    // (1.16, 0.92, 0.92). Any grey with a fourth number of 0 gives the middle itself.
    const float grey = (color.x + color.y + color.z) / 3;
    const auto channel = [&](float value) { return middle + (value - grey) * tint + color.w; };
    return {channel(color.x), channel(color.y), channel(color.z), 0};
}

// Everything is set, from standard values where an effect is not shown, because the material would
// otherwise go on with those of an earlier picture.
void setColors(Material& material) {
    const auto& mixer = values<ChannelMixer>();
    const Override<float>* const parts[3][3] = {{&mixer.redOutRedIn, &mixer.redOutGreenIn, &mixer.redOutBlueIn},
                                                {&mixer.greenOutRedIn, &mixer.greenOutGreenIn, &mixer.greenOutBlueIn},
                                                {&mixer.blueOutRedIn, &mixer.blueOutGreenIn, &mixer.blueOutBlueIn}};
    Matrix4 mix;
    // The settings are percentages: 100 passes a channel on in full.
    for (int out = 0; out < 3; ++out)
        for (int in = 0; in < 3; ++in) mix(out, in) = parts[out][in]->value / 100;
    material.set("_Mixer", mix);

    const auto& colors = values<ColorAdjustments>();
    // Exposure is given in stops, so 1 doubles the light and -1 halves it.
    material.set("_ColorFilter", linear(colors.colorFilter.value, std::exp2(colors.postExposure.value)));
    material.set("_Contrast", 1 + colors.contrast.value / 100);
    material.set("_Saturation", 1 + colors.saturation.value / 100);
    material.set("_Hue", colors.hueShift.value * degree);

    const auto& wheels = values<LiftGammaGain>();
    const Vector4 power = around(1, wheels.gamma.value, 0.8f);
    // The limit keeps the division away from zero and negative numbers; the result is 100 at most.
    const auto inverse = [](float value) { return 1 / std::max(value, 0.01f); };
    material.set("_Lift", around(0, wheels.lift.value, 0.15f));
    material.set("_Gamma", Vector4{inverse(power.x), inverse(power.y), inverse(power.z), 0});
    material.set("_Gain", around(1, wheels.gain.value, 0.8f));

    const ColorLookup* lookup = shown<ColorLookup>();
    material.setKeyword("_LOOKUP", lookup);
    // Set to null without a lookup, so that the material does not hold on to the last table.
    material.set("_LookupTex", lookup ? lookup->texture.value : nullptr);
    material.set("_Lookup", clamp(values<ColorLookup>().contribution.value, 0, 1));
}

void setLens(Material& material) {
    const auto& vignette = values<Vignette>();
    Vector4 rim = linear(vignette.color.value);
    // The strength travels in the place of alpha, which is not used for the rim.
    rim.w = vignette.intensity.value;
    material.set("_VignetteColor", rim);

    const ChromaticAberration* fringes = shown<ChromaticAberration>();
    material.setKeyword("_FRINGES", fringes);
    if (fringes) {
        // The direction and length of the shift in one vector: intensity 1 at 90 degrees gives
        // about (0, 0.03).
        const float turn = fringes->rotation.value * degree, wide = fringes->intensity.value * 0.03f;
        material.set("_Fringes", Vector4{std::cos(turn) * wide, std::sin(turn) * wide, 0, 0});
        material.set("_FixedDirection", fringes->fixedDirection.value);
        material.set("_Colors", fringes->fastMode.value ? 3 : 8);
    }
}

// Makes glow and exposure from the picture first, as the last pass writes over it. The glow has to
// live until that pass is done, because its target is given back with it.
void grade(const Asset<RenderTarget>& picture, bool withGrain) {
    const Asset<Material>& material = postMaterial("Colors");
    const std::optional<Scratch> glow = bloomOf(picture);
    const Asset<Texture> exposure = exposureFor(picture);
    material->setKeyword("_BLOOM", glow.has_value());
    // Only now, since softened() uses the same property of the same material for its own levels.
    if (glow) material->set("_BloomTex", Asset<Texture>(*glow));
    material->setKeyword("_EXPOSURE", bool(exposure));
    material->set("_ExposureTex", exposure);
    material->setKeyword("_ACES", shown<Tonemapping>());
    setColors(*material);
    setLens(*material);
    setGrain(*material);
    // After setGrain(), which would switch the keyword on again.
    if (!withGrain) material->setKeyword("_GRAIN", false);
    drawPass(material, "grade", picture, picture);
}

} // namespace

// The volume that was turned on first counts; when it is turned off, the next oldest takes its
// place. Null without any.
Ref<PostVolume> PostVolume::global() { return volumes.empty() ? nullptr : volumes.front(); }
void PostVolume::turnedOn() { volumes.push_back(this); }
void PostVolume::turnedOff() { std::erase(volumes, this); }

// The three answers are: whether there is anything to draw, whether depth is needed, and whether
// occlusion is. Occlusion needs depth, and so counts for the first two as well. The keyword is set
// either way, so it also goes off again.
WantedEffects wantedEffects() {
    const bool occlusion = shown<AmbientOcclusion>(), depth = FarAndNear::any() || occlusion;
    setGlobalKeyword("_OCCLUSION", occlusion); // surfaces need not look for it otherwise
    return {depth || InFront::any() || Colors::any(), depth, occlusion};
}

std::optional<Scratch> drawOcclusion(const RenderTarget& depth) {
    const AmbientOcclusion* effect = shown<AmbientOcclusion>();
    if (!effect) return {};
    return occlusionOf(*effect, depth);
}

// Can be used with other materials too. Without grain only the keyword changes, and the old
// numbers stay behind unused.
void setGrain(Material& material) {
    const FilmGrain* grain = shown<FilmGrain>();
    material.setKeyword("_GRAIN", grain);
    if (!grain) return;
    material.set("_Grain", grain->intensity.value);
    material.set("_GrainSize", std::max(grain->size.value, 1.f));
    material.set("_GrainFade", clamp(grain->lumContrib.value, 0, 1));
}

// Occlusion is shown before all else when its debug setting is on, so the other effects still work
// on top of it. Grading comes last and sees what all of them left.
void drawEffects(const Asset<RenderTarget>& picture, const std::optional<Scratch>& occlusion, bool withGrain) {
    if (occlusion && values<AmbientOcclusion>().debug.value)
        drawPass(postMaterial("Occlusion"), "show", *occlusion, picture);
    FarAndNear::draw(picture);
    InFront::draw(picture);
    if (Colors::any()) grade(picture, withGrain);
}

// Smooths edges on the way to a part of another size. The part must give its real width and
// height, which are compared and used as sizes here; the negative width that drawPass() takes for
// the whole target will not do.
void copySmoothed(const Asset<RenderTarget>& from, const Asset<RenderTarget>& to, const TextureRegion& part) {
    const Asset<Material>& material = postMaterial("Colors");
    if (from->width() == part.width && from->height() == part.height)
        return drawPass(material, "smooth", from, to, part);
    // At the smaller of both sizes, where edges have their steps and there is less to do.
    const bool grows = from->width() < part.width;
    RenderTargetDescription size = smaller(*from, 1);
    if (!grows) {
        size.width = part.width;
        size.height = part.height;
    }
    const Scratch between(size);
    CommandList list;
    // From 960 to 1920 wide, it smooths at 960 and then stretches. From 2560 to 1920, it shrinks
    // first and smooths straight into the target. The width alone decides which.
    if (grows) {
        drawPass(material, "smooth", from, between);
        list.blit(Asset<Texture>(between), to, {}, 0, part);
        list.execute();
    } else {
        list.blit(from, Asset<Texture>(between));
        list.execute();
        drawPass(material, "smooth", between, to, part);
    }
}

} // namespace stage
