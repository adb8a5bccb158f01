// How something goes from one value to another: evenly, gently, with a bounce.
#pragma once
#include <cstdint>

namespace stage {

enum class Ease : std::int32_t {
    immediate,
    linear,
    spring,
    inQuad,
    outQuad,
    inOutQuad,
    inCubic,
    outCubic,
    inOutCubic,
    inQuart,
    outQuart,
    inOutQuart,
    inQuint,
    outQuint,
    inOutQuint,
    inSine,
    outSine,
    inOutSine,
    inExpo,
    outExpo,
    inOutExpo,
    inCirc,
    outCirc,
    inOutCirc,
    inBounce,
    outBounce,
    inOutBounce,
    inBack,
    outBack,
    inOutBack,
    inElastic,
    outElastic,
    inOutElastic
};

// The share of the way that is done after a share of the time, both from 0 to 1; some curves go beyond for a while.
float eased(Ease ease, float time);

} // namespace stage
