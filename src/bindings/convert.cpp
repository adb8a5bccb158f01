/*
 * Turns the engine's matrices, curves and gradients into those of the stage, copying keys one by
 * one out of the engine's arrays. The small helpers feed the two range conversions at the end,
 * where a mode number chooses between constants, one curve or gradient, and a pair.
 */
#include "bindings/convert.h"
#include "bindings/render/classes.h"
#include <bit>

namespace engine {
namespace {

stage::Color colorAt(const sColorGradient& colors, int index) {
    return {element(colors.colorsR, index), element(colors.colorsG, index), element(colors.colorsB, index)};
}

stage::Color constantColor(const sColorGradient& colors, const sAlphaGradient& alphas) {
    stage::Color color = colorAt(colors, 0);
    color.a = alphas.alpha;
    return color;
}

} // namespace

// Copies the bytes as they lie, so both types must have the same size and the same order of
// elements. A different size does not compile.
stage::Matrix4 convert(const sMatrix4x4& matrix) { return std::bit_cast<stage::Matrix4>(matrix); }
sMatrix4x4 convert(const stage::Matrix4& matrix) { return std::bit_cast<sMatrix4x4>(matrix); }

stage::Curve convert(const sCurve& curve) {
    std::vector<stage::CurveKey> keys;
    for (int i = 0; i < curve.keyframeSize(); ++i) {
        const sKeyframe key = curve.keyframeAt(i);
        keys.push_back({key.time, key.value, key.inTangent, key.outTangent});
    }
    return keys;
}

stage::Curve curveOf(int count, const float* times, const float* values, float divisor) {
    std::vector<stage::CurveKey> keys;
    // With divisor 4 a value of 2 becomes 0.5. A divisor of 0 never reaches the division.
    for (int i = 0; i < count; ++i)
        keys.push_back({element(times, i), divisor != 0 ? element(values, i) / divisor : 0});
    return keys;
}

stage::Gradient convert(const sColorGradient& colors, const sAlphaGradient& alphas) {
    std::vector<stage::Gradient::ColorKey> colorKeys;
    // Mode 0 is a constant: the same colour at 0 and at 1. Any other mode takes the keys from the
    // arrays.
    if (colors.mode)
        for (int i = 0; i < colors.colorCount; ++i) colorKeys.push_back({colorAt(colors, i), element(colors.times, i)});
    else
        colorKeys = {{colorAt(colors, 0), 0}, {colorAt(colors, 0), 1}};

    std::vector<stage::Gradient::AlphaKey> alphaKeys;
    if (alphas.mode)
        for (int i = 0; i < alphas.count; ++i)
            alphaKeys.push_back({element(alphas.alphas, i), element(alphas.times, i)});
    else
        alphaKeys = {{alphas.alpha, 0}, {alphas.alpha, 1}};
    return {std::move(colorKeys), std::move(alphaKeys)};
}

std::optional<stage::MinMaxGradient> convert(const sColorGradientVector2& range) {
    using stage::MinMaxGradient;
    const auto& [mode, colorMin, colorMax, alphaMin, alphaMax] = range;
    // Only the modes of the lower pair are read, and the order of the tests counts: alpha mode 1
    // gives a single gradient even if the colour mode is 2 or 3. A part with mode 0 is then
    // constant within that gradient.
    if (!colorMin.mode && !alphaMin.mode) return MinMaxGradient(constantColor(colorMin, alphaMin));
    if (colorMin.mode == 1 || alphaMin.mode == 1) return MinMaxGradient(convert(colorMin, alphaMin));
    if (colorMin.mode == 2) return MinMaxGradient(constantColor(colorMin, alphaMin), constantColor(colorMax, alphaMax));
    if (colorMin.mode == 3) return MinMaxGradient(convert(colorMin, alphaMin), convert(colorMax, alphaMax));
    return std::nullopt;
}

std::optional<stage::MinMaxCurve> convert(const sMinMaxCurveVector2& range) {
    using stage::MinMaxCurve;
    // Functions rather than values, so the arrays are read only in the modes that use them.
    const auto x = [&] { return curveOf(range.valueCountX, range.timesX, range.valuesX); };
    const auto y = [&] { return curveOf(range.valueCountY, range.timesY, range.valuesY); };
    switch (range.mode) {
    case 0:
        // Sorted, so a range given as 5 to 2 becomes 2 to 5.
        return MinMaxCurve(std::min(range.minX, range.maxX), std::max(range.minX, range.maxX));
    case 1:
    case 2:
        return MinMaxCurve(range.multiplyX, x());
    case 3:
        // A single constant; maxX is not read.
        return MinMaxCurve(range.minX);
    case 4:
        return MinMaxCurve(range.multiplyX, x(), y());
    }
    return std::nullopt;
}

} // namespace engine
