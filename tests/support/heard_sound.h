// Ears for tests: keeps what was played, and finds tones in it.
#pragma once
#include "stage/sound/mixer.h"
#include <algorithm>
#include <cmath>
#include <numbers>

class SoundMemory : public stage::SoundSink {
public:
    std::vector<float> stereo;

    void take(std::span<const float> more) override { stereo.insert(stereo.end(), more.begin(), more.end()); }
};

// The largest step from a sample to the next one. A click has 0.5, and a tone that is as loud as banks give it 0.00003
// for each of its waves in a second.
inline float steepest(std::span<const float> stereo) {
    float most = 0;
    for (std::size_t i = 2; i < stereo.size(); ++i) most = std::max(most, std::abs(stereo[i] - stereo[i - 2]));
    return most;
}

// How loud a tone is in the sound, 1 being the loudness that banks give it. Exact over whole periods.
inline double loudnessOf(std::span<const float> stereo, double tone) {
    double sine = 0, cosine = 0;
    for (std::size_t i = 0; i < stereo.size(); i += 2) {
        const double angle = 2 * std::numbers::pi * tone * double(i / 2) / stage::soundRate;
        sine += stereo[i] * std::sin(angle);
        cosine += stereo[i] * std::cos(angle);
    }
    return std::hypot(sine, cosine) * 2 / (double(stereo.size()) / 2) / 0.25;
}
