#include "stage/effects/ranges.h"

namespace stage {

float MinMaxCurve::between(float time, float pick) const {
    if (mode == Mode::twoCurves) return lerp(curveMin.at(time), curveMax.at(time), pick) * multiplier;
    return lerp(constantMin, constantMax, pick);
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
