#include "stage/core/curve.h"
#include <algorithm>

namespace stage {

namespace {

// The first key later than `time`.
template <class Keys> auto after(const Keys& keys, float time) {
    constexpr std::size_t few = 8; // for which halving costs more than it saves
    auto next = keys.begin();
    if (keys.size() > few)
        return std::upper_bound(next, keys.end(), time, [](float t, const auto& key) { return t < key.time; });
    while (next != keys.end() && !(time < next->time)) ++next;
    return next;
}

template <class Key> std::vector<Key> sorted(std::vector<Key> keys) {
    std::erase_if(keys, [](const Key& key) { return std::isnan(key.time); });
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    return keys;
}

float bezier(float a, float b, float c, float d, float s) {
    const float r = 1 - s;
    return r * r * r * a + 3 * r * r * s * b + 3 * r * s * s * c + s * s * s * d;
}

float between(const CurveKey& a, const CurveKey& b, float time) {
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
    const float span = b.time - a.time, t = (time - a.time) / span;
    const bool outWeighted = a.weightedMode == WeightedMode::out || a.weightedMode == WeightedMode::both;
    const bool inWeighted = b.weightedMode == WeightedMode::in || b.weightedMode == WeightedMode::both;
    const float out = outWeighted ? clamp(a.outWeight, 0, 1) : 1 / 3.0f;
    const float in = inWeighted ? clamp(b.inWeight, 0, 1) : 1 / 3.0f;
    float s = t;
    if (outWeighted || inWeighted) {
        // Time does not run evenly along a weighted stretch, but it never runs back.
        float low = 0, high = 1;
        for (int step = 0; step < 24; ++step) {
            s = (low + high) / 2;
            (bezier(0, out, 1 - in, 1, s) < t ? low : high) = s;
        }
    }
    return bezier(a.value, a.value + a.outTangent * out * span, b.value - b.inTangent * in * span, b.value, s);
}

// How far `time` is on the way between two neighbouring keys, the same key twice outside them.
template <class Key> struct Place {
    const Key& before;
    const Key& next;
    float factor;
};
template <class Key> Place<Key> find(const std::vector<Key>& keys, float time, Gradient::Mode mode) {
    // A fixed key counts up to and with its own time.
    const bool fixed = mode == Gradient::Mode::fixed;
    const auto next =
        fixed ? std::lower_bound(keys.begin(), keys.end(), time, [](const Key& key, float t) { return key.time < t; })
              : after(keys, time);
    if (next == keys.end()) return {keys.back(), keys.back(), 1};
    if (fixed || next == keys.begin()) return {*next, *next, 1};
    return {next[-1], *next, (time - next[-1].time) / (next->time - next[-1].time)};
}

} // namespace

void Curve::add(const CurveKey& key) {
    if (!std::isnan(key.time)) m_keys.insert(after(m_keys, key.time), key);
}

float Curve::at(float time) const {
    if (m_keys.empty()) return 0;
    const CurveKey &first = m_keys.front(), &last = m_keys.back();
    if (loops && last.time > first.time) time = first.time + repeat(time - first.time, last.time - first.time);
    if (!(time >= first.time)) return first.value;
    if (time >= last.time) return last.value;
    const auto next = after(m_keys, time);
    return between(next[-1], *next, time);
}

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas, Mode mode)
    : mode(mode)
    , m_colors(sorted(std::move(colors)))
    , m_alphas(sorted(std::move(alphas))) {}

Color Gradient::at(float time) const {
    Color result = Color::white;
    if (!m_colors.empty()) {
        const auto [before, next, factor] = find(m_colors, time, mode);
        result = lerp(before.color, next.color, factor);
        result.a = 1;
    }
    if (!m_alphas.empty()) {
        const auto [before, next, factor] = find(m_alphas, time, mode);
        result.a = lerp(before.alpha, next.alpha, factor);
    }
    return result;
}

} // namespace stage
