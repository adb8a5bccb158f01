// What lies between the viewer and the picture.
#include "stage/graphics/blur.h"
#include "stage/graphics/internal/post_effects.h"

namespace stage {
namespace {

// The passes below share this material and even names such as _Radius and _Speed. A value stays
// until it is overwritten, so each draw sets its own just before its pass.
const Asset<Material>& material() { return postMaterial("Screen"); }

} // namespace

bool shows(const Blur& blur) { return blur.intensity.value > 0; }
void draw(const Blur& effect, const Asset<RenderTarget>& picture) { blur(picture, picture, effect.intensity.value); }

// The radius may have either sign, so only exactly zero turns the effect off.
bool shows(const RadiaBlur& blur) { return blur.radius.value != 0 && blur.sample.value > 1; }
void draw(const RadiaBlur& blur, const Asset<RenderTarget>& picture) {
    const Vector2 center = blur.center.value;
    material()->set("_Radius", blur.radius.value);
    // Limits the cost for each pixel: 100 samples become 32. At least 2 arrive here if shows() was
    // asked first.
    material()->set("_Samples", std::min(blur.sample.value, 32));
    material()->set("_Center", Vector4{center.x, center.y, 0, 0});
    drawPass(material(), "rush", picture, picture);
}

bool shows(const Ice& ice) { return ice.radius.value > 0; }
void draw(const Ice& ice, const Asset<RenderTarget>& picture) {
    material()->set("_Radius", ice.radius.value);
    material()->set("_Distortion", ice.distortIntensity.value);
    material()->set("_OverTex", ice.iceTexture.value);
    drawPass(material(), "frost", picture, picture);
}

// Distortion and tint have radii of their own, and either is enough. With a radius of 0, a tint
// radius of 0.5 at strength 1 still draws.
bool shows(const Water& water) {
    return (water.radius.value > 0 && water.distortIntensity.value != 0) ||
           (water.waterColorRadius.value > 0 && water.waterColorIntensity.value > 0);
}
void draw(const Water& water, const Asset<RenderTarget>& picture) {
    material()->set("_Radius", water.radius.value);
    material()->set("_Distortion", water.distortIntensity.value);
    material()->set("_Speed", water.waterSpeed.value);
    material()->set("_Tint", water.waterColor.value);
    material()->set("_TintRadius", water.waterColorRadius.value);
    material()->set("_TintStrength", water.waterColorIntensity.value);
    material()->set("_OverTex", water.waterTexture.value);
    drawPass(material(), "water", picture, picture);
}

// Speed and block sizes change nothing by themselves; something has to be shifted or split.
bool shows(const Glitch& glitch) {
    return glitch.fade.value > 0 && (glitch.offset.value != 0 || glitch.rgbSplit_Intensity.value != 0);
}
void draw(const Glitch& glitch, const Asset<RenderTarget>& picture) {
    // Turns the size of a block into how often it repeats: 0.25 gives 4. The lower limit prevents
    // a division by zero, so 0 and negative sizes give 100.
    const auto often = [](float part) { return 1 / std::max(part, 0.01f); };
    material()->set("_Speed", glitch.speed.value);
    material()->set("_Offset", glitch.offset.value);
    material()->set("_Fade", clamp(glitch.fade.value, 0, 1));
    material()->set("_Split", glitch.rgbSplit_Intensity.value);
    // The first layer lies in x and y, the second in z and w.
    material()->set("_Blocks", Vector4{often(glitch.blockLayer1_U.value), often(glitch.blockLayer1_V.value),
                                       often(glitch.blockLayer2_U.value), often(glitch.blockLayer2_V.value)});
    material()->set("_Calm", Vector4{glitch.blockLayer1_Intensity.value, glitch.blockLayer2_Intensity.value, 0, 0});
    drawPass(material(), "glitch", picture, picture);
}

} // namespace stage
