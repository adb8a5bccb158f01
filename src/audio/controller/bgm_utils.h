// Comparisons for whoever wants them by name.
#pragma once
#include "stage/core/value.h"
#include <cmath>

namespace audio {

struct BGMUtils {
    // Two texts of the same letters. What is no text equals nothing.
    static bool IsStringEqual(const stage::Value& a, const stage::Value& b) {
        return a.is<std::string>() && b.is<std::string>() && a.as<std::string>() == b.as<std::string>();
    }
    static constexpr bool IsIntEqual(std::int32_t a, std::int32_t b) { return a == b; }
    static constexpr bool IsIntMax(std::int32_t a, std::int32_t b) { return a > b; }
    static constexpr bool IsIntMin(std::int32_t a, std::int32_t b) { return a < b; }
    static bool IsFloatEqual(float a, float b) { return a == b || (std::isnan(a) && std::isnan(b)); }
    static constexpr bool IsFloatMax(float a, float b) { return a > b; }
    static constexpr bool IsFloatMin(float a, float b) { return a < b; }
};

struct BGMEventMgr {
    // Makes the event "IsStringEqual" strict until the game ends: a number does not equal its text.
    static void Initialize();
};

} // namespace audio
