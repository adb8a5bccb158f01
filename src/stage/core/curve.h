// Values and colours that change over time. They remember where they were read last: one thread at a time may ask.
#pragma once
#include "stage/core/maths.h"
#include <vector>

namespace stage {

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
    Curve(const std::vector<CurveKey>& keys) {
        for (const CurveKey& key : keys) add(key);
    }

    // Keys are kept in the order of time, those of the same time as they were added: the value jumps there. A key whose
    // time is no number is left out.
    void add(const CurveKey& key);
    const std::vector<CurveKey>& keys() const { return m_keys; }
    // 0 without keys.
    float at(float time) const { return m_last.has(time) ? m_last.at(time) : find(time); }

private:
    // Between two neighbouring keys. Most who ask go on where they have asked last.
    struct Stretch {
        float from = infinity, to = -infinity, scale = 0;
        float a = 0, b = 0, c = 0, d = 0; // a + bt + ct² + dt³, with t from 0 to 1

        bool has(float time) const { return time >= from && time < to; }
        float at(float time) const {
            const float t = (time - from) * scale;
            return a + t * (b + t * (c + t * d));
        }
    };
    float find(float time) const;

    std::vector<CurveKey> m_keys;
    mutable Stretch m_last;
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
    Color at(float time) const { return m_last.has(time) ? m_last.at(time) : find(time); }

private:
    // Over which all changes evenly. Most who ask go on where they have asked last.
    struct Stretch {
        float from = infinity, to = -infinity;
        float start = 0; // within it, where the colour is `color`
        Color color, slope;

        bool has(float time) const { return time >= from && time < to; }
        Color at(float time) const { return color + slope * (time - start); }
    };
    Color find(float time) const;

    Mode m_mode = Mode::blend;
    std::vector<ColorKey> m_colors;
    std::vector<AlphaKey> m_alphas;
    mutable Stretch m_last;
};

} // namespace stage
