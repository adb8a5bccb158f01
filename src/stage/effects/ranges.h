// Numbers and colours of which every particle takes its own share.
#pragma once
#include "stage/core/curve.h"

namespace stage {

// A number between a lower and an upper one, each constant or a curve over time.
struct MinMaxCurve {
    enum class Mode { constant, curve, twoCurves, twoConstants };

    Mode mode = Mode::constant;
    // A single constant or curve is the upper one.
    float constantMin = 0, constantMax = 0;
    Curve curveMin, curveMax;
    // Of the curves' values.
    float multiplier = 1;

    MinMaxCurve() = default;
    MinMaxCurve(float constant) : constantMax(constant) {}
    MinMaxCurve(float min, float max) : mode(Mode::twoConstants), constantMin(min), constantMax(max) {}
    MinMaxCurve(float multiplier, Curve curve)
        : mode(Mode::curve)
        , curveMax(std::move(curve))
        , multiplier(multiplier) {}
    MinMaxCurve(float multiplier, Curve min, Curve max)
        : mode(Mode::twoCurves)
        , curveMin(std::move(min))
        , curveMax(std::move(max))
        , multiplier(multiplier) {}

    // `pick` chooses between the lower (0) and the upper (1). It may be something that becomes a number when needed.
    template <class Pick = float> float at(float time, Pick pick = 1) const {
        if (mode == Mode::constant) return constantMax;
        return mode == Mode::curve ? curveMax.at(time) * multiplier : between(time, pick);
    }
    bool isZero() const { return mode == Mode::constant && constantMax == 0; }
    // How far from 0 it gets, as far as its keys say.
    float farthest() const;
    // For many: `action` gets the number of each time and the value then, `pick` the number only.
    void each(std::span<const float> times, auto pick, auto action) const {
        if (mode == Mode::curve)
            return readEach(curveMax, times, [&](std::size_t i, float value) { action(i, value * multiplier); });
        for (std::size_t i = 0; i < times.size(); ++i) action(i, at(times[i], pick(i)));
    }

private:
    float between(float time, float pick) const;
};

// A colour between two, each constant or a gradient over time.
struct MinMaxGradient {
    enum class Mode { color, gradient, twoColors, twoGradients, randomColor };

    Mode mode = Mode::color;
    // A single colour or gradient is the upper one.
    Color colorMin, colorMax = Color::white;
    Gradient gradientMin, gradientMax;

    MinMaxGradient() = default;
    MinMaxGradient(const Color& color) : colorMax(color) {}
    MinMaxGradient(const Color& min, const Color& max) : mode(Mode::twoColors), colorMin(min), colorMax(max) {}
    MinMaxGradient(Gradient gradient) : mode(Mode::gradient), gradientMax(std::move(gradient)) {}
    MinMaxGradient(Gradient min, Gradient max)
        : mode(Mode::twoGradients)
        , gradientMin(std::move(min))
        , gradientMax(std::move(max)) {}

    // A random colour is the one that `pick` finds along the gradient, whatever the time.
    template <class Pick = float> Color at(float time, Pick pick = 1) const {
        if (mode == Mode::color) return colorMax;
        return mode == Mode::gradient ? gradientMax.at(time) : between(time, pick);
    }
    void each(std::span<const float> times, auto pick, auto action) const {
        if (mode == Mode::gradient) return readEach(gradientMax, times, action);
        for (std::size_t i = 0; i < times.size(); ++i) action(i, at(times[i], pick(i)));
    }

private:
    Color between(float time, float pick) const;
};

} // namespace stage
