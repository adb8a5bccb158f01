#include "stage/sound/voice.h"
#include <algorithm>
#include <vector>

namespace stage {

void fadeAway(Vector2& difference, std::span<float> stereo) {
    const float size = length(difference);
    if (!(size > 1e-5f && size < infinity)) {
        difference = {};
        return;
    }
    for (std::size_t i = 0; i + 1 < stereo.size(); i += 2) {
        difference *= 0.95f;
        stereo[i] += difference.x;
        stereo[i + 1] += difference.y;
    }
}

void Voice::goOn(std::int64_t samples, std::span<Vector2> heard) {
    const std::int64_t length = event->lengthInSamples(), fade = std::int64_t(event->fadeOut) * (soundRate / 1000);
    if (!event->loops) samples = clamp(length - at.position, 0, samples);
    if (fadesOut) samples = std::min(samples, fade - at.faded);
    if (!heard.empty()) {
        // From the loudness so far to that of the last step: a jump would click.
        const Vector2 before = at.loudness.value_or(gain);
        const std::int64_t way = std::max(samples, ramp);
        for (std::int64_t i = 0; i < samples; ++i) {
            Vector2 now = lerp(before, gain, float(i + 1) / float(way));
            if (fadesOut) now *= float(fade - at.faded - i) / float(fade);
            heard[std::size_t(i)] = event->sample((at.position + i) % length) * now;
        }
        at.loudness = way > samples ? lerp(before, gain, float(samples) / float(way)) : gain;
        ramp = way - samples;
    }
    at.position += samples;
    if (event->loops) at.position %= length;
    if (fadesOut) at.faded += samples;
    over = (!event->loops && at.position >= length) || (fadesOut && at.faded >= fade);
    if (!over) return;
    plays = false;
    at = {};
}

void Voice::mix(std::int64_t samples, std::span<float> stereo) {
    const auto none = [](const Vector2& loudness) { return loudness.x == 0 && loudness.y == 0; };
    const bool silent = none(gain) && at.loudness && none(*at.loudness) && last == Vector2() && click == Vector2();
    if (silent && plays && !stereo.empty()) { // as most of a large world is
        goOn(samples, {});
        next = at.position;
        return;
    }
    std::vector<Vector2> heard(stereo.size() / 2);
    const std::int64_t begin = at.position;
    const bool played = plays;
    if (plays) goOn(samples, heard);
    if (heard.empty()) return;

    if (!played || begin != next) click += last - heard.front();
    next = played ? at.position : 0;
    last = heard.back();
    for (std::size_t i = 0; i < heard.size(); ++i) {
        stereo[i * 2] += heard[i].x;
        stereo[i * 2 + 1] += heard[i].y;
    }
    fadeAway(click, stereo);
}

} // namespace stage
