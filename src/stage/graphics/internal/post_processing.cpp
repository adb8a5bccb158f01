#include "stage/graphics/internal/post_processing.h"
#include "stage/graphics/post_volume.h"
#include "stage/scene/of_app.h"
#include <algorithm>
#include <utility>

namespace stage {
namespace {

std::vector<PostVolume*> volumes;

enum Pass { bright, blur, spread, grade, smooth };

const Asset<Material>& postMaterial() {
    struct Kept {
        Asset<Material> material = makeAsset<Material>(Shader::find("Post"));
    };
    return ofApp<Kept>().material;
}

Vector4 linear(const Color& color, float factor = 1) {
    const Color light = toLinear(color) * factor;
    return {light.r, light.g, light.b, color.a};
}

void setTexel(const Texture& source) {
    postMaterial()->set("_Texel", Vector4{1 / float(source.width()), 1 / float(source.height()), 0, 0});
}

void draw(const Asset<RenderTarget>& from, const Asset<RenderTarget>& to, Pass pass) {
    setTexel(*from);
    CommandList list;
    list.blit(from, to, postMaterial(), pass);
    list.execute();
}

RenderTargetDescription sized(const RenderTarget& like, int part) {
    RenderTargetDescription description = like.description();
    description.width = std::max(1, description.width / part);
    description.height = std::max(1, description.height / part);
    description.depthBits = 0;
    description.samples = description.levels = 1;
    return description;
}

// What is bright, blurred over ever wider areas.
Asset<RenderTarget> bloomOf(const Asset<RenderTarget>& picture, const Bloom& bloom) {
    const Asset<Material>& material = postMaterial();
    material->set("_BloomFilter", Vector4{toLinear(bloom.threshold.value), bloom.softKnee.value, bloom.clamp.value,
                                          clamp(bloom.scatter.value, 0, 1)});
    std::vector<Asset<RenderTarget>> levels;
    for (int part = 2; part <= 64 && picture->height() / part > 2; part *= 2) {
        levels.push_back(RenderTarget::temporary(sized(*picture, part)));
        draw(levels.size() == 1 ? picture : levels[levels.size() - 2], levels.back(),
             levels.size() == 1 ? bright : blur);
    }
    for (std::size_t i = levels.size(); i-- > 1;) {
        const auto wider = RenderTarget::temporary(levels[i - 1]->description());
        material->set("_BloomTex", Asset<Texture>(levels[i]));
        draw(levels[i - 1], wider, spread);
        RenderTarget::giveBack(levels[i]);
        RenderTarget::giveBack(std::exchange(levels[i - 1], wider));
    }
    return levels.empty() ? nullptr : levels[0];
}

} // namespace

Ref<PostVolume> PostVolume::global() { return volumes.empty() ? nullptr : volumes.front(); }
void PostVolume::turnedOn() { volumes.push_back(this); }
void PostVolume::turnedOff() { std::erase(volumes, this); }

namespace {

// Those that would change the picture.
struct Wanted {
    const Tonemapping* tones = nullptr;
    const ColorAdjustments* colors = nullptr;
    const Bloom* bloom = nullptr;
    const Vignette* vignette = nullptr;

    Wanted() {
        const auto volume = PostVolume::global();
        if (!volume) return;
        tones = volume->active<Tonemapping>();
        colors = volume->active<ColorAdjustments>();
        bloom = volume->active<Bloom>();
        vignette = volume->active<Vignette>();
        if (tones && tones->mode.value == TonemappingMode::none) tones = nullptr;
        if (bloom && bloom->intensity.value <= 0) bloom = nullptr;
        if (vignette && vignette->intensity.value <= 0) vignette = nullptr;
    }
    explicit operator bool() const { return tones || colors || bloom || vignette; }
};

} // namespace

bool hasEffects() { return bool(Wanted()); }

void drawEffects(const Asset<RenderTarget>& picture) {
    const Wanted wanted;
    if (!wanted) return; // switched off since the camera began
    const auto& [tones, colors, bloom, vignette] = wanted;
    const Asset<Material>& material = postMaterial();
    const Asset<RenderTarget> glow = bloom ? bloomOf(picture, *bloom) : nullptr;
    material->setKeyword("_BLOOM", bool(glow));
    material->setKeyword("_ACES", tones && tones->mode.value == TonemappingMode::ACES);
    material->set("_BloomTex", Asset<Texture>(glow));
    if (glow) material->set("_BloomTint", linear(bloom->tint.value, bloom->intensity.value));
    static const ColorAdjustments plain;
    const ColorAdjustments& c = colors ? *colors : plain;
    material->set("_ColorFilter", linear(c.colorFilter.value, std::exp2(c.postExposure.value)));
    material->set("_Adjust",
                  Vector4{1 + c.contrast.value / 100, 1 + c.saturation.value / 100, c.hueShift.value * degree, 0});
    Vector4 rim;
    if (vignette) rim = linear(vignette->color.value);
    rim.w = vignette ? vignette->intensity.value : 0;
    material->set("_VignetteColor", rim);

    const auto before = RenderTarget::temporary(sized(*picture, 1));
    CommandList list;
    list.blit(picture, before);
    list.execute();
    draw(before, picture, grade);
    RenderTarget::giveBack(before);
    if (glow) RenderTarget::giveBack(glow);
}

void copySmoothed(const Asset<RenderTarget>& from, const Asset<RenderTarget>& to, const TextureRegion& part) {
    setTexel(*from);
    CommandList list;
    list.blit(from, to, postMaterial(), smooth, part);
    list.execute();
}

} // namespace stage
