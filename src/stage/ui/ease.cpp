/*
 * Turns a share of the time into a share of the way. One formula for each family gives the way in;
 * the way out mirrors it, and the third form joins both at half time. A change to one formula
 * therefore alters three curves.
 */
#include "stage/ui/ease.h"
#include "stage/core/maths.h"

namespace stage {
namespace {

// Each way in; the ways out are their mirror images.
float bounce(float t) {
    // From the last arc to the first, in steps of the whole time.
    constexpr float unit = 2.75f;
    constexpr float middles[] = {0, 1.5f, 2.25f, 2.625f}, ends[] = {1, 2, 2.5f, unit};
    const float at = (1 - t) * unit;
    int arc = 0;
    while (arc < 3 && at >= ends[arc]) ++arc;
    // At t = 0.5, at is 1.375 and falls into the second arc: 0.25 - 0.125 * 0.125 gives about
    // 0.234.
    if (arc == 0) return 1 - at * at;
    const float half = ends[arc] - middles[arc];
    return half * half - (at - middles[arc]) * (at - middles[arc]);
}

float in(int family, float t) {
    switch (family) {
    case 0:
    case 1:
    case 2:
    case 3:
        return std::pow(t, float(family + 2));
    case 4:
        return 1 - std::cos(t * pi / 2);
    case 5:
        // The power alone would start at about 0.001, not at 0.
        return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case 6:
        return 1 - std::sqrt(std::max(0.0f, 1 - t * t));
    case 7:
        return bounce(t);
    case 8:
        return t * t * (2.70158f * t - 1.70158f);
    default:
        return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * pi / 0.3f);
    }
}

} // namespace

float eased(Ease ease, float time) {
    const float t = clamp(time, 0, 1);
    const int number = int(ease) - int(Ease::inQuad);
    if (ease == Ease::immediate) return 1;
    if (ease == Ease::spring) {
        const float swing = std::sin(t * pi * (0.2f + 2.5f * t * t * t)) * std::pow(1 - t, 2.2f) + t;
        return swing * (1 + 1.2f * (1 - t));
    }
    if (number < 0 || ease > Ease::inOutElastic) return t;
    // The enum has to keep its groups of three: inOutCubic is number 5, so family 1 and remainder
    // 2.
    const int family = number / 3;
    const auto out = [&](float part) { return 1 - in(family, 1 - part); };
    if (number % 3 == 0) return in(family, t);
    if (number % 3 == 1) return out(t);
    return t < 0.5f ? in(family, 2 * t) / 2 : (1 + out(2 * t - 1)) / 2;
}

} // namespace stage
