/*
 * Works out the values that need a pick, and how far from 0 a number can get. `at` answers single
 * constants, curves, colours and gradients itself, so a pick becomes a number only here.
 */
#include "stage/effects/ranges.h"
#include <algorithm>

namespace stage {

float MinMaxCurve::between(float time, float pick) const {
    if (mode == Mode::twoCurves) return lerp(curveMin.at(time), curveMax.at(time), pick) * multiplier;
    return lerp(constantMin, constantMax, pick);
}

float MinMaxCurve::farthest() const {
    if (mode == Mode::constant) return std::abs(constantMax);
    if (mode == Mode::twoConstants) return std::max(std::abs(constantMin), std::abs(constantMax));
    float most = 0;
    for (const Curve* const curve : {&curveMin, &curveMax})
        for (const CurveKey& key : curve->keys()) most = std::max(most, std::abs(key.value));
    // Keys of -3 and 2 with a multiplier of -2 give 6.
    return most * std::abs(multiplier);
}

Color MinMaxGradient::between(float time, float pick) const {
    switch (mode) {
    case Mode::twoColors:
        return lerp(colorMin, colorMax, pick);
    case Mode::twoGradients:
        return lerp(gradientMin.at(time), gradientMax.at(time), pick);
    default: // random
        return gradientMax.at(pick);
    }
}

} // namespace stage
