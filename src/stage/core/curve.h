// Values and colours that change over time.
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
    float at(float time) const;

private:
    std::vector<CurveKey> m_keys;
};

class Gradient {
public:
    struct ColorKey {
        Color color;
        float time = 0;
    };
    struct AlphaKey {
        float alpha = 1;
        float time = 0;
    };
    // Fixed: each key's value holds from the key before up to its own time.
    enum class Mode { blend, fixed };

    Mode mode = Mode::blend;

    // Opaque white.
    Gradient() = default;
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas, Mode mode = Mode::blend);

    const std::vector<ColorKey>& colors() const { return m_colors; }
    const std::vector<AlphaKey>& alphas() const { return m_alphas; }
    // The alpha of colour keys does not count.
    Color at(float time) const;

private:
    std::vector<ColorKey> m_colors;
    std::vector<AlphaKey> m_alphas;
};

} // namespace stage
