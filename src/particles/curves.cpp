/*
 * Turns the engine's curves, gradients and bursts into those of the stage library, holding no
 * state between calls. One family of overloads reads accessor objects and builds upwards, from
 * keys to curves or gradients and from those to the min-max forms. The other reads plain records
 * of counts and arrays. Its scalar curves go through FromsMinMaxCurve near the end, which the two-
 * and three-axis versions also call once per axis.
 */
#include "particles/curves.h"
#include "bindings/convert.h"
#include "particles/particle_manager.h"

namespace particles {

using engine::convert;
using stage::Curve;
using stage::Gradient;
using stage::MinMaxCurve;
using stage::MinMaxGradient;

namespace ParticleUtils {

stage::CurveKey convert(const engine::sParticleKeyframe& key) {
    return {key.time(),     key.value(),    key.inTangent(), key.outTangent(), stage::WeightedMode(key.weightedMode()),
            key.inWeight(), key.outWeight()};
}

Curve convert(const engine::sVorkoAnimationCurve& curve) {
    std::vector<stage::CurveKey> keys;
    for (int i = 0; i < curve.length(); ++i) keys.push_back(convert(curve.at(i)));
    return keys;
}

MinMaxCurve convert(const engine::sVorkoMinMaxCurve& curve) {
    using Mode = engine::eParticleCurveMode;
    switch (curve.mode()) {
    case Mode::constant:
        return curve.constant();
    case Mode::curve:
        // The multiplier travels beside the keys, which are copied unscaled.
        return {curve.curveMultiplier(), convert(curve.curve())};
    case Mode::twoCurves:
        return {curve.curveMultiplier(), convert(curve.curveMin()), convert(curve.curveMax())};
    case Mode::twoConstants:
        return {curve.constantMin(), curve.constantMax()};
    }
    return 1;
}

Gradient::ColorKey convert(const engine::sVorkoGradientColorKey& key) {
    // The overloads in this namespace hide the engine::convert brought in above from ordinary
    // lookup, hence the full name.
    return {engine::convert(key.color()), key.time()};
}
Gradient::AlphaKey convert(const engine::sVorkoGradientAlphaKey& key) { return {key.alpha(), key.time()}; }

Gradient convert(const engine::sVorkoGradient& gradient) {
    std::vector<Gradient::ColorKey> colors;
    for (int i = 0; i < gradient.colorKeysLength(); ++i) colors.push_back(convert(gradient.getColorKeyAt(i)));
    std::vector<Gradient::AlphaKey> alphas;
    for (int i = 0; i < gradient.alphaKeysLength(); ++i) alphas.push_back(convert(gradient.getAlphaKeyAt(i)));
    return {std::move(colors), std::move(alphas), Gradient::Mode(gradient.mode())};
}

MinMaxGradient convert(const engine::sVorkoMinMaxGradient& gradient) {
    using Mode = engine::eParticleGradientMode;
    switch (gradient.mode()) {
    case Mode::color:
        return engine::convert(gradient.color());
    case Mode::twoColors:
        return {engine::convert(gradient.colorMin()), engine::convert(gradient.colorMax())};
    case Mode::twoGradients:
        return {convert(gradient.gradientMin()), convert(gradient.gradientMax())};
    case Mode::gradient:
    case Mode::randomColor: {
        MinMaxGradient result = convert(gradient.gradient());
        // A random colour has the same keys as a plain gradient, so it is converted as one and
        // only its mode is changed afterwards.
        if (gradient.mode() == Mode::randomColor) result.mode = MinMaxGradient::Mode::randomColor;
        return result;
    }
    }
    return {};
}

stage::ParticleBurst convert(const engine::sVorkoBurst& burst) {
    return {burst.time(), convert(burst.count()), burst.cycleCount(), burst.repeatInterval(), burst.probability()};
}

} // namespace ParticleUtils

namespace ExtensionMethods {

MinMaxCurve convert(const native::sMinMaxCurve& curve) {
    // With no values the mode is passed as 0, which selects the two constants: mode 1 with
    // valueCount 0, min 2 and max 5 gives 2 to 5.
    return ParticleManager::FromsMinMaxCurve(curve.multiplyY, curve.valueCount ? curve.mode : 0, curve.min, curve.max,
                                             curve.valueCount, curve.times, curve.values);
}

float widestOf(const native::sMinMaxCurve& widths) {
    // The result is at least 1, so the division in convertToAnimationCurve cannot be by zero. Min
    // 2, max 4 and multiplier 1 give 4; 0.2, 0.5 and 0 give 1.
    return std::max(std::max(widths.min, widths.max), std::max(widths.multiplyY, 1.f));
}

Curve convertToAnimationCurve(const native::sMinMaxCurve& widths) {
    if (widths.mode) return engine::curveOf(widths.valueCount, widths.times, widths.values, widths.multiplyY);
    // The constants are the two ends of a slope here, not a range, so they are not sorted. Min 4
    // and max 2 with multiplier 1 run from 1 down to 0.5.
    return Curve({{0, widths.min / widestOf(widths)}, {1, widths.max / widestOf(widths)}});
}

Gradient FromsColorAlphaGradient(const native::sColorGradient& colors) {
    return engine::convert(
        colors, {colors.mode, colors.colorCount, engine::element(colors.colorsA, 0), colors.colorsA, colors.times});
}

MinMaxGradient ConvertFromsColorAlphaGradient(const native::sColorGradient& colors,
                                              const native::sAlphaGradient& alphas) {
    const Gradient both = engine::convert(colors, alphas);
    // A mode without keys is no change. Then the gradient is sampled once at 0 and the result is a
    // single colour.
    const bool changes = (colors.mode && colors.colorCount) || (alphas.mode && alphas.count);
    return changes ? MinMaxGradient(both) : MinMaxGradient(both.at(0));
}

MinMaxGradient convert(const native::sColorGradient& colors) {
    return ConvertFromsColorAlphaGradient(colors, {0, 0, 1, nullptr, nullptr});
}
MinMaxGradient convert(const native::sAlphaGradient& alphas) {
    if (!alphas.mode || !alphas.count) return stage::Color{0, 0, 0, alphas.alpha};
    // The empty colour record only serves to call the conversion; just the alpha keys are taken
    // from its result.
    return Gradient({}, engine::convert(native::sColorGradient(), alphas).alphas());
}

} // namespace ExtensionMethods

MinMaxCurve ParticleManager::FromsMinMaxCurve(float multiplier, int mode, float min, float max, int count,
                                              const float* times, const float* values) {
    // The multiplier plays no part for constants. Min 5 and max 2 come out as 2 and 5.
    if (!mode) return {std::min(min, max), std::max(min, max)};
    // The result carries the multiplier in all modes but 0, while curveOf gets 1 in its place when
    // the mode is 2.
    return {multiplier, engine::curveOf(count, times, values, mode == 2 ? 1 : multiplier)};
}

std::array<MinMaxCurve, 2> ParticleManager::FromsMinMaxCurveVector2(const native::sMinMaxCurveVector2& c) {
    return {FromsMinMaxCurve(c.multiplyX, c.mode, c.minX, c.maxX, c.valueCountX, c.timesX, c.valuesX),
            FromsMinMaxCurve(c.multiplyY, c.mode, c.minY, c.maxY, c.valueCountY, c.timesY, c.valuesY)};
}

stage::MinMaxAxes ParticleManager::FromsMinMaxCurveVector3(const native::sMinMaxCurveVector3& c) {
    const auto [x, y] = FromsMinMaxCurveVector2(c);
    // Any value but 1 repeats x on all three axes, and the y just computed is dropped.
    if (c.isSeparated != 1) return {x, x, x};
    return {x, y, FromsMinMaxCurve(c.multiplyZ, c.mode, c.minZ, c.maxZ, c.valueCountZ, c.timesZ, c.valuesZ)};
}

// Works on its own copy, so the caller's curve stays in degrees. A constant of 90 becomes about
// 1.57.
MinMaxCurve ParticleManager::ChangeDataToPIValue(MinMaxCurve degrees) {
    constexpr float radians = 3.14f / 180; // games were tuned with it
    if (degrees.mode == MinMaxCurve::Mode::twoConstants) {
        degrees.constantMin *= radians;
        degrees.constantMax *= radians;
    } else {
        // Scaling the multiplier is enough for a curve; its keys must stay as they are, or the
        // factor would count twice.
        degrees.multiplier *= radians;
    }
    return degrees;
}

} // namespace particles
