// Values and colours that change over time.
#pragma once
#include "stage/core/maths.h"
#include <span>
#include <vector>

namespace stage {

// Reads a curve or gradient at many times: `action` gets the number of each and the value then.
void readEach(const auto& values, std::span<const float> times, auto action) {
    for (std::size_t i = 0; i < times.size();) {
        const auto stretch = values.stretchAt(times[i]); // a copy: nothing that `action` writes can change it
        if (!stretch.has(times[i])) {
            action(i, values.at(times[i]));
            ++i;
        }
        for (; i < times.size() && stretch.has(times[i]); ++i) action(i, stretch.at(times[i]));
    }
}

enum class WeightedMode { none, in, out, both };

struct CurveKey {
    float time = 0, value = 0;
    // Slopes on the way to the key and away from it; an infinite one holds the earlier value up to the next key.
    float inTangent = 0, outTangent = 0;
    // How far a tangent reaches into its stretch, as a part of it. Counts only where the mode says so, else a third.
    WeightedMode weightedMode = WeightedMode::none;
    float inWeight = 0, outWeight = 0;
};

class Curve {
public:
    // Outside its keys a curve starts again instead of holding its first and last value.
    bool loops = false;

    Curve() = default;
    // Keys are kept in the order of time, those of the same time as they were given: the value jumps there. A key whose
    // time is no number is left out.
    Curve(std::vector<CurveKey> keys);

    const std::vector<CurveKey>& keys() const { return m_keys; }
    // 0 without keys.
    float at(float time) const;

private:
    friend void readEach(const auto& values, std::span<const float> times, auto action);

    // From one key to the next.
    struct Stretch {
        float time = 0, end = 0, scale = 0;
        float a = 0, b = 0, c = 0, d = 0; // a + bt + ct² + dt³, with t from 0 to 1
        bool weighted = false;            // follows no such formula

        bool has(float at) const { return at >= time && at < end && !weighted; }
        float at(float now) const {
            const float t = (now - time) * scale;
            return a + t * (b + t * (c + t * d));
        }
    };
    const Stretch& stretchAt(float time) const;

    std::vector<CurveKey> m_keys;
    std::vector<Stretch> m_stretches;
};

class Gradient {
public:
    struct ColorKey {
        Color color = Color::white;
        float time = 0;
    };
    struct AlphaKey {
        float alpha = 1;
        float time = 0;
    };
    // Fixed: each key's value holds from the key before up to its own time.
    enum class Mode { blend, fixed };

    // Opaque white.
    Gradient() = default;
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas, Mode mode = Mode::blend);

    const std::vector<ColorKey>& colors() const { return m_colors; }
    const std::vector<AlphaKey>& alphas() const { return m_alphas; }
    // The alpha of colour keys does not count.
    Color at(float time) const;

private:
    friend void readEach(const auto& values, std::span<const float> times, auto action);

    // Over which all changes evenly.
    struct Stretch {
        float from = -infinity, to = infinity;
        float start = 0; // within it, where the colour is `color`
        Color color = Color::white, slope = Color::clear;

        bool has(float time) const { return time >= from && time < to; }
        Color at(float time) const { return color + slope * (time - start); }
    };
    Stretch stretchFrom(float time) const;
    const Stretch& stretchAt(float time) const;

    Mode m_mode = Mode::blend;
    std::vector<ColorKey> m_colors;
    std::vector<AlphaKey> m_alphas;
    std::vector<Stretch> m_stretches{{}}; // for all times
};

} // namespace stage
