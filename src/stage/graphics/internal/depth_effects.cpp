// Effects that ask how far away things are.
#include "stage/graphics/environment.h"
#include "stage/graphics/internal/drawing.h"
#include "stage/graphics/internal/post_effects.h"
#include "stage/graphics/light.h"
#include "stage/scene/scene_object.h"

namespace stage {
namespace {

// Where the sun stands in the picture, and in z how much of its light comes towards the viewer.
Vector4 sunInPicture() {
    // Without a sun, or with it behind the viewer, everything is zero. Callers look at z: at 0 the
    // light shafts are not drawn at all.
    const auto sun = environment().activeSun();
    if (!sun) return {};
    const ViewConstants& look = Drawing::instance().view();
    const Vector3 way = sun->object()->forward() * -1;
    // With 0 as the fourth number the view's translation drops out, so only the direction counts,
    // as for something infinitely far away.
    const Vector4 at = look.projection * look.view * Vector4{way.x, way.y, way.z, 0};
    if (at.w <= 0) return {}; // behind the viewer
    // From -1 to 1 in clip space to 0 to 1 in the picture: 0.5 becomes 0.75.
    const Vector2 spot{at.x / at.w / 2 + 0.5f, at.y / at.w / 2 + 0.5f};
    // The distance to the nearest point of the picture, 0 inside of it. At x = 1.2 and a y inside
    // it is 0.2, which leaves 1 - 0.3 = 0.7 of the light; from two thirds on nothing is left.
    const float outside = length(spot - Vector2{clamp(spot.x, 0, 1), clamp(spot.y, 0, 1)});
    return {spot.x, spot.y, clamp(1 - outside * 1.5f, 0, 1), 0};
}

Vector4 linear(const Color& color, float factor) {
    // The factor comes after the conversion, so that it scales light and not the curved values of
    // the colour.
    const Color light = toLinear(color) * factor;
    return {light.r, light.g, light.b, 1};
}

} // namespace

bool shows(const LightShaft& shaft) { return shaft.BloomScale.value > 0 || shaft.OcclusionMaskDarkness.value < 1; }
void draw(const LightShaft& shaft, const Asset<RenderTarget>& picture) {
    const Vector4 sun = sunInPicture();
    if (sun.z <= 0) return;
    const Asset<Material>& material = postMaterial("LightShaft");
    material->set("_Sun", sun);
    material->set("_Threshold", shaft.BloomThreshold.value);
    material->set("_DepthRange", shaft.OcclusionDepthRange.value);
    material->set("_Radius", shaft.BloomRadius.value);
    material->set("_Darkness", shaft.OcclusionMaskDarkness.value);
    material->set("_Tint", linear(shaft.BloomTint.value, shaft.BloomScale.value));

    const int times = clamp(shaft.Resolution.value, 1, 16);
    // Both take the same description, because the rounds below swap them.
    Scratch light(smaller(*picture, times, GraphicsFormat::RGBA16Float)), drawn(light->description());
    drawPass(material, "open", picture, light);
    // Each round draws what the last one drew, so the streaks become long and smooth.
    float length = 0.15f;
    // The end is included: a count of 1 gives two rounds, 2 gives three, with lengths of 0.15,
    // 0.33 and 0.726. After each swap `light` holds the newest picture.
    for (int round = 0; round <= clamp(shaft.BlurCount.value, 1, 2); ++round, length *= 2.2f) {
        material->set("_Length", length);
        drawPass(material, "draw", light, drawn);
        std::swap(light, drawn);
    }
    material->set("_ShaftsTex", Asset<Texture>(light));
    drawPass(material, "add", picture, picture);
}

bool shows(const DepthOfField& focus) {
    if (focus.mode.value == DepthOfFieldMode::gaussian) return focus.gaussianMaxRadius.value > 0;
    // Drawing divides by the aperture, so zero has to be turned away here.
    return focus.mode.value == DepthOfFieldMode::bokeh && focus.focalLength.value > 0 && focus.aperture.value > 0;
}
void draw(const DepthOfField& focus, const Asset<RenderTarget>& picture) {
    const Asset<Material>& material = postMaterial("Focus");
    const bool bokeh = focus.mode.value == DepthOfFieldMode::bokeh;
    const bool fine = focus.highQualitySampling.value;
    constexpr float largest = 0.025f; // parts of the picture's height
    material->set("_Bokeh", bokeh);
    if (bokeh) {
        // A lens in front of a film 24 mm high.
        const float length = focus.focalLength.value / 1000, away = std::max(focus.focusDistance.value, 0.1f);
        // How wide a point at infinity is blurred, in parts of the film's height. 50 mm at
        // aperture 2, focused at 10 m: 0.0025 / 2 / 9.95 / 0.024 is about 0.0052, which is 0.21 of
        // the largest. The lower limit keeps a focus nearer than the focal length from dividing by
        // zero or less.
        const float growth = length * length / focus.aperture.value / std::max(away - length, 1e-3f) / 0.024f;
        material->set("_Distance", away);
        material->set("_Growth", growth / largest);
        material->set("_Largest", largest);
        material->set("_Blades", focus.bladeCount.value);
        material->set("_Curvature", clamp(focus.bladeCurvature.value, 0, 1));
        material->set("_Rotation", focus.bladeRotation.value * degree);
    } else {
        material->set("_Start", focus.gaussianStart.value);
        material->set("_End", focus.gaussianEnd.value);
        // A radius of 1 becomes 0.016; from about 1.56 on the limit of 0.025 holds.
        material->set("_Largest", std::min(focus.gaussianMaxRadius.value * 0.016f, largest));
        material->set("_Blades", 0);
    }
    material->set("_Samples", fine || bokeh ? 40 : 20);

    const Scratch measured(smaller(*picture, 2, GraphicsFormat::RGBA16Float)), spread(measured->description());
    drawPass(material, "measure", picture, measured);
    drawPass(material, "spread", measured, spread);
    material->set("_BlurredTex", Asset<Texture>(spread));
    drawPass(material, "join", picture, picture);
}

Scratch occlusionOf(const AmbientOcclusion& effect, const RenderTarget& depth) {
    constexpr int samples[] = {6, 10, 16};
    const Asset<Material>& material = postMaterial("Occlusion");
    material->set("_Radius", clamp(effect.radius.value, 0.01f, 100));
    material->set("_FallOff", effect.fallOff.value);
    material->set("_Thickness", effect.thickness.value);
    material->set("_Intensity", effect.intensity.value);
    material->set("_DirectIntensity", clamp(effect.directIntensity.value, 0, 1));
    // Quality outside of 0 to 2 takes the nearest entry.
    material->set("_Samples", samples[clamp(effect.quality.value, 0, 2)]);
    RenderTargetDescription size = smaller(depth, 2, GraphicsFormat::RGBA16Float);
    size.space = ColorSpace::linear;
    const Scratch found(size);
    Scratch soft(size);
    drawPass(material, "find", {}, found);
    drawPass(material, "soften", found, soft);
    return soft;
}

} // namespace stage
