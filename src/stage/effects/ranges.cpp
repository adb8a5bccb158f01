#include "stage/effects/ranges.h"

namespace stage {

float MinMaxCurve::varying(float time, float pick) const {
    switch (mode) {
    case Mode::constant:
        return constantMax;
    case Mode::curve:
        return curveMax.at(time) * multiplier;
    case Mode::twoCurves:
        return lerp(curveMin.at(time), curveMax.at(time), pick) * multiplier;
    case Mode::twoConstants:
        return lerp(constantMin, constantMax, pick);
    }
    return 0;
}

Color MinMaxGradient::at(float time, float pick) const {
    switch (mode) {
    case Mode::color:
        return colorMax;
    case Mode::gradient:
        return gradientMax.at(time);
    case Mode::twoColors:
        return lerp(colorMin, colorMax, pick);
    case Mode::twoGradients:
        return lerp(gradientMin.at(time), gradientMax.at(time), pick);
    case Mode::randomColor:
        return gradientMax.at(pick);
    }
    return Color::white;
}

} // namespace stage
