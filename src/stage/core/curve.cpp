/*
 * Works out the value of curves and gradients at a given time. The constructors sort the keys and
 * turn the time between them into stretches with ready-made coefficients, so a reading is a search
 * and a short formula. Weighted curve stretches have no such formula and are solved by halving at
 * each reading. The stretches are made only in the constructors, and keys can be read but not
 * changed from outside, so the two stay in step. The stretchAt methods serve readEach, which keeps
 * using one stretch for as long as the times lie in it.
 */
#include "stage/core/curve.h"
#include <algorithm>

namespace stage {

namespace {

// The first key later than `time`.
template <class Keys> auto after(const Keys& keys, float time) {
    // Both ways of searching give the same answer, also for a time that is no number: the end.
    constexpr std::size_t few = 8; // for which halving costs more than it saves
    auto next = keys.begin();
    if (keys.size() > few)
        return std::upper_bound(next, keys.end(), time, [](float t, const auto& key) { return t < key.time; });
    while (next != keys.end() && !(time < next->time)) ++next;
    return next;
}

template <class Key> std::vector<Key> sorted(std::vector<Key> keys) {
    // A NaN compares false with everything, which would break both the sort and the later
    // searches.
    std::erase_if(keys, [](const Key& key) { return std::isnan(key.time); });
    std::stable_sort(keys.begin(), keys.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
    return keys;
}

float bezier(float a, float b, float c, float d, float s) {
    const float r = 1 - s;
    return r * r * r * a + 3 * r * r * s * b + 3 * r * s * s * c + s * s * s * d;
}

bool outWeighted(const CurveKey& key) {
    return key.weightedMode == WeightedMode::out || key.weightedMode == WeightedMode::both;
}
bool inWeighted(const CurveKey& key) {
    return key.weightedMode == WeightedMode::in || key.weightedMode == WeightedMode::both;
}

// Time does not run evenly along such a stretch, but it never runs back.
float betweenWeighted(const CurveKey& a, const CurveKey& b, float time) {
    // The span is above 0, since the caller picks keys with a.time <= time < b.time.
    const float span = b.time - a.time, t = (time - a.time) / span;
    const float out = outWeighted(a) ? clamp(a.outWeight, 0, 1) : 1 / 3.0f;
    const float in = inWeighted(b) ? clamp(b.inWeight, 0, 1) : 1 / 3.0f;
    // The curve is a Bézier in time and in value, both driven by `s`. Weights within 0 and 1 keep
    // time rising with `s`, so halving finds the `s` that belongs to `t`; 24 steps narrow it to
    // about the precision of a float. With both weights a third, time would equal `s`.
    float s = t, low = 0, high = 1;
    for (int step = 0; step < 24; ++step) {
        s = (low + high) / 2;
        (bezier(0, out, 1 - in, 1, s) < t ? low : high) = s;
    }
    return bezier(a.value, a.value + a.outTangent * out * span, b.value - b.inTangent * in * span, b.value, s);
}

} // namespace

Curve::Curve(std::vector<CurveKey> keys) : m_keys(sorted(std::move(keys))) {
    for (std::size_t i = 1; i < m_keys.size(); ++i) {
        const CurveKey &from = m_keys[i - 1], &to = m_keys[i];
        const float span = to.time - from.time;
        // Two keys at the same time give a span of 0 and an infinite scale. Such a stretch is not
        // read: `has` is false for it, and `at` goes by the last key at that time.
        Stretch& stretch = m_stretches.emplace_back(Stretch{from.time, to.time, 1 / span, from.value});
        // The other coefficients stay 0, so the formula gives the earlier key's value throughout.
        if (std::isinf(from.outTangent) || std::isinf(to.inTangent)) continue; // held
        // Tangents are slopes per second; times the span they become slopes over t from 0 to 1.
        // From value 0 to 4 with flat tangents, c is 12 and d is -8, which gives 3 - 1 = 2
        // halfway.
        const float out = from.outTangent * span, in = to.inTangent * span, rise = to.value - from.value;
        stretch.b = out;
        stretch.c = 3 * rise - 2 * out - in;
        stretch.d = out + in - 2 * rise;
        stretch.weighted = outWeighted(from) || inWeighted(to);
    }
}

const Curve::Stretch& Curve::stretchAt(float time) const {
    // Its time and end are both 0, so `has` is false for it and readEach turns to `at`.
    static const Stretch none;
    const auto next = after(m_stretches, time);
    return next == m_stretches.begin() ? none : next[-1];
}

float Curve::at(float time) const {
    if (m_keys.empty()) return 0;
    const CurveKey &first = m_keys.front(), &last = m_keys.back();
    // With keys from 1 to 3, time 6 is read as time 2. Keys that all share one time leave no
    // length to repeat.
    if (loops && last.time > first.time) time = first.time + repeat(time - first.time, last.time - first.time);
    // Written as a negation so that a NaN gets the first value too.
    if (!(time >= first.time)) return first.value;
    if (time >= last.time) return last.value;
    // Here first.time <= time < last.time, so there is a key on either side. Stretch i runs from
    // key i to key i + 1.
    const auto next = after(m_keys, time);
    const Stretch& stretch = m_stretches[std::size_t(next - m_keys.begin()) - 1];
    return stretch.weighted ? betweenWeighted(next[-1], *next, time) : stretch.at(time);
}

// Gradients

Gradient::Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas, Mode mode)
    : m_mode(mode)
    , m_colors(sorted(std::move(colors)))
    , m_alphas(sorted(std::move(alphas))) {
    // Each stretch begins where the last one ended, until one has no end. Colour keys at 0 and 1
    // with an alpha key at 0.5 give four, which meet at 0, 0.5 and 1.
    m_stretches = {stretchFrom(-infinity)};
    while (m_stretches.back().to < infinity) m_stretches.push_back(stretchFrom(m_stretches.back().to));
}

// The one that begins there.
Gradient::Stretch Gradient::stretchFrom(float time) const {
    const bool fixed = m_mode == Mode::fixed;
    Stretch found{.from = time};
    // The keys before and after `time`, the same one twice outside them. The stretch ends where they change.
    const auto around = [&]<class Key>(const std::vector<Key>& keys) -> std::pair<const Key&, const Key&> {
        static const Key white;
        if (keys.empty()) return {white, white};
        // A fixed key counts up to and with its own time.
        const auto end = [&](const Key& key) { return fixed ? std::nextafter(key.time, infinity) : key.time; };
        const auto next = std::ranges::partition_point(keys, [&](const Key& key) { return time >= end(key); });
        if (next == keys.end()) return {keys.back(), keys.back()};
        // Runs for the colours and then for the alphas, so the stretch ends at whichever changes
        // first.
        found.to = std::min(found.to, end(*next));
        return {fixed || next == keys.begin() ? *next : next[-1], *next};
    };
    const auto& [color, nextColor] = around(m_colors);
    const auto& [alpha, nextAlpha] = around(m_alphas);
    // The same key twice means a constant value; its time difference of 0 must not be divided by.
    const auto rate = [](const auto& from, const auto& to) { return &from == &to ? 0 : 1 / (to.time - from.time); };

    // The first stretch begins at minus infinity, which cannot be used in sums. Its slope is 0, so
    // any finite start will do.
    found.start = std::isfinite(time) ? time : 0;
    found.slope = (nextColor.color - color.color) * rate(color, nextColor);
    found.color = color.color + found.slope * (found.start - color.time);
    // Must follow the colour lines, which also write an alpha, taken from the colour keys.
    found.slope.a = (nextAlpha.alpha - alpha.alpha) * rate(alpha, nextAlpha);
    found.color.a = alpha.alpha + found.slope.a * (found.start - alpha.time);
    return found;
}

const Gradient::Stretch& Gradient::stretchAt(float time) const {
    // The last stretch has no end and fails the test, so there is one to return for every time,
    // and a NaN gets the first.
    return *std::ranges::partition_point(m_stretches,
                                         [=](const Stretch& s) { return s.to < infinity && time >= s.to; });
}

Color Gradient::at(float time) const {
    const Stretch& stretch = stretchAt(time);
    // An infinite time multiplied by a slope of 0 would give NaN. The outer stretches are
    // constant, so their stored colour is the answer.
    return std::isfinite(time) ? stretch.at(time) : stretch.color;
}

} // namespace stage
